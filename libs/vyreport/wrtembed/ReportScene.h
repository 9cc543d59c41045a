// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QGraphicsScene>

class VyReportDesigner;

/// The items of a section in the designer, and the grid to which the mouse moves them.
class VYREPORT_EXPORT ReportScene : public QGraphicsScene
{
    Q_OBJECT
public:
    ReportScene(qreal width, qreal height, VyReportDesigner *designer);

    /// The next point of the grid; the point itself if the user wants no snapping.
    QPointF gridPoint(const QPointF &point) const;
    /// All that is selected goes along when the mouse moves one item.
    void moveSelected(const QPointF &offset);

    qreal lowestZValue() const;
    qreal highestZValue() const;
    void lowerSelected();
    void raiseSelected();

Q_SIGNALS:
    void clicked();
    void lostFocus();

protected:
    void contextMenuEvent(QGraphicsSceneContextMenuEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void drawBackground(QPainter *painter, const QRectF &exposed) override;

private:
    int divisions() const;
    QSizeF majorSteps() const;

    VyReportDesigner *m_designer;
};
