// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MilestoneItemModel.h"

#include "Project.h"

namespace Mondrel
{
namespace
{
/// All but those that are about to leave with a node.
QVector<Node *> milestonesOf(const Project *project, const Node *leaving = nullptr)
{
    QVector<Node *> milestones;
    const QList<Node *> nodes = project ? project->allNodes() : QList<Node *>();
    for (Node *node : nodes) {
        if (node->type() == Node::Type_Milestone && node != leaving && !(leaving && node->isChildOf(leaving)))
            milestones.append(node);
    }
    return milestones;
}
}

void MilestoneItemModel::connectRows(Project &project)
{
    connect(&project, &Project::nodeAdded, this, [this] { update(); });
    connect(&project, &Project::nodeToBeRemoved, this, [this](Node *node) { update(node); });
    connect(&project, &Project::nodeRemoved, this, [this] { update(); }); // what it was part of may be one now
    connect(&project, &Project::nodeMoved, this, [this] { update(); });
    connect(&project, &Project::nodeChanged, this, [this](Node *node) {
        if ((node->type() == Node::Type_Milestone) != m_milestones.contains(node))
            update();
    });
}

void MilestoneItemModel::resetRows()
{
    m_milestones = milestonesOf(project());
}

void MilestoneItemModel::update(const Node *leaving)
{
    const QVector<Node *> milestones = milestonesOf(project(), leaving);
    if (milestones == m_milestones)
        return;
    beginResetModel();
    m_milestones = milestones;
    endResetModel();
}

int MilestoneItemModel::childCount(const QObject *parent) const
{
    return parent ? 0 : m_milestones.count();
}

QObject *MilestoneItemModel::childAt(const QObject *, int row) const
{
    return m_milestones.at(row);
}

QObject *MilestoneItemModel::parentOf(const QObject *) const
{
    return nullptr;
}

int MilestoneItemModel::rowOf(const QObject *object) const
{
    return m_milestones.indexOf(static_cast<Node *>(const_cast<QObject *>(object)));
}
}
