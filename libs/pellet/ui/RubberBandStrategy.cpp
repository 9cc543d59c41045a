// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RubberBandStrategy.h"

#include "VyCanvasBase.h"
#include "VySelection.h"
#include "VyShapeManager.h"
#include "VyToolBase.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPalette>
#include <VyShape.h>
#include <VyViewConverter.h>

RubberBandStrategy::RubberBandStrategy(VyToolBase *tool, VyCanvasBase *canvas, const QPointF &start)
    : VyInteractionStrategy(tool)
    , m_canvas(canvas)
    , m_start(start)
    , m_end(start)
{
}

void RubberBandStrategy::paint(QPainter &painter, const VyViewConverter &converter)
{
    QColor colour = QGuiApplication::palette().color(QPalette::Highlight);
    painter.setPen(QPen(colour, 0));
    colour.setAlphaF(0.2);
    painter.setBrush(colour);
    painter.drawRect(converter.documentToView(QRectF(m_start, m_end).normalized()));
}

void RubberBandStrategy::handleMouseMove(const QPointF &point, Qt::KeyboardModifiers)
{
    m_end = point;
    tool()->repaintDecorations();
}

VyUndoCommand *RubberBandStrategy::createCommand()
{
    return nullptr;
}

void RubberBandStrategy::endInteraction(Qt::KeyboardModifiers)
{
    const QRectF band = QRectF(m_start, m_end).normalized();
    const auto shapes = m_canvas->shapeManager()->shapesAt(band);
    for (VyShape *shape : shapes) {
        const QRectF box = shape->boundingRect();
        if (band.contains(box.topLeft()) && band.contains(box.bottomRight()))
            m_canvas->shapeManager()->selection()->select(shape);
    }
    tool()->repaintDecorations();
}
