// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QMap>
#include <QVector>
#include <Parser.h>
#include <stdexcept>

/// The file says something that no document can say.
class InvalidFormatException : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

namespace Lettrel
{
/**
 * The rows of a table, collected until all are known.
 *
 * Cells of different rows needn't share their edges: the columns lie between all edges that occur, and each
 * cell spans as many as it covers.
 */
class Table
{
public:
    struct Cell {
        int column = 0;
        int columns = 1; ///< How many columns it takes itself.
        int columnSpan = 1; ///< With the cells that are merged into it.
        int rowSpan = 1;
        bool isCovered = false;
    };

    void addRow(const WordBin::TableRowFunctor &replay, const WordBin::P<WordBin::Word97::TAP> &properties);

    /// Markup of rows that were taken out, between those that are there.

    int rowCount() const { return m_rows.size(); }
    bool isFloating() const;
    const WordBin::Word97::TAP &properties() const { return *m_rows.first().properties; } ///< Of the first row.
    void replayRow(int row) const { m_rows[row].replay(); }

    /// To be called once all rows are there.
    void arrangeCells();
    const QVector<int> &edges() const { return m_edges; }
    const Cell &cell(int row, int index) const { return m_rows[row].cells[index]; }

private:
    struct Row {
        WordBin::TableRowFunctor replay;
        WordBin::P<WordBin::Word97::TAP> properties;
        QVector<Cell> cells;
    };

    int columnAt(int edge) const;
    int cellAt(const Row &row, int column, int span) const;
    void mergeAcross(Row &row);
    void mergeDown();

    QVector<Row> m_rows;
    QVector<int> m_edges;
};
}
