// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetViewPrivate.h"

#include "CellView.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Region.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <QPainter>
#include <QPainterPath>
#include <QSet>

#include <algorithm>
#include <cmath>
#include <vector>

namespace Orvanta::Abacon
{
/// One picture of some cells, in the order in which things lie upon each other.
class SheetView::Painting
{
public:
    Painting(SheetView *view, QPainter &painter, const QRectF &paintRect, const QPointF &topLeft, const QRect &cells);

    // The whole course, to be called once: the lists that it fills are not emptied.
    void paint();

private:
    // Holds a copy of the view, because cellView() returns a reference that may be gone once
    // further cells are laid out, and a picture may need more cells than the cache keeps.
    struct Entry {
        Cell cell;
        CellView view;
        QPointF place;
    };

    void findLines();
    QPointF placeOf(const Cell &cell) const;
    void addEntry(const Cell &cell);
    void collectEntries();
    void collectLeaningFrames(const QPoint &cell, int step);
    void collectTextsFromOutside();
    void collectSlantedTexts();
    void paintBackgroundImage();
    void paintHighlights();

    SheetView *const m_view;
    const Sheet *const m_sheet;
    QPainter &m_painter;
    const QRectF m_paintRect;
    const QRect m_cells;
    // In the painter's coordinates. Without clipping it is the whole paintRect.
    const QRectF m_clip;
    const bool m_isMirrored;
    QPointF m_shift; // from the sheet's places to the painter's

