// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellViewPrivate.h"

#include "ReadableColors.h"
#include "SheetView.h"

#include <ApplicationSettings.h>
#include <CellStorage.h>
#include <Limits.h>
#include <Map.h>
#include <PrintSettings.h>
#include <Region.h>
#include <Sheet.h>
#include <SheetPrint.h>
#include <Value.h>

#include <KColorUtils>
#include <VyViewConverter.h>

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QPainter>
#include <QStyleOptionButton>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
namespace
{
/// Pixels of the device in a point.
double scaleOf(const QPainter &painter)
{
    // The length of what the x axis becomes, so that turning the painter does not change the
    // result: at a scale of 1.5 turned by 90 degrees, m11 is 0 and m12 is 1.5, which still gives
    // 1.5. The vertical scale is not looked at.
    const QTransform transform = painter.deviceTransform();
    return std::hypot(transform.m11(), transform.m12());
}

/// Smaller cells show neither texts nor markers.
constexpr double leastPixels = 2;

// Leaves the painter without a pen and with the brush set, so whatever is drawn next must choose
// its own, as paintText() does.
void fillTriangle(QPainter &painter, const QPointF &a, const QPointF &b, const QPointF &c, const QColor &color)
{
    const QPointF corners[] = {a, b, c};
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawPolygon(corners, 3);
}

// False for an invalid colour, so a cell without a background gets its marks in their usual
// colour.
bool isMostlyRed(const QColor &color)
{
    return color.isValid() && color.red() >= 128 && color.green() < 80 && color.blue() < 80;
}

bool isMostlyBlue(const QColor &color)
{
    return color.isValid() && color.blue() >= 128 && color.green() < 80 && color.red() < 80;
}

bool isDark(const QPalette &palette)
{
    return qGray(palette.color(QPalette::Base).rgb()) < 128;
}

/// The grid that nobody has chosen is as faint on a dark screen as on white paper.
QColor gridColor(const ApplicationSettings &settings, const QPalette &palette)
{
    // Only the untouched default is replaced. A quarter of the way from base to text makes a dark
    // grey of about 64 between black and white. Any other colour is returned as it is, even where
    // it is hard to see.
    const bool isGlaring = isDark(palette) && settings.gridColor() == ApplicationSettings::defaultGridColor;
    return isGlaring ? KColorUtils::mix(palette.color(QPalette::Base), palette.color(QPalette::Text), 0.25) : settings.gridColor();
}

/// A frame's line keeps its width in points, but is sharp and never vanishes on screen.
QPen sharpPen(QPen pen, const QPainter &painter)
{
    // A cosmetic pen counts its width in pixels of the device, so the scale must be multiplied in
    // here. Two points at a scale of 1.5 become 3 pixels; half a point is first raised to a whole
    // one and gives 2 pixels, since 1.5 is rounded up.
    pen.setWidthF(std::max(1.0, std::round(std::max(pen.widthF(), 1.0) * scaleOf(painter))));
    pen.setCosmetic(true);
    pen.setCapStyle(Qt::FlatCap);
    return pen;
}
}

void CellView::paintCellBackground(QPainter &painter, const QRectF &clip, const QPointF &place) const
{
    // The outline is tested rather than the frame, because a leaning cell reaches beyond its
    // frame.
    const QPolygonF outline = d->outline(place);
    if (d->merged || !clip.intersects(outline.boundingRect()))
        return;
    const auto fill = [&](const QBrush &brush) {
        if (!d->isLeaning()) // a trace larger: where two cells meet in the middle of a pixel, one of them must take it
            return painter.fillRect(d->frame.translated(place).adjusted(0, 0, 0.01, 0.01), brush);
        painter.save();
        if (isPrinting(painter))
            painter.setClipping(false); // it leans out of the page's last column
        painter.setPen(Qt::NoPen);
        painter.setBrush(brush);
        painter.drawPolygon(outline);
        painter.restore();
    };
    // Smoothed edges would let a seam shine through between neighbouring fills. Antialiasing is on
    // when the method returns, whatever it was before.
    painter.setRenderHint(QPainter::Antialiasing, false);
    const QBrush brush = d->style.backgroundBrush();
    const QColor color = d->style.backgroundColor();
    // The colour goes beneath the brush and is skipped only where a solid, opaque brush would hide
    // it anyway. A pattern or a translucent brush needs it, as it shows through.
    if (color.isValid() && !(brush.style() == Qt::SolidPattern && brush.isOpaque()))
        fill(color);
    if (brush.style() != Qt::NoBrush)
        fill(brush);
    painter.setRenderHint(QPainter::Antialiasing);
}

