// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BorderPreview.h"

#include "ReadableColors.h"

#include <QMouseEvent>
#include <QPainter>

using namespace Orvanta::Abacon;

namespace
{
constexpr int margin = 5; // of the picture within the frame
constexpr int reach = 8; // of clicks around a line
}

BorderPreview::BorderPreview(bool isOneColumn, bool isOneRow)
    : m_isOneColumn(isOneColumn)
    , m_isOneRow(isOneRow)
{
    m_pens.fill(Qt::NoPen);
    setObjectName("area");
    setFrameStyle(StyledPanel | Sunken);
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void BorderPreview::setPen(Border border, const QPen &pen)
{
    m_pens[border] = pen;
    update();
}

QSize BorderPreview::sizeHint() const
{
    return QSize(10, 7) * fontMetrics().height();
}

QVector<QLine> BorderPreview::lines(Border border, const QSize &size, bool isOneColumn, bool isOneRow)
{
    const int left = margin, top = margin, right = size.width() - margin, bottom = size.height() - margin;
    const int middle = size.width() / 2, centre = size.height() / 2;
    const bool hasFourCells = !isOneColumn && !isOneRow;
    switch (border) {
    case CellFormatDialog::Top: return {{left, top, right, top}};
    case CellFormatDialog::Bottom: return {{left, bottom, right, bottom}};
    case CellFormatDialog::Left: return {{left, top, left, bottom}};
    case CellFormatDialog::Right: return {{right, top, right, bottom}};
    case CellFormatDialog::InnerVertical: return {{middle, top, middle, bottom}};
    case CellFormatDialog::InnerHorizontal: return {{left, centre, right, centre}};
    case CellFormatDialog::FallDiagonal:
        if (hasFourCells)
            return {{left, top, right, bottom}, {middle, top, right, centre}, {left, centre, middle, bottom}};
        return {{left, top, right, bottom}};
    case CellFormatDialog::GoUpDiagonal:
        if (hasFourCells)
            return {{left, bottom, right, top}, {middle, top, left, centre}, {middle, bottom, right, centre}};
        return {{left, bottom, right, top}};
    case CellFormatDialog::BorderCount: break;
    }
    return {};
}

void BorderPreview::paintGuides(QPainter &painter) const
{
    const int right = width() - margin, bottom = height() - margin, middle = width() / 2, centre = height() / 2;
    QVector<QLine> guides;
    for (int x : {margin, right}) {
        const int outside = x == margin ? 0 : width();
        for (int y : {margin, bottom}) {
            guides += QLine(x, y, outside, y);
            guides += QLine(x, y, x, y == margin ? 0 : height());
        }
    }
    if (!m_isOneColumn) {
        // clang-format off
        guides += {{middle, 0, middle, margin}, {middle - margin, margin, middle + margin, margin},
                   {middle, bottom, middle, height()}, {middle - margin, bottom, middle + margin, bottom}};
    }
    if (!m_isOneRow) {
        guides += {{0, centre, margin, centre}, {margin, centre - margin, margin, centre + margin},
                   {right, centre, width(), centre}, {right, centre - margin, right, centre + margin}};
        // clang-format on
    }
    painter.setPen(QPen(palette().color(QPalette::Midlight), 0));
    painter.drawLines(guides);
}

void BorderPreview::paintEvent(QPaintEvent *event)
{
    QFrame::paintEvent(event);
    QPainter painter(this);
    paintGuides(painter);
    for (int border = 0; border < CellFormatDialog::BorderCount; ++border) {
        painter.setPen(visiblePen(m_pens[std::size_t(border)], palette()));
        painter.drawLines(lines(Border(border), size(), m_isOneColumn, m_isOneRow));
    }
}

void BorderPreview::mousePressEvent(QMouseEvent *event)
{
    // At a corner both lines are meant.
    for (Border border : {CellFormatDialog::Top, CellFormatDialog::Bottom, CellFormatDialog::Left, CellFormatDialog::Right,
                          CellFormatDialog::InnerVertical, CellFormatDialog::InnerHorizontal}) {
        if ((border == CellFormatDialog::InnerVertical && m_isOneColumn) || (border == CellFormatDialog::InnerHorizontal && m_isOneRow))
            continue;
        const QLine line = lines(border, size(), m_isOneColumn, m_isOneRow).first();
        const bool isVertical = line.x1() == line.x2();
        const QRect zone = QRect(line.p1(), line.p2()).adjusted(isVertical ? -reach : 0, isVertical ? 0 : -reach, isVertical ? reach : 0, isVertical ? 0 : reach);
        if (zone.contains(event->pos()))
            Q_EMIT pressed(border);
    }
}
