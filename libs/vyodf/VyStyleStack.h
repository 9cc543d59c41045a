// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyXmlElement.h"
#include "vyodf_export.h"

#include <QVector>

/// Styles on top of each other: a property comes from the last one pushed that has it. Parents are not followed.
class VYODF_EXPORT VyStyleStack
{
public:
    VyStyleStack();

    /// Whose properties are asked for from now on: "table-cell", "text", "page-layout".
    void setTypeProperties(const char *type);

    void push(const VyXmlElement &style);
    void save();
    void restore(); ///< Drops what was pushed since the last `save`.

    bool hasProperty(const QString &ns, const char *name) const;
    bool hasProperty(const QString &ns, const QString &name) const;
    QString property(const QString &ns, const char *name) const;
    QString property(const QString &ns, const QString &name) const;
    VyXmlElement childNode(const QString &ns, const char *localName) const;
    VyXmlElement childNode(const QString &ns, const QString &localName) const;

private:
    /// The properties of the last style that have this attribute.
    VyXmlElement find(const QString &ns, const char *attribute) const;

    QByteArray m_propertiesName;
    QVector<VyXmlElement> m_styles;
    QVector<int> m_marks;
};
