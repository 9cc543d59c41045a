// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <QPoint>
#include <QPointF>

class QEvent;
class QGraphicsSceneMouseEvent;
class QMouseEvent;
class QTabletEvent;

/**
 * A press, move or release of whatever points at the canvas.
 *
 * Whether it is accepted is kept by the event of Qt behind it, so that copies
 * with another point tell the same.
 */
class PELLETUI_EXPORT VyPointerEvent
{
public:
    VyPointerEvent(QMouseEvent *event, const QPointF &point);
    VyPointerEvent(QTabletEvent *event, const QPointF &point);
    VyPointerEvent(QGraphicsSceneMouseEvent *event, const QPointF &point);
    VyPointerEvent(VyPointerEvent *event, const QPointF &point);

    const QPointF point; ///< In the document's coordinates.

    QPoint pos() const; ///< In the canvas.
    QPoint globalPos() const;
    Qt::MouseButton button() const;
    Qt::MouseButtons buttons() const;
    Qt::KeyboardModifiers modifiers() const;

    void accept();
    void ignore();
    bool isAccepted() const;

private:
    template<class Event> VyPointerEvent(Event *event, const QPointF &point, const QPoint &pos, const QPoint &globalPos);

    QEvent *m_event;
    QPoint m_pos;
    QPoint m_globalPos;
    Qt::MouseButton m_button;
    Qt::MouseButtons m_buttons;
    Qt::KeyboardModifiers m_modifiers;
};
