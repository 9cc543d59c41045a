// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NodeItemModel.h"

#include "Account.h"
#include "Calendar.h"
#include "Project.h"
#include "Resource.h"
#include "ResourceGroup.h"

namespace Mondrel
{
NodeItemModel::NodeItemModel(QObject *parent)
    : ObjectTreeModel(parent)
{
    setReadOnly(NodeModel::NodeDescription, true);
    const auto others = NodeModel::properties(NodeModel::Result) + NodeModel::properties(NodeModel::Report);
    for (int column : others)
        setReadOnly(column, true);
}

QModelIndex NodeItemModel::index(const Node *node, int column) const
{
    return indexOf(node, column);
}

Node *NodeItemModel::node(const QModelIndex &index) const
{
    return static_cast<Node *>(objectAt(index));
}

QList<Node *> NodeItemModel::nodes(const QModelIndexList &rows) const
{
    QList<Node *> nodes;
    for (const QModelIndex &row : rows)
        nodes << node(row);
    return nodes;
}

void NodeItemModel::setShowProject(bool show)
{
    if (show == m_showProject)
        return;
    beginResetModel();
    m_showProject = show;
    endResetModel();
}

// The tree

const Node *NodeItemModel::nodeOf(const QObject *parent) const
{
    return parent ? static_cast<const Node *>(parent) : project();
}

int NodeItemModel::childCount(const QObject *parent) const
{
    return m_showProject && !parent ? 1 : nodeOf(parent)->numChildren();
}

QObject *NodeItemModel::childAt(const QObject *parent, int row) const
{
    return m_showProject && !parent ? project() : nodeOf(parent)->childNode(row);
}

QObject *NodeItemModel::parentOf(const QObject *object) const
{
    Node *const parent = static_cast<const Node *>(object)->parentNode();
    return parent == project() && !m_showProject ? nullptr : parent;
}

int NodeItemModel::rowOf(const QObject *object) const
{
    const auto *node = static_cast<const Node *>(object);
    if (node == project())
        return m_showProject ? 0 : -1;
    return node->parentNode() ? node->parentNode()->indexOf(node) : -1;
}

// Changes

void NodeItemModel::setProject(Project *project)
{
    m_nodes.setProject(project);
    m_nodes.setManager(nullptr);
    ObjectTreeModel::setProject(project);
}

void NodeItemModel::connectProject(Project &project)
{
    ObjectTreeModel::connectProject(project);
    connectRows(project);
    connect(&project, &Project::nodeChanged, this, &NodeItemModel::nodeChanged);
    // Other tasks get new codes, and those above new sums.
    for (auto signal : {&Project::nodeAdded, &Project::nodeRemoved, &Project::nodeMoved})
        connect(&project, signal, this, &NodeItemModel::refreshLater);
    // Their names and costs stand in the tasks' cells.
    for (auto signal : {&Project::resourceChanged, &Project::resourceAdded, &Project::resourceRemoved})
        connect(&project, signal, this, &NodeItemModel::refresh);
    for (auto signal : {&Project::resourceGroupAdded, &Project::resourceGroupRemoved})
        connect(&project, signal, this, &NodeItemModel::refresh);
    connect(&project, &Project::calendarChanged, this, &NodeItemModel::refresh);
    connect(&project, &Project::accountChanged, this, &NodeItemModel::refresh);
}

void NodeItemModel::connectRows(Project &project)
{
    connect(&project, &Project::nodeToBeAdded, this, [this](Node *parent, int row) { beginAdd(parent, row); });
    connect(&project, &Project::nodeAdded, this, [this] { endInsertRows(); });
    connect(&project, &Project::nodeToBeRemoved, this, [this](Node *node) { beginRemove(node); });
    connect(&project, &Project::nodeRemoved, this, [this] { endRemoveRows(); });
    connect(&project, &Project::nodeToBeMoved, this, [this](Node *node, Node *parent, int row) { beginMove(node, parent, row); });
    connect(&project, &Project::nodeMoved, this, [this] { endMove(); });
}

void NodeItemModel::nodeChanged(Node *node)
{
    if (node == project()) { // what all tasks share has changed
        allRowsChanged();
        return;
    }
    for (const Node *each = node; each; each = each->parentNode()) // the sums above, too
        rowChanged(each);
}

void NodeItemModel::setScheduleManager(ScheduleManager *manager)
{
    m_nodes.setManager(manager);
    ObjectTreeModel::setScheduleManager(manager);
}

void NodeItemModel::scheduleChanged()
{
    allRowsChanged(NodeModel::NodeDuration);
}

// Cells

QVariant NodeItemModel::data(const QModelIndex &index, int role) const
{
    const Node *node = this->node(index);
    if (!node)
        return QVariant();
    switch (role) {
    case Role::Object:
        return node->id();
    case Role::StartTime:
        return m_nodes.data(node, NodeModel::NodeStartTime, Qt::EditRole);
    case Role::EndTime:
        return m_nodes.data(node, NodeModel::NodeEndTime, Qt::EditRole);
    case Role::ItemType:
        if (!node->startTime(m_nodes.id()).isValid())
            return 0;
        return node->type() == Node::Type_Milestone ? 1 : (node->type() == Node::Type_Task ? 2 : 3);
    }
    return m_nodes.data(node, index.column(), role);
}

bool NodeItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    // Charts write back what they show: whatever can't be edited refuses here, too.
    if (!(flags(index) & Qt::ItemIsEditable))
        return false;
    return execute(m_nodes.setData(node(index), index.column(), value, role));
}

QVariant NodeItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical)
        return ObjectTreeModel::headerData(section, orientation, role);
    return NodeModel::headerData(section, role);
}

bool NodeItemModel::isEditable(const QModelIndex &index) const
{
    return NodeModel::isEditable(node(index), index.column());
}

QAbstractItemDelegate *NodeItemModel::createDelegate(int column, QWidget *parent) const
{
    return NodeModel::createDelegate(column, parent);
}
}
