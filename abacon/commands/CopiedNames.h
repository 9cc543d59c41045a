// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QMap>
#include <QRect>
#include <QString>

namespace Orvanta::Abacon
{
class Cell;
class Formula;
class Region;

/**
 * What names stand for where cells were copied. In another workbook they may mean something else, or nothing.
 *
 * Of cells that stay behind only a single one can be told: what it holds.
 */
class CopiedNames
{
public:
    struct Meaning {
        QString name;
        QString formula; ///< without references, as files write it
        QRect cells; ///< which were copied, too
    };

    CopiedNames() = default;
    explicit CopiedNames(const Region &copied);

    bool isEmpty() const { return m_meanings.isEmpty(); }
    void insert(const Meaning &meaning) { m_meanings.insert(meaning.name.toLower(), meaning); }
    /// Those that the formula uses.
    QMap<QString, Meaning> usedBy(const Formula &formula) const;

    /// The expression of a copied formula for a cell of another workbook, which gets the names that it lacks. Null if the formula reads
    /// cells that stay behind.
    QString expression(const Formula &formula, const Cell &place) const;

private:
    QMap<QString, Meaning> m_meanings; // by their names in small letters
};
}
