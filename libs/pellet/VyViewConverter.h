// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QRectF>

/// Turns points of the document into pixels and back, without any offset.
class VyViewConverter
{
public:
    /// Pixels per point.
    explicit VyViewConverter(qreal x = 1, qreal y = 1)
        : m_x(x)
        , m_y(y)
    {
    }

    // Overload resolution picks the matching scaled(), so T has to be QPointF, QSizeF or QRectF.
    // With factors 2 and 3 the point (110, 20) becomes (220, 60).
    template<class T> T documentToView(const T &value) const { return scaled(value, m_x, m_y); }
    // Scales by the inverse factors, so neither may be zero.
    template<class T> T viewToDocument(const T &value) const { return scaled(value, 1 / m_x, 1 / m_y); }

    qreal documentToViewX(qreal x) const { return x * m_x; }
    qreal documentToViewY(qreal y) const { return y * m_y; }
    qreal viewToDocumentX(qreal x) const { return x / m_x; }
    qreal viewToDocumentY(qreal y) const { return y / m_y; }

    void zoom(qreal *x, qreal *y) const
    {
        *x = m_x;
        *y = m_y;
    }

private:
    static QPointF scaled(const QPointF &point, qreal x, qreal y) { return {point.x() * x, point.y() * y}; }
    static QSizeF scaled(const QSizeF &size, qreal x, qreal y) { return {size.width() * x, size.height() * y}; }
    // Corner and size can be scaled separately because there is no offset.
    static QRectF scaled(const QRectF &rect, qreal x, qreal y)
    {
        return {scaled(rect.topLeft(), x, y), scaled(rect.size(), x, y)};
    }

    // Pixels per point across; `m_y` is the same downwards, and the two may differ.
    qreal m_x;
    qreal m_y;
};
