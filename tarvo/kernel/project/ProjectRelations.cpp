// SPDX-License-Identifier: LGPL-2.0-or-later
// What waits for what in a project
#include "DependencyGraph.h"
#include "Project.h"
#include "ProxyRelations.h"
#include "Relation.h"

namespace Mondrel
{
QList<Relation *> Project::allRelations() const
{
    QList<Relation *> relations;
    const auto nodes = allNodes();
    for (const Node *node : nodes)
        relations += node->m_predecessors;
    return relations;
}

bool Project::canLink(const Node *predecessor, const Node *successor) const
{
    if (!predecessor || !successor || predecessor == successor || predecessor == this || successor == this)
        return false;
    if (predecessor->isChildOf(successor) || successor->isChildOf(predecessor))
        return false;
    for (const Relation *relation : predecessor->m_successors) {
        if (relation->child() == successor)
            return false;
    }
    for (const Relation *relation : predecessor->m_predecessors) {
        if (relation->parent() == successor)
            return false;
    }
    if (!m_dependencies)
        m_dependencies = std::make_unique<DependencyGraph>(*this, m_proxies.get());
    return !m_dependencies->leadsTo(successor, predecessor);
}

QList<Node *> Project::findLoop() const
{
    return DependencyGraph(*this, m_proxies.get()).findLoop();
}

void Project::addRelation(Relation *relation)
{
    const auto insert = [relation](QList<Relation *> &list, int place) {
        list.insert(place < 0 || place > list.count() ? list.count() : place, relation);
    };
    insert(relation->m_parent->m_successors, relation->m_parentPlace);
    insert(relation->m_child->m_predecessors, relation->m_childPlace);
    relation->m_project = this;
    // Thousands are added one after the other, each asking for loops first.
    std::unique_ptr<DependencyGraph> dependencies = std::move(m_dependencies);
    dependenciesChanged();
    if (dependencies && dependencies->add(relation, m_proxies.get()))
        m_dependencies = std::move(dependencies);
    Q_EMIT relationAdded(relation);
    touch();
}

void Project::takeRelation(Relation *relation)
{
    relation->m_parentPlace = relation->m_parent->m_successors.indexOf(relation);
    relation->m_childPlace = relation->m_child->m_predecessors.indexOf(relation);
    relation->m_parent->m_successors.removeOne(relation);
    relation->m_child->m_predecessors.removeOne(relation);
    relation->m_project = nullptr;
    dependenciesChanged();
    Q_EMIT relationRemoved(relation);
    touch();
}
}
