// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QImage>
#include <QPoint>
#include <QRectF>

namespace Orvanta::Abacon
{
class Sheet;
class SheetView;

/// Paints one square of a sheet at a scale into an image.
class TileDrawingJob
{
public:
    static constexpr int size = 256; ///< pixels

    TileDrawingJob(SheetView *sheetView, const QPointF &scale, const QPoint &tile);

    void run();
    const QImage &image() const { return m_image; }

private:
    SheetView *const m_sheetView;
    const QPointF m_scale;
    const QRectF m_area; ///< in points of the sheet
    QImage m_image;
};
}
