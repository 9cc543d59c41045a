// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ShapeGeometryCommand.h"
#include "VyInteractionStrategy.h"

#include <VyShapeObserver.h>

class VyCanvasBase;

/**
 * Drags edges of the frame around shapes, which follow it: all four edges move
 * the shapes, fewer resize them.
 */
class FrameStrategy : public VyInteractionStrategy, private VyShapeObserver
{
public:
    FrameStrategy(VyToolBase *tool, VyCanvasBase *canvas, const QList<VyShape *> &shapes, Qt::Edges edges, const QPointF &start);
    ~FrameStrategy() override;

    void handleMouseMove(const QPointF &point, Qt::KeyboardModifiers modifiers) override;
    VyUndoCommand *createCommand() override;
    void cancelInteraction() override;
    void endInteraction(Qt::KeyboardModifiers modifiers) override;

private:
    void shapeUpdated(const VyShape *shape) override;
    void shapeDying(VyShape *shape) override;

    QRectF frameAt(const QPointF &point, bool keepRatio) const;
    qreal allowed(qreal position, Qt::Orientation orientation) const; ///< The nearest place for an edge.

    VyCanvasBase *m_canvas;
    Qt::Edges m_edges;
    QPointF m_start;
    QRectF m_frame;
    QVector<ShapeGeometryCommand::Change> m_changes;
    bool m_hasMoved = false;
};
