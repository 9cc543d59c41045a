// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SelectionFrame.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPalette>
#include <VyShape.h>
#include <VyViewConverter.h>

namespace
{
// Keeps the boxes that the shapes had at construction, and the union of them, in document
// coordinates; a changed shape needs a new frame. Painting and hit testing both get the places of
// the handles from handle() and the table below, so what is drawn is also what can be taken.
// Handles are measured in view pixels and keep their size at every zoom.
constexpr qreal handleSize = 8; // pixels

struct Handle {
    Qt::Edges edges;
    Qt::CursorShape cursor;
};
// Corners stand before sides because handleAt() takes the first match: where handles overlap on a
// small frame, the corner wins.
const Handle handles[] = {
    {Qt::TopEdge | Qt::LeftEdge, Qt::SizeFDiagCursor},
    {Qt::BottomEdge | Qt::RightEdge, Qt::SizeFDiagCursor},
    {Qt::TopEdge | Qt::RightEdge, Qt::SizeBDiagCursor},
    {Qt::BottomEdge | Qt::LeftEdge, Qt::SizeBDiagCursor},
    {Qt::TopEdge, Qt::SizeVerCursor},
    {Qt::BottomEdge, Qt::SizeVerCursor},
    {Qt::LeftEdge, Qt::SizeHorCursor},
    {Qt::RightEdge, Qt::SizeHorCursor},
};

/// An ordinary union leaves out what has no width or no height, as a line.
QRectF united(const QRectF &a, const QRectF &b)
{
    return QRectF(QPointF(qMin(a.left(), b.left()), qMin(a.top(), b.top())),
                  QPointF(qMax(a.right(), b.right()), qMax(a.bottom(), b.bottom())));
}
}

SelectionFrame::SelectionFrame(const QList<VyShape *> &shapes)
{
    for (const VyShape *shape : shapes) {
        const QRectF box = shape->boundingRect();
        // The first box is taken as it is. United with the initial empty rectangle, it would
        // stretch to the document's origin.
        m_rect = m_boxes.isEmpty() ? box : united(m_rect, box);
        m_boxes.append(box);
    }
}

QRectF SelectionFrame::rect() const
{
    return m_rect;
}

QRectF SelectionFrame::paintedRect(const VyViewConverter &converter) const
{
    // A handle's centre lies 4 pixels outside the box and its square reaches 4 further, which
    // makes 8; one more is for the outline.
    const QSizeF handle = converter.viewToDocument(QSizeF(handleSize + 1, handleSize + 1));
    return m_boxes.isEmpty() ? QRectF() : m_rect.adjusted(-handle.width(), -handle.height(), handle.width(), handle.height());
}

/// Handles stand outside, so that also a small shape can be taken in its middle.
QPointF SelectionFrame::handle(Qt::Edges edges, const VyViewConverter &converter) const
{
    // A box from 100 to 200 pixels gets a frame from 96 to 204, so the left handle covers 92 to
    // 100 and ends where the box begins.
    const qreal gap = handleSize / 2;
    const QRectF frame = converter.documentToView(m_rect).adjusted(-gap, -gap, gap, gap);
    // With neither left nor right among the edges, the handle sits in the middle of the side; the
    // same goes for top and bottom.
    const qreal x = edges & Qt::LeftEdge ? frame.left() : (edges & Qt::RightEdge ? frame.right() : frame.center().x());
    const qreal y = edges & Qt::TopEdge ? frame.top() : (edges & Qt::BottomEdge ? frame.bottom() : frame.center().y());
    return {x, y};
}

Qt::Edges SelectionFrame::handleAt(const QPointF &point, const VyViewConverter &converter) const
{
    if (m_boxes.isEmpty())
        return {};
    const QPointF pixel = converter.documentToView(point);
    for (const Handle &candidate : handles) {
        const QPointF distance = handle(candidate.edges, converter) - pixel;
        // The larger of the two distances makes the sensitive area a square, the same one that
        // paint() draws.
        if (qMax(qAbs(distance.x()), qAbs(distance.y())) <= handleSize / 2)
            return candidate.edges;
    }
    return {};
}

Qt::CursorShape SelectionFrame::cursor(Qt::Edges edges, bool isMirrored)
{
    const bool isCorner = (edges & (Qt::LeftEdge | Qt::RightEdge)) && (edges & (Qt::TopEdge | Qt::BottomEdge));
    // Mirroring turns the diagonals round: top left becomes top right and so gets the other
    // diagonal cursor. Sides keep theirs, and swapping a lone top edge would match no entry.
    if (isMirrored && isCorner)
        edges ^= Qt::LeftEdge | Qt::RightEdge;
    for (const Handle &candidate : handles) {
        if (candidate.edges == edges)
            return candidate.cursor;
    }
    return Qt::ArrowCursor;
}

void SelectionFrame::paint(QPainter &painter, const VyViewConverter &converter, bool withHandles) const
{
    if (m_boxes.isEmpty())
        return;
    const QColor colour = QGuiApplication::palette().color(QPalette::Highlight);
    painter.save();
    // A pen of width 0 stays one pixel wide whatever the painter's scale.
    painter.setPen(QPen(colour, 0));
    painter.setBrush(Qt::NoBrush);
    for (const QRectF &box : m_boxes)
        painter.drawRect(converter.documentToView(box));
    if (withHandles) {
        painter.setBrush(Qt::white);
        const QPointF corner(handleSize / 2, handleSize / 2);
        for (const Handle &each : handles) {
            const QPointF centre = handle(each.edges, converter);
            painter.drawRect(QRectF(centre - corner, centre + corner));
        }
    }
    painter.restore();
}
