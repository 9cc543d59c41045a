// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Table.h"

#include <algorithm>

using namespace WordBin;
using Word97::TAP;
using Word97::TC;

namespace Lettrel
{
// Refuses a bad row before storing any of it, so that later steps can index without checks of
// their own: n cells need exactly n + 1 edges and at least n cell properties.
void Table::addRow(const TableRowFunctor &replay, const P<TAP> &properties)
{
    constexpr int mostCells = 63;
    if (properties->itcMac < 0 || properties->itcMac > mostCells)
        throw InvalidFormatException("A table row has more cells than the format allows.");
    if (properties->rgdxaCenter.size() != properties->itcMac + 1 || properties->rgtc.size() < properties->itcMac)
        throw InvalidFormatException("A table row lacks the edges of its cells.");
    m_rows.append({replay, properties, QVector<Cell>(properties->itcMac)});
}

// Needs at least one row, since properties() reads the first. The answer can change while rows
// still arrive: a positioned table floats with 30 rows but not with 31.
bool Table::isFloating() const
{
    constexpr int mostRows = 30; // a frame ends with its page, and so would a longer table
    return (properties().dxaAbs != 0 || properties().dyaAbs != 0) && rowCount() <= mostRows;
}

void Table::arrangeCells()
{
    for (const Row &row : qAsConst(m_rows)) {
        if (m_edges.isEmpty() || row.properties != m_rows.first().properties)
            m_edges += row.properties->rgdxaCenter;
    }
    // std::unique drops equal values only where they are neighbours, and columnAt() does a binary
    // search: both need sorted edges.
    std::sort(m_edges.begin(), m_edges.end());
    m_edges.erase(std::unique(m_edges.begin(), m_edges.end()), m_edges.end());
    for (Row &row : m_rows)
        mergeAcross(row);
    // Compares the column spans, so all rows must have gone through mergeAcross() before.
    mergeDown();
}

int Table::columnAt(int edge) const
{
    return std::lower_bound(m_edges.begin(), m_edges.end(), edge) - m_edges.begin();
}

void Table::mergeAcross(Row &row)
{
    Cell *first = nullptr;
    int column = columnAt(row.properties->rgdxaCenter.value(0));
    for (int i = 0; i < row.cells.size(); ++i) {
        Cell &cell = row.cells[i];
        cell.column = column;
        // With the edges 0, 100 and 300, a cell from 0 to 300 takes 2 - 0 = 2 columns. A cell
        // without width would get none, so it is given one, which moves the cells behind it.
        cell.columns = std::max(columnAt(row.properties->rgdxaCenter[i + 1]) - column, 1);
        cell.columnSpan = cell.columns;
        column += cell.columns;
        // A merged cell with none before it has nothing to join, so it starts a group itself.
        if (row.properties->rgtc[i].fMerged && first) {
            cell.isCovered = true;
            first->columnSpan += cell.columns;
        } else {
            first = &cell;
        }
    }
}

// Start and span must both agree, or the cells joined by mergeDown() would not form a rectangle.
// Gives -1 when no cell fits.
int Table::cellAt(const Row &row, int column, int span) const
{
    const auto found = std::find_if(row.cells.begin(), row.cells.end(), [&](const Cell &cell) {
        return cell.column == column && cell.columnSpan == span;
    });
    return found == row.cells.end() ? -1 : found - row.cells.begin();
}

void Table::mergeDown()
{
    // From below, so that each cell knows already how far the one under it reaches.
    for (int r = m_rows.size() - 1; r > 0; --r) {
        for (int i = 0; i < m_rows[r].cells.size(); ++i) {
            Cell &cell = m_rows[r].cells[i];
            const TC &properties = m_rows[r].properties->rgtc[i];
            if (!properties.fVertMerge || properties.fVertRestart || cell.isCovered)
                continue;
            const int above = cellAt(m_rows[r - 1], cell.column, cell.columnSpan);
            if (above < 0 || m_rows[r - 1].cells[above].isCovered || !m_rows[r - 1].properties->rgtc[above].fVertMerge)
                continue;
            // Of three such cells, the lowest adds its 1 to the middle one, which then adds 2 to
            // the top one: that spans 3 rows.
            m_rows[r - 1].cells[above].rowSpan += cell.rowSpan;
            cell.isCovered = true;
        }
    }
}
}
