// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PixmapCachingSheetView.h"

#include "TileDrawingJob.h"

#include <Sheet.h>

#include <QPainter>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
namespace
{
constexpr int fewestTiles = 128;

/// Of the device, which may have more pixels than the painter counts.
QPointF scaleOf(const QPainter &painter)
{
    const QTransform transform = painter.deviceTransform();
    return QPointF(std::hypot(transform.m11(), transform.m12()), std::hypot(transform.m21(), transform.m22()));
}

/// Both corners are tiles of the area; none lies before the first cell.
QRect tilesOf(const QRectF &area, const QPointF &scale)
{
    const auto tile = [](double position, double scale) { return std::max(0, int(std::floor(position * scale / TileDrawingJob::size))); };
    return QRect(QPoint(tile(area.left(), scale.x()), tile(area.top(), scale.y())), QPoint(tile(area.right(), scale.x()), tile(area.bottom(), scale.y())));
}
}

PixmapCachingSheetView::PixmapCachingSheetView(const Sheet *sheet)
    : SheetView(sheet)
    , m_tiles(fewestTiles)
{
}

PixmapCachingSheetView::~PixmapCachingSheetView() = default;

void PixmapCachingSheetView::invalidate()
{
    m_tiles.clear();
    SheetView::invalidate();
}

void PixmapCachingSheetView::invalidateRange(const QRect &cells)
{
    m_tiles.clear();
    SheetView::invalidateRange(cells);
}

void PixmapCachingSheetView::paintCells(QPainter &painter, const QRectF &paintRect, const QPointF &topLeft, CanvasBase *canvas, const QRect &cells)
{
    if (!canvas)
        return SheetView::paintCells(painter, paintRect, topLeft, canvas, cells);
    const QPointF scale = scaleOf(painter);
    if (scale != m_scale)
        m_tiles.clear();
    m_scale = scale;

    const bool isMirrored = sheet()->layoutDirection() == Qt::RightToLeft;
    QRectF area = painter.hasClipping() ? painter.clipBoundingRect() & paintRect : paintRect;
    if (isMirrored)
        area.moveLeft(paintRect.width() - area.right());
    const QRect tiles = tilesOf(area, scale);
    const QSize all = tilesOf(QRectF(QPointF(), paintRect.size()), scale).size() + QSize(1, 1);
    m_tiles.setMaxCost(std::max(fewestTiles, 2 * all.width() * all.height()));

    painter.save();
    if (isMirrored)
        painter.translate(paintRect.width(), 0);
    painter.scale(1 / scale.x(), 1 / scale.y()); // pixel upon pixel
    for (int x = tiles.left(); x <= tiles.right(); ++x) {
        for (int y = tiles.top(); y <= tiles.bottom(); ++y)
            painter.drawPixmap((isMirrored ? -x - 1 : x) * TileDrawingJob::size, y * TileDrawingJob::size, tile(QPoint(x, y)));
    }
    painter.restore();
}

QPixmap PixmapCachingSheetView::tile(const QPoint &place)
{
    const QPair<int, int> key(place.x(), place.y());
    if (const QPixmap *known = m_tiles.object(key))
        return *known;
    TileDrawingJob job(this, m_scale, place);
    job.run();
    const QPixmap tile = QPixmap::fromImage(job.image());
    m_tiles.insert(key, new QPixmap(tile));
    return tile;
}
}
