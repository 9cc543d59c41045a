// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NodePopup.h"

#include "Node.h"

namespace Mondrel
{
// Picks the menu name by the node's type; null is looked up as type 0, and whatever has no case
// gets an empty name.
QString popupMenuForNode(const Node *node)
{
    switch (node ? node->type() : 0) {
    case Node::Type_Project:
        return QStringLiteral("project_popup");
    case Node::Type_Task:
        return QStringLiteral("task_popup");
    case Node::Type_Milestone:
        return QStringLiteral("milestone_popup");
    case Node::Type_Summarytask:
        return QStringLiteral("summarytask_popup");
    }
    return QString();
}
}
