// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportDesignerItemBase.h"
#include "ZpGeometry.h"

#include <QGraphicsRectItem>

class VyReportItemBase;

/// An item with place and size in the designer, which the mouse can change.
class VYREPORT_EXPORT VyReportDesignerItemRectBase : public QGraphicsRectItem, public VyReportDesignerItemBase
{
public:
    explicit VyReportDesignerItemRectBase(VyReportDesigner *designer);

    /// Stops at the edges of the section.
    void move(const QPointF &offset) override;

    void span(const QPointF &from, const QPointF &to) override;
    void select() override;

    /// Place and size in the section, in pixels.
    QRectF sceneRect() const;
    /// In points; empty before `init`.
    QRectF pointRect() const;
    void setSceneRect(const QRectF &rect, UpdatePropertyFlag flag = UpdateProperty);
    void setSceneRect(const QPointF &position, const QSizeF &size, UpdatePropertyFlag flag = UpdateProperty);

protected:
    /// The report item that is shown, usually this object itself, and the scene that gets it, if any.
    void init(VyReportItemBase *item, QGraphicsScene *scene);
    /// Of a selected item.
    void drawHandles(QPainter *painter);

    void hoverMoveEvent(QGraphicsSceneHoverEvent *event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override;

private:
    QPointF insideScene(const QPointF &position) const;
    QRectF handleRect(int handle) const;
    int handleAt(const QPointF &point) const;
    void takePropertiesOver(const QByteArray &changed);

    VyReportItemBase *m_item = nullptr;
    int m_grabbedHandle = -1;
    QPointF m_pressedPosition; // where the item was when the mouse took it
};
