// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCanvasBase.h"

#include "VyCanvasBasePrivate.h"
#include "VyCanvasController.h"

#include <QGraphicsItem>
#include <QWidget>
#include <VyShapeContainer.h>
#include <VyViewConverter.h>

// Turns points of the viewport into points of the document, and from that works out the visible
// area and where a new shape goes. The scroll offset comes from the controller, which sets and
// clears the pointer to itself; without a controller the offset is zero. A canvas that has no
// widget must override `canvasItem()`, since `shownArea()` then takes its bounds from there.
VyCanvasBase::VyCanvasBase(VyShapeBasedDocumentBase *shapeControllerBase)
    : d(new Private(shapeControllerBase))
{
}

VyCanvasBase::~VyCanvasBase()
{
    // The controller may live on and would keep a dangling pointer.
    if (d->controller)
        d->controller->forgetCanvas();
}

QPointF VyCanvasBase::viewToDocument(const QPointF &viewPoint) const
{
    const QPoint begin = d->controller ? QPoint(d->controller->canvasOffsetX(), d->controller->canvasOffsetY()) : QPoint();
    return viewConverter()->viewToDocument(viewPoint - begin);
}

QRectF VyCanvasBase::shownArea() const
{
    const QRectF view = canvasWidget() ? QRectF(canvasWidget()->rect()) : canvasItem()->boundingRect();
    return QRectF(viewToDocument(view.topLeft()), viewToDocument(view.bottomRight())).normalized(); // it may be mirrored
}

VyShapeContainer *VyCanvasBase::page() const
{
    return nullptr;
}

QPointF VyCanvasBase::placeForNewShapes(const QSizeF &size) const
{
    const QRectF whole(QPointF(), page() ? page()->size() : QSizeF());
    const QRectF seen = page() ? shownArea() & whole : shownArea();
    // With 400 x 300 seen from the origin, a shape of 100 x 50 goes to (150, 125). If nothing of
    // the page is seen, its middle counts.
    return (seen.isEmpty() ? whole : seen).center() - QPointF(size.width(), size.height()) / 2;
}

const QGraphicsItem *VyCanvasBase::canvasItem() const
{
    return nullptr;
}

QGraphicsItem *VyCanvasBase::canvasItem()
{
    return nullptr;
}

VyCanvasController *VyCanvasBase::canvasController() const
{
    return d->controller;
}

VyShapeController *VyCanvasBase::shapeController() const
{
    return &d->shapeController;
}

VyCanvasResourceManager *VyCanvasBase::resourceManager() const
{
    return &d->resourceManager;
}
