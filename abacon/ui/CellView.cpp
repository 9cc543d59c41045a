// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellViewPrivate.h"

#include "SheetView.h"

#include <CalculationSettings.h>
#include <CellStorage.h>
#include <Database.h>
#include <Filter.h>
#include <Localization.h>
#include <Map.h>
#include <Region.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <StyleManager.h>
#include <Value.h>

#include <QAbstractTextDocumentLayout>
#include <QFontInfo>
#include <QRegularExpression>
#include <QTextOption>
#include <QtMath>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
namespace
{
// Works out where the text of a spreadsheet cell goes and how large it is, and keeps the result in
// a CellView's Private. A view is built from a cell's style and size, readText() fetches what is
// to be shown, and CellLayout then measures it and tries one remedy after another until it fits.
// The two classes share that Private: each step reads the flags, sizes and alignment that earlier
// ones left there, so their order matters. A second path measures a cell that has no view yet, to
// find the width or height it would like.
double normalisedAngle(int degrees)
{
    // The remainder of a negative number is negative in C++, hence the second turn: -90 becomes
    // 270 here and -90 again below. Results lie between -179 and 180.
    const int angle = (degrees % 360 + 360) % 360;
    return angle > 180 ? angle - 360 : angle;
}

// The upright box around a turned rectangle. 100 by 20 becomes 20 by 100 at 90 degrees, and about
// 96.6 by 67.3 at 30.
QSizeF turned(const QSizeF &size, double angle)
{
    const double sine = std::abs(std::sin(qDegreesToRadians(angle)));
    const double cosine = std::abs(std::cos(qDegreesToRadians(angle)));
    return QSizeF(size.width() * cosine + size.height() * sine, size.width() * sine + size.height() * cosine);
}
}

// What is left for text inside borders, indentation and button. It is computed afresh from the
// current state, so alignment and borders have to be settled before it is asked, and a change of
// width, height or textAtButton shows at once. With pens 1 wide and an indentation of 10, a
// left-aligned cell 100 wide has room from 11.5 to 98.5. In a very small cell the result can be
// negative.
QRectF CellView::Private::room() const
{
    const double indentation = alignment & Qt::AlignLeft ? style.indentation() : 0;
    const double beside = textAtButton == Beside ? buttonSize() : 0;
    const double left = 1 + penWidth(style.leftBorderPen()) / 2 + indentation + (isMirrored ? beside : 0);
    const double top = 1 + penWidth(style.topBorderPen()) / 2;
    const double right = width - 1 - penWidth(style.rightBorderPen()) / 2 - (isMirrored ? 0 : beside);
    const double bottom = height - 1 - penWidth(style.bottomBorderPen()) / 2 - (textAtButton == Above ? buttonSize() : 0);
    return QRectF(left, top, right - left, bottom - top);
}

// Measured from the frame, not from width and height: those grow when text reaches into
// neighbours, while the button stays in its own cell.
QRectF CellView::Private::buttonRect() const
{
    const double size = buttonSize();
    return QRectF(isMirrored ? frame.left() : frame.right() - size, frame.bottom() - size, size, size);
}

/// A frame that leans does so around the line that stays in its cell.
void CellView::Private::lean()
{
    // The hinge is a share of the height, counted from the top: at 0 the upper edge stays in
    // place, at 1 the lower one.
    const std::optional<double> hinge = style.frameHinge();
    if (!hinge)
        return;
    const double slope = -1 / std::tan(qDegreesToRadians(double(style.angle()))); // to the right, for each point upwards
    // At 45 degrees the slope is -1. A frame 20 high with its hinge at 1 gets an upper shift of
    // -20 and a lower one of 0; with the hinge at 0.5 they are -10 and 10.
    upperShift = frame.height() * *hinge * slope;
    lowerShift = frame.height() * (*hinge - 1) * slope;
}

/// Lays out the text of a cell, which reaches into empty neighbours if it has to.
class CellLayout
{
public:
    CellLayout(CellView::Private *view, SheetView *sheetView, const Cell &cell)
        : d(view), m_sheetView(sheetView), m_sheet(sheetView->sheet()), m_cell(cell), m_font(d->style.font())
    {
    }

    void layOut();
    QSizeF wantedSize();
    double lineHeight();

private:
    void prepare();
    void align();
    void adoptStrongerBorders();
    void measure();
    void fillUp();
    void keepClearOfButton();
    void shrink();
    void coverColumns();
    void coverRows();
    void narrow();
    void shorten();
    void place();
    void placeBetweenLeaningSides();
    bool isFree(int column, int row) const;

