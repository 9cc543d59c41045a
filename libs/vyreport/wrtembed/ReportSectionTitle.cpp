// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportSectionTitle.h"

#include <QPainter>

// Paints the title bar of a section in place of QLabel's own drawing: a gradient, a small
// triangle, the text and the frame. setActive() switches the colours and asks for a repaint.
ReportSectionTitle::ReportSectionTitle(QWidget *parent)
    : QLabel(parent)
{
    setFrameStyle(QFrame::Panel | QFrame::Raised);
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // Two pixels above and below the text, but 20 in total at least.
    setMinimumHeight(qMax(20, fontMetrics().height() + 4));
}

void ReportSectionTitle::setActive(bool active)
{
    m_isActive = active;
    update();
}

void ReportSectionTitle::paintEvent(QPaintEvent *)
{
    constexpr int textIndent = 40;
    constexpr int markerIndent = 25;
    constexpr int markerExtent = 5;

    QPainter painter(this);
    QLinearGradient gradient(0, 0, width(), 0);
    // A factor of 100 leaves the colour as it is, 150 makes it half as bright again.
    gradient.setColorAt(0, palette().color(m_isActive ? QPalette::Highlight : QPalette::Button).lighter(m_isActive ? 150 : 100));
    gradient.setColorAt(1, palette().color(m_isActive ? QPalette::Highlight : QPalette::Mid));
    painter.fillRect(rect(), gradient);

    const QColor color = m_isActive ? palette().color(QPalette::HighlightedText) : palette().color(QPalette::ButtonText);
    painter.setPen(color);
    painter.setBrush(color);
    const int middle = height() / 2;
    // At a height of 20, the corners are (25, 8), (35, 8) and (30, 13), a triangle that points
    // down.
    painter.drawPolygon(QPolygon({{markerIndent, middle - 2}, {markerIndent + 2 * markerExtent, middle - 2}, //
                                  {markerIndent + markerExtent, middle + markerExtent - 2}}));
    painter.drawText(rect().translated(textIndent, 0), Qt::AlignLeft | Qt::AlignVCenter, text());
    // Comes last, or the gradient would cover the frame.
    drawFrame(&painter);
}
