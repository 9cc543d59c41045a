// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LettrelTableHandler.h"

#include "Conversion.h"
#include "Document.h"
#include "LettrelTextHandler.h"
#include "Table.h"

#include <MarkupBuffer.h>
#include <Numeral.h>
#include <VyGenStyles.h>
#include <VyOdfGraphicStyles.h>
#include <VyXmlWriter.h>

using namespace WordBin;
using namespace WordBin::Word97;
using Conversion::twipsToPoints;

namespace
{
// Turns a table whose rows were collected beforehand into ODF markup. write() has the cells
// arranged, writes the columns and replays the rows, which come back as calls of tableRowStart(),
// tableCellStart() and tableRowEnd(). These share m_open, the table being written with its current
// row and cell; it is set aside while another table is written within a cell. The text of a cell
// goes through a NestedText that lives from tableCellStart() to closeCell() and has to be gone
// before the cell's element ends. framed() puts finished markup of a floating table into a text
// frame.
struct CellSide {
    // Members of TC by pointer, so that one loop can treat the sides alike.
    BRC TC::*border;
    // Null for the diagonals, as is the padding; neither may be used for those.
    qint32 TC::*margin;
    const char *name, *special, *widths, *padding;
};
constexpr CellSide cellSides[] = {
    {&TC::brcTop, &TC::dyaTop, "fo:border-top", "orvanta:specialborder-top", "style:border-line-width-top", "fo:padding-top"},
    {&TC::brcLeft, &TC::dxaLeft, "fo:border-left", "orvanta:specialborder-left", "style:border-line-width-left", "fo:padding-left"},
    {&TC::brcBottom, &TC::dyaBottom, "fo:border-bottom", "orvanta:specialborder-bottom", "style:border-line-width-bottom", "fo:padding-bottom"},
    {&TC::brcRight, &TC::dxaRight, "fo:border-right", "orvanta:specialborder-right", "style:border-line-width-right", "fo:padding-right"},
};
// Same layout as above, for addBorder() alone, which reads neither margin nor padding.
constexpr CellSide diagonals[] = {
    {&TC::brcTL2BR, nullptr, "style:diagonal-tl-br", "orvanta:specialborder-tl-br", "style:diagonal-tl-br-widths", nullptr},
    {&TC::brcTR2BL, nullptr, "style:diagonal-bl-tr", "orvanta:specialborder-tr-bl", "style:diagonal-bl-tr-widths", nullptr},
};

// Adds up to three properties: the border itself, and the special kind and the line widths where
// the conversion has something to say about them.
void addBorder(VyGenStyle &style, const CellSide &side, const BRC &border)
{
    style.addProperty(side.name, border.brcType == 0 ? QStringLiteral("none") : Conversion::setBorderAttributes(border));
    if (const QString special = Conversion::borderOrvantaAttributes(border); !special.isEmpty())
        style.addProperty(side.special, special);
    if (const QString widths = Conversion::borderLineWidths(border); !widths.isEmpty())
        style.addProperty(side.widths, widths);
}
}

LettrelTableHandler::LettrelTableHandler(Document &document)
    : m_document(document)
{
}

// Defined here because the header only declares NestedText, which the unique_ptr in OpenTable must
// be able to delete.
LettrelTableHandler::~LettrelTableHandler() = default;

// Writes nothing at all for a table without columns, which framed() in turn recognises by its
// empty markup.
void LettrelTableHandler::write(Lettrel::Table &table, VyXmlWriter &writer)
{
    // Has to come first: the styles, the columns and the rows below rely on the edges and places
    // of the cells.
    table.arrangeCells();
    if (table.edges().size() < 2)
        return; // without any cell
    const QString style = insertTableStyle(table);
    writer.startElement("table:table");
    writer.addAttribute("table:style-name", style);

    OpenTable outer = std::move(m_open);
    // Moving leaves the plain pointers and numbers as they were, so a fresh state is needed for
    // the row count to start at -1 again.
    m_open = OpenTable();
    m_open.table = &table;
    m_open.writer = &writer;
    writeColumns(style);
    for (int row = 0; row < table.rowCount(); ++row)
        table.replayRow(row);
    // If the last row is a heading, too, no later row has closed the group of heading rows.
    if (m_open.isInHeading)
        writer.endElement();
    m_open = std::move(outer);

    writer.endElement();
}

