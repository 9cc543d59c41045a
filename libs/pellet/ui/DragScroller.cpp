// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DragScroller.h"

#include "VyCanvasBase.h"
#include "VyCanvasController.h"
#include "VyPointerEvent.h"

#include <QMouseEvent>
#include <VyViewConverter.h>

namespace
{
constexpr int interval = 100; // milliseconds
}

DragScroller::DragScroller(VyCanvasBase *canvas, const Move &move)
    : m_canvas(canvas)
    , m_move(move)
{
}

void DragScroller::follow(const VyPointerEvent &event)
{
    m_pos = event.pos();
    m_globalPos = event.globalPos();
    m_point = event.point;
    m_buttons = event.buttons();
    m_modifiers = event.modifiers();

    const VyCanvasController *controller = m_canvas->canvasController();
    if (!controller || !m_buttons || controller->viewport()->rect().contains(m_pos))
        stop();
    else if (!m_timer.isActive())
        m_timer.start(interval, this);
}

void DragScroller::stop()
{
    m_timer.stop();
}

void DragScroller::timerEvent(QTimerEvent *)
{
    VyCanvasController *controller = m_canvas->canvasController();
    if (!controller)
        return stop();
    const auto begin = [controller] { return QPoint(controller->canvasOffsetX(), controller->canvasOffsetY()); };
    const QPoint before = begin();
    controller->ensureVisible(QRectF(m_pos - before, QSizeF(1, 1)), true);
    const QPoint scrolled = before - begin();
    if (scrolled.isNull())
        return;

    m_point += m_canvas->viewConverter()->viewToDocument(QPointF(scrolled));
    QMouseEvent event(QEvent::MouseMove, m_pos, m_globalPos, Qt::NoButton, m_buttons, m_modifiers);
    VyPointerEvent pointerEvent(&event, m_point);
    m_move(&pointerEvent);
}
