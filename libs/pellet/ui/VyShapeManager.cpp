// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeManager.h"

#include "VyCanvasBase.h"
#include "VySelection.h"
#include "VyShapeManagerPaintingStrategy.h"
#include "VyToolBase.h"
#include "VyToolProxy.h"

#include <QPainter>
#include <VyShape.h>
#include <VyShapePaintingContext.h>

namespace
{
/// An ordinary intersection leaves out what has no width or no height, as a line.
bool touch(const QRectF &a, const QRectF &b)
{
    return a.left() <= b.right() && b.left() <= a.right() && a.top() <= b.bottom() && b.top() <= a.bottom();
}
}

struct VyShapeManager::Private {
    explicit Private(VyShapeManager *manager, VyCanvasBase *canvas)
        : canvas(canvas)
        , selection(manager)
        , strategy(new VyShapeManagerPaintingStrategy(manager))
    {
    }

    VyCanvasBase *canvas;
    QList<VyShape *> shapes;
    VySelection selection;
    std::unique_ptr<VyShapeManagerPaintingStrategy> strategy;
};

VyShapeManager::VyShapeManager(VyCanvasBase *canvas)
    : d(new Private(this, canvas))
{
}

VyShapeManager::~VyShapeManager()
{
    for (VyShape *shape : qAsConst(d->shapes))
        shape->removeObserver(this);
}

QList<VyShape *> VyShapeManager::shapes() const
{
    return d->shapes;
}

void VyShapeManager::setShapes(const QList<VyShape *> &shapes, Repaint repaint)
{
    d->selection.deselectAll();
    const QList<VyShape *> old = d->shapes;
    for (VyShape *shape : old)
        removeShape(shape);
    for (VyShape *shape : shapes)
        addShape(shape, repaint);
}

void VyShapeManager::addShape(VyShape *shape, Repaint repaint)
{
    if (!shape || d->shapes.contains(shape))
        return;
    d->shapes.append(shape);
    shape->addObserver(this);
    if (repaint == PaintShapeOnAdd)
        shapeUpdated(shape);
}

void VyShapeManager::removeShape(VyShape *shape)
{
    if (!shape || !d->shapes.contains(shape))
        return;
    shape->removeObserver(this);
    shapeDying(shape);
}

void VyShapeManager::paint(QPainter &painter, const VyViewConverter &converter, bool forPrint, const QColor &paper)
{
    VyShapePaintingContext context{forPrint, paper};
    for (VyShape *shape : qAsConst(d->shapes))
        d->strategy->paint(shape, painter, converter, context);
}

void VyShapeManager::paintShape(VyShape *shape, QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    shape->paint(painter, converter, context);
}

QList<VyShape *> VyShapeManager::shapesAt(const QRectF &rect, bool omitHidden) const
{
    QList<VyShape *> found;
    for (VyShape *shape : qAsConst(d->shapes)) {
        const bool isHidden = shape->size().isNull(); // all cells under it are
        if (touch(shape->boundingRect(), rect) && !(omitHidden && isHidden))
            found.append(shape);
    }
    return found;
}

VySelection *VyShapeManager::selection() const
{
    return &d->selection;
}

void VyShapeManager::setPaintingStrategy(VyShapeManagerPaintingStrategy *strategy)
{
    d->strategy.reset(strategy);
}

void VyShapeManager::shapeUpdated(const VyShape *shape)
{
    const qreal overhang = shape->overhang();
    d->canvas->updateCanvas(shape->boundingRect().adjusted(-overhang, -overhang, overhang, overhang));
    if (!d->selection.isSelected(shape) || !d->canvas->toolProxy())
        return;
    if (VyToolBase *tool = d->canvas->toolProxy()->activeTool())
        tool->repaintDecorations(); // the frame around all selected shapes follows
}

void VyShapeManager::shapeDying(VyShape *shape)
{
    d->shapes.removeOne(shape);
    d->selection.deselect(shape);
    shapeUpdated(shape);
}
