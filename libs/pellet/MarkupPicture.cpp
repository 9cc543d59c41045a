// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupPicture.h"

#include <QBuffer>
#include <QImageReader>
#include <QPainter>
#include <QSvgRenderer>

namespace
{
/// A few bytes may claim to be a picture of any size; this much memory is more than any real one takes.
constexpr qint64 maximumPixels = 1 << 28;
}

MarkupPicture::MarkupPicture(const QByteArray &data)
{
    QBuffer buffer;
    buffer.setData(data);
    QImageReader reader(&buffer);
    reader.setDecideFormatFromContent(true);
    const QSize size = reader.size();
    if (reader.canRead() && reader.format() != "svg" && reader.format() != "svgz") {
        if (qint64(size.width()) * size.height() <= maximumPixels)
            m_image = reader.read();
        return;
    }
    auto svg = std::make_unique<QSvgRenderer>(data);
    if (svg->isValid())
        m_svg = std::move(svg);
}

MarkupPicture::MarkupPicture(MarkupPicture &&) noexcept = default;
MarkupPicture::~MarkupPicture() = default;

bool MarkupPicture::isNull() const
{
    return m_image.isNull() && !m_svg;
}

void MarkupPicture::paint(QPainter &painter, const QRectF &rect) const
{
    if (m_svg)
        m_svg->render(&painter, rect);
    else
        painter.drawImage(rect, m_image);
}
