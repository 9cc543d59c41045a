// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RightToLeftPaintingStrategy.h"

#include <VyCanvasBase.h>
#include <VyShape.h>
#include <VyViewConverter.h>

#include <QGraphicsItem>
#include <QPainter>
#include <QWidget>

namespace Orvanta::Abacon
{
RightToLeftPaintingStrategy::RightToLeftPaintingStrategy(VyShapeManager *manager, VyCanvasBase *canvas)
    : VyShapeManagerPaintingStrategy(manager)
    , m_canvas(canvas)
{
}

static double widthOf(VyCanvasBase *canvas)
{
    if (canvas->canvasWidget())
        return canvas->canvasWidget()->width();
    return canvas->canvasItem() ? canvas->canvasItem()->boundingRect().width() : 0;
}

/// Moved, not mirrored: a picture keeps its left and right.
void RightToLeftPaintingStrategy::paint(VyShape *shape, QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    const QRectF bounds = shape->boundingRect();
    const double width = widthOf(m_canvas);
    painter.save();
    if (width > 0)
        painter.translate(width - converter.documentToViewX(bounds.left() + bounds.right()), 0);
    VyShapeManagerPaintingStrategy::paint(shape, painter, converter, context);
    painter.restore();
}
}
