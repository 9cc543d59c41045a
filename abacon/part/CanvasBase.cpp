// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CanvasBase.h"

#include "Doc.h"
#include "PasteCommand.h"
#include "Selection.h"
#include "SheetView.h"

#include <Global.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <Sheet.h>

#include <ShapeClipboard.h>
#include <VyPointerEvent.h>
#include <VyShapeManager.h>
#include <VyToolProxy.h>
#include <VyUnit.h>
#include <VyZoomHandler.h>

#include <QHelpEvent>
#include <QMimeData>
#include <QPainter>
#include <QPointer>
#include <QTabletEvent>

namespace Orvanta::Abacon
{
// Does the work that is the same for a canvas in a window and one in a scene: turning places from
// view to document to cells, painting, and passing input on to the tools. Subclasses supply the
// sheet, the zoom and the size, and call the protected functions from their own events. The offset
// kept here, in points, ties the places together: whatever is seen or clicked passes through it.
// Right-to-left sheets are mirrored in the conversions, so tools get document places that count
// from A1 on either kind of sheet.
struct CanvasBase::Private {
    explicit Private(CanvasBase *canvas, Doc *doc)
        : doc(doc)
        , shapeManager(new VyShapeManager(canvas))
        , toolProxy(new VyToolProxy(canvas))
    {
    }
    // The body runs before the members are destroyed, so the tool proxy goes while the shape
    // manager still exists. If somebody else has deleted the proxy, the pointer is null and
    // nothing happens.
    ~Private() { delete toolProxy; }