// With no table in m_open the calls for rows and cells return at once, and just the text gets
// through. Without the fresh state, such a row inside a cell would write its rows and cells into
// the outer table.
void LettrelTableHandler::writeTextOnly(const TableRowFunctor &row)
{
    OpenTable outer = std::move(m_open);
    m_open = OpenTable();
    row();
    m_open = std::move(outer);
}

QString LettrelTableHandler::framed(const Lettrel::Table &table, const QString &markup)
{
    if (markup.isEmpty())
        return markup;
    const TAP &tap = table.properties();
    VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic", QString::fromLatin1(frameStyle));
    style.setAutoStyleInStylesDotXml(m_document.text().isInStylesDotXml());
    // Without wrapping it is "none"; otherwise a position of -8 gives "left", 0 gives "right" and
    // another one, such as 720, "parallel".
    style.addProperty("style:wrap", !tap.fWrap ? "none" : (tap.dxaAbs == -8 ? "left" : (tap.dxaAbs != 0 ? "parallel" : "right")));
    if (tap.fWrap)
        style.addProperty("style:number-wrapped-paragraphs", "no-limit");
    style.addPropertyPt("fo:margin-left", twipsToPoints(tap.dxaFromText));
    style.addPropertyPt("fo:margin-right", twipsToPoints(tap.dxaFromTextRight));
    style.addPropertyPt("fo:margin-top", twipsToPoints(tap.dyaFromText));
    style.addPropertyPt("fo:margin-bottom", twipsToPoints(tap.dyaFromTextBottom));
    style.addProperty("fo:padding", "0pt");
    style.addProperty("fo:border", "none");
    VyOdfGraphicStyles::saveClearFill(style);
    style.addProperty("style:horizontal-pos", Conversion::horizontalPosition(tap.dxaAbs));
    style.addProperty("style:vertical-pos", Conversion::verticalPosition(tap.dyaAbs));
    // The relation is an empty string, not null, where there is nothing to write.
    if (const char *relation = Conversion::verticalRelation(tap.pcVert); *relation)
        style.addProperty("style:vertical-rel", relation);
    if (const char *relation = Conversion::horizontalRelation(tap.pcHorz); *relation)
        style.addProperty("style:horizontal-rel", relation);
    style.addProperty("draw:auto-grow-height", "true");
    style.addProperty("draw:wrap-influence-on-position", "once-successive"); // or the text below may stand behind the table

    const QVector<int> &edges = table.edges();
    MarkupBuffer frame;
    VyXmlWriter &writer = *frame.writer();
    writer.startElement("draw:frame");
    writer.addAttribute("draw:style-name", m_document.styles().insert(style, QStringLiteral("fr")));
    writer.addAttribute("text:anchor-type", "paragraph");
    writer.addAttributePt("svg:width", twipsToPoints(edges.last() - edges.first()));
    // A distance is written only where the position is a measured one. The table may begin beside
    // its reference point: with a first edge of -108 and a position of 720, the frame starts at
    // 612 twips, or 30.6pt.
    if (qstrcmp(Conversion::horizontalPosition(tap.dxaAbs), "from-left") == 0)
        writer.addAttributePt("svg:x", twipsToPoints(edges.first() + tap.dxaAbs));
    if (qstrcmp(Conversion::verticalPosition(tap.dyaAbs), "from-top") == 0)
        writer.addAttributePt("svg:y", twipsToPoints(tap.dyaAbs));
    writer.startElement("draw:text-box");
    writer.addCompleteElement(markup);
    writer.endElement();
    writer.endElement();
    return frame.text();
}

// Expects at least two edges, which write() has checked.
QString LettrelTableHandler::insertTableStyle(const Lettrel::Table &table)
{
    constexpr const char *alignments[] = {"left", "center", "right"};
    const TAP &tap = table.properties();
    const QVector<int> &edges = table.edges();
    VyGenStyle style(VyGenStyle::TableAutoStyle, "table");
    style.setAutoStyleInStylesDotXml(m_document.text().isInStylesDotXml());
    style.addProperty("style:writing-mode", tap.fBiDi ? "rl-tb" : "lr-tb");
    // A floating table fills its frame from side to side. An alignment beyond the three known ones
    // falls back to "left".
    style.addProperty("table:align", table.isFloating() ? "margins" : (tap.jc < std::size(alignments) ? alignments[tap.jc] : "left"));
    style.addPropertyPt("style:width", twipsToPoints(edges.last() - edges.first()));
    style.addProperty("table:border-model", "collapsing");
    // A floating table gets its place from the frame around it. It also leaves a pending page
    // break alone, which startPage() would use up for this style.
    if (!table.isFloating()) {
        style.addPropertyPt("fo:margin-left", twipsToPoints(tap.rgdxaCenter.first()));
        m_document.text().startPage(style);
    }
    // Each table has columns of its own, which are named after its style.
    return m_document.styles().insert(style, QStringLiteral("Table"), VyGenStyles::AllowDuplicates);
}

