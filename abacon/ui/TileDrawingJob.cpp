// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TileDrawingJob.h"

#include "SheetView.h"

#include <Sheet.h>

#include <QPainter>

namespace Orvanta::Abacon
{
// Draws one tile of a sheet into its own square image. The constructor turns the tile's index into
// an area in points: tile (2, 1) at scale 2 begins at 256, 128 and is 128 points wide. run() finds
// the cells there and lets the view paint them; only then does image() hold anything of use.
TileDrawingJob::TileDrawingJob(SheetView *sheetView, const QPointF &scale, const QPoint &tile)
    : m_sheetView(sheetView)
    , m_scale(scale)
    , m_area(tile.x() * size / scale.x(), tile.y() * size / scale.y(), size / scale.x(), size / scale.y())
    , m_image(size, size, QImage::Format_ARGB32_Premultiplied)
{
}

void TileDrawingJob::run()
{
    const Sheet *const sheet = m_sheetView->sheet();
    const bool isMirrored = sheet->layoutDirection() == Qt::RightToLeft;
    const QRectF area = isMirrored ? m_area.translated(-2 * m_area.left(), 0) : m_area;
    const QRect cells = m_sheetView->withNeighbours(sheet->documentToCellCoordinates(m_area));

    m_image.fill(Qt::transparent);
    QPainter painter(&m_image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
    painter.setClipRect(m_image.rect());
    painter.scale(m_scale.x(), m_scale.y());
    // After scale(), so that the shift is in points and not in pixels.
    painter.translate(-area.topLeft());
    const QPointF topLeft(sheet->columnPosition(cells.left()), sheet->rowPosition(cells.top()));
    m_sheetView->SheetView::paintCells(painter, area, topLeft, nullptr, cells); // not by way of tiles
}
}
