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
    const QRect &rect = range.rect;
    for (auto column = m_columns.lower_bound({range.sheet, rect.left()}); column != m_columns.end(); ++column) {
        if (column->first.first != range.sheet || column->first.second > rect.right())
            return false;
        const Rows &rows = column->second;
        for (auto block = rows.lower_bound((rect.top() - 1) / blockRows * blockRows); block != rows.end() && block->first < rect.bottom(); ++block) {
            for (int i = 0; i < blockRows / bits; ++i) {
                if (block->second[std::size_t(i)] & mask(block->first + i * bits, rect.top(), rect.bottom()))
                    return true;
            }
        }
    }
    return false;
}

QVector<SheetRange> ColumnRuns::ranges() const
{
    QVector<SheetRange> ranges;
    int count = 0;
    forEach([&](const ColumnRun &) { ++count; });
    ranges.reserve(count);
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
    for (auto block = rows.lower_bound((run.first - 1) / blockRows * blockRows); block != rows.end() && block->first < run.last;) {
        quint64 left = 0;
        for (int i = 0; i < blockRows / bits; ++i)
            left |= block->second[std::size_t(i)] &= ~mask(block->first + i * bits, run.first, run.last);
        block = left ? std::next(block) : rows.erase(block);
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
