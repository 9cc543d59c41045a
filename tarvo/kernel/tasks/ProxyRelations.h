// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QList>
#include <QSet>

#include <memory>
#include <vector>

namespace Mondrel
{
class Node;
class Relation;

/**
 * What relations of summary tasks mean for the tasks inside them.
 *
 * Where a start counts, a summary task stands for those of its tasks that wait
 * for nothing inside it; where a finish counts, for those that nothing inside
 * waits for. Everything is made when it is asked for: two phases of a thousand
 * tasks each are joined by a million relations that hardly anybody looks at.
 */
class ProxyRelations
{
public:
    ProxyRelations();
    ~ProxyRelations();

    QList<Relation *> predecessors(const Node *leaf);
    QList<Relation *> successors(const Node *leaf);
    bool hasPredecessors(const Node *leaf);
    bool hasSuccessors(const Node *leaf);

    /// The tasks that a node stands for at that end of a relation; a task without children is its own.
    QList<Node *> leavesBefore(const Relation *relation);
    QList<Node *> leavesAfter(const Relation *relation);

    void clear();

private:
    enum End {
        Entry,
        Exit,
    };
    struct Leaves {
        QList<Node *> inOrder;
        QSet<const Node *> all;
    };
    using Relations = std::vector<std::unique_ptr<Relation>>;

    QList<Relation *> inherited(const Node *leaf, End side, bool firstOnly);
    QList<Relation *> listed(QHash<const Node *, std::shared_ptr<Relations>> &lists, const Node *leaf, End side);
    static End countedEnd(const Relation *relation, End side);
    const Leaves &leaves(const Node *summary, End end);

    QHash<const Node *, Leaves> m_entries, m_exits;
    QHash<const Node *, std::shared_ptr<Relations>> m_predecessors, m_successors;
};
}
