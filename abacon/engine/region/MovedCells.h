// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QPoint>
#include <QRect>
#include <QVector>

#include <optional>

namespace Orvanta::Abacon
{
class Cell;
class Region;
class Sheet;

/**
 * Cells that have gone elsewhere.
 *
 * They lie in parts, each at its own distance: records that a filter hides stay behind where the cells were, and lie between them where
 * they are now.
 */
class ABACONODF_EXPORT MovedCells
{
public:
    struct Part {
        QRect cells; ///< where they were
        QPoint distance;
    };
    MovedCells() = default;
    MovedCells(Sheet *from, Sheet *to, const QVector<Part> &parts);
    /// All of them together.
    MovedCells(const Region &cells, const Cell &destination);

    Sheet *from() const { return m_from; }
    Sheet *to() const { return m_to; }
    bool isEmpty() const { return m_parts.isEmpty(); }
    const QVector<Part> &parts() const { return m_parts; }
    QRect bounds() const; ///< of where they were
    QVector<Part> partsIn(const QRect &area) const; ///< those that have cells there
    /// How far these have gone; nothing if some have stayed, or gone another way.
    std::optional<QPoint> distanceOf(const QRect &range) const;

    /// From where they are now.
    MovedCells reversed() const;
    /// For those who know the sheets by name, and outlive them.
    MovedCells withoutSheets() const { return MovedCells(nullptr, nullptr, m_parts); }

private:
    Sheet *m_from = nullptr;
    Sheet *m_to = nullptr;
    QVector<Part> m_parts; ///< from the top on
    QVector<int> m_reached; ///< the last row of each and of those before it
};
}
