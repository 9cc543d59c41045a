// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetViewPrivate.h"

#include <CellStorage.h>
#include <ColumnCluster.h>
#include <Limits.h>
#include <PaperColors.h>
#include <Region.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <VyPostscriptPaintDevice.h>
#include <VyViewConverter.h>

#include <QAbstractTextDocumentLayout>
#include <QGuiApplication>
#include <QPalette>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
// Lays out cells when they are first asked for and keeps them in a cache, along with what laying
// out brings to light. cellView() is the way in: on a miss it creates the view, stores it, then
// notes the block its text covers and a slanted text that leaves the cell. Questions about covered
// cells are answered from these notes alone, so a cell not yet laid out covers nothing. The notes
// outlive a cell that the cache drops; invalidation takes them away, while highlights and the
// accessed range stay.
constexpr QRect wholeSheet(1, 1, lastColumn, lastRow);
constexpr int fewestCells = 10000;
// Upper bound of the cache. The lower one also serves invalidateRegion() as the height from which
// it drops everything.
constexpr int mostCells = 200000;
/// So many columns and rows there are at least to scroll through, and beyond what was reached.
constexpr QSize leastRange(256, 256);
constexpr int furtherCells = 10;

// The column goes into the upper 32 bits and the row into the lower: C8 gives 3 * 2^32 + 8. A
// negative row would spill into the column, so cells have to be on the sheet.
quint64 keyOf(const QPoint &cell)
{
    return quint64(cell.x()) << 32 | quint64(cell.y());
}

// Undoes keyOf(); collectSlantedTexts() takes keys apart in the same way by hand, so a new layout
// of the key has to go there, too.
QPoint cellOf(quint64 key)
{
    return QPoint(int(key >> 32), int(key & 0xffffffff));
}
}

SheetView::SheetView(const Sheet *sheet)
    : QObject(const_cast<Sheet *>(sheet))
    , d(new Private(sheet))
{
    // Each direction takes the larger value: a printed area of 300 columns and 40 rows gives 300
    // by 256.
    d->accessedRange = sheet->printedArea().size().expandedTo(leastRange);
    // Within a constructor a virtual call ends in this class. The view of a subclass comes with
    // the next invalidate().
    d->defaultCell.reset(createDefaultCellView());
}

// Defined here because deleting Private needs its full definition, which the header doesn't have.
SheetView::~SheetView() = default;

const Sheet *SheetView::sheet() const
{
    return d->sheet;
}

// Just the pointer is kept, so the converter has to live as long as it is set here.
void SheetView::setViewConverter(const VyViewConverter *converter)
{
    d->converter = converter;
}

void SheetView::setFilterButtons(bool areShown)
{
    d->hasFilterButtons = areShown;
    invalidate();
}

bool SheetView::hasFilterButtons() const
{
    return d->hasFilterButtons;
}

void SheetView::setOnPaper(bool isOnPaper)
{
    d->isOnPaper = isOnPaper;
}

QPalette SheetView::palette() const
{
    return d->isOnPaper ? paperColors() : QGuiApplication::palette();
}

const VyViewConverter *SheetView::viewConverter() const
{
    return d->converter ? d->converter : &d->plainConverter;
}

void SheetView::setPaintCellRange(const QRect &cells)
{
    d->paintCellRange = cells & wholeSheet;
    // Each view costs 1, so the cost is a number of cells: 50 columns by 200 rows allow 20000,
    // while 20 by 50 are raised to 10000. The product of a large range doesn't fit into an int,
    // hence 64 bits until it is clamped.
    const qint64 count = 2 * qint64(d->paintCellRange.width()) * d->paintCellRange.height();
    d->cells.setMaxCost(int(std::clamp<qint64>(count, fewestCells, mostCells)));
}

QRect SheetView::paintCellRange() const
{
    return d->paintCellRange;
}

// Hidden columns are passed one by one, hidden rows a whole run at a time. With columns 3 and 4
// hidden, cells from column 5 on get column 2 as their neighbour. The walk ends at the edge of the
// sheet even if that line is hidden, and cells in column 1 lead to 0, which the last step cuts
// off.
QRect SheetView::withNeighbours(const QRect &cells) const
{
    const auto isHidden = [this](int column) { return d->sheet->columnFormat(column)->isHiddenOrFiltered(); };
    int left = cells.left() - 1;
    while (left > 1 && isHidden(left))
        --left;
    int right = cells.right() + 1;
    while (right < lastColumn && isHidden(right))
        ++right;
    int top = cells.top() - 1;
    int first = top;
    while (top > 1 && d->sheet->rowFormats()->isHiddenOrFiltered(top, nullptr, &first))
        top = first - 1;
    int bottom = cells.bottom() + 1;
    int last = bottom;
    while (bottom < lastRow && d->sheet->rowFormats()->isHiddenOrFiltered(bottom, &last))
        bottom = last + 1;
    return QRect(QPoint(left, top), QPoint(right, bottom)) & wholeSheet;
}

