// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <memory>
#include <QBasicTimer>
#include <QObject>
#include <QPointF>

class VyCanvasBase;
class VyPointerEvent;

/**
 * Scrolls while a drag is held outside the canvas, as far each time as the
 * pointer is away from it, and lets the tool move on there.
 */
class DragScroller : public QObject
{
public:
    using Move = std::function<void(VyPointerEvent *)>;

    DragScroller(VyCanvasBase *canvas, const Move &move);

    void follow(const VyPointerEvent &event); ///< Every press and move.
    void stop();

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    VyCanvasBase *m_canvas;
    Move m_move;
    QBasicTimer m_timer;

    QPoint m_pos;
    QPoint m_globalPos;
    QPointF m_point;
    Qt::MouseButtons m_buttons;
    Qt::KeyboardModifiers m_modifiers;
};
