// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxSlideTable.h"
#include "PptxXmlSlideReader.h"

#include <BuiltInTableStyles.h>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <RevaZivDrawingTableStyleReader.h>
#include <RevaZivImport.h>
#include <Units.h>
#include <Utils.h>
#include <VyCellStyle.h>
#include <VyGenStyles.h>
#include <VyRawCellChild.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;

namespace
{
// Reads a DrawingML table into a table model and writes it to the body. read_tbl() creates
// m_table, which the other methods share; its row and column counters tell which cell is being
// read. The grid sets column widths, then rows and cells add text, spans and local styles. Only
// when all rows are known are the table style, its roles and the local styles joined into cell
// styles and the table saved. Along the way text heights are estimated, so that m_tableHeight
// allows for rows that grow.
constexpr int widestSpan = 1000; // a slide has room for no more
// In EMU. The limit of 1073741824 still fits into an int, which m_tableHeight is.
constexpr qint64 tallestTable = 1 << 30;
using Roles = DrawingTableStyleConverterProperties;

/// In points, and about so: only who lays out the text knows it.
double heightOfText(const QString &markup, double fontSize, double width)
{
    constexpr double letterWidth = 0.45, lineHeight = 1.15; // in sizes of the font
    static const QRegularExpression tags("<[^>]*>");
    // At 18 points and a width of 162 a line holds 162 / 8.1 = 20 letters. The lower bound of one
    // letter covers margins that leave no width at all.
    const double lettersInLine = qMax(1.0, width / (letterWidth * fontSize));
    QStringList paragraphs = markup.split("</text:p>");
    // Splitting empty markup still gives one piece, so there is something to remove, and the
    // height becomes 0.
    paragraphs.removeLast(); // what stands behind them
    int lines = 0;
    // An empty paragraph counts as one line. With 20 letters in a line, 45 letters make 1 +
    // int(2.25) = 3 lines, or 3 * 1.15 * 18 = 62.1 points.
    for (QString &paragraph : paragraphs)
        lines += 1 + int(paragraph.remove(tags).size() / lettersInLine);
    return lines * lineHeight * fontSize;
}
}

bool PptxXmlSlideReader::insideStyledTable() const
{
    return m_table && m_table->style;
}

