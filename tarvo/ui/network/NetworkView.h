// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QGraphicsView>
#include <QPointer>
#include <QTimer>

namespace Mondrel
{
class Node;
class NodeItem;
class Project;
class Relation;

/**
 * The network of what waits for what: one row a node, in the order of the tree.
 *
 * Links are drawn with the mouse, from an edge of one box to an edge of another. Up and Down go from box to box.
 */
class NetworkView : public QGraphicsView
{
    Q_OBJECT
public:
    explicit NetworkView(QWidget *parent = nullptr);
    ~NetworkView() override;

    void setProject(Project *project);
    void setReadWrite(bool readWrite) { m_readWrite = readWrite; }
    QList<Node *> selectedNodes() const; ///< From top to bottom.
    Relation *selectedRelation() const; ///< Null for none or several.
    QVector<QRectF> drawnAreas() const; ///< Of each box and each line of the arrows, in the scene.

Q_SIGNALS:
    void linked(Node *predecessor, Node *successor, int type); ///< Type -1: no relation runs between such edges.
    void nodeActivated(Node *node);
    void relationActivated(Relation *relation);
    void nodeMenuRequested(Node *node, const QPoint &position);
    void relationMenuRequested(Relation *relation, const QPoint &position);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void rebuild();
    void selectNext(int step);
    template<class Item>
    Item *itemNear(const QPoint &position) const;

    QPointer<Project> m_project;
    QGraphicsScene m_scene;
    QTimer m_rebuild;
    QHash<const Node *, NodeItem *> m_items;
    bool m_readWrite = false;

    NodeItem *m_linkFrom = nullptr; ///< While a link is drawn.
    int m_linkEdge = 0;
    QGraphicsLineItem *m_linkLine = nullptr;
};
}