    // Not owned; the results are written here. It has to stay declared before m_font, which is
    // initialised from its style.
    CellView::Private *const d;
    SheetView *const m_sheetView;
    const Sheet *const m_sheet;
    const Cell m_cell;
    // A working copy: underlining, shrinking and narrowing change this one and leave the font in
    // the style alone. After a change measure() has to run again.
    QFont m_font;
};

/// All that the size of the text depends on
void CellLayout::prepare()
{
    if (!m_cell.link().isEmpty())
        m_font.setUnderline(true);
    // Set before any measuring, since measure() turns the text's box by it.
    d->angle = normalisedAngle(d->style.angle());
    const bool isWhole = m_cell.value().isNumber() && !d->showsFormula && !d->displayText.contains('\n'); // "15-" is not 15 November
    d->isWrapped = d->style.wrapText() && !d->isSlanted() && !isWhole;
    // This and the borders come last, but before the first measure(): both decide how much room()
    // there is.
    align();
    adoptStrongerBorders();
}

/// With borders and indentation. Wrapped text takes what width there is.
QSizeF CellLayout::wantedSize()
{
    prepare();
    measure();
    // The difference between cell and room doesn't depend on the cell's size. A cell of 64 by 20
    // with a room of 61 by 17 has margins of 3 by 3, so text of 80 by 15 wants 83 by 18.
    const QSizeF margins = QSizeF(d->width, d->height) - d->room().size();
    return QSizeF(d->isWrapped ? 0 : d->textSize.width() + margins.width(), d->textSize.height() + margins.height());
}

/// The same for a single line, whatever it says
double CellLayout::lineHeight()
{
    // The rest of prepare() isn't needed: alignment moves the left side of the room, not its
    // height.
    adoptStrongerBorders();
    const CellFont &font = m_sheetView->font(m_font);
    return font.ascent + font.descent + font.leading + d->height - d->room().height();
}

// The remedies run from the mildest to the harshest, and each is skipped once the text fits.
// Smaller type comes before borrowed cells, borrowed cells before narrower letters, and only then
// is something of the content given up. A formula is neither narrowed nor shortened.
void CellLayout::layOut()
{
    prepare();
    measure();
    if (d->hasFilterButton)
        keepClearOfButton();
    fillUp();
    if (d->isLeaning()) {
        // Between leaning sides the upright room says little about the fit, so none of the
        // remedies below applies.
        d->fitsWidth = d->fitsHeight = true;
        place();
        // Needs the height that place() has just found; it replaces the horizontal position.
        return placeBetweenLeaningSides();
    }
    if (!d->fitsWidth && d->style.shrinkToFit())
        shrink();
    if (!d->fitsWidth)
        coverColumns();
    if (!d->fitsHeight)
        coverRows();
    if (!d->fitsWidth && !d->showsFormula)
        narrow();
    if (!d->fitsWidth && !d->showsFormula)
        shorten();
    place();
}

// An alignment from the style wins, except that formulas stand at the left. Without one, errors
// and booleans are centred, text begins where its script does, and other values go to the right,
// or to the left in a right-to-left sheet.
void CellLayout::align()
{
    const Value value = m_cell.value();
    Style::HAlign align = d->showsFormula ? Style::Left : d->style.halign();
    if (align == Style::HAlignUndefined) {
        if (value.isError() || value.isBoolean())
            align = Style::Center;
        else if (value.isString() || d->style.formatType() == Format::Text)
            align = d->displayText.isRightToLeft() ? Style::Right : Style::Left;
        else
            align = m_sheet->layoutDirection() == Qt::RightToLeft ? Style::Left : Style::Right;
    }
    d->alignment = align == Style::Center ? Qt::AlignHCenter
        : align == Style::Right           ? Qt::AlignRight
        : align == Style::Justified       ? Qt::AlignJustify
                                          : Qt::AlignLeft;
}