void CellView::paintDefaultBorders(QPainter &painter, const QRectF &clip, const QRectF &paintRect, const QPointF &place, const QRect &painted,
                                   const Cell &cell, SheetView *sheetView) const
{
    const Sheet *const sheet = sheetView->sheet();
    const bool isShown = isPrinting(painter) ? sheet->printSettings()->printGrid() : sheet->getShowGrid();
    const QRectF rect = d->frame.translated(place);
    // The grid gives way to a background colour; a cell that has one draws none of these lines.
    if (!isShown || !clip.intersects(rect) || d->style.backgroundColor().isValid())
        return;

    const int column = cell.column();
    const int row = cell.row();
    // The merged counts are of further cells: column 2 with one merged column ends at column 3.
    const int lastOwnColumn = column + cell.mergedXCells();
    const int lastOwnRow = row + cell.mergedYCells();
    const bool isCovered = sheetView->isObscured(cell.cellPosition());
    const QPoint covering = sheetView->obscuringCell(cell.cellPosition());

    Borders borders;
    // The right and lower lines are those of the next cells.
    borders.setFlag(LeftBorder, !isCovered || covering.x() == column);
    // A covered cell draws only lines on the outer edge of the cell that covers it. If the cell in
    // column 2, row 2 covers two columns and two rows, column 2, row 3 draws the left line but no
    // upper one, and column 3, row 3 draws neither.
    borders.setFlag(TopBorder, !isCovered || covering.y() == row);
    // At the end of the painted range no next cell follows to draw the line. The comparison is not
    // for equality, as a merged cell may reach past the range: columns 9 to 11 where painting
    // stops at 10.
    borders.setFlag(RightBorder, lastOwnColumn >= painted.right());
    borders.setFlag(BottomBorder, lastOwnRow >= painted.bottom());

    const struct {
        Border border;
        QPen pen;
        QPoint neighbour;
    } sides[] = {
        {LeftBorder, d->style.leftBorderPen(), {column - 1, row}},
        {RightBorder, d->style.rightBorderPen(), {lastOwnColumn + 1, row}},
        {TopBorder, d->style.topBorderPen(), {column, row - 1}},
        {BottomBorder, d->style.bottomBorderPen(), {column, lastOwnRow + 1}},
    };
    for (const auto &side : sides) {
        // Asked only when the cell has no pen of its own on that side, which spares a look at the
        // neighbour's view. The position must be tested first, since at the edge of the sheet
        // there is no neighbour to ask for.
        const auto isColoured = [&] { return Region::isValid(side.neighbour) && sheetView->cellView(side.neighbour).style().backgroundColor().isValid(); };
        if (borders & side.border && (side.pen.style() != Qt::NoPen || isColoured()))
            borders &= ~Borders(side.border);
    }
    // The flags follow the order of columns, the lines that of the screen. On a right-to-left
    // sheet the previous column lies to the right, so the two sides change places.
    const bool isMirrored = sheet->layoutDirection() == Qt::RightToLeft;
    const bool isLeft = borders & (isMirrored ? RightBorder : LeftBorder);
    const bool isRight = borders & (isMirrored ? LeftBorder : RightBorder);

    painter.setRenderHint(QPainter::Antialiasing, false);
    // A width of 0 gives a line of one pixel at any zoom.
    painter.setPen(QPen(gridColor(*sheet->map()->settings(), sheetView->palette()), 0, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin));
    const QRectF line = isPrinting(painter) ? rect & paintRect : rect;
    if (isLeft)
        painter.drawLine(line.topLeft(), line.bottomLeft());
    if (isRight)
        painter.drawLine(line.topRight(), line.bottomRight());
    if (borders & TopBorder)
        painter.drawLine(line.topLeft(), line.topRight());
    if (borders & BottomBorder)
        painter.drawLine(line.bottomLeft(), line.bottomRight());
    painter.setRenderHint(QPainter::Antialiasing);
}