void LettrelTableHandler::writeColumns(const QString &tableStyle)
{
    const QVector<int> &edges = m_open.table->edges();
    // Edges bound the columns, so three edges make two columns.
    for (int i = 0; i + 1 < edges.size(); ++i) {
        VyGenStyle style(VyGenStyle::TableColumnAutoStyle, "table-column");
        style.setAutoStyleInStylesDotXml(m_document.text().isInStylesDotXml());
        style.addPropertyPt("style:column-width", twipsToPoints(edges[i + 1] - edges[i]));
        m_open.writer->startElement("table:table-column");
        // The name is built on that of the table's style, as in "Table1.A" and "Table1.B", and
        // must be kept as it is. No other table has the same one, since table styles aren't
        // shared.
        m_open.writer->addAttribute("table:style-name", m_document.styles().insert(style, tableStyle + '.' + numeral(i + 1, "A"), VyGenStyles::KeepName));
        m_open.writer->endElement();
    }
}

// Opens the row, and before it opens or closes the group of heading rows where needed. The row's
// properties are kept for the cells that follow.
void LettrelTableHandler::tableRowStart(P<TAP> properties)
{
    if (!m_open.table)
        return;
    m_open.row = properties;
    ++m_open.rowNumber;
    // No cell is open yet; tableCellStart() counts up before it uses the number.
    m_open.cellNumber = -1;
    // Heading rows count from the first row on without a gap. One that comes after an ordinary row
    // is written as an ordinary row.
    if (m_open.rowNumber == 0 && m_open.row->fTableHeader) {
        m_open.writer->startElement("table:table-header-rows");
        m_open.isInHeading = true;
    } else if (m_open.isInHeading && !m_open.row->fTableHeader) {
        m_open.writer->endElement();
        m_open.isInHeading = false;
    }
    m_open.writer->startElement("table:table-row");
    m_open.writer->addAttribute("table:style-name", insertRowStyle());
    // A row may start further right than others: if its first cell is in column 2, two empty cells
    // come before it. A row without cells has no cell 0 to ask for and is filled up in
    // tableRowEnd().
    if (m_open.row->itcMac > 0)
        writeEmptyCells("table:table-cell", m_open.table->cell(m_open.rowNumber, 0).column);
}

// The distance between the cell's outer edges less its margins: 2880 twips with margins of 108 on
// both sides leave 2664. Gives 0 while no cell is open.
int LettrelTableHandler::cellWidth() const
{
    if (!m_open.table || m_open.cellNumber < 0)
        return 0;
    const Lettrel::Table::Cell &cell = m_open.table->cell(m_open.rowNumber, m_open.cellNumber);
    const QVector<int> &edges = m_open.table->edges();
    const TC &properties = m_open.row->rgtc[m_open.cellNumber];
    return edges.value(cell.column + cell.columns) - edges.value(cell.column) - properties.dxaLeft - properties.dxaRight;
}

QString LettrelTableHandler::insertRowStyle()
{
    VyGenStyle style(VyGenStyle::TableRowAutoStyle, "table-row");
    style.setAutoStyleInStylesDotXml(m_document.text().isInStylesDotXml());
    constexpr int leastHeight = 20; // some programs store the smallest one there is for none at all
    // The sign tells the kind: -400 is a height of exactly 20pt, 400 one of at least 20pt.
    // Anything below 20 twips, or 1pt, is left out.
    if (std::abs(m_open.row->dyaRowHeight) >= leastHeight)
        style.addPropertyPt(m_open.row->dyaRowHeight < 0 ? "style:row-height" : "style:min-row-height", twipsToPoints(std::abs(m_open.row->dyaRowHeight)));
    if (m_open.row->fCantSplit)
        style.addProperty("fo:keep-together", "always");
    return m_document.styles().insert(style, QStringLiteral("row"));
}

