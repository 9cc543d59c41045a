// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QByteArray>
#include <QMap>
#include <QString>
#include <QStringList>

#include <functional>

class VyXmlElement;
class VyXmlWriter;

namespace Orvanta::Abacon
{
class Cell;
class Localization;
class Map;

/**
 * Names that stand for constants and formulas, such as VAT for 0.2.
 *
 * What no edit has touched is written back as the file had it.
 */
class ABACONODF_EXPORT NamedExpressions
{
public:
    bool contains(const QString &name) const { return m_expressions.contains(name.toLower()); }
    bool isEmpty() const { return m_expressions.isEmpty(); }
    QStringList names() const;

    /// `baseCell`: for which it is written, as files name it.
    void insert(const QString &name, const QString &formula, const QString &baseCell = {}) { m_expressions.insert(name.toLower(), {name, formula, baseCell, {}, {}}); }
    /// Removes the name, and answers what it stood for.
    NamedExpressions take(const QString &name);
    QString formula(const QString &name) const { return m_expressions.value(name.toLower()).formula; }

    /// The formula, with "=", as it reads for the cell; null without such a name.
    QString formulaFor(const QString &name, const Cell &cell) const;

    /// `edit` changes a formula, which has no "=", and the cell for which it is written. Returns the names that changed.
    QStringList edit(const std::function<void(QString *formula, QString *baseCell)> &edit);

    /// Those of `former` that read otherwise by now.
    NamedExpressions changedSince(const NamedExpressions &former) const;
    /// Gives names back what they stood for. Returns them.
    QStringList restore(const NamedExpressions &former);

    void loadOdf(const VyXmlElement &element, const Localization *locale);
    void saveOdf(VyXmlWriter &writer, const Map *map) const;

private:
    struct Markup {
        QByteArray text;
        QString formula; ///< while the name stands for this one, the markup tells the truth
        QString baseCell;
    };
    struct Expression {
        QString name;
        QString formula;
        QString baseCell;
        Markup markup; ///< of the file
        QString use; ///< for what the cells are offered, such as "print-range"
    };
    QMap<QString, Expression> m_expressions; // by their names in small letters
};
}
