// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportDesignerItemLine.h"

#include "ReportScene.h"
#include "Set.h"
#include "VyReportDesigner.h"

#include <QCursor>
#include <QDomDocument>
#include <QGraphicsSceneMouseEvent>
#include <QPainter>

namespace
{
constexpr qreal handleExtent = 5;
constexpr QRgb handleColor = qRgb(128, 128, 255);
constexpr qreal catchingWidth = 5; // for the mouse, however thin the line is
const QPointF newLine(20, 20);
}

VyReportDesignerItemLine::VyReportDesignerItemLine(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position)
    : VyReportDesignerItemBase(designer)
{
    startPosition().setScenePos(position);
    endPosition().setScenePos(position + newLine);
    setEntityName(designer->suggestEntityName("line"));
    init(scene);
}

VyReportDesignerItemLine::VyReportDesignerItemLine(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene)
    : VyReportItemLine(element)
    , VyReportDesignerItemBase(designer)
{
    init(scene);
}

void VyReportDesignerItemLine::init(QGraphicsScene *scene)
{
    setFlag(ItemIsSelectable);
    setAcceptHoverEvents(true);
    setPen(QPen(Qt::black, catchingWidth));
    setZValue(zIndex());
    showLine();
    if (scene)
        scene->addItem(this);
    watchName(this);
    connect(propertySet(), &VyProperty::Set::propertyChanged, this, [this](VyProperty::Set &, VyProperty::Property &property) {
        if (property.name() == "Start")
            startPosition().setUnitPos(property.value().toPointF(), DontUpdateProperty);
        else if (property.name() == "End")
            endPosition().setUnitPos(property.value().toPointF(), DontUpdateProperty);
        showLine();
    });
}

void VyReportDesignerItemLine::showLine()
{
    setLine(QLineF(startPosition().toScene(), endPosition().toScene()));
    update();
}

void VyReportDesignerItemLine::buildXML(QDomDocument &document, QDomElement &parent)
{
    QDomElement element = document.createElement("report:line");
    write(element);
    element.setAttribute("report:z-index", zValue());
    parent.appendChild(element);
}

VyReportDesignerItemLine *VyReportDesignerItemLine::clone()
{
    QDomDocument document;
    QDomElement parent = document.createElement("clone");
    buildXML(document, parent);
    return new VyReportDesignerItemLine(parent.firstChild(), designer(), nullptr);
}

void VyReportDesignerItemLine::move(const QPointF &offset)
{
    setSceneLine(line().translated(offset));
}

void VyReportDesignerItemLine::span(const QPointF &from, const QPointF &to)
{
    setSceneLine(QLineF(from, to));
}

void VyReportDesignerItemLine::select()
{
    designer()->changeSet(propertySet());
    setSelected(true);
}

void VyReportDesignerItemLine::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(lineStyle().pen());
    painter->drawLine(line());
    if (isSelected()) {
        painter->fillRect(handleRect(StartHandle), QColor(handleColor));
        painter->fillRect(handleRect(EndHandle), QColor(handleColor));
    }
}

// ---- The mouse

QRectF VyReportDesignerItemLine::handleRect(Handle handle) const
{
    const QPointF corner = handle == StartHandle ? line().p1() + QPointF(0, -2) : line().p2() + QPointF(-4, -2);
    return {corner, QSizeF(handleExtent, handleExtent)};
}

VyReportDesignerItemLine::Handle VyReportDesignerItemLine::handleAt(const QPointF &point) const
{
    for (const Handle handle : {StartHandle, EndHandle}) {
        if (isSelected() && handleRect(handle).contains(point))
            return handle;
    }
    return NoHandle;
}

void VyReportDesignerItemLine::hoverMoveEvent(QGraphicsSceneHoverEvent *event)
{
    if (handleAt(event->pos()) == NoHandle)
        unsetCursor();
    else
        setCursor(Qt::SizeAllCursor);
}

void VyReportDesignerItemLine::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    m_grabbedHandle = handleAt(event->pos());
    select();
    event->accept();
}

void VyReportDesignerItemLine::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    const auto reportScene = qobject_cast<ReportScene *>(scene());
    if (!reportScene)
        return;
    const QPointF point = reportScene->gridPoint(event->scenePos());
    if (m_grabbedHandle == StartHandle)
        setSceneLine(QLineF(point, line().p2()));
    else if (m_grabbedHandle == EndHandle)
        setSceneLine(QLineF(line().p1(), point));
    else
        reportScene->moveSelected(point - reportScene->gridPoint(event->lastScenePos()));
}

void VyReportDesignerItemLine::setSceneLine(const QLineF &line)
{
    const QRectF room = scene() ? scene()->sceneRect() : QRectF();
    if (!room.contains(line.p1()) || !room.contains(line.p2()))
        return;
    startPosition().setScenePos(line.p1());
    endPosition().setScenePos(line.p2());
}
