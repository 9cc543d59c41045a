// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SheetView.h"

#include <QCache>
#include <QPixmap>

namespace Orvanta::Abacon
{
/// Keeps what it paints as square pictures: a scene paints its items more often than they change.
class ABACONCOMMON_EXPORT PixmapCachingSheetView : public SheetView
{
    Q_OBJECT
public:
    explicit PixmapCachingSheetView(const Sheet *sheet);
    ~PixmapCachingSheetView() override;

    void invalidate() override;
    /// Without a canvas, as on paper, cells are painted directly.
    void paintCells(QPainter &painter, const QRectF &paintRect, const QPointF &topLeft, CanvasBase *canvas = nullptr, const QRect &cells = QRect()) override;

protected:
    void invalidateRange(const QRect &cells) override;

private:
    QPixmap tile(const QPoint &place);

    QCache<QPair<int, int>, QPixmap> m_tiles;
    QPointF m_scale; ///< of the tiles: pixels in a point
};
}
