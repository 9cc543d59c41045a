// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PictureLook.h"

#include <memory>
#include <QImage>

class QPainter;
class QSvgRenderer;

/// A picture from a document: pixels, SVG or a metafile, or nothing if it can't be read.
class PELLET_EXPORT MarkupPicture
{
public:
    explicit MarkupPicture(const QByteArray &data);
    MarkupPicture(MarkupPicture &&) noexcept;
    ~MarkupPicture();

    bool isNull() const;
    QSizeF size() const; ///< In points, as its resolution says; empty if it says nothing.
    void paint(QPainter &painter, const QRectF &rect, const PictureLook &look = PictureLook()) const;
    /// What is seen of it, in its own pixels; of a drawing in as many as `frame` has.
    QImage seen(const PictureLook &look, const QSize &frame) const;

private:
    void paintWhole(QPainter &painter, const QRectF &rect) const;
    QSizeF seenShare(const PictureLook &look) const;
    void fitPixels(const QPainter &painter, const QRectF &rect) const;

    QByteArray m_data;
    QSizeF m_size;
    std::unique_ptr<QSvgRenderer> m_svg;
    bool m_isMetafile = false;

    // Otherwise it consists of pixels.
    QSize m_pixels;
    mutable QImage m_image; // in the size in which it was last shown
};
