// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetPrivate.h"

#include "Map.h"
#include "ShapeApplicationData.h"

#include <VyShape.h>
#include <VyShapeRegistry.h>

#include <QSet>

using namespace Orvanta::Abacon;

void Sheet::addShape(VyShape *shape)
{
    if (!shape)
        return;
    auto *data = dynamic_cast<ShapeApplicationData *>(shape->applicationData());
    if (data && data->formerPlace() >= 0) { // somebody takes back that it was removed
        d->shapes.insert(std::min(data->formerPlace(), d->shapes.size()), shape);
        data->setFormerPlace(-1);
    } else {
        d->shapes.append(shape);
        shape->setApplicationData(new ShapeApplicationData);
    }
    emit shapeAdded(this, shape);
}

void Sheet::removeShape(VyShape *shape)
{
    if (!shape)
        return;
    if (auto *data = dynamic_cast<ShapeApplicationData *>(shape->applicationData()))
        data->setFormerPlace(d->shapes.indexOf(shape));
    d->shapes.removeAll(shape);
    emit shapeRemoved(this, shape);
}

bool Sheet::canChangeShapes() const
{
    return !isProtected() && map()->isReadWrite();
}

void Sheet::deleteShapes()
{
    // A shape may have been added twice.
    const QList<VyShape *> shapes = std::exchange(d->shapes, {});
    qDeleteAll(QSet<VyShape *>(shapes.begin(), shapes.end()));
}

QList<VyShape *> Sheet::shapes() const
{
    return d->shapes;
}

void Sheet::loadOdfObject(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    VyShape *const shape = VyShapeRegistry::instance()->createShapeFromOdf(element, context);
    if (!shape)
        return;
    addShape(shape);
    static_cast<ShapeApplicationData *>(shape->applicationData())->setAnchoredToCell(false);
}

/// Moves a coordinate of the anchored shapes within the band, but not out of it at its start.
template<typename Move>
static void moveAnchoredShapes(const QList<VyShape *> &shapes, Move move)
{
    for (VyShape *shape : shapes) {
        const auto *data = dynamic_cast<ShapeApplicationData *>(shape->applicationData());
        if (data && data->isAnchoredToCell())
            shape->setPosition(move(shape->position()));
    }
}

static double moved(double position, double min, double max, double delta)
{
    return position >= min && position < max ? std::max(position + delta, min) : position;
}

void Sheet::adjustCellAnchoredShapesX(double minX, double maxX, double delta)
{
    moveAnchoredShapes(shapes(), [=](const QPointF &position) { return QPointF(moved(position.x(), minX, maxX, delta), position.y()); });
}

void Sheet::adjustCellAnchoredShapesY(double minY, double maxY, double delta)
{
    moveAnchoredShapes(shapes(), [=](const QPointF &position) { return QPointF(position.x(), moved(position.y(), minY, maxY, delta)); });
}

void Sheet::adjustCellAnchoredShapesX(double delta, int firstColumn, int lastColumn)
{
    adjustCellAnchoredShapesX(columnPosition(firstColumn), columnPosition(lastColumn + 1), delta);
}

void Sheet::adjustCellAnchoredShapesY(double delta, int firstRow, int lastRow)
{
    adjustCellAnchoredShapesY(rowPosition(firstRow), rowPosition(lastRow + 1), delta);
}