const CellView &SheetView::cellView(int column, int row)
{
    const QPoint cell(column, row);
    if (const CellView *known = d->cells.object(keyOf(cell)))
        return *known;
    CellView *const view = createCellView(column, row);
    // The cache owns the view from here on. As its limit is at least 10000 and a view costs 1, the
    // new one isn't dropped by its own insertion, but older ones may be.
    d->cells.insert(keyOf(cell), view);
    noteCoveredCells(cell, *view);
    noteSlantedText(cell, *view);
    return *view;
}

const CellView &SheetView::defaultCellView() const
{
    return *d->defaultCell;
}

CellView *SheetView::createDefaultCellView()
{
    return new CellView(this);
}

CellView *SheetView::createCellView(int column, int row)
{
    return new CellView(this, column, row);
}

const CellFont &SheetView::font(const QFont &font)
{
    auto known = d->fonts.find(font);
    if (known == d->fonts.end())
        known = d->fonts.insert(font, CellFont(font));
    return *known;
}

// Works on a copy, so that margin, undo and layout of the cell's own document stay as they are.
QSharedPointer<QTextDocument> SheetView::layOutRichText(const QTextDocument &text) const
{
    static VyPostscriptPaintDevice device; // outlives all documents
    const QSharedPointer<QTextDocument> copy(text.clone());
    copy->setUndoRedoEnabled(false);
    // QTextDocument has a margin of its own by default, which would move the text away from where
    // plain text stands.
    copy->setDocumentMargin(0);
    copy->setUseDesignMetrics(true);
    copy->documentLayout()->setPaintDevice(&device);
    return copy;
}

void SheetView::noteCoveredCells(const QPoint &cell, const CellView &view)
{
    if (view.d->obscuredColumns == 0 && view.d->obscuredRows == 0)
        return;
    const Cell master(d->sheet, cell);
    // Merged cells and covered ones add up, and the cell itself counts once: an unmerged A1 whose
    // text runs over B1 and C1 makes a block of 3 by 1.
    d->blocks.insert(QRect(cell, QSize(1 + master.mergedXCells() + view.d->obscuredColumns, 1 + master.mergedYCells() + view.d->obscuredRows)), true);
    const QRect used = d->blocks.usedArea();
    const QSize range(used.right(), used.bottom());
    if (range == d->obscuredRange)
        return;
    d->obscuredRange = range;
    emit obscuredRangeChanged(range);
}

/// Nothing else tells which cells such a text crosses.
void SheetView::noteSlantedText(const QPoint &cell, const CellView &view)
{
    if (!view.d->isSlanted() || view.d->displayText.isEmpty())
        return;
    // Relative to the corner of the cell and without the right-to-left shift; slantedText() does
    // the mirroring when it is asked.
    const QRectF text(view.d->textPlace - QPointF(view.d->rightToLeftShift, 0), view.d->textSize);
    if (view.d->frame.contains(text))
        return;
    // Has to come before the signal, whose argument is read back from this entry.
    d->slantedTexts.insert(keyOf(cell), text);
    emit slantedTextFound(slantedText(cell));
}

QRectF SheetView::slantedText(const QPoint &cell) const
{
    const auto text = d->slantedTexts.constFind(keyOf(cell));
    if (text == d->slantedTexts.constEnd())
        return QRectF();
    const QPointF corner(d->sheet->columnPosition(cell.x()), d->sheet->rowPosition(cell.y()));
    QRectF place = text->translated(corner);
    // Mirrored within its column: a text from 0 to 70 in a column of 50 at 100 lies from 80 to
    // 150, not from 100 to 170.
    if (d->sheet->layoutDirection() == Qt::RightToLeft)
        place.moveLeft(corner.x() + d->sheet->columnFormat(cell.x())->visibleWidth() - text->right());
    return place;
}

QPoint SheetView::obscuringCell(const QPoint &cell) const
{
    return d->block(cell).topLeft();
}

QSize SheetView::obscuredRange(const QPoint &cell) const
{
    const QRect block = d->block(cell);
    // A block of 3 by 1 gives (2, 0) for its first cell; the covered ones get (0, 0).
    return block.topLeft() == cell ? block.size() - QSize(1, 1) : QSize(0, 0);
}

QRect SheetView::obscuredArea(const QPoint &cell) const
{
    return d->block(cell);
}

bool SheetView::isObscured(const QPoint &cell) const
{
    return d->block(cell).topLeft() != cell;
}

bool SheetView::obscuresCells(const QPoint &cell) const
{
    const QRect block = d->block(cell);
    return block.topLeft() == cell && block.size() != QSize(1, 1);
}

QSize SheetView::totalObscuredRange() const
{
    return d->obscuredRange;
}

void SheetView::invalidate()
{
    d->defaultCell.reset(createDefaultCellView());
    d->cells.clear();
    d->fonts.clear();
    d->blocks = FusionStorage();
    d->slantedTexts.clear();
    // No signal tells of this; the next block that is noted announces the range again.
    d->obscuredRange = QSize(0, 0);
}

