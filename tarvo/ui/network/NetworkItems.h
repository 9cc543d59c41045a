// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QGraphicsPathItem>

namespace Mondrel
{
class Node;
class Relation;

/// A task as a box, a milestone as a diamond, a summary task with its name in bold.
class NodeItem : public QGraphicsItem
{
public:
    enum {
        Type = UserType + 1,
    };
    enum Edge {
        Middle,
        Start,
        Finish,
    };

    NodeItem(Node *node, const QPointF &position);

    int type() const override { return Type; }
    Node *node() const { return m_node; }
    QPointF start() const; ///< The middle of its left edge, in the scene.
    QPointF finish() const; ///< Of the right one.
    Edge edgeAt(const QPointF &scenePosition) const; ///< Where links begin and end.
    bool update(const Node &node); ///< False if it has become another kind of box.

    QRectF boundingRect() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    static constexpr double width = 170, height = 26;

private:
    QRectF box() const;

    Node *m_node;
    QString m_name;
    int m_kind = 0;
};

/// An arrow from edge to edge, as the relation's type says.
class RelationItem : public QGraphicsPathItem
{
public:
    enum {
        Type = UserType + 2,
    };

    RelationItem(Relation *relation, const NodeItem &from, const NodeItem &to);

    int type() const override { return Type; }
    Relation *relation() const { return m_relation; }
    QVector<QRectF> lines() const; ///< The area of each.
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

private:
    Relation *m_relation;
    QPolygonF m_head;
};
}
