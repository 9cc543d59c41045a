// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Task.h"

#include "Project.h"

#include <QDebug>

#include <algorithm>

namespace Quarn
{
// Sets up a task with one record for each scenario, signs it on and off with its project and
// answers simple questions about its state. The number of records is fixed here by
// getMaxScenarios(), and each record learns its task and index. Errors and warnings go to the
// project's message handler together with the task.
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

void Task::setSpecifiedPeriod(int sc, const Interval &period)
{
    setSpecifiedStart(sc, period.getStart());
    setSpecifiedEnd(sc, period.getEnd());
}

void Task::sortAllocations()
{
    // Both groups keep their order here, and then only the allocations that do no work are
    // reversed: w1, m1, w2, m2 becomes m2, m1, w1, w2.
    const auto workers = std::stable_partition(
        m_allocations.begin(), m_allocations.end(), [](const auto &allocation) { return !allocation->isWorker(); });
    std::reverse(m_allocations.begin(), workers);
}

void Task::setRunaway()
{
    m_runAway = true;
    // A runaway also counts as done, so isSchedulingDone() alone doesn't tell that a task found
    // its place.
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
    // A null pointer is printed as an address, because the other operator has to read the task.
    return task ? debug << *task : debug << static_cast<const void *>(task);
}

double Task::getCompletionDegree(int sc) const
{
    const TaskScenario &s = scenario(sc);
    // A negative value means not set. The reported degree wins, then a container's own figure,
    // then the calculated one: with -1 reported and 40 for the container, the result is 40.
    if (s.complete >= 0)
        return s.complete;
    return isContainer() && s.containerCompletion >= 0 ? s.containerCompletion : s.calcedCompletionDegree;
}
}
