// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Task.h"

#include "Project.h"

#include <QDebug>
#include <QDomDocument>

#include <algorithm>

namespace Quarn
{
Task::Task(Project *project, const QString &id, const QString &name, Task *parent, const QString &definitionFile,
           uint definitionLine)
    : CoreAttributes(project, id, name, parent, definitionFile, definitionLine)
    , m_scenarios(size_t(project->getMaxScenarios()))
{
    int index = 0;
    for (TaskScenario &scenario : m_scenarios) {
        scenario.task = this;
        scenario.index = index++;
    }
    TaskScenario &top = record(0); // the others follow it where they have nothing of their own
    top.startBuffer = top.endBuffer = top.startCredit = top.endCredit = 0;
    project->addTask(this);
}

Task::~Task()
{
    getProject()->deleteTask(this);
}

void Task::setReference(const QString &reference, const QString &label)
{
    m_reference = reference;
    m_referenceLabel = label;
}

void Task::setSpecifiedPeriod(int sc, const Interval &period)
{
    setSpecifiedStart(sc, period.getStart());
    setSpecifiedEnd(sc, period.getEnd());
}

void Task::inheritValues()
{
    const Task *parent = getParent();
    if (!parent) {
        m_projectId = project()->getCurrentId();
        m_priority = project()->getPriority();
        for (TaskScenario &scenario : m_scenarios)
            scenario.minStart = scenario.maxStart = scenario.minEnd = scenario.maxEnd = 0;
        return;
    }
    for (const QString &flag : parent->getFlagList())
        addFlag(flag);
    m_projectId = parent->m_projectId;
    m_priority = parent->m_priority;
    m_responsible = parent->m_responsible;
    m_scheduling = parent->m_scheduling;
    for (TaskScenario &scenario : m_scenarios) { // it lies within its parent
        const TaskScenario &outer = parent->scenario(scenario.index);
        scenario.minStart = scenario.minEnd = outer.minStart;
        scenario.maxStart = scenario.maxEnd = outer.maxEnd;
    }
    const auto inherit = [this](const TaskDependencies &from, TaskDependencies &to) {
        for (const auto &dependency : from) {
            QString id = dependency->getTargetId();
            if (id.startsWith(QLatin1Char('!')))
                id.prepend(QLatin1Char('!')); // seen from one level deeper
            to.findOrAdd(id, int(m_scenarios.size()))->copyGaps(*dependency);
        }
    };
    inherit(parent->m_depends, m_depends);
    inherit(parent->m_precedes, m_precedes);
    for (const auto &allocation : parent->m_allocations)
        addAllocation(std::make_unique<Allocation>(*allocation));
    inheritCustomAttributes(project()->getTaskAttributeDict());
}

void Task::sortAllocations()
{
    const auto workers = std::stable_partition(
        m_allocations.begin(), m_allocations.end(), [](const auto &allocation) { return !allocation->isWorker(); });
    std::reverse(m_allocations.begin(), workers);
}

void Task::addBookedResource(int sc, Resource *resource)
{
    if (!isBookedResource(sc, resource))
        record(sc).bookedResources.inSort(resource);
}

bool Task::isBookedResource(int sc, const Resource *resource) const
{
    return scenario(sc).bookedResources.contains(const_cast<Resource *>(resource));
}

bool Task::isDutyOf(int sc, Resource *resource) const
{
    return resource->anyLeaf([&](const Resource *leaf) { return isBookedResource(sc, leaf); });
}

bool Task::isOnCriticalPath(int sc, bool leavesOnly) const
{
    return !(leavesOnly && isContainer()) && scenario(sc).isOnCriticalPath;
}

void Task::setRunaway()
{
    m_runAway = true;
    setSchedulingDone();
}

bool Task::isRunaway() const
{
    for (const CoreAttributes *child : getSubList()) {
        if (static_cast<const Task *>(child)->isRunaway())
            return false; // its fault, not that of the container
    }
    return m_runAway;
}

void Task::errorMessage(const QString &text)
{
    project()->messageHandler().reportError(text, this);
}

void Task::warningMessage(const QString &text)
{
    project()->messageHandler().reportWarning(text, this);
}

QDomElement Task::xmlElement(QDomDocument &document, bool) const
{
    return document.createElement(QStringLiteral("Task"));
}

QDebug operator<<(QDebug debug, const Task &task)
{
    QDebugStateSaver saver(debug);
    debug.noquote() << (task.isMilestone() ? "Milestone[" : "Task[") << task.getName()
                    << (task.getScheduling() == Task::ALAP ? "(ALAP)" : "(ASAP)");
    if (task.isSchedulingDone())
        debug << "Scheduled";
    else if (task.isReadyForScheduling())
        debug << "ReadyForScheduling";
    else if (task.isRunaway())
        debug << "Runaway";
    return debug << "]";
}

QDebug operator<<(QDebug debug, const Task *task)
{
    return task ? debug << *task : debug << static_cast<const void *>(task);
}
}
