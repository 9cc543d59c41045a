// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NetworkView.h"

#include "NetworkItems.h"
#include "NetworkLayout.h"
#include "Project.h"
#include "Relation.h"

#include <QKeyEvent>
#include <QMouseEvent>

namespace Mondrel
{
namespace
{
// Shows the nodes and relations of a project as items in a scene and turns mouse and keys into
// signals, without changing the project itself. Apart from a new name, a change in the project
// leads to rebuild(), which makes all items anew; a timer gathers many changes into one such run.
// The items hold plain pointers into the project, so the scene is emptied at once when something
// is to go. While m_linkLine is set, a link is being drawn and the mouse belongs to it.
constexpr double rowHeight = NodeItem::height + 12;
constexpr double columnWidth = NodeItem::width + 40;

// From start to finish there is no type, and -1 leaves the question to the user. Middle has no
// meaning here: callers must replace it first.
int relationType(int from, int to)
{
    if (from == NodeItem::Finish)
        return to == NodeItem::Start ? Relation::FinishStart : Relation::FinishFinish;
    return to == NodeItem::Start ? int(Relation::StartStart) : -1;
}
}

NetworkView::NetworkView(QWidget *parent)
    : QGraphicsView(parent)
{
    setScene(&m_scene);
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    setFrameShape(NoFrame);
    setDragMode(RubberBandDrag);
    // Without it, no moves would arrive while no button is pressed, and the cursor couldn't show
    // where a link can begin.
    setMouseTracking(true);
    m_rebuild.setSingleShot(true);
    // Fires when control is back in the event loop, so a hundred nodes added in one go cost one
    // rebuild.
    m_rebuild.setInterval(0);
    connect(&m_rebuild, &QTimer::timeout, this, &NetworkView::rebuild);
}

NetworkView::~NetworkView()
{
    m_scene.disconnect(); // it tells of its selection once more when it goes
}

void NetworkView::setProject(Project *project)
{
    if (project == m_project)
        return;
    if (m_project) {
        // Both the view and the timer are connected as receivers below, and each has to be let go.
        disconnect(m_project, nullptr, this, nullptr);
        disconnect(m_project, nullptr, &m_rebuild, nullptr);
    }
    m_project = project;
    const auto clear = [this] { // at once: the boxes point at nodes
        // The scene deletes its items, the line of a half-drawn link among them, so no pointer to
        // one may be left.
        m_linkFrom = nullptr;
        m_linkLine = nullptr;
        m_items.clear();
        m_scene.clear();
        m_rebuild.start();
    };
    if (project) {
        connect(project, &Project::nodeToBeRemoved, this, clear);
        connect(project, &Project::relationRemoved, this, clear);
        connect(project, &Project::projectToBeReplaced, this, clear);
        connect(project, &QObject::destroyed, this, clear);
        const auto later = QOverload<>::of(&QTimer::start);
        connect(project, &Project::nodeAdded, &m_rebuild, later);
        connect(project, &Project::nodeMoved, &m_rebuild, later);
        connect(project, &Project::relationAdded, &m_rebuild, later);
        connect(project, &Project::relationChanged, &m_rebuild, later);
        connect(project, &Project::projectReplaced, &m_rebuild, later);
        connect(project, &Project::nodeChanged, this, [this](const Node *node) {
            // There is no item between clear() and the next rebuild, which will read the node's
            // new state anyway. A change of kind moves the edge where arrows end, so these must be
            // made again.
            NodeItem *const item = m_items.value(node);
            if (item && !item->update(*node))
                m_rebuild.start();
        });
    }
    clear();
    // At once, so that the caller finds the new items without waiting for the timer.
    rebuild();
}

void NetworkView::rebuild()
{
    // Read before the items go, and kept as nodes, since these outlast the items.
    const auto selected = selectedNodes();
    m_linkFrom = nullptr;
    m_linkLine = nullptr;
    m_items.clear();
    m_scene.clear();
    if (!m_project)
        return;
    const auto columns = networkColumns(*m_project);
    const auto nodes = m_project->allNodes();
    double y = 10;
    for (Node *node : nodes) {
        // Each node has a row of its own, 38 below the last; column 2 starts at 10 + 2 * 210 =
        // 430.
        auto *item = new NodeItem(node, {10 + columns.value(node) * columnWidth, y});
        m_scene.addItem(item);
        item->setSelected(selected.contains(node));
        m_items.insert(node, item);
        y += rowHeight;
    }
    const auto relations = m_project->allRelations();
    // Both ends must be among allNodes(), for value() gives null for any other node.
    for (Relation *relation : relations)
        m_scene.addItem(new RelationItem(relation, *m_items.value(relation->parent()), *m_items.value(relation->child())));
    setSceneRect(m_scene.itemsBoundingRect().adjusted(-10, -10, 10, 10));
}

QList<Node *> NetworkView::selectedNodes() const
{
    QList<NodeItem *> items;
    const auto selected = m_scene.selectedItems();
    for (QGraphicsItem *item : selected) {
        if (auto *node = qgraphicsitem_cast<NodeItem *>(item))
            items << node;
    }
    // The scene promises no order for its selection; callers get the nodes from top to bottom.
    std::sort(items.begin(), items.end(), [](const NodeItem *a, const NodeItem *b) { return a->y() < b->y(); });
    QList<Node *> nodes;
    for (const NodeItem *item : qAsConst(items))
        nodes << item->node();
    return nodes;
}

Relation *NetworkView::selectedRelation() const
{
    const auto selected = m_scene.selectedItems();
    // A single selected box gives null as well, through the cast.
    const auto *item = selected.count() == 1 ? qgraphicsitem_cast<RelationItem *>(selected.first()) : nullptr;
    return item ? item->relation() : nullptr;
}

QVector<QRectF> NetworkView::drawnAreas() const
{
    QVector<QRectF> areas;
    const auto items = m_scene.items();
    for (const QGraphicsItem *item : items) {
        if (const auto *arrow = qgraphicsitem_cast<const RelationItem *>(item))
            areas += arrow->lines();
        else
            areas << item->sceneBoundingRect();
    }
    return areas;
}

// Takes the topmost item of the wanted kind and passes over others, such as the dashed line that
// lies under the mouse while a link is drawn.
template<class Item>
Item *NetworkView::itemNear(const QPoint &position) const
{
    const auto items = this->items(position);
    for (QGraphicsItem *item : items) {
        if (auto *found = qgraphicsitem_cast<Item *>(item))
            return found;
    }
    return nullptr;
}

// The mouse

void NetworkView::mousePressEvent(QMouseEvent *event)
{
    NodeItem *const item = m_readWrite && event->button() == Qt::LeftButton ? itemNear<NodeItem>(event->pos()) : nullptr;
    const int edge = item ? item->edgeAt(mapToScene(event->pos())) : NodeItem::Middle;
    // The middle of a box, empty space and a view that is read-only keep the usual selecting and
    // rubber band.
    if (edge == NodeItem::Middle) {
        QGraphicsView::mousePressEvent(event);
        return;
    }
    m_scene.clearSelection();
    item->setSelected(true);
    m_linkFrom = item;
    m_linkEdge = edge;
    const QPointF begin = edge == NodeItem::Start ? item->start() : item->finish();
    m_linkLine = m_scene.addLine(QLineF(begin, begin), QPen(palette().color(QPalette::Highlight), 2, Qt::DashLine));
}

void NetworkView::mouseMoveEvent(QMouseEvent *event)
{
    if (m_linkLine) {
        m_linkLine->setLine(QLineF(m_linkLine->line().p1(), mapToScene(event->pos())));
        return;
    }
    const NodeItem *item = m_readWrite ? itemNear<NodeItem>(event->pos()) : nullptr;
    viewport()->setCursor(item && item->edgeAt(mapToScene(event->pos())) != NodeItem::Middle ? Qt::CrossCursor : Qt::ArrowCursor);
    QGraphicsView::mouseMoveEvent(event);
}

void NetworkView::mouseReleaseEvent(QMouseEvent *event)
{
    if (!m_linkLine) {
        QGraphicsView::mouseReleaseEvent(event);
        return;
    }
    Node *const from = m_linkFrom->node();
    const NodeItem *target = itemNear<NodeItem>(event->pos());
    // The link is given up before the signal goes out, whether it succeeds or not, as receivers
    // may change the project and thereby the scene.
    delete m_linkLine;
    m_linkLine = nullptr;
    m_linkFrom = nullptr;
    if (!target || target->node() == from || !m_project->canLink(from, target->node()))
        return;
    const int edge = target->edgeAt(mapToScene(event->pos()));
    // A link dropped on the middle of a box goes to its start: from a finish that gives
    // FinishStart, from a start StartStart.
    Q_EMIT linked(from, target->node(), relationType(m_linkEdge, edge == NodeItem::Middle ? int(NodeItem::Start) : edge));
}

void NetworkView::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (const NodeItem *item = itemNear<NodeItem>(event->pos()))
        Q_EMIT nodeActivated(item->node());
    else if (const RelationItem *arrow = itemNear<RelationItem>(event->pos()))
        Q_EMIT relationActivated(arrow->relation());
}