/// A cell shares its borders with its neighbours, and their texts may cover it: they are laid out anew, too.
void SheetView::invalidateRegion(const Region &region)
{
    QVector<QRect> areas = region.rects();
    // C8 becomes B7:D9; at the edges of the sheet the surplus is cut off.
    for (QRect &area : areas)
        area = area.adjusted(-1, -1, 1, 1) & wholeSheet;
    const Region changed = Region::united(areas, nullptr);
    const QVector<QRect> rects = changed.rects();
    // The loop below looks up a neighbour for each row, so beyond 10000 rows it is simpler to
    // start over.
    if (std::any_of(rects.begin(), rects.end(), [](const QRect &rect) { return rect.height() > fewestCells; }))
        return invalidate();

    // A block goes as a whole even if the change touches just a part of it, since the cell whose
    // text covers the others may lie outside the region.
    for (const auto &block : d->blocks.intersectingPairs(changed)) {
        const QRect covered = block.first.toRect();
        d->blocks.remove(Region(covered), true);
        invalidateRange(covered);
    }
    for (const QRect &rect : rects) {
        invalidateRange(rect);
        for (int row = rect.top(); row <= rect.bottom(); ++row) { // text that ended here may reach further now
            // The next filled cell to the left may be far away: after a change in E1 the area
            // begins at D1, and if A1 is the last filled cell before that, A1 is laid out anew.
            const Cell before = d->sheet->cellStorage()->prevInRow(rect.left(), row);
            if (!before.isNull())
                invalidateRange(QRect(before.cellPosition(), QSize(1, 1)));
        }
    }
}

void SheetView::invalidateRange(const QRect &cells)
{
    // Takes the shorter way: for a column of 100000 rows with 3000 cells kept, the keys are looked
    // through instead of the rows. Slanted texts go together with their cells, or they would still
    // be painted where they no longer are.
    if (qint64(cells.width()) * cells.height() > d->cells.count()) {
        const QList<quint64> keys = d->cells.keys();
        for (quint64 key : keys) {
            if (cells.contains(cellOf(key)))
                d->cells.remove(key);
        }
        const QList<quint64> slanted = d->slantedTexts.keys();
        for (quint64 key : slanted) {
            if (cells.contains(cellOf(key)))
                d->slantedTexts.remove(key);
        }
        return;
    }
    for (int row = cells.top(); row <= cells.bottom(); ++row) {
        for (int column = cells.left(); column <= cells.right(); ++column) {
            d->cells.remove(keyOf(QPoint(column, row)));
            d->slantedTexts.remove(keyOf(QPoint(column, row)));
        }
    }
}

void SheetView::updateAccessedCellRange(const QPoint &cell)
{
    const QSize range = d->accessedRange.expandedTo(QSize(cell.x(), cell.y()));
    // A null cell, the default argument, leaves the range as it is but still has the size
    // announced.
    if (range == d->accessedRange && !cell.isNull())
        return;
    d->accessedRange = range;
    // With 256 columns and 300 rows reached, the sheet extends to column 266 and row 310, though
    // not past its last ones.
    const QPoint last(std::min(lastColumn, range.width() + furtherCells), std::min(lastRow, range.height() + furtherCells));
    const QPointF end = d->sheet->cellCoordinatesToDocument(QRect(last, last)).bottomRight();
    emit visibleSizeChanged(QSizeF(end.x(), end.y()));
}

void SheetView::setHighlighted(const QPoint &cell, bool isHighlighted)
{
    const bool hadHighlights = hasHighlightedCells();
    if (isHighlighted)
        d->highlights.insert(cell.x(), cell.y(), true);
    else
        d->highlights.take(cell.x(), cell.y());
    // Only the first highlight and the removal of the last one switch the dimming; in between just
    // this cell changes.
    if (hadHighlights != hasHighlightedCells())
        invalidate(); // all else is dimmed now, or no longer
    else
        invalidateRange(QRect(cell, cell));
}

bool SheetView::isHighlighted(const QPoint &cell) const
{
    return d->highlights.lookup(cell.x(), cell.y());
}

bool SheetView::hasHighlightedCells() const
{
    return d->highlights.count() > 0;
}

void SheetView::clearHighlightedCells()
{
    d->activeHighlight = QPoint();
    if (!hasHighlightedCells())
        return;
    d->highlights.clear();
    invalidate();
}

// Both the former and the new match are laid out anew. The colour shows only if the cell is
// highlighted as well, as paintHighlights() passes over all others.
void SheetView::setActiveHighlight(const QPoint &cell)
{
    const QPoint former = std::exchange(d->activeHighlight, cell);
    for (const QPoint &changed : {former, cell}) {
        if (former != cell && !changed.isNull())
            invalidateRange(QRect(changed, changed));
    }
}

QPoint SheetView::activeHighlight() const
{
    return d->activeHighlight;
}

void SheetView::setHighlightColor(const QColor &color)
{
    setColor(&d->highlightColor, color);
}

void SheetView::setHighlightMaskColor(const QColor &color)
{
    setColor(&d->maskColor, color);
}

void SheetView::setActiveHighlightColor(const QColor &color)
{
    setColor(&d->activeColor, color);
}

void SheetView::setColor(QColor *target, const QColor &color)
{
    *target = color;
    // Without highlights none of these colours is painted, so nothing has to be laid out anew.
    if (hasHighlightedCells())
        invalidate();
}
}