    std::vector<int> m_columns, m_rows; // that are seen
    std::vector<Entry> m_entries;
    std::vector<Entry> m_texts; // of cells outside that reach in
};

// The shift makes the first of the cells land on topLeft: if its column starts at 200 and topLeft
// is at 0, all places move by -200. It and the mirroring rely on m_sheet, which is declared, and
// so initialised, before them.
SheetView::Painting::Painting(SheetView *view, QPainter &painter, const QRectF &paintRect, const QPointF &topLeft, const QRect &cells)
    : m_view(view)
    , m_sheet(view->sheet())
    , m_painter(painter)
    , m_paintRect(paintRect)
    , m_cells(cells)
    , m_clip(painter.hasClipping() ? painter.clipBoundingRect() : paintRect)
    , m_isMirrored(m_sheet->layoutDirection() == Qt::RightToLeft)
    , m_shift(topLeft - QPointF(m_sheet->columnPosition(cells.left()), m_sheet->rowPosition(cells.top())))
{
}

// Top left corner for the painter. On a right-to-left sheet the distance from the left becomes one
// from the right: with 300 points to paint on, column A, 100 wide and at 0, starts at 200.
QPointF SheetView::Painting::placeOf(const Cell &cell) const
{
    const QPointF place = QPointF(m_sheet->columnPosition(cell.column()), m_sheet->rowPosition(cell.row())) + m_shift;
    if (!m_isMirrored)
        return place;
    return QPointF(m_paintRect.width() - place.x() - m_sheet->columnFormat(cell.column())->visibleWidth(), place.y());
}

void SheetView::Painting::addEntry(const Cell &cell)
{
    m_entries.push_back({cell, m_view->cellView(cell.cellPosition()), placeOf(cell)});
}

/// Of those that fall on the same pixel, one is enough: files may have a million rows without any height to speak of.
void SheetView::Painting::findLines()
{
    const QTransform toPixels = m_painter.deviceTransform();
    // The vertical scale decides, for columns too: at a zoom of 2 a pixel is half a point. The
    // lower limit keeps a degenerate transform from dividing by zero.
    const double pixel = 1 / std::max(std::hypot(toPixels.m21(), toPixels.m22()), 1e-6); // in points
    double nextPixel = 0;
    for (int column = m_cells.left(); column <= m_cells.right(); ++column) {
        const ColumnFormat *const format = m_sheet->columnFormat(column);
        const double place = m_sheet->columnPosition(column);
        // A narrow column is left out only if the one taken last has its pixel already: of columns
        // 0.2 wide from 10 on, that at 10 is taken, and the next ones wait until 11.
        if (format->isHiddenOrFiltered() || (format->visibleWidth() < pixel && place < nextPixel))
            continue;
        m_columns.push_back(column);
        nextPixel = place + pixel;
    }
    const RowFormatStorage &rows = *m_sheet->rowFormats();
    for (int row = m_cells.top(); row <= m_cells.bottom(); ++row) {
        int lastHidden = 0;
        if (rows.isHiddenOrFiltered(row, &lastHidden)) {
            // Continues behind the hidden run, as the loop adds one.
            row = lastHidden;
            continue;
        }
        m_rows.push_back(row);
        // Jumps to just before the row that lies a pixel further down: if a pixel is a point, rows
        // of 0.001 points leave about one in a thousand. Without std::max the row could step back
        // and the loop might not end.
        if (rows.visibleHeight(row) < pixel)
            row = std::max(row, rows.rowForPosition(m_sheet->rowPosition(row) + pixel) - 1);
    }
}

/// What is visible; a merged cell counts once, wherever it begins.
void SheetView::Painting::collectEntries()
{
    QSet<Cell> masters;
    for (const int column : m_columns) {
        for (const int row : m_rows) {
            // The master may lie outside the cells to paint, when a merged cell is scrolled half
            // out; it is still painted from its own corner.
            const Cell cell = Cell(m_sheet, column, row).masterCell();
            const bool isMerged = cell.column() != column || cell.row() != row || cell.doesMergeCells();
            // Plain cells are met once anyway and are spared the set.
            if (!isMerged) {
                addEntry(cell);
            } else if (!masters.contains(cell)) {
                masters.insert(cell);
                addEntry(cell);
            }
        }
    }
    if (isPrinting(m_painter))
        return;
    for (const int row : m_rows) {
        collectLeaningFrames(QPoint(m_cells.left() - 1, row), -1);
        collectLeaningFrames(QPoint(m_cells.right() + 1, row), 1);
    }
}

/// From a cell beside the painted ones outwards, as far as frames lean in here.
void SheetView::Painting::collectLeaningFrames(const QPoint &first, int step)
{
    // Width of the cells between this one and the painted range. With frames 60 wide that lean by
    // 70, the first (70 > 0) and the second (70 > 60) reach in, the third (70 < 120) ends the
    // search.
    double distance = 0;
    for (QPoint place = first; Region::isValid(place); place.rx() += step) {
        const Cell cell(m_sheet, place);
        if (!cell.style().frameHinge())
            return;
        // The reference outlasts addEntry() below, which asks for the same cell and finds it in
        // the cache, so nothing is dropped.
        const CellView::Private &view = *m_view->cellView(place).d;
        if (std::max(std::abs(view.upperShift), std::abs(view.lowerShift)) <= distance)
            return;
        addEntry(cell);
        distance += view.frame.width();
    }
}

/// Only a cell that is laid out tells that its text reaches in here.
void SheetView::Painting::collectTextsFromOutside()
{
    for (const int row : m_rows) {
        const Cell before = m_sheet->cellStorage()->prevInRow(m_cells.left(), row);
        // Called for what it notes, not for what it returns: the block of a text that runs in from
        // the left. If the first cell is filled, such a text ends before it.
        if (!before.isNull() && Cell(m_sheet, m_cells.left(), row).isEmpty())
            m_view->cellView(before.cellPosition());
    }
    QSet<Cell> known;
    for (const Entry &entry : m_entries) {
        const QPoint covering = m_view->obscuringCell(entry.cell.cellPosition());
        const Cell cell(m_sheet, covering);
        // Left out are cells that nothing covers, those whose covering cell is painted as an entry
        // already, and covering cells met before, as one text may cross many entries.
        if (cell == entry.cell || m_cells.contains(covering) || known.contains(cell))
            continue;
        known.insert(cell);
        m_texts.push_back({cell, m_view->cellView(covering), placeOf(cell)});
    }
    collectSlantedTexts();
}

void SheetView::Painting::collectSlantedTexts()
{
    // Shares its data with the original until cellView() below inserts something; then the
    // original detaches, and the iterators here stay valid.
    const QHash<quint64, QRectF> texts = m_view->d->slantedTexts; // which may grow meanwhile
    for (auto text = texts.cbegin(); text != texts.cend(); ++text) {
        const Cell cell(m_sheet, int(text.key() >> 32), int(text.key() & 0xffffffff));
        if (m_cells.contains(cell.cellPosition()) || !m_clip.intersects(text->translated(placeOf(cell))))
            continue;
        const auto isCell = [&](const Entry &entry) { return entry.cell == cell; };
        // A cell outside may be among the entries already because its frame leans in; its text
        // would be painted twice.
        if (std::none_of(m_entries.begin(), m_entries.end(), isCell))
            m_texts.push_back({cell, m_view->cellView(cell.cellPosition()), placeOf(cell)});
    }
}

void SheetView::Painting::paintBackgroundImage()
{
    const QImage image = m_sheet->backgroundImage();
    if (image.isNull() || m_sheet->backgroundImageProperties().repeat != Sheet::BackgroundImageProperties::Tile)
        return;
    QRectF area = m_sheet->cellCoordinatesToDocument(m_cells).translated(m_shift);
    // Keeps the width: an area from 0 to 300 in a paintRect of 400 goes to 100 to 400.
    if (m_isMirrored)
        area.moveRight(m_paintRect.width() - area.left());
    m_painter.save();
    // Tiles start at the corner of the sheet, not at that of the painted cells, so the pattern
    // stays in place when only a part is painted.
    m_painter.setBrushOrigin(m_isMirrored ? QPointF(m_paintRect.width(), 0) : m_shift);
    m_painter.fillRect(area, QBrush(image));
    m_painter.restore();
}

// The three steps of collecting build upon each other: entries need the lines, texts from outside
// need the entries. Painting then goes layer by layer over all cells, since a text painted cell by
// cell would vanish under the background of the next one.
void SheetView::Painting::paint()
{
    findLines();
    collectEntries();
    collectTextsFromOutside();

    paintBackgroundImage();
    const auto paintBackgrounds = [this](bool areLeaning) {
        for (const Entry &entry : m_entries) {
            if (entry.view.d->isLeaning() == areLeaning)
                entry.view.paintCellBackground(m_painter, m_clip, entry.place);
        }
    };
    paintBackgrounds(false);
    for (const Entry &entry : m_entries)
        entry.view.paintDefaultBorders(m_painter, m_clip, m_paintRect, entry.place, m_cells, entry.cell, m_view);
    paintBackgrounds(true); // also over the grid of their neighbours
    for (const std::vector<Entry> *entries : {&m_entries, &m_texts}) {
        for (const Entry &entry : *entries)
            entry.view.paintCellContents(m_paintRect, m_painter, m_clip, entry.place, entry.cell, m_view);
    }
    // After the contents, so that a text running over an edge doesn't hide the frame there.
    for (const Entry &entry : m_entries)
        entry.view.paintCellBorders(m_paintRect, m_painter, m_clip, entry.place, m_cells, entry.cell, m_view);
    if (m_view->hasHighlightedCells())
        paintHighlights();
}

void SheetView::Painting::paintHighlights()
{
    QPainterPath found;
    QRectF active;
    for (const Entry &entry : m_entries) {
        if (!m_view->isHighlighted(entry.cell.cellPosition()))
            continue;
        const QRectF rect(entry.place, QSizeF(entry.view.cellWidth(), entry.view.cellHeight()));
        found.addRect(rect);
        if (entry.cell.cellPosition() == m_view->activeHighlight())
            active = rect;
    }
    const Private &d = *m_view->d;
    m_painter.setPen(Qt::NoPen);
    if (d.highlightColor.isValid())
        m_painter.fillPath(found, d.highlightColor);
    if (d.maskColor.isValid()) {
        QPainterPath mask;
        // Somewhat larger than the clip, so that no undimmed edge remains; the highlighted cells
        // are cut out of it.
        mask.addRect(m_clip.adjusted(-5, -5, 5, 5));
        m_painter.fillPath(mask - found, d.maskColor);
    }
    if (!active.isNull() && d.activeColor.isValid()) {
        // A pen of width 0 is cosmetic: one pixel at any zoom.
        m_painter.setPen(QPen(Qt::black, 0));
        m_painter.setBrush(d.activeColor);
        m_painter.drawRect(active);
    }
}

void SheetView::paintCells(QPainter &painter, const QRectF &paintRect, const QPointF &topLeft, CanvasBase *, const QRect &cells)
{
    // Without cells the range set by setPaintCellRange() counts; as long as that is unset it is
    // invalid, too, and nothing is painted.
    const QRect painted = cells.isValid() ? cells : d->paintCellRange;
    if (painted.isValid())
        Painting(this, painter, paintRect, topLeft, painted).paint();
}
}
