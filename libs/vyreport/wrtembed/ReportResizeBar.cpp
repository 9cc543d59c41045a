// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportResizeBar.h"

#include <QMouseEvent>

ReportResizeBar::ReportResizeBar(QWidget *parent)
    : QFrame(parent)
{
    setCursor(Qt::SizeVerCursor);
    setFrameStyle(QFrame::HLine);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Minimum);
}

void ReportResizeBar::mouseMoveEvent(QMouseEvent *event)
{
    emit barDragged(event->y());
}
