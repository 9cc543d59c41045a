// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CanvasItem.h"

#include "Doc.h"
#include "HeaderItem.h"
#include "PixmapCachingSheetView.h"
#include "RightToLeftPaintingStrategy.h"
#include "Selection.h"
#include "SheetViews.h"

#include <Damages.h>
#include <Map.h>
#include <Sheet.h>

#include <VyCanvasResourceManager.h>
#include <VyPart.h>
#include <VyShape.h>
#include <VyShapeController.h>
#include <VyShapeManager.h>
#include <VyZoomHandler.h>

#include <QGraphicsSceneDragDropEvent>
#include <QPainter>

namespace Orvanta::Abacon
{
// Runs a canvas as an item in a graphics scene, without a view around it, so it keeps its own
// selection, zoom, sheet views and active sheet. Changes of the map arrive as damages, which
// invalidate the sheet views concerned and cause a repaint. Choosing a sheet goes through
// setActiveSheet, which brings shapes, direction and selection into line with it. Events are
// wrapped and handed to CanvasBase. Members are destroyed in reverse order, so headers and sheet
// views go before the zoom handler, to which the views point.
struct CanvasItem::Private {
    std::unique_ptr<Selection> selection;
    VyZoomHandler zoomHandler;
    std::unique_ptr<SheetViews> sheetViews;
    Sheet *activeSheet = nullptr;
    std::unique_ptr<HeaderItem<ColumnHeader>> columnHeader;
    std::unique_ptr<HeaderItem<RowHeader>> rowHeader;
};

CanvasItem::CanvasItem(Doc *doc)
    : CanvasBase(doc)
    , d(new Private)
{
    setFocusPolicy(Qt::StrongFocus);
    setAcceptHoverEvents(true);
    setAcceptDrops(true);
    setFlag(QGraphicsItem::ItemAcceptsInputMethod);
    // Without this flag, Qt sets exposedRect to the whole bounding rectangle, and paint would
    // redraw everything each time.
    setFlag(QGraphicsItem::ItemUsesExtendedStyleOption);
    // As in the widget, Tab is caught on its way to the item itself.
    installEventFilter(this);

    // The views and the selection must exist before setActiveSheet below, which uses both.
    d->sheetViews = std::make_unique<SheetViews>([this](const Sheet *sheet) { return createSheetView(sheet); });
    d->selection = std::make_unique<Selection>(this);
    connect(d->selection.get(), &Selection::visibleSheetRequested, this, &CanvasItem::setActiveSheet);
    connect(d->selection.get(), &Selection::updateAccessedCellRange, this,
            [this](Sheet *sheet, const QPoint &cell) { sheetView(sheet)->updateAccessedCellRange(cell); });
    connect(doc->map(), &Map::damagesFlushed, this, &CanvasItem::handleDamages);
    // Called last, when the connections are in place. If this is null, it equals the initial
    // active sheet and nothing happens.
    setActiveSheet(doc->map()->sheet(0));
}

CanvasItem::~CanvasItem()
{
    const VyPart *part = doc()->documentPart();
    // The call with true is made just for a part that can be written to; the one with false
    // follows in either case.
    if (part && part->isReadWrite())
        d->selection->emitCloseEditor(true);
    d->selection->emitCloseEditor(false);
    d->selection->endReferenceSelection(false);
    // No damages may arrive from here on, as handleDamages would ask for sheet views that are
    // about to go.
    disconnect(doc()->map(), nullptr, this, nullptr);
    d->activeSheet = nullptr;
    d->sheetViews->clear();
}

void CanvasItem::setCursor(const QCursor &cursor)
{
    QGraphicsWidget::setCursor(cursor);
}

Selection *CanvasItem::selection() const
{
    return d->selection.get();
}

Sheet *CanvasItem::activeSheet() const
{
    return d->activeSheet;
}

VyZoomHandler *CanvasItem::zoomHandler() const
{
    return &d->zoomHandler;
}

ColumnHeader *CanvasItem::columnHeader() const
{
    // Made on first use, so a scene that shows no headers never has them. The cast is needed
    // because the header wants a canvas it can change, while this function is const.
    if (!d->columnHeader)
        d->columnHeader = std::make_unique<HeaderItem<ColumnHeader>>(const_cast<CanvasItem *>(this));
    return d->columnHeader.get();
}

RowHeader *CanvasItem::rowHeader() const
{
    if (!d->rowHeader)
        d->rowHeader = std::make_unique<HeaderItem<RowHeader>>(const_cast<CanvasItem *>(this));
    return d->rowHeader.get();
}

// ---- Sheets

SheetView *CanvasItem::sheetView(const Sheet *sheet) const
{
    // A view is made through createSheetView, the factory that the constructor has passed in.
    return d->sheetViews->of(sheet);
}

SheetView *CanvasItem::createSheetView(const Sheet *sheet)
{
    auto *const view = new PixmapCachingSheetView(sheet);
    // The views share the canvas's zoom handler by pointer, so it must outlive them.
    view->setViewConverter(&d->zoomHandler);
    connect(view, &SheetView::visibleSizeChanged, this, &CanvasItem::setDocumentSize);
    // The signal doesn't say which sheet it is about, so the lambda adds it.
    connect(view, &SheetView::obscuredRangeChanged, this, [this, sheet](const QSize &range) { emit obscuredRangeChanged(sheet, range); });
    return view;
}

void CanvasItem::setActiveSheet(Sheet *sheet)
{
    if (sheet == d->activeSheet)
        return;
    // Done while the former sheet is still active, so that the editor closes on the sheet it
    // belongs to. While references are picked it stays open, since the user may go to another
    // sheet to pick cells there.
    if (d->activeSheet && !d->selection->referenceSelectionMode())
        d->selection->emitCloseEditor(true);
    // Set before the selection is told: should that request this sheet again, the test at the top
    // ends the call.
    const Sheet *former = std::exchange(d->activeSheet, sheet);
    // With null there is no active sheet any more; shapes and selection stay as they were.
    if (!sheet)
        return;
    shapeController()->setShapeControllerBase(sheet);
    shapeManager()->setShapes(sheet->shapes());
    sheetView(sheet)->updateAccessedCellRange(QPoint(0, 0));
    // The strategy is replaced just when the direction differs from the former sheet's, or when
    // there was none.
    if (!former || former->layoutDirection() != sheet->layoutDirection()) {
        setLayoutDirection(sheet->layoutDirection());
        shapeManager()->setPaintingStrategy(sheet->layoutDirection() == Qt::RightToLeft
                                                ? new RightToLeftPaintingStrategy(shapeManager(), this)
                                                : new VyShapeManagerPaintingStrategy(shapeManager()));
    }
    // Pages count from 1 and sheets from 0, so the first sheet is page 1.
    resourceManager()->setResource(VyCanvasResourceManager::CurrentPage, doc()->map()->indexOf(sheet) + 1);
    d->selection->setActiveSheet(sheet);
    // While references are picked, the origin sheet must remain the one being edited, and the
    // references gathered so far must not be cleared.
    if (!d->selection->referenceSelectionMode()) {
        d->selection->setOriginSheet(sheet);
        d->selection->clear();
    }
    update();
}

void CanvasItem::setDocumentOffset(const QPoint &viewOffset)
{
    CanvasBase::setDocumentOffset(viewOffset);
    // Unlike the widget, which scrolls its pixels, the item is repainted as a whole.
    update();
}

void CanvasItem::setDocumentSize(const QSizeF &size)
{
    CanvasBase::setDocumentSize(size);
}

void CanvasItem::handleDamages(const QList<Damage *> &damages)
{
    // The type decides the cast, so it must be tested first. Other kinds of damage invalidate no
    // sheet view, but still lead to the repaint below.
    for (const Damage *damage : damages) {
        if (damage->type() == Damage::Cell) {
            const auto *cells = static_cast<const CellDamage *>(damage);
            // A bit test, since a damage can report several changes at once; changes that don't
            // touch the appearance leave the cached picture valid.
            if (cells->changes() & CellDamage::Appearance)
                sheetView(cells->sheet())->invalidateRegion(cells->region());
        } else if (damage->type() == Damage::Sheet) {
            sheetView(static_cast<const SheetDamage *>(damage)->sheet())->invalidate();
        }
    }
    update();
    // Asks the member and not columnHeader(), which would create a header merely to repaint it.
    if (d->columnHeader)
        d->columnHeader->update();
    if (d->rowHeader)
        d->rowHeader->update();
}

// ---- Events

void CanvasItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    // The painter belongs to the scene, and CanvasBase::paint leaves its clip, translation and
    // render hints changed.
    painter->save();
    CanvasBase::paint(*painter, option->exposedRect.toAlignedRect());
    painter->restore();
}

