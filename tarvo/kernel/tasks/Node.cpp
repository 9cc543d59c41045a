// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Node.h"

#include "Choice.h"
#include "NodeSchedule.h"
#include "NodeSums.h"
#include "Project.h"
#include "ProxyRelations.h"
#include "Relation.h"
#include "assign.h"

#include <QRegularExpression>

namespace Mondrel
{
Node::Node(Node *parent)
    : m_parent(parent)
    , m_documents(this)
{
}

Node::~Node()
{
    const QList<Schedule *> schedules = m_schedules;
    m_schedules.clear();
    qDeleteAll(schedules);
    qDeleteAll(m_children);
}

void Node::copyData(const Node &other)
{
    m_name = other.m_name;
    m_leader = other.m_leader;
    m_description = other.m_description;
    m_constraint = other.m_constraint;
    m_constraintStartTime = other.m_constraintStartTime;
    m_constraintEndTime = other.m_constraintEndTime;
}

void Node::changed(int property)
{
    Q_UNUSED(property)
    if (!m_inTree)
        return;
    Project *const project = projectNode();
    Q_EMIT project->nodeChanged(this);
    project->touch();
}

// What it is

void Node::setId(const QString &id)
{
    if (m_id == id)
        return;
    if (!m_inTree) {
        m_id = id;
        return;
    }
    Project *const project = projectNode();
    if (project->findNode(id))
        return;
    project->removeNodeId(m_id);
    m_id = id;
    project->registerNodeId(this);
    changed();
}

void Node::setName(const QString &name)
{
    if (assign(m_name, name))
        changed();
}

void Node::setLeader(const QString &leader)
{
    if (assign(m_leader, leader))
        changed();
}

void Node::setDescription(const QString &description)
{
    static const QRegularExpression markup(QStringLiteral("<head>.*</head>|<[^>]*>"), QRegularExpression::DotMatchesEverythingOption);
    const bool hasText = description.contains(QLatin1String("<img")) || !QString(description).remove(markup).trimmed().isEmpty();
    if (assign(m_description, hasText ? description : QString()))
        changed();
}

QString Node::typeToString(bool translated) const
{
    return typeToString(type(), translated);
}

QString Node::typeToString(int type, bool translated)
{
    switch (type) {
    case Type_Project:
        return translated ? i18n("Project") : QStringLiteral("Project");
    case Type_Task:
        return translated ? i18n("Task") : QStringLiteral("Task");
    case Type_Milestone:
        return translated ? i18n("Milestone") : QStringLiteral("Milestone");
    case Type_Summarytask:
        return translated ? i18n("Summary Task") : QStringLiteral("Summarytask");
    }
    return QString();
}

QStringList Node::constraintList(bool translated)
{
    static const Choice constraints[] = {
        {"AsSoonAsPossible", ki18n("As Soon As Possible")},
        {"AsLateAsPossible", ki18n("As Late As Possible")},
        {"MustStartOn", ki18n("Must Start On")},
        {"MustFinishOn", ki18n("Must Finish On")},
        {"StartNotEarlierThan", ki18n("Start Not Earlier Than")},
        {"FinishNotLaterThan", ki18n("Finish Not Later Than")},
        {"FixedInterval", ki18n("Fixed Interval")},
    };
    return choiceList(constraints, translated);
}

bool Node::hasFixedDate() const
{
    return m_constraint == MustStartOn || m_constraint == MustFinishOn || m_constraint == FixedInterval;
}

void Node::setConstraint(int constraint)
{
    if (constraint >= AsSoonAsPossible && constraint <= FixedInterval && assign(m_constraint, constraint))
        changed();
}

void Node::setConstraintStartTime(const DateTime &time)
{
    if (assign(m_constraintStartTime, time))
        changed();
}

void Node::setConstraintEndTime(const DateTime &time)
{
    if (assign(m_constraintEndTime, time))
        changed();
}

Estimate *Node::estimate() const
{
    return nullptr;
}

// Where it stands

Project *Node::projectNode() const
{
    const Node *node = this;
    while (node->m_parent)
        node = node->m_parent;
    return const_cast<Project *>(qobject_cast<const Project *>(node));
}

int Node::indexOf(const Node *child) const
{
    if (!child || child->m_parent != this)
        return -1;
    if (m_children.value(child->m_place) != child) {
        for (int i = 0; i < m_children.count(); ++i)
            m_children.at(i)->m_place = i;
    }
    return m_children.value(child->m_place) == child ? child->m_place : -1;
}

bool Node::isChildOf(const Node *node) const
{
    for (const Node *parent = m_parent; parent; parent = parent->m_parent) {
        if (parent == node)
            return true;
    }
    return false;
}

int Node::level() const
{
    int level = 0;
    for (const Node *parent = m_parent; parent; parent = parent->m_parent)
        ++level;
    return level;
}

QString Node::wbsCode() const
{
    const Project *project = m_parent ? projectNode() : nullptr;
    if (!project)
        return QString();
    QStringList codes;
    int level = this->level();
    for (const Node *node = this; node->m_parent; node = node->m_parent)
        codes.prepend(project->wbsDefinition().code(level--, node->m_parent->indexOf(node) + 1));
    return codes.join(project->wbsDefinition().separator());
}

// What it waits for

QList<Relation *> Node::parentProxyRelations() const
{
    const Project *project = m_inTree ? projectNode() : nullptr;
    return project ? project->m_proxies->predecessors(this) : QList<Relation *>();
}

QList<Relation *> Node::childProxyRelations() const
{
    const Project *project = m_inTree ? projectNode() : nullptr;
    return project ? project->m_proxies->successors(this) : QList<Relation *>();
}

bool Node::isStartNode() const
{
    return m_predecessors.isEmpty() && !(m_inTree && projectNode()->m_proxies->hasPredecessors(this));
}

bool Node::isEndNode() const
{
    return m_successors.isEmpty() && !(m_inTree && projectNode()->m_proxies->hasSuccessors(this));
}
}
