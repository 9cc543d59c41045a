// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportResizeBar.h"

#include <QMouseEvent>

// Turns a mouse drag into barDragged() signals; the bar does not move itself, the receiver has to
// do that.
ReportResizeBar::ReportResizeBar(QWidget *parent)
    : QFrame(parent)
{
    setCursor(Qt::SizeVerCursor);
    setFrameStyle(QFrame::HLine);
    setMinimumHeight(fontMetrics().height() / 2); // wide enough for the mouse
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Minimum);
}

void ReportResizeBar::mousePressEvent(QMouseEvent *event)
{
    m_grabbedAt = event->y();
}

void ReportResizeBar::mouseMoveEvent(QMouseEvent *event)
{
    // Relative to the bar itself, so the count restarts when the layout moves it.
    emit barDragged(event->y() - m_grabbedAt);
}
