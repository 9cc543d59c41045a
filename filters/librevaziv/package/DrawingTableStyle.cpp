// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingTableStyle.h"

#include "DrawingLine.h"

#include <VyCellStyle.h>

namespace REVAZIV
{
using Part = DrawingTableStyle;
using Roles = DrawingTableStyleConverterProperties;

// Works out how one cell of a table looks from everything that applies to it. Lines and fills are
// first turned into TableStyleProperties, whose flags tell which values are set. For a cell,
// areasOf lists the records that concern it from the general to the special, with the rows and
// columns each covers, and style applies them in this order, so that a later record replaces just
// the properties it sets. The converter doesn't own the table style or the local default; both
// must outlive it.
VyBorder::BorderData cellBorder(const DrawingLine &line, const QColor &placeholder)
{
    const LineDash dash = line.dash();
    const QColor color = line.color(placeholder);
    VyBorder::BorderData border;
    // A pattern counts as dashed if its first dash is longer than 1, otherwise as dotted.
    border.style = line.isNone() ? VyBorder::NoBorder : (dash.isSolid() ? VyBorder::Solid : (dash.length1 > 1 ? VyBorder::Dashed : VyBorder::Dotted));
    // A line without a usable colour becomes black, and one without a positive width gets the
    // width 1.
    border.outerPen = border.innerPen = QPen(color.isValid() ? color : QColor(Qt::black), line.width().value_or(0) > 0 ? *line.width() : 1);
    return border;
}

void TableStyleProperties::setBackground(const QColor &color)
{
    if (!color.isValid())
        return;
    backgroundColor = color;
    setProperties |= BackgroundColor;
}

void TableStyleProperties::fill(const DrawingFill &fill)
{
    // No fill is passed on as transparent, which is a valid colour and so hides the background of
    // a more general part. An invalid colour would let that background show.
    setBackground(fill.isNone() ? QColor(Qt::transparent) : fill.color());
}

DrawingTableStyle::DrawingTableStyle()
    : tableFormat(VyTblStyle::create())
{
}

// Takes ownership and replaces an earlier record of the type. If the same record is already held,
// nothing must happen: a second shared pointer made from the raw one would delete it twice.
void DrawingTableStyle::addProperties(Type type, TableStyleProperties *owned)
{
    if (m_properties.value(type).data() != owned)
        m_properties.insert(type, QSharedPointer<TableStyleProperties>(owned));
}

void LocalTableStyles::setLocalStyle(TableStyleProperties *owned, int row, int column)
{
    // The same guard against a second owner as in addProperties.
    if (localStyle(row, column) != owned)
        m_styles.insert({row, column}, QSharedPointer<TableStyleProperties>(owned));
}

DrawingTableStyleConverter::DrawingTableStyleConverter(const DrawingTableStyleConverterProperties &properties, DrawingTableStyle *style)
    : m_table(properties)
    , m_style(style)
{
}

// The order of the calls to add decides what wins. Records that don't exist are skipped.
QVector<DrawingTableStyleConverter::Area> DrawingTableStyleConverter::areasOf(int row, int column) const
{
    const int lastRow = m_table.rowCount - 1, lastColumn = m_table.columnCount - 1;
    QVector<Area> areas;
    const auto add = [&](const TableStyleProperties *properties, int r1, int r2, int c1, int c2) {
        if (properties)
            areas.append({properties, r1, r2, c1, c2});
    };
    if (m_style) {
        const auto part = [&](Part::Type type) { return m_style->properties(type); };
        // These flags also count as 0 or 1 below. With a first row, row 0 has no band, row 1 gets
        // (1 - 1) % 2 = 0, the first band, and row 2 the second.
        const bool firstRow = m_table.roles & Roles::FirstRow, firstCol = m_table.roles & Roles::FirstCol;
        add(part(Part::WholeTbl), 0, lastRow, 0, lastColumn);
        if (m_table.roles & Roles::RowBanded && row >= firstRow)
            add(part((row - firstRow) % 2 ? Part::Band2Horizontal : Part::Band1Horizontal), row, row, 0, lastColumn);
        if (m_table.roles & Roles::ColumnBanded && column >= firstCol)
            add(part((column - firstCol) % 2 ? Part::Band2Vertical : Part::Band1Vertical), 0, lastRow, column, column);

        // `inRow` and `inColumn` tell whether the cell belongs to the part; `wholeRow` and
        // `wholeColumn` tell how far the part reaches beyond the cell.
        struct Special {
            Roles::Role role;
            Part::Type type;
            bool inRow, inColumn, wholeRow, wholeColumn;
        };
        const bool top = row == 0, bottom = row == lastRow, left = column == 0, right = column == lastColumn;
        // Rows come after columns and corners after both, so the top left cell takes the first
        // row's values over those of the first column, and the corner's over either.
        const Special specials[] = {{Roles::FirstCol, Part::FirstCol, true, left, false, true},
                                    {Roles::LastCol, Part::LastCol, true, right, false, true},
                                    {Roles::FirstRow, Part::FirstRow, top, true, true, false},
                                    {Roles::LastRow, Part::LastRow, bottom, true, true, false},
                                    {Roles::NwCell, Part::NwCell, top, left, false, false},
                                    {Roles::NeCell, Part::NeCell, top, right, false, false},
                                    {Roles::SwCell, Part::SwCell, bottom, left, false, false},
                                    {Roles::SeCell, Part::SeCell, bottom, right, false, false}};
        for (const Special &special : specials) {
            if (m_table.roles & special.role && special.inRow && special.inColumn)
                add(part(special.type), special.wholeColumn ? 0 : row, special.wholeColumn ? lastRow : row, special.wholeRow ? 0 : column,
                    special.wholeRow ? lastColumn : column);
        }
    }
    // What the table itself says lies above its style: first the default for all cells, then the
    // row, stored under column -1, then the cell.
    add(m_table.localDefault, 0, lastRow, 0, lastColumn);
    add(m_table.localStyles.localStyle(row, -1), row, row, 0, lastColumn);
    add(m_table.localStyles.localStyle(row, column), row, row, column, column);
    return areas;
}

QSharedPointer<VyCellStyle> DrawingTableStyleConverter::style(int row, int column, const QPair<int, int> &rowAndColumnSpan) const
{
    using P = TableStyleProperties;
    // A span of 0 counts as 1. A cell in row 1 that spans 2 rows ends in row 1 + 2 - 1 = 2.
    const int bottomRow = row + qMax(1, rowAndColumnSpan.first) - 1;
    const int rightColumn = column + qMax(1, rowAndColumnSpan.second) - 1;
    const QSharedPointer<VyCellStyle> cell = VyCellStyle::create();
    VyGenStyle paragraph(VyGenStyle::ParagraphAutoStyle, "paragraph"), text(VyGenStyle::TextAutoStyle, "text");

    for (const Area &area : areasOf(row, column)) {
        const P &p = *area.properties;
        // On the edge of the area the outer border applies, elsewhere the inside one. In a
        // whole-table area of three rows, the cell in row 0 takes `top` for its upper side and
        // that in row 1 takes `insideH`. If the flag for the chosen one isn't set, the border from
        // a more general area stays.
        const auto border = [&](VyCellStyle::Side side, bool atEdge, int outer, const VyBorder::BorderData &outerData, int inner,
                                const VyBorder::BorderData &innerData) {
            if (p.setProperties & (atEdge ? outer : inner))
                cell->setBorder(side, atEdge ? outerData : innerData);
        };
        border(VyCellStyle::Top, row <= area.firstRow, P::TopBorder, p.top, P::InsideHBorder, p.insideH);
        // Uses the last row that the cell covers, so that a merged cell reaching the end of the
        // area gets the outer border.
        border(VyCellStyle::Bottom, bottomRow >= area.lastRow, P::BottomBorder, p.bottom, P::InsideHBorder, p.insideH);
        border(VyCellStyle::Left, column <= area.firstColumn, P::LeftBorder, p.left, P::InsideVBorder, p.insideV);
        border(VyCellStyle::Right, rightColumn >= area.lastColumn, P::RightBorder, p.right, P::InsideVBorder, p.insideV);
        if (p.setProperties & P::Tl2brBorder)
            cell->setBorder(VyCellStyle::TopLeftToBottomRight, p.tl2br);
        if (p.setProperties & P::Tr2blBorder)
            cell->setBorder(VyCellStyle::BottomLeftToTopRight, p.tr2bl);

        if (p.setProperties & P::BackgroundColor)
            cell->setBackgroundColor(p.backgroundColor);
        // The record holds percent, while the cell is given a share of 1: 50 becomes 0.5.
        if (p.setProperties & P::BackgroundOpacity)
            cell->setBackgroundOpacity(p.backgroundOpacity / 100);
        if (p.setProperties & P::TopMargin)
            cell->setPadding(VyCellStyle::Top, p.topMargin);
        if (p.setProperties & P::RightMargin)
            cell->setPadding(VyCellStyle::Right, p.rightMargin);
        if (p.setProperties & P::BottomMargin)
            cell->setPadding(VyCellStyle::Bottom, p.bottomMargin);
        if (p.setProperties & P::LeftMargin)
            cell->setPadding(VyCellStyle::Left, p.leftMargin);
        if (p.setProperties & P::VerticalAlign)
            cell->setVerticalAlign(p.verticalAlign);
        if (p.setProperties & P::WritingMode)
            cell->setWritingMode(p.writingMode);
        if (p.setProperties & P::GlyphOrientation)
            cell->setGlyphOrientation(p.glyphOrientation);
        // Paragraph and text properties gather over all areas and are handed to the cell once,
        // after the loop.
        VyGenStyle::copyPropertiesFromStyle(p.paragraphStyle, paragraph, VyGenStyle::ParagraphType);
        VyGenStyle::copyPropertiesFromStyle(p.textStyle, text, VyGenStyle::TextType);
    }
    cell->setParagraphStyle(paragraph);
    cell->setTextStyle(text);
    return cell;
}
}
