// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyTable.h"

#include "VyCellChild.h"
#include "VyGenStyles.h"
#include "VyXmlWriter.h"

#include <algorithm>
#include <vector>

namespace
{
/// What a cell spreads over, from its own row on.
struct Span {
    int firstColumn;
    // The first column behind the span: a cell in column 2 that spans three columns has 2 and 5.
    int endColumn;
    // The first row below the span: a cell in row 4 that spans two rows has 6.
    int endRow;
};

// One is what the format assumes without the attribute.
void addRepeat(VyXmlWriter &writer, const char *attribute, int count)
{
    if (count > 1)
        writer.addAttribute(attribute, count);
}

// Writes a single element that stands for count cells side by side. Covered cells stay empty, the
// others get an empty paragraph, with the style for gaps if there is one.
void writeEmptyCells(VyXmlWriter &writer, VyGenStyles &styles, const VyGenStyle &paragraph, bool areCovered, int count)
{
    writer.startElement(areCovered ? "table:covered-table-cell" : "table:table-cell");
    addRepeat(writer, "table:number-columns-repeated", count);
    if (!areCovered) {
        writer.startElement("text:p");
        if (!paragraph.isEmpty())
            writer.addAttribute("text:style-name", styles.insert(paragraph));
        writer.endElement();
    }
    writer.endElement();
}
}

/// Writes the cells of one row after the other and remembers which of them spread over rows below.
struct VyTable::CellWriter {
    VyXmlWriter &writer;
    VyGenStyles &styles;
    // At least 1, like the number of columns. Spans are cut off at both.
    int rowCount;
    int columnCount;
    const VyGenStyle &gapParagraph;
    std::vector<Span> spans = {}; // of the rows so far, by column

    void writeRow(int row, const std::map<int, VyCell> &cells);
    int endOfFirstSpan(int row) const;
};

// Goes from left to right through two sorted lists at once, the cells of this row and the spans
// from above, and writes each stretch without cells as one element. It relies on spans being
// sorted by column and free of overlaps, and leaves them so for the next row. Rows have to come
// from top to bottom.
void VyTable::CellWriter::writeRow(int row, const std::map<int, VyCell> &cells)
{
    spans.erase(std::remove_if(spans.begin(), spans.end(), [row](const Span &span) { return span.endRow <= row; }), spans.end());
    auto cell = cells.begin();
    std::vector<Span> reaching; // the spans of this row and the rows above, still by column
    auto span = spans.cbegin();
    for (int column = 0; column < columnCount;) {
        // Spans that lie wholly to the left are done for this row and move over, which keeps the
        // new list in order.
        while (span != spans.cend() && span->endColumn <= column)
            reaching.push_back(*span++);
        const bool isCoveredFromAbove = span != spans.cend() && span->firstColumn <= column;
        // True just behind a cell of this row that spans several columns. Spans moved over from
        // above end at or before this column and do not count.
        const bool isCoveredFromLeft = !reaching.empty() && reaching.back().endColumn > column;
        const bool isCovered = isCoveredFromAbove || isCoveredFromLeft;
        // Becomes the column where the covering changes. In ten columns with a span from above
        // over 4 to 6, it is 4 when seen from column 0 and 7 when seen from column 4.
        int end = columnCount;
        if (isCoveredFromAbove)
            end = span->endColumn;
        else if (isCoveredFromLeft)
            end = reaching.back().endColumn;
        else if (span != spans.cend())
            end = span->firstColumn;

        if (cell == cells.end() || cell->first != column) {
            // Stops at the next cell at the latest, so no cell is passed over.
            const int next = cell == cells.end() ? end : std::min(end, cell->first);
            writeEmptyCells(writer, styles, gapParagraph, isCovered, next - column);
            column = next;
            continue;
        }
        // A span ends at the edge of the table and before what another cell covers.
        const int columns = isCovered ? 1 : std::min(cell->second.columnSpan(), end - column);
        // In row 3 of 5, a cell that wants four rows gets two. A covered cell is written with its
        // content but spreads over nothing itself.
        const int rows = isCovered ? 1 : std::min(cell->second.rowSpan(), rowCount - row);
        cell->second.saveOdf(writer, styles, isCovered, columns, rows);
        if (columns > 1 || rows > 1)
            reaching.push_back({column, column + columns, row + rows});
        ++column;
        ++cell;
    }
    // Adds the spans that the loop has not moved over, such as one that reaches the right edge.
    // Without this they would be forgotten in the rows below.
    reaching.insert(reaching.end(), span, spans.cend());
    spans = std::move(reaching);
}

/// The row before which the same cells are covered as in @p row.
int VyTable::CellWriter::endOfFirstSpan(int row) const
{
    // Spans that ended at the last written row are still in the list, as writeRow removes them
    // when it starts, so they have to be skipped here. With spans ending at 3 and 5, the answer
    // for row 2 is 3.
    int end = rowCount;
    for (const Span &span : spans) {
        if (span.endRow > row)
            end = std::min(end, span.endRow);
    }
    return end;
}

VyTable::VyTable(const QString &name)
    : m_name(name)
{
}

VyTable::~VyTable() = default;

// Makes the row if needed and lets the table grow to hold it. The table keeps ownership; a
// negative number gives null.
VyRow *VyTable::rowAt(int row)
{
    if (row < 0)
        return nullptr;
    m_rowCount = std::max(m_rowCount, row + 1);
    return &m_rows[row];
}

