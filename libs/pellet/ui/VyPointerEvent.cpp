// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPointerEvent.h"

#include <QGraphicsSceneMouseEvent>
#include <QMouseEvent>
#include <QTabletEvent>

// Gives mouse, tablet and graphics scene events one common form. The public constructors for Qt
// events pass their positions to this template, which copies buttons and modifiers. Acceptance is
// not copied but goes through `m_event`, so that event has to outlive the calls that use it.
template<class Event>
VyPointerEvent::VyPointerEvent(Event *event, const QPointF &point, const QPoint &pos, const QPoint &globalPos)
    : point(point)
    , m_event(event)
    , m_pos(pos)
    , m_globalPos(globalPos)
    , m_button(event->button())
    , m_buttons(event->buttons())
    , m_modifiers(event->modifiers())
{
}

VyPointerEvent::VyPointerEvent(QMouseEvent *event, const QPointF &point)
    : VyPointerEvent(event, point, event->pos(), event->globalPos())
{
}

VyPointerEvent::VyPointerEvent(QTabletEvent *event, const QPointF &point)
    : VyPointerEvent(event, point, event->pos(), event->globalPos())
{
}

// The position is a `QPointF` here and gets rounded: (10.6, 4.2) becomes (11, 4).
VyPointerEvent::VyPointerEvent(QGraphicsSceneMouseEvent *event, const QPointF &point)
    : VyPointerEvent(event, point, event->pos().toPoint(), event->screenPos())
{
}

// Takes over the pointer to the Qt event, not to the other wrapper, so that wrapper may go first.
// Only `point` differs.
VyPointerEvent::VyPointerEvent(VyPointerEvent *event, const QPointF &point)
    : point(point)
    , m_event(event->m_event)
    , m_pos(event->m_pos)
    , m_globalPos(event->m_globalPos)
    , m_button(event->m_button)
    , m_buttons(event->m_buttons)
    , m_modifiers(event->m_modifiers)
{
}

QPoint VyPointerEvent::pos() const
{
    return m_pos;
}

QPoint VyPointerEvent::globalPos() const
{
    return m_globalPos;
}

Qt::MouseButton VyPointerEvent::button() const
{
    return m_button;
}

Qt::MouseButtons VyPointerEvent::buttons() const
{
    return m_buttons;
}

Qt::KeyboardModifiers VyPointerEvent::modifiers() const
{
    return m_modifiers;
}

void VyPointerEvent::accept()
{
    m_event->accept();
}

void VyPointerEvent::ignore()
{
    m_event->ignore();
}

bool VyPointerEvent::isAccepted() const
{
    return m_event->isAccepted();
}
