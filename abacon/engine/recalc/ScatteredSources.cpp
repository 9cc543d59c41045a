// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScatteredSources.h"

#include <algorithm>

namespace Orvanta::Abacon
{
void ScatteredSources::insert(const Cell &formula, QVector<SheetRange> &ranges)
{
    constexpr int many = 64;
    if (ranges.size() < many || std::count_if(ranges.cbegin(), ranges.cend(), [](const SheetRange &range) { return range.isCell(); }) < many)
        return;
    QMap<Place, std::vector<int>> &columns = m_rows[formula];
    std::vector<int> *rows = nullptr;
    Place last;
    const auto isTaken = [&](const SheetRange &range) {
        const Place place(range.sheet, range.rect.left());
        if (!range.isCell())
            return false;
        if (!rows || place != last)
            rows = &columns[last = place];
        rows->push_back(range.rect.top());
        return true;
    };
    ranges.erase(std::remove_if(ranges.begin(), ranges.end(), isTaken), ranges.end());
    for (auto column = columns.cbegin(); column != columns.cend(); ++column) {
        m_columns[column.key()].readers.insert(formula);
        m_columns[column.key()].reads.clear();
    }
}

void ScatteredSources::remove(const Cell &formula)
{
    const auto columns = m_rows.constFind(formula);
    if (columns == m_rows.constEnd())
        return;
    for (auto column = columns->cbegin(); column != columns->cend(); ++column) {
        Column &others = m_columns[column.key()];
        others.readers.remove(formula);
        others.reads.clear();
        if (others.readers.isEmpty())
            m_columns.remove(column.key());
    }
    m_rows.erase(columns);
}

void ScatteredSources::visitSources(const Cell &formula, const std::function<void(const Cell &)> &visit) const
{
    const auto columns = m_rows.constFind(formula);
    if (columns == m_rows.constEnd())
        return;
    for (auto column = columns->cbegin(); column != columns->cend(); ++column) {
        for (int row : *column)
            visit(Cell(column.key().first, column.key().second, row));
    }
}

void ScatteredSources::visitReaders(const SheetRange &range, const std::function<void(const Cell &, const Cell &)> &visit) const
{
    const auto isBefore = [](const Read &a, const Read &b) { return a.row < b.row; };
    const auto end = m_columns.upperBound({range.sheet, range.rect.right()});
    for (auto column = m_columns.lowerBound({range.sheet, range.rect.left()}); column != end; ++column) {
        std::vector<Read> &reads = column->reads;
        if (reads.empty()) {
            for (const Cell &reader : column->readers) {
                for (int row : *m_rows.constFind(reader)->constFind(column.key()))
                    reads.push_back({row, reader});
            }
            std::sort(reads.begin(), reads.end(), isBefore);
        }
        for (auto read = std::lower_bound(reads.begin(), reads.end(), Read{range.rect.top(), Cell()}, isBefore); read != reads.end() && read->row <= range.rect.bottom(); ++read)
            visit(Cell(column.key().first, column.key().second, read->row), read->reader);
    }
}
}
