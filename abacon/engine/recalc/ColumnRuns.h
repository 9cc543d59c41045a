// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Cell.h"
#include "FormulaSources.h"
#include "abaconodf_export.h"

#include <QSet>
#include <QtAlgorithms>

#include <algorithm>
#include <array>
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
 * A set of cells that can be seen as runs of each column.
 *
 * Has a bit for each row, in blocks as far as there are cells: filled columns and single cells in any order cost next to nothing.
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
    template<typename Visit> void forEachCell(const Visit &visit) const
    {
        forEach([&](const ColumnRun &run) { run.forEachCell(visit); });
    }

private:
    static constexpr int bits = 64;
    static constexpr int blockRows = 1024;
    using Block = std::array<quint64, blockRows / bits>;
    using Rows = std::map<int, Block>; // by the row before the first one
    std::map<std::pair<Sheet *, int>, Rows> m_columns; // no column and no block is empty

    /// The bits of the rows from first to last in the word that begins behind the row `before`.
    static quint64 mask(int before, int first, int last)
    {
        const int from = std::max(first - before - 1, 0);
        const int end = std::min(last - before, bits);
        return from >= end ? 0 : (~quint64(0) >> (bits - (end - from))) << from;
    }
    /// Puts together the runs that bits show, word by word.
    template<typename Visit>
    class Joined
    {
    public:
        Joined(const std::pair<Sheet *, int> &column, const Visit &visit)
            : m_run(column.first, column.second, 0, -1), m_visit(visit) { }
        ~Joined() { close(); }
        void add(int before, quint64 word)
        {
            while (word) {
                const int from = int(qCountTrailingZeroBits(word));
                const quint64 gaps = ~word >> from;
                const int count = gaps ? int(qCountTrailingZeroBits(gaps)) : bits - from;
                const int first = before + from + 1;
                if (first != m_run.last + 1) {
                    close();
                    m_run.first = first;
                }
                m_run.last = first + count - 1;
                word = from + count == bits ? 0 : word >> (from + count) << (from + count);
            }
        }

    private:
        void close()
        {
            if (m_run.last > 0)
                m_visit(m_run);
        }
        ColumnRun m_run;
        const Visit &m_visit;
    };
};

template<typename Visit>
void ColumnRuns::insert(const ColumnRun &run, const Visit &visitNew)
{
    const std::pair<Sheet *, int> column(run.sheet, run.column);
    Rows &rows = m_columns[column];
    Joined<Visit> added(column, visitNew);
    for (int before = (run.first - 1) / blockRows * blockRows; before < run.last; before += blockRows) {
        Block &block = rows[before]; // all bits are 0 in a new one
        const int begin = std::max((run.first - 1 - before) / bits, 0);
        const int end = std::min((run.last - 1 - before) / bits + 1, blockRows / bits);
        for (int i = begin; i < end; ++i) {
            const quint64 wanted = mask(before + i * bits, run.first, run.last);
            added.add(before + i * bits, wanted & ~block[std::size_t(i)]);
            block[std::size_t(i)] |= wanted;
        }
    }
}

template<typename Visit>
void ColumnRuns::forEach(const Visit &visit) const
{
    for (const auto &[column, rows] : m_columns) {
        Joined<Visit> runs(column, visit);
        for (const auto &[before, block] : rows) {
            for (int i = 0; i < blockRows / bits; ++i)
                runs.add(before + i * bits, block[std::size_t(i)]);
        }
    }
}
}
