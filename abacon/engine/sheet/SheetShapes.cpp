// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetPrivate.h"

#include "Damages.h"
#include "LineChange.h"
#include "Map.h"
#include "ShapeApplicationData.h"

#include <VyShape.h>
#include <VyShapeRegistry.h>

#include <QScopedValueRollback>
#include <QSet>

#include <algorithm>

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
        if (map()->isLoading()) // files list shapes by their cells
            VyShape::insertByZIndex(shape, d->shapes);
        else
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

static QList<VyShape *> anchoredToCells(QList<VyShape *> shapes)
{
    shapes.erase(std::remove_if(shapes.begin(), shapes.end(), [](const VyShape *shape) {
                     const auto *const data = dynamic_cast<ShapeApplicationData *>(shape->applicationData());
                     return !data || !data->isAnchoredToCell();
                 }),
                 shapes.end());
    return shapes;
}

/// The cell on which its corner lies, or that has been hidden from under it
QPoint Sheet::anchorOf(const VyShape &shape)
{
    const auto hidden = static_cast<const ShapeApplicationData *>(shape.applicationData())->hiddenCell();
    if (!hidden.cell.isNull() && (hidden.shapePosition - shape.position()).manhattanLength() < 0.01)
        return hidden.cell;
    constexpr double rounding = 1e-9; // sums of sizes may end a little before the shape
    return QPoint(rightColumn(shape.position().x() + rounding), bottomRow(shape.position().y()));
}

QVector<Sheet::ShapePlace> Sheet::shapePlaces()
{
    QVector<ShapePlace> places;
    for (VyShape *shape : anchoredToCells(d->shapes)) {
        const QPoint cell = anchorOf(*shape);
        places.append({shape, cell, shape->position() - QPointF(columnPosition(cell.x()), rowPosition(cell.y()))});
    }
    return places;
}

void Sheet::placeShape(const ShapePlace &place)
{
    const QPointF position = QPointF(columnPosition(place.cell.x()), rowPosition(place.cell.y())) + place.distance;
    if (position != place.shape->position())
        place.shape->setPosition(position);
    if (isCellHidden(place.cell))
        static_cast<ShapeApplicationData *>(place.shape->applicationData())->setHiddenCell({place.cell, position});
}

void Sheet::resizeLines(const std::function<void()> &change)
{
    recordLines();
    const QVector<ShapePlace> places = shapePlaces();
    {
        const QScopedValueRollback<bool> resizing(d->isResizing, true); // thousands of lines, one new size
        change();
    }
    d->documentSize = QSizeF(columnPosition(lastColumn) + columnFormat(lastColumn)->visibleWidth(), rowPosition(lastRow + 1));
    emit documentSizeChanged(d->documentSize);
    for (const ShapePlace &place : places)
        placeShape(place);
    d->map->addDamage(new SheetDamage(this, SheetDamage::Columns | SheetDamage::Rows));
}

/// With the cells on which they lie, which are not all of their line
void Sheet::moveShapes(const LineChange &change, const QPair<int, int> &cross)
{
    QVector<ShapePlace> moved;
    for (ShapePlace place : shapePlaces()) {
        const int line = change.orientation == Qt::Horizontal ? place.cell.y() : place.cell.x();
        QRect cell(place.cell, place.cell);
        if (line < cross.first || line > cross.second || !change.apply(cell) || cell.topLeft() == place.cell)
            continue;
        place.cell = cell.topLeft();
        moved.append(place);
    }
    if (moved.isEmpty())
        return;
    recordLines();
    for (const ShapePlace &place : moved)
        placeShape(place);
}

/// Moves a coordinate of the anchored shapes within the band. Those that would leave it lose their cell, and go to its start.
template<typename Move>
static void moveAnchoredShapes(const QList<VyShape *> &shapes, Move move)
{
    for (VyShape *shape : anchoredToCells(shapes))
        shape->setPosition(move(shape->position()));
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
