// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QImage>

class QPainter;
class QSvgRenderer;

/// A picture from a document: pixels or SVG, or nothing if neither can be read.
class MarkupPicture
{
public:
    explicit MarkupPicture(const QByteArray &data);
    MarkupPicture(MarkupPicture &&) noexcept;
    ~MarkupPicture();

    bool isNull() const;
    void paint(QPainter &painter, const QRectF &rect) const;

private:
    QImage m_image;
    std::unique_ptr<QSvgRenderer> m_svg;
};
