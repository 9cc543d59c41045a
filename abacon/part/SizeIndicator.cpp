// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SizeIndicator.h"

#include <QLabel>
#include <QRubberBand>
#include <QToolTip>

namespace Orvanta::Abacon
{
void SizeIndicator::show(Qt::Orientation direction, int end, const QString &text)
{
    if (!m_line) {
        m_line = new QRubberBand(QRubberBand::Line, m_canvas);
        m_label = new QLabel(m_canvas, Qt::ToolTip);
        m_label->setPalette(QToolTip::palette());
        m_label->setFrameStyle(QFrame::Box);
        m_label->setMargin(2);
    }
    const bool isRow = direction == Qt::Vertical;
    m_line->setGeometry(isRow ? QRect(0, end, m_canvas->width(), 2) : QRect(end, 0, 2, m_canvas->height()));
    m_line->show();

    m_label->setText(text);
    m_label->adjustSize();
    const bool isMirrored = m_canvas->layoutDirection() == Qt::RightToLeft;
    const QPoint place = isRow ? QPoint(isMirrored ? m_canvas->width() - m_label->width() - 3 : 3, end - m_label->height() - 3)
                               : QPoint(isMirrored ? end - m_label->width() - 3 : end + 5, 3);
    m_label->move(m_canvas->mapToGlobal(place));
    m_label->show();
}

void SizeIndicator::hide()
{
    delete m_line;
    delete m_label;
}
}