bool CanvasItem::eventFilter(QObject *object, QEvent *event)
{
    return filterEvent(object, event);
}

void CanvasItem::focusInEvent(QFocusEvent *event)
{
    focusIn(event);
    QGraphicsWidget::focusInEvent(event);
}

void CanvasItem::keyPressEvent(QKeyEvent *event)
{
    keyPressed(event);
}

void CanvasItem::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    // Scene events differ from widget events, but once wrapped they take the same way through
    // CanvasBase.
    VyPointerEvent pointer(event, QPointF());
    mousePressed(&pointer);
}

void CanvasItem::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    VyPointerEvent pointer(event, QPointF());
    mouseReleased(&pointer);
}

void CanvasItem::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    VyPointerEvent pointer(event, QPointF());
    mouseMoved(&pointer);
}

void CanvasItem::mouseDoubleClickEvent(QGraphicsSceneMouseEvent *event)
{
    VyPointerEvent pointer(event, QPointF());
    mouseDoubleClicked(&pointer);
}

void CanvasItem::inputMethodEvent(QInputMethodEvent *event)
{
    CanvasBase::inputMethodEvent(event);
}

QVariant CanvasItem::inputMethodQuery(Qt::InputMethodQuery query) const
{
    return CanvasBase::inputMethodQuery(query);
}

void CanvasItem::dragEnterEvent(QGraphicsSceneDragDropEvent *event)
{
    if (dragEnter(event->mimeData()))
        event->acceptProposedAction();
}

void CanvasItem::dragMoveEvent(QGraphicsSceneDragDropEvent *event)
{
    // The position is in the item's own coordinates, which are what CanvasBase takes as view
    // coordinates.
    if (dragMove(event->mimeData(), event->pos()))
        event->acceptProposedAction();
    else
        event->ignore();
}

void CanvasItem::dropEvent(QGraphicsSceneDragDropEvent *event)
{
    // The answer tells the drag's source whether its data was taken.
    if (drop(event->mimeData(), event->pos()))
        event->accept();
    else
        event->ignore();
}
}
