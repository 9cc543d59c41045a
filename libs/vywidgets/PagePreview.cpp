// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PagePreview.h"

#include <QPainter>

PagePreview::PagePreview()
{
    const int extent = fontMetrics().height() * 12;
    setMinimumSize(extent, extent);
}

void PagePreview::setPageLayout(const VyPageLayout &layout)
{
    m_layout = layout;
    update();
}

void PagePreview::paintEvent(QPaintEvent *)
{
    const qreal scale = qMin(width() / m_layout.width, height() / m_layout.height) * 0.95;
    QRectF page(0, 0, m_layout.width * scale, m_layout.height * scale);
    page.moveCenter(QRectF(rect()).center());
    const QRectF text = page.adjusted(m_layout.leftMargin * scale, m_layout.topMargin * scale, //
                                      -m_layout.rightMargin * scale, -m_layout.bottomMargin * scale);

    QPainter painter(this);
    painter.fillRect(page, Qt::white);
    painter.setPen(palette().color(QPalette::Dark));
    painter.drawRect(page);
    painter.setPen(QPen(palette().color(QPalette::Highlight), 1, Qt::DashLine));
    painter.drawRect(text);
}
