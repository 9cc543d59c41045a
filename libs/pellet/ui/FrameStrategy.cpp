// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FrameStrategy.h"

#include "SelectionFrame.h"
#include "VyCanvasBase.h"
#include "VyToolBase.h"

#include <algorithm>
#include <KLocalizedString>
#include <QGuiApplication>
#include <QStyleHints>
#include <VyShape.h>
#include <VyViewConverter.h>

namespace
{
constexpr Qt::Edges allEdges = Qt::TopEdge | Qt::BottomEdge | Qt::LeftEdge | Qt::RightEdge;

/// Carries a box along when the frame around it becomes another one.
QRectF carried(const QRectF &box, const QRectF &from, const QRectF &to)
{
    const qreal scaleX = from.width() > 0 ? to.width() / from.width() : 1;
    const qreal scaleY = from.height() > 0 ? to.height() / from.height() : 1;
    const QPointF centre = box.center() - from.topLeft();
    QRectF carried(0, 0, box.width() * scaleX, box.height() * scaleY);
    carried.moveCenter(to.topLeft() + QPointF(centre.x() * scaleX, centre.y() * scaleY));
    return carried;
}
}

FrameStrategy::FrameStrategy(VyToolBase *tool, VyCanvasBase *canvas, const QList<VyShape *> &shapes, Qt::Edges edges, const QPointF &start)
    : VyInteractionStrategy(tool)
    , m_canvas(canvas)
    , m_edges(edges ? edges : allEdges)
    , m_start(start)
    , m_frame(SelectionFrame(shapes).rect())
{
    for (VyShape *shape : shapes) {
        const QRectF box(shape->position(), shape->size());
        m_changes.append({shape, box, box});
        shape->addObserver(this);
    }
}

FrameStrategy::~FrameStrategy()
{
    for (const auto &change : qAsConst(m_changes))
        change.shape->removeObserver(this);
}

void FrameStrategy::shapeUpdated(const VyShape *)
{
}

void FrameStrategy::shapeDying(VyShape *shape)
{
    const auto isDead = [shape](const ShapeGeometryCommand::Change &change) { return change.shape == shape; };
    m_changes.erase(std::remove_if(m_changes.begin(), m_changes.end(), isDead), m_changes.end());
}

void FrameStrategy::handleMouseMove(const QPointF &point, Qt::KeyboardModifiers modifiers)
{
    // A hand that only clicks may tremble.
    const QPointF way = m_canvas->viewConverter()->documentToView(point - m_start);
    if (!m_hasMoved && way.manhattanLength() < QGuiApplication::styleHints()->startDragDistance())
        return;
    m_hasMoved = true;

    const QRectF frame = frameAt(point, modifiers & Qt::ShiftModifier);
    for (auto &change : m_changes)
        change.to = carried(change.from, m_frame, frame);
    ShapeGeometryCommand::place(m_changes, &ShapeGeometryCommand::Change::to);
    tool()->repaintDecorations();
}

QRectF FrameStrategy::frameAt(const QPointF &point, bool keepRatio) const
{
    const QPointF way = point - m_start;
    if (m_edges == allEdges) {
        const QPointF corner = m_frame.topLeft() + way;
        return QRectF(QPointF(allowed(corner.x(), Qt::Horizontal), allowed(corner.y(), Qt::Vertical)), m_frame.size());
    }

    // No edge passes the one on the other side: a pixel always remains to be taken hold of.
    const QSizeF pixel = m_canvas->viewConverter()->viewToDocument(QSizeF(1, 1));
    QRectF frame = m_frame;
    if (m_edges & Qt::LeftEdge)
        frame.setLeft(qMin(allowed(frame.left() + way.x(), Qt::Horizontal), frame.right() - pixel.width()));
    if (m_edges & Qt::RightEdge)
        frame.setRight(qMax(allowed(frame.right() + way.x(), Qt::Horizontal), frame.left() + pixel.width()));
    if (m_edges & Qt::TopEdge)
        frame.setTop(qMin(allowed(frame.top() + way.y(), Qt::Vertical), frame.bottom() - pixel.height()));
    if (m_edges & Qt::BottomEdge)
        frame.setBottom(qMax(allowed(frame.bottom() + way.y(), Qt::Vertical), frame.top() + pixel.height()));

    const bool isCorner = (m_edges & (Qt::LeftEdge | Qt::RightEdge)) && (m_edges & (Qt::TopEdge | Qt::BottomEdge));
    if (!keepRatio || !isCorner || m_frame.isEmpty())
        return frame;
    const qreal scale = qMax(frame.width() / m_frame.width(), frame.height() / m_frame.height());
    const QSizeF size = m_frame.size() * scale;
    if (m_edges & Qt::LeftEdge)
        frame.setLeft(frame.right() - size.width());
    if (m_edges & Qt::TopEdge)
        frame.setTop(frame.bottom() - size.height());
    frame.setSize(size);
    return frame;
}

qreal FrameStrategy::allowed(qreal position, Qt::Orientation orientation) const
{
    const bool isHorizontal = orientation == Qt::Horizontal;
    if (m_canvas->snapToGrid()) {
        qreal horizontal = 0;
        qreal vertical = 0;
        m_canvas->gridSize(&horizontal, &vertical);
        const qreal step = isHorizontal ? horizontal : vertical;
        position = step > 0 ? qRound64(position / step) * step : position;
    }
    // Nobody can scroll to what lies before the document begins.
    return qMax(position, qMin(qreal(0), isHorizontal ? m_frame.left() : m_frame.top()));
}

VyUndoCommand *FrameStrategy::createCommand()
{
    QVector<ShapeGeometryCommand::Change> changes = m_changes;
    const auto isSame = [](const ShapeGeometryCommand::Change &change) { return change.from == QRectF(change.shape->position(), change.shape->size()); };
    changes.erase(std::remove_if(changes.begin(), changes.end(), isSame), changes.end());
    if (changes.isEmpty())
        return nullptr;
    return new ShapeGeometryCommand(m_edges == allEdges ? i18nc("(qtundo-format)", "Move Shapes") : i18nc("(qtundo-format)", "Resize Shapes"), changes);
}

void FrameStrategy::cancelInteraction()
{
    ShapeGeometryCommand::place(m_changes, &ShapeGeometryCommand::Change::from);
    tool()->repaintDecorations();
}

void FrameStrategy::endInteraction(Qt::KeyboardModifiers)
{
    tool()->repaintDecorations();
}
