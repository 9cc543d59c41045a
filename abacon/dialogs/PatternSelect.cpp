// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PatternSelect.h"

#include "ReadableColors.h"

#include <QPainter>

using namespace Orvanta::Abacon;

// Paints a checkable button that shows a fill with a line across its middle. The setters store the
// pen or brush and ask for a repaint; paintEvent then draws from these two, the palette and the
// button's focus and checked state.
PatternSelect::PatternSelect(QWidget *parent)
    : QAbstractButton(parent)
{
    setCheckable(true);
    setFocusPolicy(Qt::StrongFocus);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void PatternSelect::setPen(const QPen &pen)
{
    m_pen = pen;
    update();
}

void PatternSelect::setBrush(const QBrush &brush)
{
    m_brush = brush;
    update();
}

void PatternSelect::setColor(const QColor &color)
{
    m_pen.setColor(color);
    m_brush.setColor(color);
    update();
}

QSize PatternSelect::sizeHint() const
{
    // Four times as wide as high: a font height of 16 gives 16 * 5 / 4 = 20, so 80 by 20.
    return QSize(4, 1) * (fontMetrics().height() * 5 / 4);
}

void PatternSelect::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    const QRect inside = rect().adjusted(2, 2, -3, -3);
    painter.fillRect(inside, palette().brush(QPalette::Base));
    // Painted over the base colour, which shows through the gaps of a pattern.
    painter.fillRect(inside, m_brush);
    painter.setPen(visiblePen(m_pen, palette()));
    painter.drawLine(6, height() / 2, width() - 6, height() / 2);

    const QColor frame = palette().color(hasFocus() || isChecked() ? QPalette::Highlight : QPalette::Mid);
    painter.setPen(QPen(frame, isChecked() ? 2 : 1, hasFocus() ? Qt::DotLine : Qt::SolidLine));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(rect().adjusted(1, 1, -2, -2));
}
