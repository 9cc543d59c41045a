// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DependencyGraph.h"

#include "Project.h"
#include "ProxyRelations.h"
#include "Relation.h"

namespace Mondrel
{
DependencyGraph::DependencyGraph(const Project &project, ProxyRelations *proxies)
{
    const auto nodes = project.allNodes();
    for (Node *node : nodes) {
        if (node->numChildren())
            continue;
        m_points.insert(node, m_tasks.count());
        m_tasks.append(node);
    }
    m_next.resize(m_tasks.count());
    for (const Node *node : nodes) {
        const auto relations = node->dependParentNodes();
        for (const Relation *relation : relations)
            join(relation, proxies);
    }
}

void DependencyGraph::join(const Relation *relation, ProxyRelations *proxies)
{
    const Node *const parent = relation->parent();
    const Node *const child = relation->child();
    if (!parent->numChildren() && !child->numChildren()) {
        m_next[m_points.value(parent)].append(m_points.value(child));
        return;
    }
    const int between = m_next.count();
    m_next.append(QVector<int>());
    const auto before = proxies->leavesBefore(relation);
    for (const Node *leaf : before)
        m_next[m_points.value(leaf)].append(between);
    const auto after = proxies->leavesAfter(relation);
    for (const Node *leaf : after)
        m_next[between].append(m_points.value(leaf));
    m_dependsOnOrder |= (parent->numChildren() && relation->type() == Relation::StartStart)
        || (child->numChildren() && relation->type() == Relation::FinishFinish);
}

bool DependencyGraph::add(const Relation *relation, ProxyRelations *proxies)
{
    if (m_dependsOnOrder)
        return false;
    join(relation, proxies);
    return true;
}

QVector<int> DependencyGraph::pointsOf(const Node *node) const
{
    if (!node->numChildren())
        return {m_points.value(node)};
    QVector<int> points;
    for (auto point = m_points.cbegin(); point != m_points.cend(); ++point) {
        if (point.key()->isChildOf(node))
            points.append(point.value());
    }
    return points;
}

bool DependencyGraph::leadsTo(const Node *from, const Node *to) const
{
    m_seen.resize(m_next.count());
    const int seen = ++m_search, wanted = -seen;
    const auto goals = pointsOf(to);
    for (int point : goals)
        m_seen[point] = wanted;
    QVector<int> waiting = pointsOf(from);
    while (!waiting.isEmpty()) {
        const int point = waiting.takeLast();
        if (m_seen.at(point) == wanted)
            return true;
        if (m_seen.at(point) == seen)
            continue;
        m_seen[point] = seen;
        waiting += m_next.at(point);
    }
    return false;
}

QList<Node *> DependencyGraph::findLoop() const
{
    enum State : char {
        New,
        OnTheWay,
        Done,
    };
    struct Step {
        int point;
        int next;
    };
    QVector<char> states(m_next.count(), New);
    for (int start = 0; start < m_next.count(); ++start) {
        if (states.at(start) != New)
            continue;
        QVector<Step> way{{start, 0}};
        states[start] = OnTheWay;
        while (!way.isEmpty()) {
            Step &step = way.last();
            if (step.next == m_next.at(step.point).count()) {
                states[step.point] = Done;
                way.removeLast();
                continue;
            }
            const int next = m_next.at(step.point).at(step.next++);
            if (states.at(next) == New) {
                states[next] = OnTheWay;
                way.append({next, 0});
            } else if (states.at(next) == OnTheWay) {
                QList<Node *> loop;
                for (int i = way.count() - 1; i >= 0; --i) {
                    if (way.at(i).point < m_tasks.count())
                        loop.prepend(m_tasks.at(way.at(i).point));
                    if (way.at(i).point == next)
                        break;
                }
                return loop;
            }
        }
    }
    return {};
}
}
