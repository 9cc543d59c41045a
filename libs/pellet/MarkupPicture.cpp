// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupPicture.h"

#include <Metafile.h>
#include <algorithm>
#include <cmath>
#include <QBuffer>
#include <QImageReader>
#include <QPaintEngine>
#include <QPainter>
#include <QSvgRenderer>
#include <SvgPicture.h>

namespace
{
/// A few bytes may claim to be a picture of any size; this much memory is more than any real one takes.
constexpr qint64 maximumPixels = 1 << 28;

constexpr int largestSide = 4000; // of a picture that is painted in pixels first
constexpr qreal pointsPerInch = 72;
constexpr qreal svgPixelsPerInch = 96;
constexpr qreal metresPerInch = 0.0254;
}

MarkupPicture::MarkupPicture(const QByteArray &data)
    : m_data(selfContained(data))
{
    // The kinds are tried in turn and the first that fits ends the constructor, so at most one of
    // m_isMetafile, m_image and m_svg gets set. If none does, isNull() is true.
    if (Metafile::kindOf(data) != Metafile::None) {
        // A trial rendering into a single pixel tells whether the metafile can be drawn. If it
        // fails the picture is null, though m_size is still filled in.
        m_isMetafile = !Metafile::toImage(data, QSize(1, 1)).isNull();
        m_size = Metafile::sizeOf(data);
        return;
    }
    QBuffer buffer(&m_data);
    QImageReader reader(&buffer);
    reader.setDecideFormatFromContent(true);
    const QSize pixels = reader.size();
    // An image plugin for SVG may claim those two formats and would turn the drawing into pixels.
    // They are left to the renderer below, which stays sharp at any size.
    if (reader.canRead() && reader.format() != "svg" && reader.format() != "svgz") {
        // The size is asked for before decoding, so a huge claim costs no memory: 16384 x 16384 is
        // just allowed, 20000 x 20000 leaves m_image null. The product needs 64 bits.
        if (qint64(pixels.width()) * pixels.height() <= maximumPixels)
            m_image = reader.read();
        m_pixels = m_image.size();
        // 300 pixels at 11811 dots per metre are one inch, so 72 points. The lower bound of 1
        // avoids a division by zero.
        m_size = QSizeF(m_pixels.width() / qreal(qMax(1, m_image.dotsPerMeterX())), m_pixels.height() / qreal(qMax(1, m_image.dotsPerMeterY())))
            / metresPerInch * pointsPerInch;
        return;
    }
    auto svg = std::make_unique<QSvgRenderer>(m_data);
    if (!svg->isValid())
        return;
    m_size = QSizeF(svg->defaultSize()) * pointsPerInch / svgPixelsPerInch;
    m_svg = std::move(svg);
}

// Defaulted here because the header only declares QSvgRenderer, and std::unique_ptr needs the
// whole class to delete it.
MarkupPicture::MarkupPicture(MarkupPicture &&) noexcept = default;
MarkupPicture::~MarkupPicture() = default;

bool MarkupPicture::isNull() const
{
    return m_image.isNull() && !m_svg && !m_isMetafile;
}

QSizeF MarkupPicture::size() const
{
    return m_size;
}

/// Of width and height. What would leave nothing, or stands in a picture of unknown size, isn't cut.
QSizeF MarkupPicture::seenShare(const PictureLook &look) const
{
    if (m_size.isEmpty())
        return QSizeF(1, 1);
    // A picture 200 points wide, cut by 30 at the left and 20 at the right, has a share of 0.75.
    const QSizeF share(1 - (look.cut.left() + look.cut.right()) / m_size.width(), 1 - (look.cut.top() + look.cut.bottom()) / m_size.height());
    constexpr qreal least = 0.001;
    return share.width() > least && share.height() > least ? share : QSizeF(1, 1);
}

