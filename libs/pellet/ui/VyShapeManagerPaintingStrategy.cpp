// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeManagerPaintingStrategy.h"

#include "VyShapeManager.h"

#include <QPainter>
#include <VyShape.h>
#include <VyViewConverter.h>

VyShapeManagerPaintingStrategy::VyShapeManagerPaintingStrategy(VyShapeManager *manager)
    : m_manager(manager)
{
}

VyShapeManagerPaintingStrategy::~VyShapeManagerPaintingStrategy() = default;

void VyShapeManagerPaintingStrategy::paint(VyShape *shape, QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    const qreal overhang = shape->overhang();
    const QRectF painted = converter.documentToView(shape->boundingRect().adjusted(-overhang, -overhang, overhang, overhang));
    if (painter.hasClipping() && !painter.clipBoundingRect().intersects(painted.adjusted(-1, -1, 1, 1)))
        return;
    painter.save();
    painter.setTransform(shape->absoluteTransformation(&converter), true);
    m_manager->paintShape(shape, painter, converter, context);
    painter.restore();
}

void VyShapeManagerPaintingStrategy::adapt(VyShape *, QRectF &)
{
}

VyShapeManager *VyShapeManagerPaintingStrategy::shapeManager() const
{
    return m_manager;
}
