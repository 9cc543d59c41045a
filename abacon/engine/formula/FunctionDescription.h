// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QStringList>
#include <QVector>

class QDomElement;

namespace Orvanta::Abacon
{
enum ParameterType {
    Int,
    Float,
    String,
    Boolean,
    Any,
    Date,
};

/// What the help says about one parameter of a function.
class ABACONODF_EXPORT FunctionParameter
{
public:
    FunctionParameter() = default;
    explicit FunctionParameter(const QDomElement &element);

    QString helpText() const { return m_help; }
    ParameterType type() const { return m_type; }
    bool hasRange() const { return m_range; }
    bool isOptional() const { return m_optional; }

private:
    QString m_help;
    ParameterType m_type = Float;
    bool m_range = false;
    bool m_optional = false;
};

/// The help of a function, as the description files of the function modules have it.
class ABACONODF_EXPORT FunctionDescription
{
public:
    FunctionDescription() = default;
    explicit FunctionDescription(const QDomElement &element);

    QString name() const { return m_name; }
    QString group() const { return m_group; }
    void setGroup(const QString &group) { m_group = group; }
    ParameterType type() const { return m_type; }

    const QStringList &helpText() const { return m_help; }
    const QStringList &syntax() const { return m_syntax; }
    const QStringList &examples() const { return m_examples; }
    const QStringList &related() const { return m_related; }

    int params() const { return m_params.count(); }
    const FunctionParameter &param(int index) const { return m_params.at(index); }
    /// How many of the last parameters may come again, as often as one likes.
    int repeatedParams() const { return m_repeatedParams; }

    /// The help page, as rich text.
    QString toQML() const;

private:
    void readHelp(const QDomElement &help);

    QString m_group;
    QStringList m_examples;
    QStringList m_syntax;
    QStringList m_related;
    QStringList m_help;
    QString m_name;
    ParameterType m_type = Float;
    QVector<FunctionParameter> m_params;
    int m_repeatedParams = 0;
};
}