    Doc *const doc;
    QPointF offset;
    const std::unique_ptr<VyShapeManager> shapeManager;
    // Becomes null by itself when the proxy is destroyed elsewhere, hence the tests before its
    // uses.
    QPointer<VyToolProxy> toolProxy;
};

CanvasBase::CanvasBase(Doc *doc)
    : VyCanvasBase(nullptr)
    , d(new Private(this, doc))
{
}

// Defined here and not in the header, because unique_ptr needs the complete Private to delete it.
CanvasBase::~CanvasBase() = default;

Doc *CanvasBase::doc() const
{
    return d->doc;
}

const QPointF &CanvasBase::offset() const
{
    return d->offset;
}

// The grid has the size of the map's default column and row, whatever the columns and rows of the
// active sheet measure.
void CanvasBase::gridSize(qreal *horizontal, qreal *vertical) const
{
    *horizontal = d->doc->map()->defaultColumnFormat()->width();
    *vertical = d->doc->map()->defaultRowFormat()->height();
}

bool CanvasBase::snapToGrid() const
{
    return false;
}

void CanvasBase::addCommand(VyUndoCommand *command)
{
    d->doc->addCommand(command);
}

VyShapeManager *CanvasBase::shapeManager() const
{
    return d->shapeManager.get();
}

VyToolProxy *CanvasBase::toolProxy() const
{
    return d->toolProxy;
}

const VyViewConverter *CanvasBase::viewConverter() const
{
    return zoomHandler();
}

VyUnit CanvasBase::unit() const
{
    return d->doc->unit();
}

void CanvasBase::updateInputMethodInfo()
{
    updateMicroFocus();
}

ColumnHeader *CanvasBase::columnHeader() const
{
    // Null is the answer of canvases that don't override this, so callers must test for it.
    return nullptr;
}

RowHeader *CanvasBase::rowHeader() const
{
    return nullptr;
}

// ---- Places

bool CanvasBase::isMirrored() const
{
    return activeSheet() && activeSheet()->layoutDirection() == Qt::RightToLeft;
}

QPointF CanvasBase::viewToDocument(const QPointF &viewPoint) const
{
    // On a canvas 800 pixels wide, x = 100 becomes 700 on a mirrored sheet, the distance from the
    // right edge.
    const double x = isMirrored() ? width() - viewPoint.x() : viewPoint.x();
    // The offset is in points, so it may be added only after the zoom has been taken out.
    return viewConverter()->viewToDocument(QPointF(x, viewPoint.y())) + d->offset;
}

QRectF CanvasBase::documentToView(QRectF area) const
{
    // The reverse of viewToDocument: the offset goes first, in points, then the zoom is applied,
    // then the mirroring in pixels.
    area = viewConverter()->documentToView(area.translated(-d->offset));
    // With a width of 800, an area from 700 to 750 gets its left edge at 800 - 750 = 50 and ends
    // at 100; its width stays the same.
    if (isMirrored())
        area.moveLeft(width() - area.right());
    return area;
}

void CanvasBase::setDocumentOffset(const QPoint &viewOffset)
{
    // Kept in points and not in pixels, so a later change of zoom leaves the same place of the
    // document at the corner.
    d->offset = viewConverter()->viewToDocument(QPointF(viewOffset));
}

void CanvasBase::setDocumentSize(const QSizeF &size)
{
    documentSizeChanged(viewConverter()->documentToView(size).toSize());
}

QRect CanvasBase::visibleCells() const
{
    return viewToCellCoordinates(rect());
}

QRect CanvasBase::viewToCellCoordinates(const QRectF &viewRect) const
{
    const Sheet *sheet = activeSheet();
    if (!sheet)
        return QRect();
    // Normalized, because a rectangle drawn upwards or to the left has a negative size and would
    // swap first and last cells. Nothing is mirrored here; callers with part of a mirrored canvas
    // must do that first, as paintCells does.
    const QRectF area = viewConverter()->viewToDocument(viewRect.normalized()).translated(d->offset);
    double left = 0;
    double top = 0;
    // The positions written to left and top are not needed here.
    return QRect(QPoint(sheet->leftColumn(area.left(), left), sheet->topRow(area.top(), top)),
                 QPoint(sheet->rightColumn(area.right()), sheet->bottomRow(area.bottom())));
}

QRectF CanvasBase::cellCoordinatesToView(const QRect &cells) const
{
    const Sheet *sheet = activeSheet();
    return sheet ? documentToView(sheet->cellCoordinatesToDocument(cells)) : QRectF();
}

void CanvasBase::updateCanvas(const QRectF &documentRect)
{
    // Two pixels more on each side take in what is painted just across the edge, such as thick
    // lines and rounding.
    update(documentToView(documentRect).adjusted(-2, -2, 2, 2));
}

QPointF CanvasBase::placeForNewShapes(const QSizeF &size) const
{
    const Sheet *sheet = activeSheet();
    return sheet ? sheet->cellCoordinatesToDocument(QRect(selection()->cursor(), QSize(1, 1))).topLeft() : VyCanvasBase::placeForNewShapes(size);
}

// ---- Painting

void CanvasBase::paintCells(QPainter &painter, const QRect &viewRect)
{
    const Sheet *sheet = activeSheet();
    QRectF area(viewRect);
    // Cells are looked up as on a left-to-right sheet, so the rectangle is mirrored before the
    // lookup. The clip below still uses the unmirrored one.
    if (isMirrored())
        area.moveLeft(width() - area.right());
    const QRect cells = sheetView(sheet)->withNeighbours(viewToCellCoordinates(area));

    painter.save();
    // Set before scaling, as viewRect is in pixels; the painter works in points from then on.
    painter.setClipRect(viewRect);
    double xZoom = 1;
    double yZoom = 1;
    viewConverter()->zoom(&xZoom, &yZoom);
    painter.scale(xZoom, yZoom);
    // The sign of x is turned for mirrored sheets; paint does the same for the shapes, and the two
    // must agree.
    const QPointF corner(isMirrored() ? -xOffset() : xOffset(), yOffset());
    painter.translate(-corner);
    const QRectF canvas(corner, viewConverter()->viewToDocument(size()));
    // Covers the whole canvas, but the clip limits it to viewRect.
    painter.fillRect(canvas, painter.background());
    const QPointF topLeft(sheet->columnPosition(cells.left()), sheet->rowPosition(cells.top()));
    sheetView(sheet)->paintCells(painter, canvas, topLeft, this, cells);
    painter.restore();
}

void CanvasBase::paint(QPainter &painter, const QRegion &region)
{
    const Sheet *sheet = activeSheet();
    // While loading, the cells may be incomplete, so nothing is painted.
    if (!sheet || isViewLoading() || d->doc->map()->isLoading())
        return;

    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
    // The range is that of the whole canvas, set once before the loop, whose rectangles may each
    // show just a part of it.
    sheetView(sheet)->setPaintCellRange(visibleCells());
    for (const QRect &rect : region)
        paintCells(painter, rect);

    // paintCells has restored the painter, so its clips are gone and the shapes need one of their
    // own.
    painter.setClipRegion(region);
    const QPointF corner(isMirrored() ? -xOffset() : xOffset(), yOffset());
    // The painter isn't scaled at this point, so the corner is converted to pixels; the shape
    // manager gets the converter and does the zooming.
    painter.translate(-viewConverter()->documentToView(corner));
    d->shapeManager->paint(painter, *viewConverter(), false, painter.background().color());
    painter.setRenderHint(QPainter::Antialiasing, false);
    if (d->toolProxy) // tools know themselves where right-to-left sheets show things
        d->toolProxy->paint(painter, *viewConverter());
}

// ---- Events

/// False without tools.
template<typename Handler>
bool CanvasBase::passOn(VyPointerEvent *event, Handler handler)
{
    if (!d->toolProxy)
        return false;
    // The handler gets a new event with the place in the document; the caller's keeps its place in
    // the view.
    VyPointerEvent onDocument(event, viewToDocument(event->pos()));
    (d->toolProxy->*handler)(&onDocument);
    return true;
}

void CanvasBase::mousePressed(VyPointerEvent *event)
{
    // The tool has the first say: the context menu opens just for a right press that it has left
    // unaccepted. QOverload picks the version for VyPointerEvent out of several with the same
    // name.
    if (passOn(event, QOverload<VyPointerEvent *>::of(&VyToolProxy::mousePressEvent)) && !event->isAccepted()
        && event->button() == Qt::RightButton) {
        showContextMenu(event->globalPos());
        event->accept();
    }
}

void CanvasBase::mouseReleased(VyPointerEvent *event)
{
    passOn(event, QOverload<VyPointerEvent *>::of(&VyToolProxy::mouseReleaseEvent));
}

void CanvasBase::mouseMoved(VyPointerEvent *event)
{
    passOn(event, QOverload<VyPointerEvent *>::of(&VyToolProxy::mouseMoveEvent));
}

void CanvasBase::mouseDoubleClicked(VyPointerEvent *event)
{
    passOn(event, QOverload<VyPointerEvent *>::of(&VyToolProxy::mouseDoubleClickEvent));
}

/// Tab is the cell tool's, not the focus's.
bool CanvasBase::filterEvent(QObject *object, QEvent *event)
{
    if (!object || !event)
        return true;
    if (event->type() == QEvent::KeyPress) {
        auto *key = static_cast<QKeyEvent *>(event);
        // Other keys go their normal way to keyPressed through the key event handler; handling
        // them here too would give them to the tool twice. Shift+Tab arrives as Key_Backtab.
        if (key->key() != Qt::Key_Tab && key->key() != Qt::Key_Backtab)
            return false;
        keyPressed(key);
        return true;
    }
    if (event->type() == QEvent::ToolTip)
        showToolTip(static_cast<QHelpEvent *>(event)->pos());
    return false;
}

void CanvasBase::focusIn(QFocusEvent *)
{
    // The canvas doesn't keep the focus for itself: the selection asks for the editor to get it.
    if (selection())
        selection()->emitRequestFocusEditor();
}

void CanvasBase::keyPressed(QKeyEvent *event)
{
    if (d->toolProxy)
        d->toolProxy->keyPressEvent(event);
}

void CanvasBase::tabletEvent(QTabletEvent *event)
{
    if (d->toolProxy)
        d->toolProxy->tabletEvent(event, viewToDocument(event->posF()));
}

void CanvasBase::inputMethodEvent(QInputMethodEvent *event)
{
    if (d->toolProxy)
        d->toolProxy->inputMethodEvent(event);
}

QVariant CanvasBase::inputMethodQuery(Qt::InputMethodQuery query) const
{
    // The invalid answer without tools lets a subclass fall back on its own.
    return d->toolProxy ? d->toolProxy->inputMethodQuery(query, *viewConverter()) : QVariant();
}

bool CanvasBase::dragEnter(const QMimeData *data) const
{
    return data->hasText() || PasteCommand::hasCells(data) || ShapeClipboard::hasShapes(data);
}

bool CanvasBase::dragMove(const QMimeData *data, const QPointF &viewPoint) const
{
    return activeSheet() && d->toolProxy && d->toolProxy->takesDrop(*data, viewToDocument(viewPoint));
}

bool CanvasBase::drop(const QMimeData *data, const QPointF &viewPoint)
{
    return activeSheet() && d->toolProxy && d->toolProxy->drop(*data, viewToDocument(viewPoint));
}
}
