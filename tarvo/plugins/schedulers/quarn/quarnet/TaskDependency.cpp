// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskDependency.h"

#include "Project.h"
#include "Task.h"

#include <QDebug>

#include <algorithm>

namespace Quarn
{
// Stores a dependency by task id, to be tied to a task later, with one gap of each kind per
// scenario. A gap of -1 means that the parent scenario decides, so only the first scenario starts
// with a real value, 0. TaskDependencies owns the objects through its list and finds them through
// a hash of plain pointers, which stay valid while the list grows.
TaskDependency::TaskDependency(const QString &targetId, int scenarioCount)
    : m_targetId(targetId)
    , m_calendarGap(scenarioCount)
    , m_workingGap(scenarioCount)
{
    for (int sc = 0; sc < scenarioCount; ++sc)
        m_calendarGap[sc] = m_workingGap[sc] = sc == 0 ? 0 : -1;
}

Time TaskDependency::gap(const Gaps &gaps, int sc) const
{
    while (gaps[sc] < 0) {
        const Scenario *parent = m_target->getProject()->getScenario(sc)->getParent();
        if (!parent)
            return 0;
        // The index from the project counts from 1, the gaps from 0.
        sc = m_target->getProject()->getScenarioIndex(parent->getId()) - 1;
    }
    return gaps[sc];
}

void TaskDependency::copyGaps(const TaskDependency &other)
{
    m_calendarGap = other.m_calendarGap;
    m_workingGap = other.m_workingGap;
}

QDebug operator<<(QDebug debug, const TaskDependency &dependency)
{
    QDebugStateSaver saver(debug);
    debug.nospace() << "TaskDependency[";
    if (const Task *target = dependency.getTarget())
        debug << "ref=" << target->getId();
    else
        debug << "id=" << dependency.getTargetId();
    return debug << "]";
}

QDebug operator<<(QDebug debug, const TaskDependency *dependency)
{
    return dependency ? debug << *dependency : debug << 0;
}

TaskDependency *TaskDependencies::findOrAdd(const QString &targetId, int scenarioCount)
{
    // A reference into the hash: a new id gets a null entry, which is filled below.
    TaskDependency *&dependency = m_byId[targetId];
    if (!dependency) {
        m_list.push_back(std::make_unique<TaskDependency>(targetId, scenarioCount));
        dependency = m_list.back().get();
    }
    return dependency;
}

void TaskDependencies::remove(const TaskDependency *dependency)
{
    // Must come before the erase, which destroys the dependency whose id is read here.
    m_byId.remove(dependency->getTargetId());
    m_list.erase(std::find_if(m_list.begin(), m_list.end(), [&](const auto &d) { return d.get() == dependency; }));
}
}
