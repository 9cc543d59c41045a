// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ColumnRuns.h"

namespace Orvanta::Abacon
{
ColumnRuns::ColumnRuns(const QSet<Cell> &cells)
{
    for (const Cell &cell : cells)
        insert(ColumnRun(cell));
}

qint64 ColumnRuns::count() const
{
    qint64 count = 0;
    forEach([&](const ColumnRun &run) { count += run.count(); });
    return count;
}

bool ColumnRuns::intersects(const SheetRange &range) const
{
    for (auto column = m_columns.lower_bound({range.sheet, range.rect.left()}); column != m_columns.end(); ++column) {
        if (column->first.first != range.sheet || column->first.second > range.rect.right())
            return false;
        const auto behind = column->second.upper_bound(range.rect.bottom());
        if (behind != column->second.begin() && std::prev(behind)->second >= range.rect.top())
            return true;
    }
    return false;
}

QVector<SheetRange> ColumnRuns::ranges() const
{
    QVector<SheetRange> ranges;
    forEach([&](const ColumnRun &run) { ranges.append(run.range()); });
    return ranges;
}

void ColumnRuns::insert(const ColumnRuns &runs)
{
    runs.forEach([this](const ColumnRun &run) { insert(run); });
}

void ColumnRuns::remove(const ColumnRun &run)
{
    const auto column = m_columns.find({run.sheet, run.column});
    if (column == m_columns.end())
        return;
    Rows &rows = column->second;
    auto next = rows.upper_bound(run.first);
    if (next != rows.begin())
        --next;
    while (next != rows.end() && next->first <= run.last) {
        const auto [first, last] = *next;
        if (last < run.first) {
            ++next;
            continue;
        }
        next = rows.erase(next);
        if (first < run.first)
            rows.emplace(first, run.first - 1);
        if (last > run.last)
            rows.emplace(run.last + 1, last);
    }
    if (rows.empty())
        m_columns.erase(column);
}

void ColumnRuns::remove(const ColumnRuns &runs)
{
    runs.forEach([this](const ColumnRun &run) { remove(run); });
}

void ColumnRuns::remove(const Sheet *sheet)
{
    for (auto column = m_columns.begin(); column != m_columns.end();)
        column = column->first.first == sheet ? m_columns.erase(column) : std::next(column);
}
}
