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

/// The cell on which its corner lies
QPoint Sheet::anchorOf(const VyShape &shape)
{
    constexpr double rounding = 1e-9; // sums of sizes may end a little before the shape
    return QPoint(rightColumn(shape.position().x() + rounding), bottomRow(shape.position().y()));
}

void Sheet::resizeLines(const std::function<void()> &change)
{
    recordLines();
    const QList<VyShape *> shapes = anchoredToCells(d->shapes);
    const auto corner = [this](const QPoint &cell) { return QPointF(columnPosition(cell.x()), rowPosition(cell.y())); };
    QVector<QPoint> cells;
    QVector<QPointF> distances;
    for (const VyShape *shape : shapes) {
        cells.append(anchorOf(*shape));
        distances.append(shape->position() - corner(cells.constLast()));
    }
    {
        const QScopedValueRollback<bool> resizing(d->isResizing, true); // thousands of lines, one new size
        change();
    }
    d->documentSize = QSizeF(columnPosition(lastColumn) + columnFormat(lastColumn)->visibleWidth(), rowPosition(lastRow + 1));
    emit documentSizeChanged(d->documentSize);
    for (int i = 0; i < shapes.size(); ++i) {
        const QPointF position = corner(cells.at(i)) + distances.at(i);
        if (position != shapes.at(i)->position())
            shapes.at(i)->setPosition(position);
    }
    d->map->addDamage(new SheetDamage(this, SheetDamage::Columns | SheetDamage::Rows));
}

/// With the cells on which they lie, which are not all of their line
void Sheet::moveShapes(const LineChange &change, const QPair<int, int> &cross)
{
    QVector<QPair<VyShape *, QPointF>> moved;
    for (VyShape *shape : anchoredToCells(d->shapes)) {
        const QPoint cell = anchorOf(*shape);
        const int line = change.orientation == Qt::Horizontal ? cell.y() : cell.x();
        QRect place(cell, cell);
        if (line < cross.first || line > cross.second || !change.apply(place) || place.topLeft() == cell)
            continue;
        const auto corner = [this](const QPoint &cell) { return QPointF(columnPosition(cell.x()), rowPosition(cell.y())); };
        moved.append({shape, shape->position() - corner(cell) + corner(place.topLeft())});
    }
    if (moved.isEmpty())
        return;
    recordLines();
    for (const auto &[shape, position] : moved)
        shape->setPosition(position);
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
