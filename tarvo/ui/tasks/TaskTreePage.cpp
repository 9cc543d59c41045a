// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskTreePage.h"

#include "Node.h"
#include "NodePopup.h"

namespace Mondrel
{
QList<Node *> TaskTreePage::selectedNodes() const
{
    return m_nodes.nodes(selectedRows());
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
