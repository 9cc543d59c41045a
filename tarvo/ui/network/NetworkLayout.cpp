// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NetworkLayout.h"

#include "Project.h"
#include "Relation.h"

#include <QQueue>

namespace Mondrel
{
// Finds the columns by taking nodes from a queue, which they enter once all their predecessors
// have been taken. Each node pushes its successors at least one column beyond itself. If A
// precedes B and C, and B precedes C, then C gets 1 from A and later 2 from B.
QHash<const Node *, int> networkColumns(const Project &project)
{
    const auto nodes = project.allNodes();
    QHash<const Node *, int> columns, waiting;
    QQueue<const Node *> ready;
    for (const Node *node : nodes) {
        columns.insert(node, 0);
        waiting.insert(node, node->dependParentNodes().count());
        if (!waiting.value(node))
            ready.enqueue(node);
    }
    // Nodes in a loop never get ready and stay at the left.
    while (!ready.isEmpty()) {
        const Node *node = ready.dequeue();
        const auto successors = node->dependChildNodes();
        for (const Relation *relation : successors) {
            int &column = columns[relation->child()];
            column = qMax(column, columns.value(node) + 1);
            if (--waiting[relation->child()] == 0)
                ready.enqueue(relation->child());
        }
    }
    return columns;
}
}