// Fills the row up to the last column. With four columns and a last cell that covers columns 1 and
// 2, the end is 3 and one empty cell follows. Without cells, the end stays 0 and the whole row is
// filled.
void LettrelTableHandler::tableRowEnd()
{
    if (!m_open.table)
        return;
    closeCell();
    int end = 0;
    if (m_open.row->itcMac > 0) {
        const Lettrel::Table::Cell &last = m_open.table->cell(m_open.rowNumber, m_open.row->itcMac - 1);
        end = last.column + last.columns;
    }
    writeEmptyCells("table:table-cell", m_open.table->edges().size() - 1 - end);
    m_open.writer->endElement();
}

// A count of zero or less writes nothing, so callers needn't check.
void LettrelTableHandler::writeEmptyCells(const char *element, int count)
{
    for (int i = 0; i < count; ++i) {
        m_open.writer->startElement(element);
        m_open.writer->endElement();
    }
}

QString LettrelTableHandler::insertCellStyle(const TC &cell)
{
    constexpr const char *alignments[] = {"top", "middle", "bottom"};
    // Indexed by the lowest three bits, hence eight entries. Null leaves the direction to the
    // default.
    constexpr const char *writingModes[] = {nullptr, "tb-rl", nullptr, "bt-lr", nullptr, "tb-rl", nullptr, nullptr};
    VyGenStyle style(VyGenStyle::TableCellAutoStyle, "table-cell");
    style.setAutoStyleInStylesDotXml(m_document.text().isInStylesDotXml());
    for (const CellSide &side : cellSides) {
        addBorder(style, side, cell.*side.border);
        // Padding can't be negative in ODF, while the margins here can.
        style.addPropertyPt(side.padding, twipsToPoints(qMax(cell.*side.margin, 0)));
    }
    // Unlike the sides, which say "none", a missing diagonal isn't mentioned.
    for (const CellSide &side : diagonals) {
        if ((cell.*side.border).brcType != 0)
            addBorder(style, side, cell.*side.border);
    }
    style.addProperty("style:vertical-align", cell.vertAlign < std::size(alignments) ? alignments[cell.vertAlign] : "top");
    if (const char *mode = writingModes[cell.textFlow & 7])
        style.addProperty("style:writing-mode", mode);
    if (const QString color = Conversion::shadingColor(cell.shd, m_document.text().background()); !color.isEmpty())
        style.addProperty("fo:background-color", color);
    return m_document.styles().insert(style, QStringLiteral("cell"));
}

void LettrelTableHandler::tableCellStart()
{
    if (!m_open.table || m_open.cellNumber + 1 >= m_open.row->itcMac)
        return; // text beyond the last cell belongs to that one
    // Must happen before the number goes up, because closeCell() looks up the cell that is still
    // open.
    closeCell();
    ++m_open.cellNumber;
    const TC &properties = m_open.row->rgtc[m_open.cellNumber];
    const Lettrel::Table::Cell &cell = m_open.table->cell(m_open.rowNumber, m_open.cellNumber);
    // A covered cell is written with its style and text as well, but spans nothing itself.
    m_open.writer->startElement(cell.isCovered ? "table:covered-table-cell" : "table:table-cell");
    m_open.writer->addAttribute("table:style-name", insertCellStyle(properties));
    if (!cell.isCovered && cell.columnSpan > 1)
        m_open.writer->addAttribute("table:number-columns-spanned", cell.columnSpan);
    if (!cell.isCovered && cell.rowSpan > 1)
        m_open.writer->addAttribute("table:number-rows-spanned", cell.rowSpan);
    const QString background = m_document.text().background();
    const QString shading = Conversion::shadingColor(properties.shd, background);
    // Created after the attributes, since text may now go into the element. The colour behind the
    // text is the cell's shading or else that of the surroundings, which was read before this new
    // text became the current one.
    m_open.cellText = std::make_unique<NestedText>(m_document.text(), *m_open.writer, NestedText::Cell, shading.isEmpty() ? background : shading);
}

void LettrelTableHandler::closeCell()
{
    if (!m_open.cellText)
        return;
    // Finishing the nested text may still write paragraphs, floating tables or frames, which
    // belong inside the cell's element.
    m_open.cellText.reset();
    m_open.writer->endElement();
    // A cell that is three columns wide is followed by two covered ones, so that each column of
    // the grid has its element.
    writeEmptyCells("table:covered-table-cell", m_open.table->cell(m_open.rowNumber, m_open.cellNumber).columns - 1);
}