namespace
{
/// The frame and the diagonals that a style asks for.
class FramePainter
{
public:
    /// The outline begins at its upper left corner.
    FramePainter(QPainter &painter, const QPolygonF &outline, const QRectF &paintRect, const Style &style, const QPalette &palette)
        : m_painter(painter), m_outline(outline), m_paintRect(paintRect), m_isPrinting(isPrinting(painter))
        , m_palette(palette), m_isInTheDark(!style.backgroundColor().isValid() && isDark(palette))
    {
    }

    // The corners run from upper left over upper right and lower right to lower left. On a
    // mirrored sheet the side seen at the left is the one towards the next column, so both the
    // flag and the pen of the right border belong to it.
    void paintFrame(CellView::Borders borders, const Style &style, bool isMirrored)
    {
        const CellView::Border left = isMirrored ? CellView::RightBorder : CellView::LeftBorder;
        const CellView::Border right = isMirrored ? CellView::LeftBorder : CellView::RightBorder;
        if (borders & left)
            paintLine(isMirrored ? style.rightBorderPen() : style.leftBorderPen(), m_outline.at(0), m_outline.at(3));
        if (borders & right)
            paintLine(isMirrored ? style.leftBorderPen() : style.rightBorderPen(), m_outline.at(1), m_outline.at(2));
        if (borders & CellView::TopBorder)
            paintLine(style.topBorderPen(), m_outline.at(0), m_outline.at(1));
        if (borders & CellView::BottomBorder)
            paintLine(style.bottomBorderPen(), m_outline.at(3), m_outline.at(2));
    }

    void paintDiagonals(const Style &style)
    {
        // The diagonals go by the corners as they are seen, so they are not swapped on a mirrored
        // sheet. They bypass paintLine(), as they are cut by the painter's clip and not by hand.
        draw(style.fallDiagonalPen(), m_outline.at(0), m_outline.at(2));
        draw(style.goUpDiagonalPen(), m_outline.at(3), m_outline.at(1));
    }

private:
    /// Of two frames that touch, the heavier one was chosen before. On paper only those in the page's own area stay.
    void paintLine(const QPen &pen, const QPointF &from, const QPointF &to)
    {
        const bool isLeaning = m_outline.at(0).x() != m_outline.at(3).x();
        if (!m_isPrinting || isLeaning)
            return draw(pen, from, to);
        // CellView::paintFrame() has turned clipping off on paper, so the line is cut here. Half
        // of its width is allowed for: a line at 100 with a width of 1 still counts for a page
        // that begins at 100.4.
        const double half = pen.widthF() / 2;
        // The trace added to the line's rectangle is needed because a level or upright line has no
        // height or width, and an empty rectangle intersects nothing.
        if (!m_paintRect.adjusted(-half, -half, half, half).intersects(QRectF(from, to).normalized().adjusted(0, 0, 0.01, 0.01)))
            return;
        // Only the direction along the line is limited. An upright line from 50 to 250 on a page
        // that ends at 200 stops at 200, but keeps its x, even where that lies just outside the
        // page.
        const auto clipped = [&](const QPointF &point) {
            return QPointF(from.x() == to.x() ? point.x() : std::clamp(point.x(), m_paintRect.left(), m_paintRect.right()),
                           from.y() == to.y() ? point.y() : std::clamp(point.y(), m_paintRect.top(), m_paintRect.bottom()));
        };
        draw(pen, clipped(from), clipped(to));
    }

    void draw(const QPen &chosen, const QPointF &from, const QPointF &to)
    {
        if (chosen.style() == Qt::NoPen)
            return;
        // Only cells that let the dark base of the palette show have their pens adapted; on a
        // background of its own a cell keeps the pen as chosen.
        const QPen pen = m_isInTheDark ? visiblePen(chosen, m_palette) : chosen;
        // This pen style serves as the sign for a double line; its dashes are not drawn.
        if (pen.style() == Qt::CustomDashLine)
            return paintDoubleLine(pen, from, to);
        m_painter.setPen(m_isPrinting ? pen : sharpPen(pen, m_painter));
        m_painter.drawLine(from, to);
    }

