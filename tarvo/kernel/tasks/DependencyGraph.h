// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QList>
#include <QVector>

namespace Mondrel
{
class Node;
class Project;
class ProxyRelations;
class Relation;

/**
 * Which tasks lead to which others, to look for loops.
 *
 * A relation of summary tasks is a point of its own between their tasks, and
 * nothing here recurses: a chain may be as long as the project.
 */
class DependencyGraph
{
public:
    DependencyGraph(const Project &project, ProxyRelations *proxies);

    /// Takes in a relation that came to the project. False if that changes what others mean: then a new graph is needed.
    bool add(const Relation *relation, ProxyRelations *proxies);

    bool leadsTo(const Node *from, const Node *to) const;
    QList<Node *> findLoop() const;

private:
    void join(const Relation *relation, ProxyRelations *proxies);
    QVector<int> pointsOf(const Node *node) const;

    QVector<Node *> m_tasks; ///< By point; the points of relations follow.
    QHash<const Node *, int> m_points;
    QVector<QVector<int>> m_next;
    /// Whether something waits for the first start in a summary task, or only its last finish waits: which tasks that means,
    /// relations between them decide.
    bool m_dependsOnOrder = false;
    // By point, the search that last met it: most searches are short, and needn't clear a list as long as the project.
    mutable QVector<int> m_seen;
    mutable int m_search = 0;
};
}
