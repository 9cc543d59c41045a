// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "LineRun.h"
#include "Region.h"
#include "abaconodf_export.h"

#include <QPoint>
#include <QRect>

namespace Orvanta::Abacon
{
class Sheet;

/**
 * Cells of a sheet without the records that a filter hides among them.
 *
 * Those that are left have places as if they lay side by side; the first one is (1, 1). Several ranges are put together if they span
 * the same columns, or the same rows; others keep their distance.
 */
class ABACONODF_EXPORT ShownCells
{
public:
    ShownCells() = default;
    explicit ShownCells(const Region &cells);
    ShownCells(const QRect &cells, Sheet *sheet)
        : ShownCells(Region(cells, sheet)) { }
    /// What fills an area that is counted without hidden records: it begins with its first cell, and goes on behind them.
    static ShownCells filling(const QRect &area, Sheet *sheet);

    QSize size() const { return place(m_bounds).size(); }
    bool isEmpty() const { return size().isEmpty(); }
    /// From the first one to the last one, with what is hidden between them.
    QRect bounds() const { return isEmpty() ? QRect() : QRect(cellAt(QPoint(1, 1)), cellAt(QPoint(size().width(), size().height()))); }
    /// The cells themselves, in as many parts as it takes.
    Region region() const;
    /// Whether nothing is hidden among them.
    bool areAll() const { return !m_hidesSome || region() == m_cells; }
    /// Whether all of them lie side by side by their places.
    bool areBlock() const { return m_areBlock; }

    /// A hidden cell has the place of the next one that is shown.
    QPoint place(const QPoint &cell) const
    {
        return cell - m_bounds.topLeft() + QPoint(1, 1) - QPoint(m_columns.before(cell.x()), m_rows.before(cell.y()));
    }
    QRect place(const QRect &cells) const { return QRect(place(cells.topLeft()), place(cells.bottomRight() + QPoint(1, 1)) - QPoint(1, 1)); }
    bool isHidden(const QPoint &cell) const { return m_columns.isGone(cell.x()) || m_rows.isGone(cell.y()); }
    bool hidesColumns() const { return m_columns.count() > 0; }
    int hiddenColumnsBefore(int column) const { return m_columns.before(column); }
    /// The cell that has the place.
    QPoint cellAt(const QPoint &place) const { return {column(place.x()), row(place.y())}; }
    int column(int place) const { return m_columns.afterReturn(place + m_bounds.left() - 1); }
    int row(int place) const { return m_rows.afterReturn(place + m_bounds.top() - 1); }

private:
    Region m_cells;
    QRect m_bounds;
    bool m_hidesSome = false;
    bool m_areBlock = true;
    // What lies between ranges that are put together has gone, too.
    ClosedGaps m_columns;
    ClosedGaps m_rows;
};
}
