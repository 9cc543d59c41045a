// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Cell.h"
#include "FormulaSources.h"

#include <QHash>
#include <QMap>
#include <QSet>
#include <QVarLengthArray>

#include <functional>
#include <vector>

namespace Orvanta::Abacon
{
/**
 * What formulas read that name single cells by the hundred, such as those that consolidate a long list.
 *
 * Each formula has its cells as numbers of rows, so that it comes and goes at once. Who reads a cell is worked out for its whole column
 * when somebody asks.
 */
class ScatteredSources
{
public:
    /// Takes the single cells out of a formula's ranges if they are many.
    void insert(const Cell &formula, QVector<SheetRange> &ranges);
    void remove(const Cell &formula);

    void visitSources(const Cell &formula, const std::function<void(const Cell &source)> &visit) const;
    void visitReaders(const SheetRange &range, const std::function<void(const Cell &source, const Cell &reader)> &visit) const;

private:
    using Place = QPair<Sheet *, int>; // of a column
    struct Read {
        int row;
        Cell reader;
    };
    struct Column {
        QSet<Cell> readers;
        mutable std::vector<Read> reads; ///< by row; empty until somebody asks
    };
    /// What a formula reads in one column.
    struct Part {
        Place column;
        std::size_t first; ///< in m_rows
        std::size_t count;
    };
    void dropUnused();

    QHash<Cell, QVarLengthArray<Part, 1>> m_parts;
    std::vector<int> m_rows; // of all formulas: thousands of short lists would take long to free
    std::size_t m_unused = 0; // how many of them belonged to formulas that have gone
    QMap<Place, Column> m_columns;
};
}
