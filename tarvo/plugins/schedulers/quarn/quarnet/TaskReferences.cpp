// SPDX-License-Identifier: LGPL-2.0-or-later
// How tasks find those they depend on, and what follows from it before anything is scheduled.
#include "Task.h"

#include "Project.h"
#include "TimeUtilities.h"

#include <QDebug>
#include <QSet>

#include <algorithm>

namespace Quarn
{
// Turns the ids that tasks name into links between tasks, and derives from these links and the
// specified dates which sides of a task are given. xRef() resolves both dependency lists through
// linkAll() and link(), which fill the lists of neighbours on both tasks, so it needs a table with
// the tasks under their full ids. implicitXRef() looks at what is left in the dependency lists,
// inherits dates from ancestors and recognises milestones. The hasStartDependency() and
// hasEndDependency() variants with a scenario look at what was specified, those without one at the
// working dates and links.
template<class Found> bool Task::anyAncestor(Found found) const
{
    for (const Task *ancestor = getParent(); ancestor; ancestor = ancestor->getParent()) {
        if (found(ancestor))
            return true;
    }
    return false;
}

TaskDependency *Task::addDepends(const QString &id)
{
    return m_depends.findOrAdd(id, project()->getMaxScenarios());
}

TaskDependency *Task::addPrecedes(const QString &id)
{
    return m_precedes.findOrAdd(id, project()->getMaxScenarios());
}

// Each leading '!' goes up one level from this task. In a.b.c, "!d" becomes "a.b.d", "!!d" becomes
// "a.d" and "!!!d" the top-level "d"; a fourth '!' is an error and gives the id back unchanged. An
// id without '!' is already absolute.
QString Task::resolveId(const QString &id)
{
    int depth = 0;
    const Task *origin = this;
    for (; depth < id.size() && id.at(depth) == QLatin1Char('!'); ++depth) {
        if (!origin) {
            errorMessage(QStringLiteral("Illegal relative ID '%1'").arg(id));
            return id;
        }
        origin = origin->getParent();
    }
    if (depth == 0)
        return id;
    return origin ? origin->getId() + QLatin1Char('.') + id.mid(depth) : id.mid(depth);
}

namespace
{
/// Looks through the shorter of the two lists that say the same.
bool isLinked(Task *first, Task *second)
{
    return first->getFollowers().size() < second->getPrevious().size() ? first->hasFollower(second)
                                                                       : second->hasPrevious(first);
}
}

/// Links a task that was found; false for one of its own family.
bool Task::link(TaskDependency &dependency, bool before)
{
    Task *target = dependency.getTarget();
    const struct
    {
        bool applies;
        const char *depends;
        const char *precedes;
        QString name;
    } faults[] = {
        {target == this, "Task '%1' cannot depend on self.", "Task '%1' cannot precede self.", getName()},
        {target->isDescendantOf(this), "Task '%1' cannot depend on child.", "Task '%1' cannot precede a child.",
         getName()},
        {isDescendantOf(target), "Task '%1' cannot depend on parent.", "Task '%1' cannot precede parent.",
         target->getId()},
    };
    // Must come before any linking, so that a task never becomes a neighbour of itself, its
    // ancestors or its descendants.
    for (const auto &fault : faults) {
        if (fault.applies) {
            errorMessage(QString::fromLatin1(before ? fault.depends : fault.precedes).arg(fault.name));
            return false;
        }
    }
    // Both kinds of dependency end up as the same ordered pair. If A precedes B and B depends on
    // A, the second finds the link in place and adds nothing.
    Task *first = before ? target : this;
    Task *second = before ? this : target;
    if (!isLinked(first, second)) {
        first->m_followers.append(second);
        second->m_previous.append(first);
    }
    quarnDebug(project(), Dependencies, 11) << "Registering dependency:" << first << "precedes" << second;
    return true;
}

/// Resolves and links one list of dependencies; unknown tasks are reported and taken out.
bool Task::linkAll(TaskDependencies &dependencies, const QHash<QString, Task *> &tasks, bool before, int &unknown)
{
    // Collected first and removed after the loop, as removing them at once would change the list
    // that is being walked.
    QVector<const TaskDependency *> broken;
    QSet<const Task *> met;
    bool sound = true;
    for (const auto &dependency : dependencies) {
        const QString id = resolveId(dependency->getTargetId());
        Task *target = tasks.value(id);
        if (!target) {
            errorMessage(QStringLiteral("Unknown dependency '%1'").arg(id));
            broken.append(dependency.get());
            if (before)
                ++unknown;
            continue;
        }
        const bool repeated = met.contains(target);
        if (repeated)
            warningMessage((before ? QStringLiteral("No need to specify dependency %1 multiple times.")
                                   : QStringLiteral("No need to specify dependency '%1'multiple times"))
                               .arg(id));
        // The count is shared by both calls from xRef(): after an unknown task in m_depends, later
        // entries of both lists are still looked up and reported, but no longer linked.
        if (unknown > 0)
            continue;
        met.insert(target);
        // A repeated dependency gets its target too, since its own gaps count in earliestStart()
        // and latestEnd(); it is just not listed a second time below.
        dependency->setTarget(target);
        sound = link(*dependency, before);
        if (!sound)
            break;
        if (!repeated)
            (before ? m_predecessors : m_successors).append(target);
    }
    for (const TaskDependency *dependency : qAsConst(broken))
        dependencies.remove(dependency);
    return sound;
}

// True means that a task in m_depends was unknown, not that all went well.
bool Task::xRef(const QHash<QString, Task *> &tasks)
{
    quarnDebug(project(), Dependencies, 5).noquote() << "Creating cross references for task" << getId() << "...";
    int unknown = 0;
    linkAll(m_depends, tasks, true, unknown);
    linkAll(m_precedes, tasks, false, unknown);
    return unknown > 0;
}

void Task::implicitXRef()
{
    for (TaskScenario &scenario : m_scenarios)
        scenario.startDetermined = scenario.endDetermined = false;
    if (isContainer())
        return;

    // These gather over all scenarios, because m_milestone is one flag for the whole task.
    bool hasStart = !m_depends.isEmpty(), hasEnd = !m_precedes.isEmpty(), hasLength = false;
    for (TaskScenario &scenario : m_scenarios) {
        // Fills in the missing side by the rule that a milestone ends one second before it starts:
        // 1000 and 999.
        if (m_milestone) {
            if (scenario.specifiedStart != 0 && scenario.specifiedEnd == 0)
                scenario.specifiedEnd = scenario.specifiedStart - 1;
            else if (scenario.specifiedEnd != 0 && scenario.specifiedStart == 0)
                scenario.specifiedStart = scenario.specifiedEnd + 1;
        }
        const int sc = scenario.index;
        const bool length = scenario.hasEstimate();
        // An ALAP task with an estimate gets its start from its work, and one with dependencies
        // from its predecessors; others inherit that of the nearest ancestor that has one. An
        // ancestor without a start writes 0 again, and the search goes on.
        if (scenario.specifiedStart == 0 && m_depends.isEmpty() && !(length && m_scheduling == ALAP))
            anyAncestor([&](const Task *ancestor) {
                return (scenario.specifiedStart = ancestor->scenario(sc).specifiedStart) != 0;
            });
        if (scenario.specifiedEnd == 0 && m_precedes.isEmpty() && !(length && m_scheduling == ASAP))
            anyAncestor([&](const Task *ancestor) {
                return (scenario.specifiedEnd = ancestor->scenario(sc).specifiedEnd) != 0;
            });
        hasStart |= scenario.specifiedStart != 0;
        hasEnd |= scenario.specifiedEnd != 0;
        hasLength |= length;
    }
    // Without an estimate in any scenario, a task that knows just one side has no extent and
    // becomes a milestone. With both sides it is a fixed interval.
    if (!hasLength && hasStart != hasEnd)
        m_milestone = true;
}

bool Task::hasStartDependency(int sc) const
{
    return scenario(sc).specifiedStart != 0 || !m_depends.isEmpty()
        || anyAncestor([sc](const Task *ancestor) { return ancestor->scenario(sc).specifiedStart != 0; });
}

bool Task::hasEndDependency(int sc) const
{
    return scenario(sc).specifiedEnd != 0 || !m_precedes.isEmpty()
        || anyAncestor([sc](const Task *ancestor) { return ancestor->scenario(sc).specifiedEnd != 0; });
}

bool Task::hasStartDependency() const
{
    const CoreAttributesList &children = getSubList();
    // An ALAP task counts as having one, as it finds its start by working backwards. Through its
    // sub-tasks a container counts too, so spreadStart() of its parent won't impose a start on it.
    return m_start != 0 || hasPrevious() || m_scheduling == ALAP
        || std::any_of(children.begin(), children.end(),
                       [](const CoreAttributes *child) { return static_cast<const Task *>(child)->hasStartDependency(); });
}

bool Task::hasEndDependency() const
{
    const CoreAttributesList &children = getSubList();
    return m_end != 0 || hasFollowers() || m_scheduling == ASAP
        || std::any_of(children.begin(), children.end(),
                       [](const CoreAttributes *child) { return static_cast<const Task *>(child)->hasEndDependency(); });
}
}