VyColumn *VyTable::columnAt(int column)
{
    if (column < 0)
        return nullptr;
    m_columnCount = std::max(m_columnCount, column + 1);
    return &m_columns[column];
}

// Asking is enough to create the cell, and it is then saved as a cell of its own and no longer as
// part of a gap.
VyCell *VyTable::cellAt(int row, int column)
{
    if (row < 0 || column < 0)
        return nullptr;
    m_rowCount = std::max(m_rowCount, row + 1);
    m_columnCount = std::max(m_columnCount, column + 1);
    return &m_cells[row][column];
}

void VyTable::saveOdf(VyXmlWriter &writer, VyGenStyles &styles)
{
    if (!m_style)
        m_style = VyTblStyle::create();
    // Comes before the style is saved, because the width is part of what gets stored.
    m_style->setWidth(width());
    writer.startElement("table:table");
    if (!m_name.isEmpty())
        writer.addAttribute("table:name", m_name);
    writer.addAttribute("table:style-name", m_style->saveOdf(styles));
    saveColumns(writer, styles);
    saveRows(writer, styles);
    writer.endElement();
}

/// 0 as long as a column has no width of its own.
qreal VyTable::width() const
{
    qreal sum = 0;
    for (const auto &[index, column] : m_columns) {
        const qreal width = column.style() ? column.style()->width() : 0;
        if (width <= 0)
            return 0;
        sum += width;
    }
    // Columns that the table has but nobody touched have no width either. If cells reach column 2
    // and just columns 0 and 1 have widths, the result is 0.
    return int(m_columns.size()) == m_columnCount ? sum : 0;
}

void VyTable::saveColumns(VyXmlWriter &writer, VyGenStyles &styles) const
{
    // A table without columns is written with one.
    const int count = std::max(1, m_columnCount);
    const auto styleName = [&](const VyColumn &column) { return column.style() ? column.style()->saveOdf(styles) : QString(); };
    const auto write = [&](const QString &style, int repeat) {
        // Happens when column 0 has a style: the unstyled run that everything starts with is then
        // empty.
        if (repeat == 0)
            return;
        writer.startElement("table:table-column");
        if (!style.isEmpty())
            writer.addAttribute("table:style-name", style);
        addRepeat(writer, "table:number-columns-repeated", repeat);
        writer.endElement();
    };
    // Runs of equal columns; those that nobody touched have no style.
    QString runStyle;
    int runStart = 0;
    // Ends the run at this column if the style changes. With five columns of which 1 and 2 share a
    // style, this writes one plain column, two styled and two plain.
    const auto continueWith = [&](int column, const QString &style) {
        if (style == runStyle)
            return;
        write(runStyle, column - runStart);
        runStyle = style;
        runStart = column;
    };
    int next = 0;
    for (const auto &[index, column] : m_columns) {
        if (index > next)
            continueWith(next, QString());
        continueWith(index, styleName(column));
        next = index + 1;
    }
    if (next < count)
        continueWith(next, QString());
    write(runStyle, count - runStart);
}

// Writes the rows from top to bottom, with the header rows in a group of their own. The cell
// writer lives through the whole loop, since it carries the spans from row to row.
void VyTable::saveRows(VyXmlWriter &writer, VyGenStyles &styles) const
{
    static const std::map<int, VyCell> noCells;
    const int rowCount = std::max(1, m_rowCount);
    const int headerRowCount = std::min(m_headerRowCount, rowCount);
    CellWriter cellWriter{writer, styles, rowCount, std::max(1, m_columnCount), m_gapParagraph};
    for (int row = 0; row < rowCount;) {
        if (row == 0 && headerRowCount > 0)
            writer.startElement("table:table-header-rows");
        // Finds this row or, if it has nothing, the next one that does. The second case gives the
        // end of the gap below.
        const auto cells = m_cells.lower_bound(row);
        const auto format = m_rows.lower_bound(row);
        const bool hasCells = cells != m_cells.end() && cells->first == row;
        const bool hasFormat = format != m_rows.end() && format->first == row;

        // Rows without anything of their own are written as one.
        int end = row + 1;
        if (!hasCells && !hasFormat) {
            // A repeated row must not reach across the end of the header or of a span, since the
            // rows behind it are written differently. With ten empty rows and two header rows,
            // this gives one element for rows 0 and 1 and one for 2 to 9.
            end = std::min(row < headerRowCount ? headerRowCount : rowCount, cellWriter.endOfFirstSpan(row));
            if (cells != m_cells.end())
                end = std::min(end, cells->first);
            if (format != m_rows.end())
                end = std::min(end, format->first);
        }

        writer.startElement("table:table-row");
        if (hasFormat && format->second.style()) {
            const QString style = format->second.style()->saveOdf(styles);
            if (!style.isEmpty())
                writer.addAttribute("table:style-name", style);
        }
        addRepeat(writer, "table:number-rows-repeated", end - row);
        cellWriter.writeRow(row, hasCells ? cells->second : noCells);
        writer.endElement();
        row = end;
        // The row is at least 1 here, so without header rows this does not match and no group is
        // closed that was not opened.
        if (row == headerRowCount)
            writer.endElement();
    }
}
