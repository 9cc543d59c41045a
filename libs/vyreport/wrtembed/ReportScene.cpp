// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportScene.h"

#include "ScreenConverter.h"
#include "Set.h"
#include "VyReportDesigner.h"
#include "VyReportDesignerItemBase.h"
#include "VyUnit.h"

#include <QGraphicsItem>
#include <QGraphicsSceneMouseEvent>
#include <QPainter>

namespace
{
// Holds a section's items on a grid whose spacing comes from the designer's page unit and its grid
// properties. majorSteps() turns a step of the unit into pixels, divisions() splits it, and both
// snapping and painting build on these two, so points snap to what is drawn. A press first sorts
// out the selection, then announces itself by clicked(), and then reaches the items.
constexpr QRgb gridColor = qRgb(212, 212, 212);
constexpr qreal closestGrid = 2; // pixels

/// How much of a unit lies between two corners of the grid.
qreal majorStep(VyUnit::Type unit)
{
    switch (unit) {
    case VyUnit::Millimeter:
    case VyUnit::Pica:
    case VyUnit::Cicero:
        return 10;
    case VyUnit::Point:
        return 100;
    default:
        return 1;
    }
}
}

ReportScene::ReportScene(qreal width, qreal height, VyReportDesigner *designer)
    : QGraphicsScene(0, 0, width, height, designer)
    , m_designer(designer)
{
}

int ReportScene::divisions() const
{
    // At least 1, because gridPoint() and drawBackground() divide by it.
    return qMax(1, m_designer->propertySet()->property("grid-divisions").value().toInt());
}

QSizeF ReportScene::majorSteps() const
{
    const VyUnit unit = m_designer->pageUnit();
    // By way of points: 10 mm are about 28.35 points, which at 96 dpi make about 37.8 pixels.
    const qreal points = unit.fromUserValue(majorStep(unit.type()));
    return screenConverter().documentToView(QSizeF(points, points));
}

QPointF ReportScene::gridPoint(const QPointF &point) const
{
    if (!m_designer->propertySet()->property("grid-snap").value().toBool())
        return point;
    const QSizeF step = majorSteps() / divisions();
    // Rounds both axes on their own: with steps of 10 pixels, (14, 15) becomes (10, 20).
    return {std::round(point.x() / step.width()) * step.width(), std::round(point.y() / step.height()) * step.height()};
}

void ReportScene::moveSelected(const QPointF &offset)
{
    for (QGraphicsItem *item : selectedItems()) {
        // Selected items of another kind stay where they are.
        if (const auto designerItem = dynamic_cast<VyReportDesignerItemBase *>(item))
            designerItem->move(offset);
    }
}

qreal ReportScene::lowestZValue() const
{
    // Starting from 0, the result is 0 for an empty scene and cannot be positive.
    qreal z = 0;
    for (const QGraphicsItem *item : items())
        z = qMin(z, item->zValue());
    return z;
}

qreal ReportScene::highestZValue() const
{
    qreal z = 0;
    for (const QGraphicsItem *item : items())
        z = qMax(z, item->zValue());
    return z;
}

void ReportScene::lowerSelected()
{
    // The lowest value is sought anew for each item, so two selected items above a lowest value of
    // 0 get -1 and -2 instead of sharing one.
    for (QGraphicsItem *item : selectedItems())
        item->setZValue(lowestZValue() - 1);
}

void ReportScene::raiseSelected()
{
    for (QGraphicsItem *item : selectedItems())
        item->setZValue(highestZValue() + 1);
}

void ReportScene::contextMenuEvent(QGraphicsSceneContextMenuEvent *event)
{
    m_designer->sectionContextMenuEvent(this, event);
}

void ReportScene::focusOutEvent(QFocusEvent *event)
{
    emit lostFocus();
    QGraphicsScene::focusOutEvent(event);
}

void ReportScene::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    // What is selected can be dragged together, and by its handles.
    const QGraphicsItem *const hit = itemAt(event->scenePos(), QTransform());
    // On an item, the button does not matter; on empty ground, only the left one clears the
    // selection here.
    const bool isBesideSelection = hit ? !hit->isSelected() : event->button() == Qt::LeftButton;
    if (isBesideSelection && !(event->modifiers() & Qt::ShiftModifier))
        clearSelection();
    // Sent before the items get the press, so the section is already active when they react to it.
    emit clicked();
    QGraphicsScene::mousePressEvent(event);
}

void ReportScene::drawBackground(QPainter *painter, const QRectF &exposed)
{
    QGraphicsScene::drawBackground(painter, exposed);
    const QSizeF major = majorSteps();
    const int divisions = this->divisions();
    const QSizeF minor = major / divisions;
    // A grid this dense would be a grey area: 37.8 pixels in 20 divisions are 1.89 apart, and then
    // the major lines are left out, too.
    if (!m_designer->propertySet()->property("grid-visible").value().toBool() || minor.width() <= closestGrid)
        return;

    painter->setRenderHint(QPainter::Antialiasing, false);
    painter->setPen(QColor(gridColor));
    // Truncation starts at the grid point before the exposed edge: with 10 pixels between points,
    // an edge at 95 gives index 9, at 90.
    const QPoint first(int(exposed.left() / minor.width()), int(exposed.top() / minor.height()));
    for (int i = first.x(); i * minor.width() <= exposed.right(); ++i) {
        for (int j = first.y(); j * minor.height() <= exposed.bottom(); ++j)
            painter->drawPoint(int(i * minor.width()), int(j * minor.height()));
    }
    for (int i = first.x() / divisions; i * major.width() <= exposed.right(); ++i)
        painter->drawLine(int(i * major.width()), int(exposed.top()), int(i * major.width()), int(exposed.bottom()));
    for (int i = first.y() / divisions; i * major.height() <= exposed.bottom(); ++i)
        painter->drawLine(int(exposed.left()), int(i * major.height()), int(exposed.right()), int(i * major.height()));
}