/// Of two borders that touch the heavier one is painted; the text keeps clear of that one. Along a merged cell lie
/// several neighbours, each with its own: they paint them themselves.
void CellLayout::adoptStrongerBorders()
{
    // Pointers to members let one loop handle the four sides: what is this cell's left border is
    // compared with the neighbour's right one, and so on.
    struct Side {
        QPoint neighbour;
        bool hasOneNeighbour;
        uint (Style::*own)() const;
        uint (Style::*facing)() const;
        QPen (Style::*facingPen)() const;
        void (Style::*setPen)(const QPen &);
    };
    // The last column and row of the cell. One in column 3 that is merged with two more ends in
    // column 5, so its right neighbour is in column 6; above and below it lie three cells each,
    // and those sides are skipped.
    const QPoint last(m_cell.column() + m_cell.mergedXCells(), m_cell.row() + m_cell.mergedYCells());
    const bool isOneColumn = m_cell.mergedXCells() == 0;
    const bool isOneRow = m_cell.mergedYCells() == 0;
    const Side sides[] = {
        {{m_cell.column() - 1, m_cell.row()}, isOneRow, &Style::leftPenValue, &Style::rightPenValue, &Style::rightBorderPen, &Style::setLeftBorderPen},
        {{last.x() + 1, m_cell.row()}, isOneRow, &Style::rightPenValue, &Style::leftPenValue, &Style::leftBorderPen, &Style::setRightBorderPen},
        {{m_cell.column(), m_cell.row() - 1}, isOneColumn, &Style::topPenValue, &Style::bottomPenValue, &Style::bottomBorderPen, &Style::setTopBorderPen},
        {{m_cell.column(), last.y() + 1}, isOneColumn, &Style::bottomPenValue, &Style::topPenValue, &Style::topBorderPen, &Style::setBottomBorderPen},
    };
    for (const Side &side : sides) {
        if (!side.hasOneNeighbour || !Region::isValid(side.neighbour))
            continue;
        const Style neighbour = Cell(m_sheet, side.neighbour).style();
        // With equal weight the cell keeps its own pen. Where one frame leans differently from the
        // other, their edges don't coincide and nothing is adopted.
        if (neighbour.frameHinge() == d->style.frameHinge() && (d->style.*side.own)() < (neighbour.*side.facing)())
            (d->style.*side.setPen)((neighbour.*side.facingPen)());
    }
}

