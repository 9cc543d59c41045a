// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NetworkItems.h"

#include "Node.h"
#include "PlainText.h"
#include "Relation.h"

#include <QGraphicsScene>
#include <QPainter>
#include <QStyleOptionGraphicsItem>

namespace Mondrel
{
namespace
{
// Draws the nodes of the network and the arrows between them. An arrow asks its two boxes for
// start() or finish() once, when it is made, and doesn't follow them later; so when a box changes
// its kind, and with it its width, the items have to be made anew. Both kinds of item take their
// colours from the palette of the scene, which must therefore be set before they paint.
constexpr double edgeWidth = 14; // that much of a box takes hold of a link
constexpr double elbow = 8; // how far an arrow runs straight on
}

NodeItem::NodeItem(Node *node, const QPointF &position)
    : m_node(node)
{
    setPos(position);
    setFlag(ItemIsSelectable);
    setAcceptHoverEvents(true);
    update(*node);
}

bool NodeItem::update(const Node &node)
{
    const bool sameKind = node.type() == m_kind;
    // Must come before m_kind changes, since boundingRect() depends on it and the scene has to
    // know the old area.
    if (!sameKind)
        prepareGeometryChange();
    m_kind = node.type();
    if (node.name() != m_name) {
        m_name = node.name();
        setToolTip(plainToolTip(m_name));
        // Named in full, as the update() of this class hides that of the base.
        QGraphicsItem::update();
    }
    return sameKind;
}

QRectF NodeItem::box() const
{
    return m_kind == Node::Type_Milestone ? QRectF(0, 0, height, height) : QRectF(0, 0, width, height);
}

QPointF NodeItem::start() const
{
    return mapToScene(0, height / 2);
}

QPointF NodeItem::finish() const
{
    return mapToScene(box().right(), height / 2);
}

// On a box 170 wide, x below 14 is Start, above 156 Finish, and between them Middle. A diamond is
// too small for a middle part and is split at 13. Anything outside the box is Middle, even the
// name beside a diamond.
NodeItem::Edge NodeItem::edgeAt(const QPointF &scenePosition) const
{
    const QPointF position = mapFromScene(scenePosition);
    if (!box().contains(position))
        return Middle;
    const double edge = m_kind == Node::Type_Milestone ? height / 2 : edgeWidth;
    return position.x() < edge ? Start : (position.x() > box().right() - edge ? Finish : Middle);
}

QRectF NodeItem::boundingRect() const
{
    const double behind = m_kind == Node::Type_Milestone ? width : 0; // its name
    // One unit more on each side leaves room for the thicker pen of a selected item.
    return box().adjusted(-1, -1, 1 + behind, 1);
}

void NodeItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    const bool selected = option->state & QStyle::State_Selected;
    const QPalette palette = scene()->palette(); // not that of the option: paper has another one than the windows
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(selected ? palette.color(QPalette::Highlight) : palette.color(QPalette::Dark), selected ? 2 : 1));
    painter->setBrush(palette.color(QPalette::Button));
    QFont font = painter->font();
    font.setBold(m_kind == Node::Type_Summarytask);
    painter->setFont(font);
    QRectF text = box().adjusted(8, 0, -8, 0);
    if (m_kind == Node::Type_Milestone) {
        const QPointF points[] = {{height / 2, 0}, {height, height / 2}, {height / 2, height}, {0, height / 2}};
        painter->drawPolygon(points, 4);
        // The name starts at 26 + 8 + 4 = 38, clear of an arrow's first straight piece, and ends
        // at 196, where boundingRect() expects it to.
        text = QRectF(height + elbow + 4, 0, width - elbow - 4, height);
    } else {
        painter->drawRoundedRect(box(), 3, 3);
    }
    painter->setPen(palette.color(QPalette::Text));
    painter->drawText(text, Qt::AlignVCenter, painter->fontMetrics().elidedText(m_name, Qt::ElideRight, int(text.width())));
}

RelationItem::RelationItem(Relation *relation, const NodeItem &from, const NodeItem &to)
    : m_relation(relation)
{
    setFlag(ItemIsSelectable);
    // Below the boxes, so that these stay readable and come first under the mouse.
    setZValue(-1);
    // Any type but these two is drawn from finish to start.
    const bool fromStart = relation->type() == Relation::StartStart;
    const bool toFinish = relation->type() == Relation::FinishFinish;
    const QPointF begin = fromStart ? from.start() : from.finish();
    const QPointF end = toFinish ? to.finish() : to.start();
    const double out = fromStart ? -elbow : elbow;
    const double in = toFinish ? elbow : -elbow;

    QPainterPath path(begin);
    path.lineTo(begin.x() + out, begin.y());
    // With begin at x = 180 and end at 10, 2 is less than 188, so the arrow turns back halfway
    // between both heights. With end at 220, 212 is not less, and one bend at 188 will do.
    if (!fromStart && !toFinish && end.x() + in < begin.x() + out) { // back to the left, between the rows
        const double between = (begin.y() + end.y()) / 2;
        path.lineTo(begin.x() + out, between);
        path.lineTo(end.x() + in, between);
    } else {
        // Arrows between equal edges pass outside both boxes: finishes at 180 and 390 give a bend
        // at 398.
        const double bend = fromStart ? qMin(begin.x(), end.x()) - elbow : (toFinish ? qMax(begin.x(), end.x()) + elbow : begin.x() + out);
        path.lineTo(bend, begin.y());
        path.lineTo(bend, end.y());
    }
    path.lineTo(end.x() + in, end.y());
    path.lineTo(end);
    setPath(path);
    const double back = toFinish ? 6 : -6;
    m_head << end << end + QPointF(back, -3.5) << end + QPointF(back, 3.5);
}

// One area for each piece, because a rectangle around the whole arrow would also cover the empty
// space between its bends. The half unit on each side gives even a straight line some area.
QVector<QRectF> RelationItem::lines() const
{
    const QPainterPath path = this->path();
    QVector<QRectF> lines;
    for (int i = 1; i < path.elementCount(); ++i)
        lines << QRectF(path.elementAt(i - 1), path.elementAt(i)).normalized().adjusted(-0.5, -0.5, 0.5, 0.5);
    return lines;
}

QPainterPath RelationItem::shape() const
{
    QPainterPathStroker stroker;
    stroker.setWidth(8); // a line of one pixel can't be hit
    return stroker.createStroke(path());
}

void RelationItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    const bool selected = option->state & QStyle::State_Selected;
    const QColor color = scene()->palette().color(selected ? QPalette::Highlight : QPalette::Text);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(color, selected ? 2 : 1));
    // Before the brush is set, which would fill the bent path like a surface.
    painter->drawPath(path());
    painter->setBrush(color);
    painter->drawPolygon(m_head);
}
}
