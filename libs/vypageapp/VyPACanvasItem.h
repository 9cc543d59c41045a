// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PageCanvas.h"

#include <QGraphicsWidget>
#include <VyViewConverter.h>

/// Shows the first page as part of a graphics scene, one unit a point. Nobody works on it there.
class VYPAGEAPP_EXPORT VyPACanvasItem : public QGraphicsWidget, public PageCanvas
{
    Q_OBJECT
public:
    explicit VyPACanvasItem(VyPADocument *document);
    ~VyPACanvasItem() override;

    void setCursor(const QCursor &cursor) override;
    void updateCanvas(const QRectF &documentRect) override;
    const QWidget *canvasWidget() const override;
    QWidget *canvasWidget() override;
    const QGraphicsItem *canvasItem() const override;
    QGraphicsItem *canvasItem() override;

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

private:
    VyViewConverter m_points;
};
