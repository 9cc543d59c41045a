// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeContainer.h"

#include "VyViewConverter.h"

#include <QPainter>

// Keeps an ordered list of shapes, from the undermost to the topmost, and paints them in that
// order. The list and the parent pointer of each shape change together: insertShape() and
// removeShape() call setParentContainer(), which calls back and finds the work done.
VyShapeContainer::VyShapeContainer() = default;

VyShapeContainer::~VyShapeContainer()
{
    while (!m_shapes.isEmpty())
        delete m_shapes.last(); // leaves the list by itself
}

void VyShapeContainer::addShape(VyShape *shape)
{
    insertShape(m_shapes.size(), shape);
}

void VyShapeContainer::insertShape(int place, VyShape *shape)
{
    if (m_shapes.contains(shape))
        return;
    m_shapes.insert(qBound(0, place, m_shapes.size()), shape);
    shape->setParentContainer(this);
}

void VyShapeContainer::removeShape(VyShape *shape)
{
    // During a move the shape already names its new parent, which must not be cleared here.
    if (m_shapes.removeOne(shape) && shape->parentContainer() == this)
        shape->setParentContainer(nullptr);
}

int VyShapeContainer::shapeCount() const
{
    return m_shapes.size();
}

QList<VyShape *> VyShapeContainer::shapes() const
{
    return m_shapes;
}

int VyShapeContainer::pageNumber() const
{
    return parentContainer() ? parentContainer()->pageNumber() : 0;
}

void VyShapeContainer::paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    paintComponent(painter, converter, context);
    const QTransform own = absoluteTransformation(&converter);
    for (VyShape *shape : qAsConst(m_shapes)) {
        painter.save();
        // The painter already stands in the container's coordinates, so the container's own part
        // is taken out again: 15 for the shape and 10 for the container leave a shift of 5.
        painter.setTransform(shape->absoluteTransformation(&converter) * own.inverted(), true);
        shape->paint(painter, converter, context);
        painter.restore();
    }
}
