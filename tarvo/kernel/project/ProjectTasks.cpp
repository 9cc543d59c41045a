// SPDX-License-Identifier: LGPL-2.0-or-later
// A project's tree of tasks
#include "ConfigBase.h"
#include "DependencyGraph.h"
#include "MainSchedule.h"
#include "Project.h"
#include "ProxyRelations.h"
#include "ScheduleManager.h"
#include "Task.h"

namespace Mondrel
{
namespace
{
void collect(const Node *node, QList<Node *> *nodes)
{
    const auto children = node->childNodes();
    for (Node *child : children) {
        *nodes << child;
        collect(child, nodes);
    }
}
}

QList<Node *> Project::allNodes() const
{
    QList<Node *> nodes;
    nodes.reserve(m_nodes.count());
    collect(this, &nodes);
    return nodes;
}

Task *Project::createTask() const
{
    Task *task = new Task(config().taskDefaults());
    task->m_parent = const_cast<Project *>(this);
    task->setId(uniqueNodeId());
    return task;
}

Task *Project::createTask(const Task &original) const
{
    Task *task = new Task(original);
    task->m_parent = const_cast<Project *>(this);
    task->setId(uniqueNodeId());
    task->setCostAccount(ownAccount(original.costAccount()));
    task->setStartCostAccount(ownAccount(original.startCostAccount()));
    task->setEndCostAccount(ownAccount(original.endCostAccount()));
    task->estimate()->setCalendar(ownCalendar(original.estimate()->calendar()));
    return task;
}

bool Project::canIndentTask(const Node *node) const
{
    return node && node->isInProject() && node->parentNode() && node->parentNode()->indexOf(node) > 0;
}

bool Project::canUnindentTask(const Node *node) const
{
    return node && node->isInProject() && node->parentNode() && node->parentNode() != this;
}

bool Project::canMoveTaskUp(const Node *node) const
{
    return canIndentTask(node);
}

bool Project::canMoveTaskDown(const Node *node) const
{
    const Node *parent = node && node->isInProject() ? node->parentNode() : nullptr;
    return parent && parent->indexOf(node) < parent->numChildren() - 1;
}

void Project::setInTree(Node *node, bool inTree)
{
    if (inTree) {
        if (node->m_id.isEmpty() || !registerNodeId(node)) {
            node->m_id = uniqueNodeId();
            registerNodeId(node);
        }
        // While it was away, schedules may have come and gone.
        for (Schedule *schedule : qAsConst(node->m_schedules)) {
            const ScheduleManager *manager = scheduleManager(schedule->id());
            schedule->setDeleted(!manager);
        }
    } else {
        removeNodeId(node->m_id);
    }
    node->m_inTree = inTree;
    for (Node *child : qAsConst(node->m_children))
        setInTree(child, inTree);
}

void Project::dependenciesChanged()
{
    m_proxies->clear();
    m_dependencies.reset();
}

void Project::addTask(Node *task, Node *parent, int index)
{
    if (index < 0 || index > parent->numChildren())
        index = parent->numChildren();
    Q_EMIT nodeToBeAdded(parent, index);
    parent->m_children.insert(index, task);
    task->m_parent = parent;
    task->m_place = index;
    setInTree(task, true);
    dependenciesChanged();
    bookingsChanged();
    Q_EMIT nodeAdded(task);
    if (parent->numChildren() == 1 && parent != this)
        Q_EMIT nodeChanged(parent); // has become a summary task
    touch();
}

void Project::takeTask(Node *task)
{
    Node *const parent = task->parentNode();
    Q_EMIT nodeToBeRemoved(task);
    parent->m_children.removeAt(parent->indexOf(task));
    setInTree(task, false);
    task->m_parent = nullptr;
    dependenciesChanged();
    bookingsChanged();
    Q_EMIT nodeRemoved(task);
    if (!parent->numChildren() && parent != this)
        Q_EMIT nodeChanged(parent);
    touch();
}

void Project::moveTask(Node *task, Node *newParent, int index)
{
    Node *const parent = task->parentNode();
    const int last = newParent->numChildren() - (newParent == parent ? 1 : 0);
    if (index < 0 || index > last)
        index = last;
    Q_EMIT nodeToBeMoved(task, newParent, index);
    parent->m_children.removeAt(parent->indexOf(task));
    newParent->m_children.insert(index, task);
    task->m_parent = newParent;
    dependenciesChanged();
    Q_EMIT nodeMoved(task);
    for (Node *changed : {parent, newParent}) {
        if (parent != newParent && changed != this)
            Q_EMIT nodeChanged(changed);
    }
    touch();
}
}
