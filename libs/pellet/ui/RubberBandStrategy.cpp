// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RubberBandStrategy.h"

#include "VyCanvasBase.h"
#include "VySelection.h"
#include "VyShapeManager.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPalette>
#include <VyShape.h>
#include <VyViewConverter.h>

// Selects shapes by a frame drawn from a fixed start to the moving end, both in document
// coordinates. While the pointer moves, only the frame is repainted; the selection changes in
// endInteraction(), and cancelInteraction() leaves it as it was.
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
    painter.drawRect(converter.documentToView(band()));
}

QRectF RubberBandStrategy::band() const
{
    // A drag may go up or left: from (50, 50) to (10, 20) gives a band at (10, 20), 40 wide and 30
    // high.
    return QRectF(m_start, m_end).normalized();
}

void RubberBandStrategy::handleMouseMove(const QPointF &point, Qt::KeyboardModifiers)
{
    // The old band is repainted as well as the new one, or a shrinking frame would leave traces.
    m_canvas->updateCanvas(band());
    m_end = point;
    m_canvas->updateCanvas(band());
}

VyUndoCommand *RubberBandStrategy::createCommand()
{
    return nullptr;
}

void RubberBandStrategy::endInteraction(Qt::KeyboardModifiers)
{
    const auto shapes = m_canvas->shapeManager()->shapesAt(band());
    for (VyShape *shape : shapes) {
        // Shapes that the band merely touches are left out: both corners of the box have to be
        // inside.
        const QRectF box = shape->boundingRect();
        if (band().contains(box.topLeft()) && band().contains(box.bottomRight()))
            m_canvas->shapeManager()->selection()->select(shape);
    }
    m_canvas->updateCanvas(band());
}

void RubberBandStrategy::cancelInteraction()
{
    m_canvas->updateCanvas(band());
}