// Lays out the text with the current font, room and alignment, and sets textSize and both fit
// flags anew. Whoever changes the font, the displayed text or the place of the button calls it
// again, or place() would work with old sizes.
void CellLayout::measure()
{
    const QRectF room = d->room();
    if (d->richText) {
        QTextOption option(d->alignment);
        option.setWrapMode(d->isWrapped ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
        option.setUseDesignMetrics(true);
        d->richText->setDefaultTextOption(option);
        d->richText->setDefaultFont(m_font);
        // At least 1, because a negative width would switch wrapping off.
        d->richText->setTextWidth(d->isWrapped ? std::max(room.width(), 1.0) : -1);
        if (!d->isWrapped)
            d->richText->setTextWidth(d->richText->idealWidth()); // within which its lines are aligned
        d->textSize = d->richText->size();
    } else if (d->style.verticalText() && !d->isSlanted()) {
        d->text = CellText::columns(d->displayText, m_sheetView->font(m_font));
        d->textSize = d->text.size();
    } else {
        // Here 0 stands for no wrapping, so a room without any width must not be passed on as it
        // is.
        d->text = CellText::lines(d->displayText, m_sheetView->font(m_font), d->alignment, d->isWrapped ? std::max(room.width(), 1.0) : 0);
        d->textSize = turned(d->text.size(), d->angle);
        // Wrapped text therefore counts as fitting in width even if a single word is too long.
        // keepClearOfButton() has to look at the words itself for that reason.
        if (d->isWrapped)
            d->textSize.setWidth(std::min(d->textSize.width(), room.width()));
    }
    d->fitsWidth = d->textSize.width() <= room.width();
    // The space below the last baseline may stick out: text 15 high with a descent of 3 still fits
    // a room of 13.
    d->fitsHeight = d->textSize.height() - d->text.descent() <= room.height();
}

/// Where the number format asks for it: "$" then stands at the left edge, its amount at the right one.
void CellLayout::fillUp()
{
    if (!d->fitsWidth || d->showsFormula || d->richText || d->angle != 0 || !d->style.formatSections().contains("fill-character"))
        return;
    const QFontMetricsF &metrics = m_sheetView->font(m_font).metrics;
    // The width of one fill character, found as the difference it makes. If the text doesn't grow
    // there is nothing to repeat, and the division below would fail.
    const double width = metrics.horizontalAdvance(m_cell.filledText(d->style, 1)) - metrics.horizontalAdvance(d->displayText);
    if (width <= 0)
        return;
    // Rounded down, so that the text still fits: with 50 to spare and characters 4 wide, 12 are
    // inserted.
    d->displayText = m_cell.filledText(d->style, int((d->room().width() - d->textSize.width()) / width));
    measure();
}

/// The button lies in a corner: where words don't fit beside it they may do so above. Figures are never replaced for its sake.
void CellLayout::keepClearOfButton()
{
    const bool isNumber = m_cell.value().isNumber() && !d->showsFormula;
    const QStringList words = d->isWrapped ? d->displayText.split(QRegularExpression("\\s+")) : QStringList();
    // Asks for the room each time it is called, so it judges by the place being tried.
    const auto isBroken = [&](const QString &word) { return m_sheetView->font(m_font).metrics.horizontalAdvance(word) > d->room().width(); };
    // The last entry is what remains if no place will do: numbers then run behind the button,
    // while other content goes back beside it.
    for (const auto place : {CellView::Private::Beside, CellView::Private::Above, isNumber ? CellView::Private::Behind : CellView::Private::Beside}) {
        d->textAtButton = place;
        measure();
        if (d->fitsWidth && d->fitsHeight && std::none_of(words.begin(), words.end(), isBroken))
            return;
    }
}

/// To half points. The size that would just do is known; only rounding makes it too large.
void CellLayout::shrink()
{
    // Type of 10 points that is 80 wide in a room of 60 gives 15 halves, which is 7.5 points.
    // Widths don't scale exactly, so the loop goes on down by half a point, to no less than 0.5.
    double halves = std::floor(2 * m_font.pointSizeF() * d->room().width() / d->textSize.width());
    do {
        m_font.setPointSizeF(std::max(halves, 1.0) / 2);
        measure();
    } while (!d->fitsWidth && --halves > 0);
    // Holds even if the smallest size was still too wide: the remedies for width that follow are
    // not to run as well.
    d->fitsWidth = true;
}

/// Neither content of its own nor that of a merged cell.
bool CellLayout::isFree(int column, int row) const
{
    return Cell(m_sheet, column, row).masterCell().isEmpty();
}

/// Only text that begins at the left reaches into empty cells on its right.
void CellLayout::coverColumns()
{
    if (!(d->alignment & Qt::AlignLeft) || d->hasFilterButton || m_cell.mergedYCells() > 0 || (d->style.verticalText() && !d->isSlanted()))
        return;
    // With 50 missing and free columns of 30, two are taken and the text fits. If the second is
    // occupied, the text gets the one and still counts as too wide.
    const double missing = d->textSize.width() - d->room().width();
    const int last = m_cell.column() + m_cell.mergedXCells();
    const double end = m_sheet->columnPosition(lastColumn);
    double width = 0;
    int column = last;
    // Behind the last visible column there is no room to find.
    while (width < missing && column < lastColumn && m_sheet->columnPosition(column + 1) < end && isFree(column + 1, m_cell.row()))
        width += m_sheet->columnFormat(++column)->visibleWidth();
    // Nothing gained, or merely hidden columns passed: the view stays as it was.
    if (width <= 0)
        return;
    d->obscuredColumns = column - last;
    d->width += width;
    // There the borrowed columns lie to the left of the cell, so its origin moves further from the
    // left edge of the area.
    if (m_sheet->layoutDirection() == Qt::RightToLeft)
        d->rightToLeftShift += width;
    // No new measure() is needed: the room has grown, the text is the same.
    d->fitsWidth = width >= missing;
}

/// Only text of several lines reaches into empty cells below.
void CellLayout::coverRows()
{
    if (!d->displayText.contains('\n') || d->isSlanted())
        return;
    const double missing = d->textSize.height() - d->room().height();
    const int last = m_cell.row() + m_cell.mergedYCells();
    // Includes the columns just borrowed, which is why coverColumns() runs first. A row below is
    // free if it is so across that whole width.
    const int lastCovered = m_cell.column() + m_cell.mergedXCells() + d->obscuredColumns;
    const auto isRowFree = [&](int row) {
        for (int column = m_cell.column(); column <= lastCovered; ++column) {
            if (!isFree(column, row))
                return false;
        }
        return true;
    };
    const double end = m_sheet->rowPosition(lastRow);
    double height = 0;
    int row = last;
    while (height < missing && row < lastRow && m_sheet->rowPosition(row + 1) < end && isRowFree(row + 1))
        height += m_sheet->rowFormats()->visibleHeight(++row);
    if (height <= 0)
        return;
    d->obscuredRows = row - last;
    d->height += height;
    d->fitsHeight = height >= missing;
}

/// Whether it is shown in another one. Each desktop has fonts of its own for the general names.
static bool isMissing(const QFont &font)
{
    static const QStringList generalNames{"Sans", "Sans Serif", "Serif", "Monospace"};
    // Compares the family asked for with the one Qt really uses.
    return !generalNames.contains(font.family(), Qt::CaseInsensitive) && QFontInfo(font).family().compare(font.family(), Qt::CaseInsensitive) != 0;
}

/// A column from elsewhere is as wide as its numbers are in the sender's font. Where that isn't installed, another may be wider.
void CellLayout::narrow()
{
    constexpr int narrowest = 80; // percent
    // Room of 54 for text of 60 gives 90 percent, and the loop tries 90 down to 80. Below 80 the
    // letters are left as they are.
    const int stretch = int(100 * d->room().width() / d->textSize.width());
    if (stretch < narrowest || !m_cell.value().isNumber() || d->richText || d->isSlanted() || d->style.verticalText() || !isMissing(m_font))
        return;
    for (int percent = stretch; percent >= narrowest && !d->fitsWidth; --percent) {
        m_font.setStretch(percent);
        measure();
    }
    if (d->fitsWidth)
        return;
    // Narrowing didn't help, so shorten() has to start from the normal letters and their true
    // size.
    m_font.setStretch(QFont::Unstretched);
    measure();
}

/// Numbers are never cut, which would make others of them: they lose decimals, or give way to "###".
void CellLayout::shorten()
{
    // Such content keeps its text and is merely aligned so that the overflow falls at its end.
    if (!m_cell.value().isNumber() || d->richText || d->isSlanted() || d->style.verticalText() || d->isWrapped) {
        d->alignment = d->displayText.isRightToLeft() ? Qt::AlignRight : Qt::AlignLeft; // what is seen of a text is its beginning
        return;
    }
    const CellFont &font = m_sheetView->font(m_font);
    const double width = d->room().width();
    const Value::Format format = m_cell.value().format();
    // A number format chosen by the user fixes the decimals, so fewer of them are tried for the
    // generic one alone.
    if (d->style.formatType() == Format::Generic && (format == Value::Format::Number || format == Value::Format::None)) {
        const QString decimal = m_cell.locale()->decimalSymbol();
        // "1234.567" has 8 characters with the symbol at 4, which makes 3 decimals. With an
        // exponent the count would include it, so those numbers go straight to "###".
        const int decimals = d->displayText.contains('E') ? 0 : d->displayText.length() - d->displayText.lastIndexOf(decimal) - decimal.length();
        Style style = d->style;
        // Starts with one decimal less than shown and ends with none. Each attempt formats the
        // value anew instead of cutting the text.
        for (int precision = d->displayText.contains(decimal) ? decimals - 1 : -1; precision >= 0; --precision) {
            style.setPrecision(precision);
            const QString text = m_cell.displayText(style);
            if (font.metrics.horizontalAdvance(text) <= width) {
                d->displayText = text;
                return measure();
            }
        }
    }
    // As many as fit, 4 for a width of 30 and signs 7 wide, but at least one, so that the cell
    // doesn't look empty.
    d->displayText = QString(std::max(1, int(width / font.metrics.horizontalAdvance('#'))), '#');
    measure();
    // The signs fit and measure() has said so; the value does not, and dimensionFits() has to
    // report that.
    d->fitsWidth = false;
}

// Turns the spare room into a position, so it has to come after the last change to text and size.
// Spare room may be negative, in which case the text sticks out on the side away from its
// alignment, or on both if it is centred.
void CellLayout::place()
{
    const QRectF room = d->room();
    const Style::VAlign align = d->style.valign();
    const bool isDistributed = (align == Style::VDistributed || align == Style::VJustified) && d->text.lineCount() > 1 && !d->isSlanted();
    if (isDistributed) {
        d->text.spread(room.height());
        // The lines now fill the height, so nothing is left over to move them by.
        d->textSize.setHeight(std::max(d->textSize.height(), room.height()));
    }
    // Repeated here because shorten() may have changed the alignment since the text was measured.
    d->text.align(d->alignment, d->text.size().width());

    const double spareWidth = room.width() - d->textSize.width();
    const double spareHeight = room.height() - d->textSize.height();
    const bool isWrapped = d->isWrapped && !d->style.verticalText();
    double x = room.left();
    if (!isWrapped && d->alignment & Qt::AlignHCenter)
        x += spareWidth / 2;
    else if (!isWrapped && d->alignment & Qt::AlignRight)
        x += spareWidth;

    // The part of the spare height that goes above the text: of 10 points, none at the top, 5 in
    // the middle and 10 at the bottom, which is also the default.
    const double share = align == Style::Top || align == Style::VJustified ? 0 : (align == Style::Middle || align == Style::VDistributed ? 0.5 : 1);
    const bool hasSeveralLines = (d->richText ? d->richText->lineCount() : d->text.lineCount()) != 1;
    const double y = room.top() + (spareHeight < 0 && hasSeveralLines ? 0 : spareHeight * share); // without room the first lines are seen
    d->textPlace = QPointF(x, y);
}

void CellLayout::placeBetweenLeaningSides()
{
    // How much of a horizontal line the slanted text takes up: 14 high at 30 degrees covers 28.
    const double thickness = d->text.size().height() / std::abs(std::sin(qDegreesToRadians(d->angle)));
    const Style::HAlign align = d->style.halign();
    // Taken from the style and not from d->alignment, so that text without an alignment of its own
    // is centred between the sides.
    const double middle = align == Style::Left ? thickness / 2 : (align == Style::Right ? d->width - thickness / 2 : d->width / 2);
    // How far down the middle of the text lies, 0 at the top and 1 at the bottom. The sides are
    // shifted in proportion: with shifts of -20 above and 0 below, text halfway down moves by -10.
    const double depth = (d->textPlace.y() + d->textSize.height() / 2) / d->height;
    d->textPlace.setX(d->upperShift + depth * (d->lowerShift - d->upperShift) + middle - d->textSize.width() / 2);
}

// A view without a cell: default style and size, and no text.
CellView::CellView(SheetView *sheetView)
    : d(new Private)
{
    const Sheet *const sheet = sheetView->sheet();
    d->style = *sheet->map()->styleManager()->defaultStyle();
    d->width = sheet->map()->defaultColumnFormat()->width();
    d->height = sheet->map()->defaultRowFormat()->height();
    d->frame = QRectF(0, 0, d->width, d->height);
}

CellView::CellView(SheetView *sheetView, int column, int row)
    : d(new Private)
{
    const Sheet *const sheet = sheetView->sheet();
    const Cell cell(sheet, column, row);
    const Cell master = cell.masterCell();
    d->style = master.effectiveStyle();
    // True for a cell that lies under a merged one. It has the style of that one, but its own size
    // and no text.
    d->merged = master != cell;
    const QRect area(column, row, 1 + (d->merged ? 0 : cell.mergedXCells()), 1 + (d->merged ? 0 : cell.mergedYCells()));
    const QSizeF size = sheet->cellCoordinatesToDocument(area).size();
    d->width = size.width();
    d->height = size.height();
    if (sheet->layoutDirection() == Qt::RightToLeft)
        d->rightToLeftShift = d->width - sheet->columnFormat(column)->visibleWidth();
    d->frame = QRectF(QPointF(-d->rightToLeftShift, 0), size);
    d->isMirrored = sheet->layoutDirection() == Qt::RightToLeft;
    d->hidden = size.isEmpty();
    if (d->hidden || d->merged)
        return;
    // Needs the frame from above, and has to precede the layout, which reads the shifts.
    d->lean();

    if (d->readText(cell, sheetView))
        CellLayout(d.data(), sheetView, cell).layOut();
}

// Fills in the button and the text, and returns whether there is any text to lay out.
bool CellView::Private::readText(const Cell &cell, const SheetView *sheetView)
{
    const Sheet *const sheet = cell.sheet();
    const Database database = cell.database();
    // Comes before the test for an empty cell, as an empty heading gets its button too.
    if (sheetView->hasFilterButtons() && !database.isEmpty() && database.displayFilterButtons()) {
        const QPoint first = database.range().firstRange().topLeft();
        const QPoint place = cell.cellPosition() - first;
        hasFilterButton = database.orientation() == Qt::Vertical ? place.y() == 0 : place.x() == 0;
        // Fields are counted from the start of the range: in one that begins at B3, the heading in
        // D3 has place (2, 0) and so field 2.
        isFiltered = hasFilterButton && !database.filter().conditions(database.orientation() == Qt::Vertical ? place.x() : place.y()).isEmpty();
    }
    if (cell.isEmpty())
        return false;

    showsFormula = sheet->getShowFormula();
    // The flag is passed by address, so the call can change it; what follows uses the value as it
    // is afterwards.
    displayText = cell.displayText(style, nullptr, &showsFormula);
    if (sheet->getHideZero() && !showsFormula && cell.value().isNumber() && cell.value().isZero())
        displayText.clear();
    if (displayText.isEmpty())
        return false;
    if (const QSharedPointer<QTextDocument> text = showsFormula ? nullptr : cell.richText())
        richText = sheetView->layOutRichText(*text);
    return true;
}

// A temporary view for measuring, with nothing about position, leaning or mirroring. It adds up
// the set widths and heights, not the visible ones.
CellView::Private CellView::unplaced(const Cell &cell)
{
    Private view;
    view.style = cell.effectiveStyle();
    const Sheet *const sheet = cell.sheet();
    for (int i = 0; i <= cell.mergedXCells(); ++i)
        view.width += sheet->columnFormat(cell.column() + i)->width();
    for (int i = 0; i <= cell.mergedYCells(); ++i)
        view.height += sheet->rowFormats()->rowHeight(cell.row() + i);
    view.frame = QRectF(0, 0, view.width, view.height);
    return view;
}

QSizeF CellView::wantedSize(SheetView *sheetView, const Cell &cell)
{
    Private view = unplaced(cell);
    return view.readText(cell, sheetView) ? CellLayout(&view, sheetView, cell).wantedSize() : QSizeF(0, 0);
}

double CellView::wantedHeight(SheetView *sheetView, const Cell &cell)
{
    Private view = unplaced(cell);
    // The short way needs neither the text nor its layout. Otherwise wantedSize() builds a view of
    // its own.
    return isOneLine(cell, view.style) ? CellLayout(&view, sheetView, cell).lineHeight() : wantedSize(sheetView, cell).height();
}

// Whether the height follows from the font alone. An empty cell says no, and wantedSize() then
// gives it a height of 0.
bool CellView::isOneLine(const Cell &cell, const Style &style)
{
    if (style.angle() != 0 || style.verticalText() || cell.isEmpty())
        return false;
    const Value value = cell.value();
    const bool isText = value.isString() || cell.sheet()->getShowFormula();
    return !isText || (!style.wrapText() && !cell.richText() && !value.asString().contains('\n'));
}

CellView::CellView(const CellView &other) = default;
CellView::~CellView() = default;
CellView &CellView::operator=(const CellView &other) = default;

// Once text has been laid out, this includes heavier borders taken over from neighbours.
Style CellView::style() const
{
    return d->style;
}

// With the columns that the text has borrowed.
double CellView::cellWidth() const
{
    return d->width;
}

double CellView::cellHeight() const
{
    return d->height;
}

double CellView::textWidth() const
{
    return d->textSize.width();
}

double CellView::textHeight() const
{
    return d->textSize.height();
}

QRectF CellView::textRect() const
{
    return QRectF(d->textPlace, d->textSize);
}

// False for text that is cut off and for "###"; true for text that found its room in empty
// neighbours.
bool CellView::dimensionFits() const
{
    return d->fitsWidth && d->fitsHeight;
}

// The point is relative to the corner of the given cell. If another cell's text covers it, that
// one is asked instead, with the point moved to its corner: 5 in a column at 160 becomes 65 for a
// covering cell at 100. Away from the text the result is empty.
QString CellView::testAnchor(SheetView *sheetView, const Cell &cell, double x, double y) const
{
    if (sheetView->isObscured(cell.cellPosition())) {
        const Sheet *const sheet = cell.sheet();
        const Cell covering(sheet, sheetView->obscuringCell(cell.cellPosition()));
        const double left = sheet->columnPosition(cell.column()) - sheet->columnPosition(covering.column());
        const double top = sheet->rowPosition(cell.row()) - sheet->rowPosition(covering.row());
        return CellView(sheetView->cellView(covering.cellPosition())).testAnchor(sheetView, covering, x + left, y + top);
    }
    return textRect().contains(x, y) ? cell.link() : QString();
}
}