void NetworkView::contextMenuEvent(QContextMenuEvent *event)
{
    // The keyboard gives no useful position, so the menu opens at the centre of the topmost
    // selected box.
    if (event->reason() == QContextMenuEvent::Keyboard) {
        const auto selected = selectedNodes();
        if (!selected.isEmpty())
            Q_EMIT nodeMenuRequested(selected.first(), viewport()->mapToGlobal(mapFromScene(m_items.value(selected.first())->sceneBoundingRect().center())));
        return;
    }
    const auto select = [this](QGraphicsItem *item) {
        // A click on one of several selected items keeps them all, so that the menu can act on
        // them together.
        if (item->isSelected())
            return;
        m_scene.clearSelection();
        item->setSelected(true);
    };
    if (NodeItem *item = itemNear<NodeItem>(event->pos())) {
        select(item);
        Q_EMIT nodeMenuRequested(item->node(), event->globalPos());
    } else if (RelationItem *arrow = itemNear<RelationItem>(event->pos())) {
        select(arrow);
        Q_EMIT relationMenuRequested(arrow->relation(), event->globalPos());
    }
}

// The keyboard

void NetworkView::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key();
    const auto selected = selectedNodes();
    if (key == Qt::Key_Up || key == Qt::Key_Down)
        selectNext(key == Qt::Key_Up ? -1 : 1);
    else if ((key == Qt::Key_Return || key == Qt::Key_Enter) && selected.count() == 1)
        Q_EMIT nodeActivated(selected.first());
    else
        QGraphicsView::keyPressEvent(event);
}

void NetworkView::selectNext(int step)
{
    const auto nodes = m_project ? m_project->allNodes() : QList<Node *>();
    const auto selected = selectedNodes();
    // With several selected, the topmost counts in both directions. Beyond either end, as at place
    // -1 or 5 of five nodes, value() gives null, no item is found and the selection stays.
    const int place = selected.isEmpty() ? 0 : nodes.indexOf(selected.first()) + step;
    NodeItem *const item = m_items.value(nodes.value(place));
    if (!item)
        return;
    m_scene.clearSelection();
    item->setSelected(true);
    ensureVisible(item);
}
}