    /// Two lines and the gap between them share the width. They end where those of the next side lie.
    void paintDoubleLine(const QPen &pen, const QPointF &from, const QPointF &to)
    {
        const double pixel = 1 / scaleOf(m_painter);
        // On screen each third is a whole number of pixels, at least one, so that the gap stays
        // visible. At 2 pixels in a point, a width of 2 points gives 1.33 pixels, rounded to 1,
        // which is half a point.
        const double third = m_isPrinting ? pen.widthF() / 3 : std::max(1.0, std::round(pen.widthF() / 3 / pixel)) * pixel;
        const QLineF line(from, to);
        const QLineF along = line.unitVector();
        const QPointF further(along.dx() * third, along.dy() * third);
        // At a right angle to the line and one third long. With a width of 3, the two lines cover
        // -1.5 to -0.5 and 0.5 to 1.5 around the edge, which leaves a gap of 1. On paper an edge
        // from (0, 0) to (10, 0) is drawn from (-1, 1) to (11, 1) and from (-1, -1) to (11, -1).
        const QPointF aside(-further.y(), further.x());
        m_painter.setPen(QPen(pen.color(), third, Qt::SolidLine, Qt::FlatCap));
        m_painter.drawLine(from - further + aside, to + further + aside);
        m_painter.drawLine(from - further - aside, to + further - aside);
    }

    QPainter &m_painter;
    const QPolygonF m_outline;
    const QRectF m_paintRect;
    const bool m_isPrinting;
    const QPalette m_palette;
    const bool m_isInTheDark;
};

/// Where pages end, on screen.
void paintPageBorders(QPainter &painter, const QRectF &rect, const Cell &cell)
{
    Sheet *const sheet = cell.sheet();
    const QRect range = sheet->printSettings()->printRegion().lastRange();
    const int column = cell.column();
    const int row = cell.row();
    // One column and one row past the range are let through, as their left or upper line closes
    // the last page. With columns 1 to 5 printed, column 6 may draw its side line, but the test
    // for rows below keeps it from drawing an upper one.
    if (column < range.left() || column > range.right() + 1 || row < range.top() || row > range.bottom() + 1)
        return;
    const bool isMirrored = sheet->layoutDirection() == Qt::RightToLeft;
    painter.setPen(QPen(sheet->map()->settings()->pageBorderColor(), 0));
    if (row <= range.bottom() && sheet->print()->isColumnOnNewPage(column))
        painter.drawLine(isMirrored ? rect.topRight() : rect.topLeft(), isMirrored ? rect.bottomRight() : rect.bottomLeft());
    if (column <= range.right() && sheet->print()->isRowOnNewPage(row))
        painter.drawLine(rect.topLeft(), rect.topRight());
}
}

void CellView::paintFrame(QPainter &painter, const QPointF &place, const QRectF &paintRect, const QRect &painted, const Cell &cell, SheetView *sheetView) const
{
    const QPoint last(cell.column() + cell.mergedXCells(), cell.row() + cell.mergedYCells());
    // Compares the pen with the one on the neighbour's side that touches it. With equal values
    // both cells draw the line, so it can't get lost between them. Where only one of the two
    // leans, their edges do not coincide and each draws its own.
    const auto isStronger = [&](uint own, const QPoint &neighbour, uint (Style::*facing)() const) {
        if (!Region::isValid(neighbour))
            return true;
        const Private &other = *sheetView->cellView(neighbour).d;
        return own >= (other.style.*facing)() || other.isLeaning() != d->isLeaning();
    };
    const Style &style = d->style;
    Borders borders;
    // At the edge of the painted range the neighbour is not painted and could not draw the shared
    // line, so the cell draws its own even if it is the weaker. Elsewhere a left pen of value 3
    // yields to a neighbour's right pen of value 5.
    borders.setFlag(LeftBorder, cell.column() == painted.left() || isStronger(style.leftPenValue(), {cell.column() - 1, cell.row()}, &Style::rightPenValue));
    borders.setFlag(RightBorder, last.x() == painted.right() || isStronger(style.rightPenValue(), {last.x() + 1, cell.row()}, &Style::leftPenValue));
    borders.setFlag(TopBorder, cell.row() == painted.top() || isStronger(style.topPenValue(), {cell.column(), cell.row() - 1}, &Style::bottomPenValue));
    borders.setFlag(BottomBorder, last.y() == painted.bottom() || isStronger(style.bottomPenValue(), {cell.column(), last.y() + 1}, &Style::topPenValue));

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing, false);
    if (isPrinting(painter))
        painter.setClipping(false); // a frame at the edge is wider than its cells
    FramePainter frame(painter, d->outline(place), paintRect, style, sheetView->palette());
    frame.paintFrame(borders, style, sheetView->sheet()->layoutDirection() == Qt::RightToLeft);
    painter.setRenderHint(QPainter::Antialiasing);
    // This replaces the clip that was turned off above; the caller's own comes back with
    // restore(). It must follow the frame, which cuts its lines itself and may stand out by half
    // their width.
    if (isPrinting(painter) && !d->isLeaning())
        painter.setClipRect(paintRect); // a merged cell may go on on the next page
    frame.paintDiagonals(style);
    painter.restore();
}

