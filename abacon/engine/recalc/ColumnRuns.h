// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Cell.h"
#include "FormulaSources.h"
#include "abaconodf_export.h"

#include <QSet>

#include <map>

namespace Orvanta::Abacon
{
/// Cells one below the other.
struct ColumnRun {
    Sheet *sheet;
    int column;
    int first;
    int last;

    ColumnRun(Sheet *sheet, int column, int first, int last)
        : sheet(sheet), column(column), first(first), last(last) { }
    explicit ColumnRun(const Cell &cell)
        : ColumnRun(cell.sheet(), cell.column(), cell.row(), cell.row()) { }

    int count() const { return last - first + 1; }
    Cell cell(int row) const { return Cell(sheet, column, row); }
    QRect rect() const { return QRect(QPoint(column, first), QPoint(column, last)); }
    SheetRange range() const { return {sheet, rect()}; }
    template<typename Visit> void forEachCell(const Visit &visit) const
    {
        for (int row = first; row <= last; ++row)
            visit(cell(row));
    }
};

/**
 * A set of cells, kept as runs of each column.
 *
 * A filled column takes no more room, and no more time, than a single cell.
 */
class ABACONODF_EXPORT ColumnRuns
{
public:
    ColumnRuns() = default;
    explicit ColumnRuns(const QSet<Cell> &cells);

    bool isEmpty() const { return m_columns.empty(); }
    qint64 count() const; ///< of cells
    bool intersects(const SheetRange &range) const;
    QVector<SheetRange> ranges() const;

    /// Calls `visitNew` for each part that was not there.
    template<typename Visit> void insert(const ColumnRun &run, const Visit &visitNew);
    void insert(const ColumnRun &run)
    {
        insert(run, [](const ColumnRun &) { });
    }
    void insert(const ColumnRuns &runs);
    void remove(const ColumnRun &run);
    void remove(const ColumnRuns &runs);
    void remove(const Sheet *sheet);

    /// In order of sheets, columns and rows; those that touch are one.
    template<typename Visit> void forEach(const Visit &visit) const;
    template<typename Visit> void forEachCell(const Visit &visit) const;

private:
    using Rows = std::map<int, int>; // the last row of each run by the first
    std::map<std::pair<Sheet *, int>, Rows> m_columns; // none is empty
};

template<typename Visit>
void ColumnRuns::insert(const ColumnRun &run, const Visit &visitNew)
{
    Rows &rows = m_columns[{run.sheet, run.column}];
    auto next = rows.upper_bound(run.first);
    auto joined = next == rows.begin() ? rows.end() : std::prev(next);
    if (joined == rows.end() || joined->second < run.first - 1)
        joined = rows.emplace_hint(next, run.first, run.first - 1);
    int open = joined->second + 1;
    const auto close = [&](int end) {
        if (open < end)
            visitNew(ColumnRun(run.sheet, run.column, open, end - 1));
        open = std::max(open, end);
    };
    for (; next != rows.end() && next->first <= run.last + 1; next = rows.erase(next)) {
        close(next->first);
        open = next->second + 1;
    }
    close(run.last + 1);
    joined->second = open - 1;
}

template<typename Visit>
void ColumnRuns::forEach(const Visit &visit) const
{
    for (const auto &[column, rows] : m_columns) {
        for (const auto &[first, last] : rows)
            visit(ColumnRun(column.first, column.second, first, last));
    }
}

template<typename Visit>
void ColumnRuns::forEachCell(const Visit &visit) const
{
    forEach([&](const ColumnRun &run) { run.forEachCell(visit); });
}
}
