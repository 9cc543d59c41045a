// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NodeListModel.h"

#include "Project.h"

namespace Mondrel
{
// Points a flat list at one node. The stored node and the derived class's list change together
// inside one model reset, so views read the rows anew.
void NodeListModel::setNode(Node *node)
{
    if (node == m_node)
        return;
    beginResetModel();
    m_node = node;
    readNode(node);
    endResetModel();
}

void NodeListModel::connectProject(Project &project)
{
    ItemModelBase::connectProject(project);
    connect(&project, &Project::nodeRemoved, this, [this] {
        // The signal's arguments aren't used: whichever node was removed, the one kept here is
        // asked whether it still belongs to the project.
        if (m_node && !m_node->isInProject())
            setNode(nullptr);
    });
}

void NodeListModel::resetRows()
{
    m_node = nullptr;
    readNode(nullptr);
}

QModelIndex NodeListModel::index(int row, int column, const QModelIndex &parent) const
{
    return hasIndex(row, column, parent) ? createIndex(row, column) : QModelIndex();
}

int NodeListModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : count();
}
}