void CellView::paintCellBorders(const QRectF &paintRect, QPainter &painter, const QRectF &clip, const QPointF &place, const QRect &painted,
                                const Cell &cell, SheetView *sheetView) const
{
    const Sheet *const sheet = sheetView->sheet();
    const QRectF rect = d->frame.translated(place);
    // The clip is widened because frames lie partly outside of their cell: one just beyond the
    // clip may still have a line within it.
    if (d->hidden || !clip.adjusted(-4, -4, 4, 4).intersects(d->outline(place).boundingRect()))
        return;

    // A merged cell draws no frame, yet still goes on to the ends of pages below.
    if (d->isFramed() && !d->merged)
        paintFrame(painter, place, paintRect, painted, cell, sheetView);
    if (sheet->isShowPageBorders() && !isPrinting(painter))
        paintPageBorders(painter, rect, cell);
}

/// What stands in a cell: its marks and its text.
class CellView::Painting
{
public:
    // Two rectangles are kept: `m_rect` is the room for the text, moved left by the shift, and
    // `m_frame` the cell's own frame. With a place at 100, a shift of 40 and a width of 100, the
    // first goes from 60 to 160. The view is held by reference and must outlive this object.
    Painting(QPainter &painter, const CellView::Private &view, const QPointF &place, const Cell &cell, SheetView *sheetView)
        : m_painter(painter)
        , d(view)
        , m_rect(place.x() - view.rightToLeftShift, place.y(), view.width, view.height)
        , m_frame(view.frame.translated(place))
        , m_cell(cell)
        , m_sheet(sheetView->sheet())
        , m_converter(sheetView->viewConverter())
        , m_isMirrored(m_sheet->layoutDirection() == Qt::RightToLeft)
        , m_isPrinting(isPrinting(painter))
        , m_palette(sheetView->palette())
    {
    }

    void paintFilterButton()
    {
        QStyleOptionButton option;
        option.state = QStyle::State_Enabled | QStyle::State_Raised;
        // The difference between the two corners is the place of the cell. Styles draw in whole
        // pixels, so the button is converted to them, and the scale set below takes it back to
        // points: at 2 pixels in a point, 10 points become 20 and are drawn at half size.
        option.rect = m_converter->documentToView(d.buttonRect().translated(m_frame.topLeft() - d.frame.topLeft())).toRect();
        if (d.isFiltered) {
            option.palette.setBrush(QPalette::Button, option.palette.highlight());
            for (QPalette::ColorRole arrow : {QPalette::ButtonText, QPalette::WindowText, QPalette::Text})
                option.palette.setBrush(arrow, option.palette.highlightedText());
        }
        QStyle *const style = QApplication::style();
        m_painter.save();
        m_painter.scale(m_converter->viewToDocumentX(1), m_converter->viewToDocumentY(1));
        style->drawPrimitive(QStyle::PE_PanelButtonCommand, &option, &m_painter);
        // The arrow keeps a fifth free on each side: a button of 16 pixels has margins of 3 and an
        // arrow 10 wide.
        const int margin = option.rect.width() / 5;
        option.rect.adjust(margin, margin, -margin, -margin);
        style->drawPrimitive(QStyle::PE_IndicatorArrowDown, &option, &m_painter);
        m_painter.restore();
    }

