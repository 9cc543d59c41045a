// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QRectF>
#include <QVector>

class QPainter;
class VyShape;
class VyViewConverter;

/// The box around selected shapes, with handles that move its edges.
class SelectionFrame
{
public:
    explicit SelectionFrame(const QList<VyShape *> &shapes);

    QRectF rect() const; ///< In the document's coordinates.
    QRectF paintedRect(const VyViewConverter &converter) const; ///< With the handles.

    /// The edges that a drag from this point moves; none if there is no handle.
    Qt::Edges handleAt(const QPointF &point, const VyViewConverter &converter) const;
    static Qt::CursorShape cursor(Qt::Edges edges, bool isMirrored);

    void paint(QPainter &painter, const VyViewConverter &converter, bool withHandles) const;

private:
    QPointF handle(Qt::Edges edges, const VyViewConverter &converter) const;

    QVector<QRectF> m_boxes;
    QRectF m_rect;
};
