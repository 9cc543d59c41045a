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

// Used for a line that is new in the designer; a line read from XML has its name and ends already.
VyReportDesignerItemLine::VyReportDesignerItemLine(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position)
    : VyReportDesignerItemBase(designer)
{
    // The name has to be set before init(), where watchName() remembers it as the first accepted
    // one.
    setEntityName(designer->suggestEntityName("line"));
    init(scene);
    // Needs the scene from init(). The end is fitted in first and the start is counted back from
    // it, so the line keeps its length at the border: in a scene 400 wide, a click at (395, 100)
    // gives (380, 100) to (400, 120).
    const QPointF end = nearestInside(position + newLine);
    setSceneLine(QLineF(nearestInside(end - newLine), end));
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
    // paint() doesn't draw with this pen. QGraphicsLineItem derives its shape and bounding
    // rectangle from it, and with them the area that takes the mouse.
    setPen(QPen(Qt::black, catchingWidth));
    setZValue(zIndex());
    showLine();
    if (scene)
        scene->addItem(this);
    watchName(this);
    // Changes made with the mouse and in the property editor both arrive here, and showLine()
    // brings the graphics up to date. DontUpdateProperty is needed as the property already holds
    // the new value and would otherwise be set again from its own signal.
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
    // The graphics item stays at the scene's origin and only its line changes, so line() and the
    // positions in mouse events are scene coordinates.
    setLine(QLineF(startPosition().toScene(), endPosition().toScene()));
    update();
}

void VyReportDesignerItemLine::buildXML(QDomDocument &document, QDomElement &parent)
{
    QDomElement element = document.createElement("report:line");
    write(element);
    // Taken from the graphics item, where the designer's stacking order is; init() hands the value
    // over the other way.
    element.setAttribute("report:z-index", zValue());
    parent.appendChild(element);
}

// Copies by writing the element and reading it again, so whatever buildXML() leaves out is missing
// in the copy. The parent is there only to hold the element.
VyReportDesignerItemLine *VyReportDesignerItemLine::clone()
{
    QDomDocument document;
    QDomElement parent = document.createElement("clone");
    buildXML(document, parent);
    return new VyReportDesignerItemLine(parent.firstChild(), designer(), nullptr);
}

void VyReportDesignerItemLine::move(const QPointF &offset)
{
    // The line moves as a whole or not at all, so it keeps its length and direction at the border.
    const QLineF moved = line().translated(offset);
    // An end that lies outside, since the section has become smaller, may come back step by step.
    const auto goesOut = [this](const QPointF &from, const QPointF &to) {
        // Compares how far the point lies outside before and after, which is 0 inside. With the
        // border at 400, an end at 410 may go to 405 but not to 415.
        return (to - nearestInside(to)).manhattanLength() > (from - nearestInside(from)).manhattanLength();
    };
    if (!goesOut(line().p1(), moved.p1()) && !goesOut(line().p2(), moved.p2()))
        setSceneLine(moved);
}

// Each end is fitted in by itself, so unlike in move() the line may change its length and
// direction.
void VyReportDesignerItemLine::span(const QPointF &from, const QPointF &to)
{
    setSceneLine(QLineF(nearestInside(from), nearestInside(to)));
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
    // Both handles lie over a line that runs to the right: from (10, 50) to (60, 50) they cover 10
    // to 15 and 56 to 61.
    const QPointF corner = handle == StartHandle ? line().p1() + QPointF(0, -2) : line().p2() + QPointF(-4, -2);
    return {corner, QSizeF(handleExtent, handleExtent)};
}

VyReportDesignerItemLine::Handle VyReportDesignerItemLine::handleAt(const QPointF &point) const
{
    // On a line so short that its handles overlap, the start is grabbed.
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
    // Must come before select(), since only a selected line has handles: the first press on a line
    // never grabs one.
    m_grabbedHandle = handleAt(event->pos());
    select();
    event->accept();
}

void VyReportDesignerItemLine::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    const auto reportScene = qobject_cast<ReportScene *>(scene());
    if (!reportScene)
        return;
    // Without a handle, the selection moves by the difference of two grid points, so it stays put
    // until the mouse reaches the next one.
    const QPointF point = reportScene->gridPoint(event->scenePos());
    if (m_grabbedHandle == StartHandle)
        span(point, line().p2());
    else if (m_grabbedHandle == EndHandle)
        span(line().p1(), point);
    else
        reportScene->moveSelected(point - reportScene->gridPoint(event->lastScenePos()));
}

QPointF VyReportDesignerItemLine::nearestInside(const QPointF &point) const
{
    // A copy has no scene yet, and so no limits.
    if (!scene())
        return point;
    const QRectF room = scene()->sceneRect();
    return {qBound(room.left(), point.x(), room.right()), qBound(room.top(), point.y(), room.bottom())};
}

// Sets only the positions; the handler connected in init() then redraws the line.
void VyReportDesignerItemLine::setSceneLine(const QLineF &line)
{
    startPosition().setScenePos(line.p1());
    endPosition().setScenePos(line.p2());
}