    void paintCommentMark()
    {
        const PrintSettings *const settings = m_sheet->printSettings();
        if (!(m_isPrinting ? settings->printCommentIndicator() : m_sheet->getShowCommentIndicator()) || isTooSmall(10) || m_cell.comment().isEmpty())
            return;
        const QColor color = isMostlyRed(d.style.backgroundColor()) ? Qt::blue : Qt::red;
        const QPointF corner = m_isMirrored ? m_frame.topLeft() : m_frame.topRight(); // wherever the text ends
        // The sign points into the cell: to the right from the upper left corner on a mirrored
        // sheet, otherwise to the left from the upper right one. The depth needs the absolute
        // value, as it always goes down.
        const double size = m_isMirrored ? 6 : -5;
        fillTriangle(m_painter, corner + QPointF(size, 0), corner, corner + QPointF(0, std::abs(size)), color);
    }

    void paintFormulaMarks()
    {
        const bool isShown = m_isPrinting ? m_sheet->printSettings()->printFormulaIndicator() : m_sheet->getShowFormulaIndicator();
        if (!isShown || isTooSmall(10))
            return;
        const QColor color = isMostlyBlue(d.style.backgroundColor()) ? Qt::red : Qt::blue;
        const QPointF lower = m_isMirrored ? m_rect.bottomRight() : m_rect.bottomLeft();
        const QPointF upper = m_isMirrored ? m_rect.topRight() : m_rect.topLeft();
        const QPointF inwards(m_isMirrored ? -6 : 6, 0);
        if (m_cell.isFormula())
            fillTriangle(m_painter, lower - QPointF(0, 6), lower, lower + inwards, color);
        // Locked cells share the switch and the colour of formulas but use the upper corner, so a
        // locked formula has both marks.
        if (m_cell.isLocked())
            fillTriangle(m_painter, upper + QPointF(0, 6), upper, upper + inwards, color);
    }

    void paintMoreTextMark()
    {
        if (d.fitsWidth || d.style.shrinkToFit() || m_isPrinting || isTooSmall(4))
            return;
        // The direction of the text decides, not that of the sheet, because the mark belongs where
        // the text is cut off. Its tip touches the edge of the text's room and so stays clear of a
        // filter button beside it.
        const bool isLeft = d.displayText.isRightToLeft();
        const QPointF tip(isLeft ? textRect().left() : textRect().right(), m_rect.center().y());
        const double depth = isLeft ? 4 : -4;
        fillTriangle(m_painter, tip + QPointF(depth, -4), tip, tip + QPointF(depth, 4), isMostlyRed(d.style.backgroundColor()) ? Qt::blue : Qt::red);
    }

    void paintText()
    {
        const QPointF place = m_rect.topLeft() + d.textPlace;
        // Text that stays in its room needs no clip, which is what allows the short way below.
        const bool isWithin = textRect().contains(QRectF(place, d.textSize));
        if (isWithin && !d.isSlanted() && !d.richText) { // most cells: a printer is told anew about everything after each clipping
            m_painter.setPen(textColor());
            return d.text.draw(m_painter, place);
        }
        m_painter.save();
        m_painter.setPen(textColor());
        if (d.isSlanted()) {
            if (m_isPrinting && d.isLeaning())
                m_painter.setClipping(false);
            // The size before turning. The origin moves to the middle of the room that the text
            // takes up and the block is centred on it: with a room of 40 by 60 and a block of 50
            // by 20, the origin lies 20 and 30 from the place, and the block starts at -25, -10.
            const QSizeF size = d.richText ? d.richText->size() : d.text.size();
            m_painter.translate(place + QPointF(d.textSize.width() / 2, d.textSize.height() / 2));
            m_painter.rotate(d.angle);
            paintBlock(QPointF(-size.width() / 2, -size.height() / 2));
        } else {
            // Intersecting keeps the clip of the caller, which replacing it would lose.
            m_painter.setClipRect(textRect(), Qt::IntersectClip);
            paintBlock(place);
        }
        m_painter.restore();
    }

private:
    /// All but what the button of a filter takes from the text
    QRectF textRect() const
    {
        // The button lies at the end of the cell. Of a width of 80, a button of 16 leaves 0 to 64,
        // or 16 to 80 on a mirrored sheet.
        const double button = d.textAtButton == CellView::Private::Beside ? d.buttonSize() : 0;
        return m_rect.adjusted(m_isMirrored ? button : 0, 0, m_isMirrored ? 0 : -button, 0);
    }

    bool isTooSmall(double points) const { return m_rect.width() <= points || m_rect.height() <= points; }