void MarkupPicture::paint(QPainter &painter, const QRectF &rect, const PictureLook &look) const
{
    if (look.isPlain())
        return paintWhole(painter, rect);
    if (look.isGrey) {
        const QTransform device = painter.deviceTransform();
        // The lengths of the matrix rows give the scale to device pixels even if the painter is
        // rotated.
        const QSizeF pixels(rect.width() * std::hypot(device.m11(), device.m12()), rect.height() * std::hypot(device.m21(), device.m22()));
        painter.drawImage(rect, seen(look, pixels.toSize().expandedTo(QSize(1, 1)).boundedTo(QSize(largestSide, largestSide))));
        return;
    }
    painter.save();
    painter.setClipRect(rect, Qt::IntersectClip);
    // Flipping about the centre maps the rectangle onto itself. The cut is worked out in unflipped
    // coordinates, so it refers to the picture's own sides.
    painter.translate(rect.center());
    painter.scale(look.isMirrored ? -1 : 1, look.isUpsideDown ? -1 : 1);
    painter.translate(-rect.center());
    const QSizeF share = seenShare(look);
    QRectF whole = rect;
    if (share != QSizeF(1, 1)) {
        // The whole picture is enlarged until its visible part fills `rect`, and the clip hides
        // the rest. With a share of 0.75, a rectangle 150 wide gives a whole of 200, moved left by
        // 30 if 30 of 200 points are cut there.
        whole.setSize(QSizeF(rect.width() / share.width(), rect.height() / share.height()));
        whole.translate(-look.cut.left() / m_size.width() * whole.width(), -look.cut.top() / m_size.height() * whole.height());
    }
    paintWhole(painter, whole);
    painter.restore();
}

QImage MarkupPicture::seen(const PictureLook &look, const QSize &frame) const
{
    const QSizeF share = seenShare(look);
    const QSize own(qRound(m_pixels.width() * share.width()), qRound(m_pixels.height() * share.height()));
    QImage image(m_pixels.isEmpty() ? frame : own.expandedTo(QSize(1, 1)), QImage::Format_ARGB32);
    if (image.isNull())
        return image;
    image.fill(Qt::transparent);
    PictureLook coloured = look;
    // paint() calls this method for grey pictures, so leaving the flag set would recurse without
    // end.
    coloured.isGrey = false;
    QPainter painter(&image);
    paint(painter, image.rect(), coloured);
    painter.end();
    for (int y = 0; look.isGrey && y < image.height(); ++y) {
        auto *const line = reinterpret_cast<QRgb *>(image.scanLine(y));
        // This format isn't premultiplied, so the grey comes from the real colours and the alpha
        // stays as it was.
        std::transform(line, line + image.width(), line, [](QRgb colour) { return qRgba(qGray(colour), qGray(colour), qGray(colour), qAlpha(colour)); });
    }
    return image;
}

void MarkupPicture::paintWhole(QPainter &painter, const QRectF &rect) const
{
    if (m_svg) {
        m_svg->render(&painter, rect);
    } else if (m_isMetafile) {
        Metafile::paint(painter, m_data, rect);
    } else {
        // This may replace m_image, so it has to run before the drawing. A null image passes its
        // tests with sizes of zero and is left alone.
        fitPixels(painter, rect);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(rect, m_image);
    }
}

/// Photographs would fill the memory with pixels that no screen shows, so only those for the present size are kept.
void MarkupPicture::fitPixels(const QPainter &painter, const QRectF &rect) const
{
    // Paint engines that aren't raster ones get all pixels, as their output may be enlarged later.
    QSize wanted = m_pixels;
    if (painter.paintEngine()->type() == QPaintEngine::Raster) {
        const QTransform transform = painter.deviceTransform();
        const QSizeF shown(rect.width() * std::hypot(transform.m11(), transform.m12()), rect.height() * std::hypot(transform.m21(), transform.m22()));
        wanted = shown.toSize().expandedTo(QSize(1, 1)).boundedTo(m_pixels);
    }
    const bool isFineEnough = m_image.width() >= wanted.width() && m_image.height() >= wanted.height();
    // A photograph 4000 wide and shown at 500 is scaled to 500. At 300 it stays so, as 500 isn't
    // more than 600; at 700 it is too coarse and decoded again.
    const bool isTooFine = m_image.width() > 2 * wanted.width() || m_image.height() > 2 * wanted.height();
    if (isFineEnough && !isTooFine) // two windows may show it in nearly the same size
        return;
    // Pixels lost by scaling down come back only from m_data, while an image that is too fine can
    // be reduced as it is.
    if (!isFineEnough)
        m_image = QImage::fromData(m_data);
    m_image = m_image.scaled(wanted, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}
