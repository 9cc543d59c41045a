// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCanvasBase.h"

#include "VyCanvasBasePrivate.h"
#include "VyCanvasController.h"

#include <VyViewConverter.h>

VyCanvasBase::VyCanvasBase(VyShapeBasedDocumentBase *shapeControllerBase)
    : d(new Private(shapeControllerBase))
{
}

VyCanvasBase::~VyCanvasBase()
{
    if (d->controller)
        d->controller->forgetCanvas();
}

QPointF VyCanvasBase::viewToDocument(const QPointF &viewPoint) const
{
    const QPoint begin = d->controller ? QPoint(d->controller->canvasOffsetX(), d->controller->canvasOffsetY()) : QPoint();
    return viewConverter()->viewToDocument(viewPoint - begin);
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
