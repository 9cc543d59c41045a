// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScatteredSources.h"

#include <algorithm>

namespace Orvanta::Abacon
{
// Keeps the row numbers of formulas that read 64 or more single cells, and answers which cells a
// formula reads and which formulas read a range. Insertion moves those cells out of the caller's
// ranges into one shared row list, where each part marks a formula's slice for one column. Both
// insertion and removal clear the sorted reads of the columns they touch, and the next reader
// query rebuilds them. Removal only counts its rows as unused until compaction is worthwhile.
void ScatteredSources::insert(const Cell &formula, QVector<SheetRange> &ranges)
{
    constexpr int many = 64;
    if (ranges.size() < many || std::count_if(ranges.cbegin(), ranges.cend(), [](const SheetRange &range) { return range.isCell(); }) < many)
        return;
    QMap<Place, std::vector<int>> columns;
    std::vector<int> *rows = nullptr;
    Place last;
    // The predicate also collects the rows, so it captures by reference: copies made by the
    // algorithm still fill the same map.
    const auto isTaken = [&](const SheetRange &range) {
        const Place place(range.sheet, range.rect.left());
        if (!range.isCell())
            return false;
        // A run of cells in one column needs a single map lookup; the pointer stays valid because
        // QMap nodes don't move when other keys are added.
        if (!rows || place != last)
            rows = &columns[last = place];
        rows->push_back(range.rect.top());
        return true;
    };
    ranges.erase(std::remove_if(ranges.begin(), ranges.end(), isTaken), ranges.end());
    for (auto column = columns.cbegin(); column != columns.cend(); ++column) {
        // The part must be recorded before the rows are appended, as the current size is where its
        // slice begins.
        m_parts[formula].append({column.key(), m_rows.size(), column->size()});
        m_rows.insert(m_rows.end(), column->begin(), column->end());
        m_columns[column.key()].readers.insert(formula);
        m_columns[column.key()].reads.clear();
    }
}

void ScatteredSources::remove(const Cell &formula)
{
    const auto parts = m_parts.constFind(formula);
    if (parts == m_parts.constEnd())
        return;
    for (const Part &part : *parts) {
        Column &others = m_columns[part.column];
        others.readers.remove(formula);
        others.reads.clear();
        if (others.readers.isEmpty())
            m_columns.remove(part.column);
        m_unused += part.count;
    }
    m_parts.remove(formula);
    // With 300 rows, removing 200 compacts the list since 200 > 150; removing 150 doesn't.
    if (m_unused > m_rows.size() / 2)
        dropUnused();
}

void ScatteredSources::dropUnused()
{
    std::vector<int> rows;
    rows.reserve(m_rows.size() - m_unused);
    for (auto &parts : m_parts) {
        for (Part &part : parts) {
            const auto first = m_rows.begin() + std::ptrdiff_t(part.first);
            // Set only after the old offset has been used to find the slice in the old list.
            part.first = rows.size();
            rows.insert(rows.end(), first, first + std::ptrdiff_t(part.count));
        }
    }
    m_rows = std::move(rows);
    m_unused = 0;
}

void ScatteredSources::visitSources(const Cell &formula, const std::function<void(const Cell &)> &visit) const
{
    const auto parts = m_parts.constFind(formula);
    if (parts == m_parts.constEnd())
        return;
    for (const Part &part : *parts) {
        for (std::size_t i = part.first; i < part.first + part.count; ++i)
            visit(Cell(part.column.first, part.column.second, m_rows[i]));
    }
}

// The callback must not insert or remove formulas, as iterators into the maps are held meanwhile.
void ScatteredSources::visitReaders(const SheetRange &range, const std::function<void(const Cell &, const Cell &)> &visit) const
{
    const auto isBefore = [](const Read &a, const Read &b) { return a.row < b.row; };
    const auto end = m_columns.upperBound({range.sheet, range.rect.right()});
    for (auto column = m_columns.lowerBound({range.sheet, range.rect.left()}); column != end; ++column) {
        std::vector<Read> &reads = column->reads;
        if (reads.empty()) {
            for (const Cell &reader : column->readers) {
                // Dereferenced without a check because a column's readers always have parts: both
                // are added and removed together.
                for (const Part &part : *m_parts.constFind(reader)) {
                    for (std::size_t i = part.first; part.column == column.key() && i < part.first + part.count; ++i)
                        reads.push_back({m_rows[i], reader});
                }
            }
            std::sort(reads.begin(), reads.end(), isBefore);
        }
        // Reads at rows 3, 5, 5 and 9 with a range of rows 4 to 8 give two visits, one for each 5.
        for (auto read = std::lower_bound(reads.begin(), reads.end(), Read{range.rect.top(), Cell()}, isBefore); read != reads.end() && read->row <= range.rect.bottom(); ++read)
            visit(Cell(column.key().first, column.key().second, read->row), read->reader);
    }
}
}
