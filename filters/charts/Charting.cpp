// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Charting.h"

namespace Charting
{
namespace
{
// Finds and creates the cells of a chart's own table by position, and gives a chart its starting
// values. These limits bound the positions that DataTable::cell accepts, and keyOf relies on them
// for its keys.
constexpr int lastColumn = 16384;
constexpr int lastRow = 1048576;

qint64 keyOf(int column, int row)
{
    // Columns stay below the factor, so no two cells share a key: column 3 of row 2 gives 2 *
    // 16385 + 3 = 32773. The last rows need 64 bits.
    return qint64(row) * (lastColumn + 1) + column;
}
}

Chart::Chart()
{
    x1 = y1 = x2 = y2 = -1;
    font.size = 10;
}

void Chart::addRange(const QRect &range)
{
    if (range.isValid())
        usedRange = usedRange.isValid() ? usedRange.united(range) : range;
}

int Chart::angleOffset() const
{
    const auto *pie = dynamic_cast<const PieImpl *>(impl.get());
    return pie ? pie->startAngle : 0;
}

DataTableCell *DataTable::cell(int column, int row, bool create)
{
    if (column < 1 || row < 1 || column > lastColumn || row > lastRow)
        return nullptr;
    const auto found = m_cells.find(keyOf(column, row));
    if (found != m_cells.end() || !create)
        return found != m_cells.end() ? &*found : nullptr;
    m_maxRow = qMax(m_maxRow, row);
    m_maxColumn = qMax(m_maxColumn, column);
    int &columns = m_columnsOfRow[row];
    columns = qMax(columns, column);
    return &*m_cells.insert(keyOf(column, row), {column, row, QString()});
}

const DataTableCell *DataTable::cell(int column, int row) const
{
    return const_cast<DataTable *>(this)->cell(column, row, false);
}
}
