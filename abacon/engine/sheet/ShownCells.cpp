// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShownCells.h"

#include "Global.h"
#include "Sheet.h"

#include <algorithm>

using namespace Orvanta::Abacon;

/// The place that the cells take, with all that merged ones cover.
static QRect boundsOf(const QVector<QRect> &ranges)
{
    QRect bounds;
    for (const QRect &range : ranges)
        bounds |= range;
    return bounds;
}

static QVector<QRect> rangesOf(const Region &cells)
{
    QVector<QRect> ranges = cells.rects();
    for (QRect &range : ranges)
        range = Region::normalized(range);
    return ranges;
}

static LineRun linesOf(const QRect &range, Qt::Orientation orientation)
{
    return orientation == Qt::Vertical ? LineRun{range.top(), range.bottom()} : LineRun{range.left(), range.right()};
}

/// Whether they differ only in the columns, or only in the rows, that they span.
static bool spanSame(const QVector<QRect> &ranges, Qt::Orientation lines)
{
    const LineRun first = linesOf(ranges.constFirst(), lines);
    return std::all_of(ranges.begin(), ranges.end(), [&](const QRect &range) { return linesOf(range, lines).first == first.first && linesOf(range, lines).last == first.last; });
}

/// What lies between the runs, which are in ascending order.
static QVector<LineRun> linesBetween(const QVector<LineRun> &runs, int first, int last)
{
    QVector<LineRun> between;
    for (auto run = std::lower_bound(runs.begin(), runs.end(), first, [](const LineRun &run, int line) { return run.last < line; });
         run != runs.end() && run->first <= last; ++run) {
        if (run->first > first)
            between.append({first, run->first - 1});
        first = std::max(first, run->last + 1);
    }
    if (first <= last)
        between.append({first, last});
    return between;
}

/// The filtered lines and those that no range has, in ascending order.
static QVector<LineRun> withLinesBetween(const QVector<LineRun> &filtered, const QVector<QRect> &ranges, Qt::Orientation orientation)
{
    QVector<LineRun> held;
    for (const QRect &range : ranges)
        held.append(linesOf(range, orientation));
    std::sort(held.begin(), held.end(), [](const LineRun &a, const LineRun &b) { return a.first < b.first; });
    QVector<LineRun> shown;
    int next = held.constFirst().first;
    for (const LineRun &lines : qAsConst(held)) {
        shown += linesBetween(filtered, std::max(lines.first, next), lines.last);
        next = std::max(next, lines.last + 1);
    }
    return linesBetween(shown, held.constFirst().first, next - 1);
}

ShownCells::ShownCells(const Region &cells)
    : m_cells(cells)
{
    const Sheet *const sheet = cells.firstSheet();
    const QVector<QRect> ranges = rangesOf(cells);
    m_bounds = boundsOf(ranges);
    if (!sheet)
        return;
    QVector<LineRun> columns = sheet->filteredLines(Qt::Horizontal, m_bounds.left(), m_bounds.right());
    QVector<LineRun> rows = sheet->filteredLines(Qt::Vertical, m_bounds.top(), m_bounds.bottom());
    m_hidesSome = !columns.isEmpty() || !rows.isEmpty();
    if (ranges.size() > 1) {
        if (spanSame(ranges, Qt::Horizontal))
            rows = withLinesBetween(rows, ranges, Qt::Vertical);
        else if (spanSame(ranges, Qt::Vertical))
            columns = withLinesBetween(columns, ranges, Qt::Horizontal);
        else
            m_areBlock = false;
    }
    m_columns = ClosedGaps(columns);
    m_rows = ClosedGaps(rows);
}

ShownCells ShownCells::filling(const QRect &area, Sheet *sheet)
{
    const ShownCells untilEdge(QRect(area.topLeft(), wholeSheet().bottomRight()), sheet);
    const QRect all(untilEdge.cellAt({1, 1}), untilEdge.cellAt({area.width(), area.height()}));
    return area.isEmpty() ? ShownCells() : ShownCells(all & wholeSheet(), sheet);
}

Region ShownCells::region() const
{
    if (!m_hidesSome)
        return m_cells;
    const QVector<LineRun> hiddenColumns = m_columns.runs(false), hiddenRows = m_rows.runs(false);
    Region shown;
    for (const Region::Element &element : m_cells) {
        const QRect all = Region::normalized(element.rect());
        const QVector<LineRun> columns = linesBetween(hiddenColumns, all.left(), all.right());
        for (const LineRun &rows : linesBetween(hiddenRows, all.top(), all.bottom())) {
            for (const LineRun &run : columns)
                shown.append(Region(QRect(QPoint(run.first, rows.first), QPoint(run.last, rows.last)), element.sheet()));
        }
    }
    return shown;
}