    // Rich text moves the painter's origin and does not put it back, so callers must save and
    // restore around this.
    void paintBlock(const QPointF &place)
    {
        if (!d.richText)
            return d.text.draw(m_painter, place);
        QAbstractTextDocumentLayout::PaintContext context;
        context.palette.setColor(QPalette::Text, m_painter.pen().color());
        m_painter.translate(place);
        d.richText->documentLayout()->draw(&m_painter, context);
    }

    QColor textColor() const
    {
        // A formula on display is not a negative number to the reader and stays out of the red. If
        // protection hides the formula, the number counts again.
        const bool showsFormula = m_cell.isFormula() && m_sheet->getShowFormula() && !(m_sheet->isProtected() && d.style.hideFormula());
        if (d.style.floatColor() == Style::NegativeRed && !showsFormula && m_cell.value().isNumber() && m_cell.value().asFloat() < 0)
            return Qt::red;
        const QColor background = d.style.backgroundColor();
        const QColor link = m_palette.color(QPalette::Link);
        // Red for negative numbers comes before this. The colour of links is used only where it
        // can be read on the background; otherwise the style decides as for other text.
        if (!m_cell.link().isEmpty() && (!background.isValid() || isReadable(link, background)))
            return link;
        return Abacon::textColor(d.style, m_palette);
    }

    QPainter &m_painter;
    const CellView::Private &d;
    const QRectF m_rect;
    const QRectF m_frame;
    const Cell m_cell;
    const Sheet *const m_sheet;
    const VyViewConverter *const m_converter;
    const bool m_isMirrored;
    const bool m_isPrinting;
    const QPalette m_palette;
};

void CellView::paintCellContents(const QRectF &, QPainter &painter, const QRectF &clip, const QPointF &place, const Cell &cell, SheetView *sheetView) const
{
    const QRectF rect(place.x() - d->rightToLeftShift, place.y(), d->width, d->height);
    // The shorter side counts: a cell of 100 by 12 points at 0.15 pixels in a point is 1.8 pixels
    // high and shows nothing. Slanted text is exempt from the test against the clip, as it may
    // reach out of the rectangle.
    const double pixels = std::min(rect.width(), rect.height()) * scaleOf(painter);
    if (d->hidden || d->merged || pixels <= leastPixels || (!d->isSlanted() && !clip.intersects(rect)))
        return;

    Painting painting(painter, *d, place, cell, sheetView);
    if (d->hasFilterButton && !isPrinting(painter))
        painting.paintFilterButton();
    // Marks come before the tests for the text, so a cell that is empty, covered or kept from
    // showing its text can still have them. The text is painted last and lies on top.
    painting.paintCommentMark();
    painting.paintFormulaMarks();
    const Sheet *const sheet = sheetView->sheet();
    const auto isOffPaper = [&] {
        // A zero whose formula is shown is not held back, since the 0 itself does not appear.
        const bool isZero = !d->showsFormula && cell.value().isNumber() && cell.value().isZero();
        return !d->style.printText() || (isZero && !sheet->printSettings()->printZeroValues());
    };
    // Settings for paper matter only when printing, while hiding on a protected sheet applies to
    // the screen as well.
    const bool isTextShown = !(isPrinting(painter) && isOffPaper()) && !(sheet->isProtected() && d->style.hideAll());
    if (d->displayText.isEmpty() || !isTextShown || sheetView->isObscured(cell.cellPosition()))
        return;
    painting.paintMoreTextMark();
    painting.paintText();
}

bool CellView::hitTestFilterButton(const Cell &, const QRect &cellRect, const QPoint &point) const
{
    if (!d->hasFilterButton)
        return false;
    // Taken relative to the cell's corner, so that it can be laid onto the rectangle in pixels.
    const QRectF button = d->buttonRect().translated(-d->frame.topLeft());
    // Pixels in a point, taken from the widths and used for both directions, so `cellRect` must
    // span the same cells as the frame. With a frame of 60 points shown 120 pixels wide, a button
    // from 44 to 60 is hit from 88 to 120 pixels after the cell's left edge.
    const double scale = cellRect.width() / d->frame.width();
    return QRectF(cellRect.topLeft() + button.topLeft() * scale, button.size() * scale).contains(point);
}
}
