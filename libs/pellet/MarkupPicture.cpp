// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupPicture.h"

#include <Metafile.h>
#include <QBuffer>
#include <QImageReader>
#include <QPainter>
#include <QSvgRenderer>

namespace
{
/// A few bytes may claim to be a picture of any size; this much memory is more than any real one takes.
constexpr qint64 maximumPixels = 1 << 28;

constexpr qreal pointsPerInch = 72;
constexpr qreal svgPixelsPerInch = 96;
constexpr qreal metresPerInch = 0.0254;
}

MarkupPicture::MarkupPicture(const QByteArray &data)
{
    if (Metafile::kindOf(data) != Metafile::None) {
        if (!Metafile::toImage(data, QSize(1, 1)).isNull())
            m_metafile = data;
        return;
    }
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
    return m_image.isNull() && !m_svg && m_metafile.isEmpty();
}

QSizeF MarkupPicture::size() const
{
    if (!m_metafile.isEmpty())
        return Metafile::sizeOf(m_metafile);
    if (m_svg)
        return QSizeF(m_svg->defaultSize()) * pointsPerInch / svgPixelsPerInch;
    const QSizeF metres(m_image.width() / qreal(qMax(1, m_image.dotsPerMeterX())), m_image.height() / qreal(qMax(1, m_image.dotsPerMeterY())));
    return metres / metresPerInch * pointsPerInch;
}

void MarkupPicture::paint(QPainter &painter, const QRectF &rect) const
{
    if (m_svg)
        m_svg->render(&painter, rect);
    else if (!m_metafile.isEmpty())
        Metafile::paint(painter, m_metafile, rect);
    else
        painter.drawImage(rect, m_image);
}
