// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskTreePage.h"

#include "Node.h"
#include "NodePopup.h"

namespace Mondrel
{
QList<Node *> TaskTreePage::selectedNodes() const
{
    QList<Node *> nodes;
    const auto rows = selectedRows();
    for (const QModelIndex &row : rows)
        nodes << m_nodes.node(row);
    return nodes;
}

void TaskTreePage::selectNode(const Node *node)
{
    select(m_nodes.index(node));
}

QString TaskTreePage::popupMenuFor(const QModelIndex &index) const
{
    return popupMenuForNode(m_nodes.node(index));
}
}
