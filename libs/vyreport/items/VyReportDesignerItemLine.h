// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportDesignerItemBase.h"
#include "VyReportItemLine.h"

#include <QGraphicsLineItem>

// Draws a report's line in the designer's scene and lets the mouse change it. The item's start and
// end positions are what counts: moving, spanning and dragging set these, and the visible line
// follows when their properties signal a change.
class QDomNode;

/// A line in the designer, with a handle at either end.
class VYREPORT_EXPORT VyReportDesignerItemLine : public VyReportItemLine, public QGraphicsLineItem, public VyReportDesignerItemBase
{
    Q_OBJECT
public:
    VyReportDesignerItemLine(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position);
    // The scene may be null, as it is for a clone, which the caller then adds to one.
    VyReportDesignerItemLine(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene);

    using VyReportDesignerItemBase::buildXML;
    void buildXML(QDomDocument &document, QDomElement &parent) override;
    VyReportDesignerItemLine *clone() override;
    void move(const QPointF &offset) override;
    void span(const QPointF &from, const QPointF &to) override;
    void select() override;

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

protected:
    void hoverMoveEvent(QGraphicsSceneHoverEvent *event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override;

private:
    enum Handle {
        NoHandle,
        StartHandle,
        EndHandle,
    };

    // Both constructors call it once the item has its name, since the watching of names begins
    // here.
    void init(QGraphicsScene *scene);
    void showLine();
    QRectF handleRect(Handle handle) const;
    /// Only a selected line has any.
    Handle handleAt(const QPointF &point) const;
    /// The point itself if it lies in the section.
    QPointF nearestInside(const QPointF &point) const;
    void setSceneLine(const QLineF &line);

    // Set by each press and read by the moves after it; with NoHandle a drag moves the whole
    // selection.
    Handle m_grabbedHandle = NoHandle;
};
