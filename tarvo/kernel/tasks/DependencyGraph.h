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

    bool leadsTo(const Node *from, const Node *to) const;
    QList<Node *> findLoop() const;

private:
    QVector<int> pointsOf(const Node *node) const;

    QVector<Node *> m_tasks; ///< By point; the points of relations follow.
    QHash<const Node *, int> m_points;
    QVector<QVector<int>> m_next;
};
}