/// A cell's style says these for its text, unless the text has its own.
void PptxXmlSlideReader::leaveToTableStyle(VyGenStyle &textStyle) const
{
    // Call it only where insideStyledTable() holds, since the table and its style are used without
    // a check.
    for (const char *property : {"fo:color", "fo:font-weight", "fo:font-style"})
        textStyle.removeProperty(property);
    // The typeface goes only if the style for the whole table names one; otherwise the text would
    // be left without any.
    const TableStyleProperties *wholeTable = m_table->style->properties(DrawingTableStyle::WholeTbl);
    if (wholeTable && !wholeTable->textStyle.property("fo:font-family").isEmpty())
        textStyle.removeProperty("fo:font-family");
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_tbl()
{
    // Must come before a:tblPr is read, because read_tableStyleId() looks the style up among the
    // loaded ones.
    loadTableStyles();
    // Unlike m_table this stays after the table is done, so it has to start from 0 for each table.
    m_tableHeight = 0;
    m_table = std::make_unique<PptxSlideTable>(QStringLiteral("Table%1").arg(++m_tableCount));
    static constexpr ElementReader<PptxXmlSlideReader> readers[] = {
        {"a:tblPr", &PptxXmlSlideReader::read_tblPr},
        {"a:tblGrid", &PptxXmlSlideReader::read_tblGrid},
        {"a:tr", &PptxXmlSlideReader::read_tr},
    };
    const Status status = readElement("a:tbl", [this] { return readBy(readers); });
    // Styles wait until all rows are read, since the last row and column are not known earlier,
    // and they must be set before the table is saved.
    if (status == VyFilter::StatusOk) {
        applyTableStyle();
        m_table->table.saveOdf(*m_bodyWriter, *m_mainStyles);
    }
    // Done after a failure too, so that insideStyledTable() is false for the shapes that follow.
    m_table.reset();
    return status;
}

/// Without them tables have only what their cells say.
void PptxXmlSlideReader::loadTableStyles()
{
    if (m_tableStylesLoaded)
        return;
    // Set before the loading, so a part that can't be read is not tried again for the next table.
    m_tableStylesLoaded = true;
    const QString part = m_slide->presentation.tableStylesFilePath;
    QString path, file;
    Utils::splitPathAndFile(part, &path, &file);
    DrawingMLTheme colors = theme();
    RevaZivDrawingTableStyleReaderContext context(m_slide->import, path, file, &colors, &m_tableStyles, m_slide->colorMap);
    RevaZivDrawingTableStyleReader reader(this);
    m_slide->import->loadAndParseDocument(&reader, part, &context);
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_tblPr()
{
    struct Flag {
        const char *attribute;
        Roles::Role role;
    };
    // clang-format off
    constexpr Flag flags[] = {{"bandCol", Roles::ColumnBanded}, {"bandRow", Roles::RowBanded}, {"firstCol", Roles::FirstCol},
                              {"firstRow", Roles::FirstRow},    {"lastCol", Roles::LastCol},   {"lastRow", Roles::LastRow}};
    // clang-format on
    for (const Flag &flag : flags)
        m_table->roles.setFlag(flag.role, Utils::convertBooleanAttr(attributeValueString(attributes(), flag.attribute)));
    return readElement("a:tblPr", [this] { return isElement("a:tableStyleId") ? read_tableStyleId() : VyFilter::StatusOk; });
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_tableStyleId()
{
    const QString id = readElementText(SkipChildElements).trimmed();
    // A style the presentation doesn't define is looked up among the built-in ones. It goes into
    // the same map, so a second table with this id finds it there.
    if (!m_tableStyles.contains(id)) {
        DrawingMLTheme colors = theme();
        RevaZivDrawingTableStyleReaderContext context(m_slide->import, QString(), QString(), &colors, &m_tableStyles, m_slide->colorMap);
        RevaZivDrawingTableStyleReader reader(this);
        reader.addData(builtInTableStyle(id));
        reader.read(&context);
    }
    // Null for an id that is still unknown; the table then counts as unstyled.
    m_table->style = m_tableStyles.value(id);
    return VyFilter::StatusOk;
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_tblGrid()
{
    return readElement("a:tblGrid", [this] { return isElement("a:gridCol") ? read_gridCol() : VyFilter::StatusOk; });
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_gridCol()
{
    const auto style = VyColumnStyle::create();
    // EMU become points: a width of 914400 gives 72.
    style->setWidth(attributes().value("w").toDouble() / emuPerPoint);
    m_table->table.columnAt(m_table->column++)->setStyle(style);
    return VyFilter::StatusOk;
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_tr()
{
    int height = 0;
    requireAttribute(attributes(), "h");
    toInt(attributeValueString(attributes(), "h"), height, "tr@h");
    const auto style = VyRowStyle::create();
    style->setHeight(height / emuPerPoint);
    style->setHeightType(VyRowStyle::ExactHeight); // programs for presentations know no other, and let rows grow all the same
    m_table->table.rowAt(m_table->row)->setStyle(style);
    // Column and text height belong to one row. The column counter also still stands behind the
    // grid or the row before.
    m_table->column = 0;
    m_table->textHeight = 0;
    const Status status = readElement("a:tr", [this] { return isElement("a:tc") ? read_tc() : VyFilter::StatusOk; });
    // If h is 370840 and the text needs 62.1 points, the row counts with 788670 EMU. The row style
    // itself keeps the height from the file.
    const qint64 needed = qint64(m_table->textHeight * emuPerPoint); // readers would take it from the other rows
    // The sum is made in 64 bits and limited before it goes back into an int, so huge heights
    // can't overflow.
    m_tableHeight = int(qMin(m_tableHeight + qMax(qint64(height), needed), tallestTable));
    ++m_table->row;
    return status;
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_tc()
{
    VyCell *cell = m_table->table.cellAt(m_table->row, m_table->column);
    const QXmlStreamAttributes attributes = this->attributes();
    // Text that is no number gives 0 and so a span of 1.
    if (attributes.hasAttribute("gridSpan"))
        cell->setColumnSpan(qBound(1, attributes.value("gridSpan").toInt(), widestSpan));
    if (attributes.hasAttribute("rowSpan"))
        cell->setRowSpan(qBound(1, attributes.value("rowSpan").toInt(), widestSpan));
    cell->setCovered(readBooleanAttr("vMerge") || readBooleanAttr("hMerge"));

    QString markup;
    const auto readChild = [&] {
        if (isElement("a:tcPr"))
            read_tcPr();
        if (!isElement("a:txBody"))
            return;
        // The buffer keeps the text out of the body, where it would stand before the table. The
        // markup is needed twice, for the cell and for measuring.
        Utils::XmlWriteBuffer text;
        {
            Utils::BodyWriterScope scope(text, m_bodyWriter);
            read_DrawingML_txBody(TxBodyPlain);
        }
        text.releaseWriter(markup);
        cell->appendChild(new VyRawCellChild(markup.toUtf8()));
    };
    const Status status = readElement("a:tc", readChild);
    // Waits for the end of the cell, because a:tcPr with the margins stands behind the text. Cells
    // over several rows are left out, as their text doesn't have to fit into this row.
    if (cell->rowSpan() == 1 && !cell->isCovered())
        makeRoomFor(markup, cell->columnSpan());
    // Moves by one even after a wide cell: the file lists the covered cells too, so gridSpan="2"
    // is followed by a cell with hMerge.
    ++m_table->column;
    return status;
}

void PptxXmlSlideReader::makeRoomFor(const QString &markup, int columnCount)
{
    const TableStyleProperties *const own = m_table->localStyles.localStyle(m_table->row, m_table->column);
    // Starts below zero, and the columns are added to it: one column of 72 points with margins of
    // 7.2 leaves 57.6 for the text. Without a:tcPr there is no local style and no margin is taken
    // off.
    double width = own ? -own->leftMargin - own->rightMargin : 0;
    for (int column = m_table->column; column < m_table->column + columnCount; ++column) {
        const auto style = m_table->table.columnAt(column)->style();
        width += style ? style->width() : 0;
    }
    const double size = m_maxParagraphFontSize > 0 ? m_maxParagraphFontSize : defaultFontSize();
    const double height = heightOfText(markup, size, width) + (own ? own->topMargin + own->bottomMargin : 0);
    // The tallest cell decides for the row.
    m_table->textHeight = qMax(m_table->textHeight, height);
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_tcPr()
{
    using P = TableStyleProperties;
    auto properties = std::make_unique<P>();
    properties->target = P::Cell;
    const QXmlStreamAttributes attributes = this->attributes();

    struct Margin {
        const char *attribute;
        P::Property property;
        qreal P::*value;
        int usual; // EMU
    };
    constexpr Margin margins[] = {{"marL", P::LeftMargin, &P::leftMargin, 91440},
                                  {"marR", P::RightMargin, &P::rightMargin, 91440},
                                  {"marT", P::TopMargin, &P::topMargin, 45720},
                                  {"marB", P::BottomMargin, &P::bottomMargin, 45720}};
    // A margin that isn't given keeps its usual value, 91440 EMU or 7.2 points at the sides and
    // half of that above and below. It is marked as set all the same.
    for (const Margin &margin : margins) {
        int emu = margin.usual;
        toInt(attributeValueString(attributes, margin.attribute), emu, margin.attribute);
        (*properties).*margin.value = emu / emuPerPoint;
        properties->setProperties |= margin.property;
    }
    static const QHash<QString, QString> anchors{{"t", "top"}, {"ctr", "middle"}, {"b", "bottom"}};
    properties->verticalAlign = anchors.value(attributeValueString(attributes, "anchor"), "top");
    properties->setProperties |= P::VerticalAlign;
    static const QHash<QString, QString> directions{{"vert", "tb-rl"}, {"vert270", "bt-lr"}, {"eaVert", "tb-rl"}};
    // Directions not in the table give an empty string, and the property then stays unset.
    properties->writingMode = directions.value(attributeValueString(attributes, "vert"));
    properties->setProperties |= properties->writingMode.isEmpty() ? 0 : P::WritingMode;

    struct Border {
        const char *element;
        P::Property property;
        VyBorder::BorderData P::*data;
    };
    static constexpr Border borders[] = {{"a:lnL", P::LeftBorder, &P::left},
                                         {"a:lnR", P::RightBorder, &P::right},
                                         {"a:lnT", P::TopBorder, &P::top},
                                         {"a:lnB", P::BottomBorder, &P::bottom}};
    const auto readChild = [&] {
        for (const Border &border : borders) {
            if (!isElement(border.element))
                continue;
            const DrawingLine line = readLine();
            // Marked even if the line has no valid colour. The border data then stays as it was
            // created, but the cell still counts as having a say on this side.
            properties->setProperties |= border.property;
            if (line.color().isValid())
                (*properties).*border.data = cellBorder(line);
        }
        if (DrawingFill::isFillElement(name()))
            properties->fill(readPlainFill());
        if (isElement("a:blipFill")) {
            // Reading the picture changes the current draw style, which belongs to what surrounds
            // the table, so it is put back afterwards.
            const QScopedValueRollback<VyGenStyle> tableStyle(*m_currentDrawStyle);
            m_imagePath.clear();
            read_blipFill();
            // The path is emptied before and after, so that neither an earlier picture gets into
            // this cell nor this one into a later shape.
            if (const QString picture = std::exchange(m_imagePath, QString()); !picture.isEmpty())
                m_table->pictures[{m_table->row, m_table->column}] = m_mainStyles->insert(pictureFilling(picture), "picture");
        }
    };
    const Status status = readElement("a:tcPr", readChild);
    // Filed under the counters of the current cell, so it must happen before read_tc() moves the
    // column on.
    m_table->localStyles.setLocalStyle(properties.release(), m_table->row, m_table->column);
    return status;
}

void PptxXmlSlideReader::applyTableStyle()
{
    VyTable &table = m_table->table;
    DrawingTableStyleConverterProperties properties;
    // Size and roles together tell which cells are in the last row, the last column or a band.
    properties.setRowCount(table.rowCount());
    properties.setColumnCount(table.columnCount());
    properties.setRoles(m_table->roles);
    properties.setLocalStyles(m_table->localStyles);
    const DrawingTableStyleConverter converter(properties, m_table->style);
    for (int row = 0; row < table.rowCount(); ++row) {
        for (int column = 0; column < table.columnCount(); ++column) {
            VyCell *cell = table.cellAt(row, column);
            auto style = converter.style(row, column, {cell->rowSpan(), cell->columnSpan()});
            if (!style)
                style = VyCellStyle::create(); // cells without a style are painted by those who read them
            style->setOnSlide(true);
            // Cells without a picture get an empty name from the lookup.
            style->setPicture(m_table->pictures.value({row, column}));
            cell->setStyle(style);
        }
    }
}
