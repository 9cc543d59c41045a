// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyInteractionStrategy.h"

#include <QRectF>

class VyCanvasBase;

/// Draws a frame beside the shapes; those that lie inside in the end are selected.
class RubberBandStrategy : public VyInteractionStrategy
{
public:
    RubberBandStrategy(VyToolBase *tool, VyCanvasBase *canvas, const QPointF &start);

    void paint(QPainter &painter, const VyViewConverter &converter) override;
    void handleMouseMove(const QPointF &point, Qt::KeyboardModifiers modifiers) override;
    VyUndoCommand *createCommand() override;
    void endInteraction(Qt::KeyboardModifiers modifiers) override;

    void cancelInteraction() override;

private:
    QRectF band() const;

    VyCanvasBase *m_canvas;
    QPointF m_start;
    QPointF m_end;
};
