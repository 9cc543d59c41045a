// SPDX-License-Identifier: LGPL-2.0-or-later
// A date that becomes known spreads to neighbours, milestones, sub-tasks and containers.
#include "Task.h"

#include "Project.h"
#include "TimeUtilities.h"

#include <QDebug>
#include <QSet>

#include <algorithm>

namespace Quarn
{
// Works out which dates tasks leave to their neighbours and passes on those that become known,
// where 0 stands for an unknown date. Two counters hold how many ASAP predecessors lack an end and
// how many ALAP followers lack a start; they are counted down as soon as such a date is set.
// propagateStart() and propagateEnd() set a date and hand the task to the project's spread().
// spreadStart() and spreadEnd() ask the waiting neighbours for latestEnd() or earliestStart(),
// give dates to sub-tasks and let the parent try scheduleContainer().
void Task::countOpenNeighbours()
{
    m_openPrevious
        = int(std::count_if(m_previous.constBegin(), m_previous.constEnd(), [](const CoreAttributes *object) {
              const auto *task = static_cast<const Task *>(object);
              return task->m_end == 0 && task->m_scheduling == ASAP;
          }));
    m_openFollowers
        = int(std::count_if(m_followers.constBegin(), m_followers.constEnd(), [](const CoreAttributes *object) {
              const auto *task = static_cast<const Task *>(object);
              return task->m_start == 0 && task->m_scheduling == ALAP;
          }));
}

void Task::setWorkingStart(Time t)
{
    // Counts down just once, when the start of an ALAP task turns from unknown to known. Setting
    // it again must not touch the counters, or latestEnd() of a predecessor would stop waiting for
    // its other followers.
    if (m_start == 0 && t != 0 && m_scheduling == ALAP) {
        for (Task *task : m_previous)
            --task->m_openFollowers;
    }
    m_start = t;
    project()->noteReady(*this);
}

void Task::setWorkingEnd(Time t)
{
    if (m_end == 0 && t != 0 && m_scheduling == ASAP) {
        for (Task *task : m_followers)
            --task->m_openPrevious;
    }
    m_end = t;
    project()->noteReady(*this);
}

void Task::propagateStart(int sc, Time date)
{
    setWorkingStart(date);
    quarnDebug(project(), Scheduling, 11) << "PS1: Setting start of" << this << "to" << formatTimeWithOffset(date);
    // A milestone ends one second before it starts: a start of 1000 gives an end of 999. Being
    // marked as done first keeps propagateEnd() from turning back to here.
    if (m_milestone && date > 0 && !m_schedulingDone) {
        setSchedulingDone();
        propagateEnd(sc, m_start - 1);
    }
    project()->spread(sc, {this, false});
}

void Task::propagateEnd(int sc, Time date)
{
    setWorkingEnd(date);
    quarnDebug(project(), Scheduling, 11) << "PE1: Setting end of" << this << "to" << formatTimeWithOffset(date);
    if (m_milestone && date > 0 && !m_schedulingDone) {
        setSchedulingDone();
        propagateStart(sc, m_end + 1);
    }
    project()->spread(sc, {this, true});
}

/// Gives their dates to those who have waited for this start.
void Task::spreadStart(int sc)
{
    for (Task *task : m_previous) {
        // An ASAP task with an estimate finds its end by its own work, so it is passed over. One
        // that has no estimate and is no milestone takes its end from its followers in either
        // direction.
        if (task->m_end != 0 || task->m_schedulingDone
            || !(task->m_scheduling == ALAP || (!task->hasWorkingEstimate() && !task->m_milestone)))
            continue;
        if (const Time latest = task->latestEnd(sc))
            task->propagateEnd(sc, latest);
    }
    for (CoreAttributes *object : getSubList()) {
        auto *child = static_cast<Task *>(object);
        if (!child->hasStartDependency() && !child->m_schedulingDone)
            child->propagateStart(sc, m_start);
    }
    if (getParent())
        getParent()->scheduleContainer(sc);
}

void Task::spreadEnd(int sc)
{
    for (Task *task : m_followers) {
        if (task->m_start != 0 || task->m_schedulingDone
            || !(task->m_scheduling == ASAP || (!task->hasWorkingEstimate() && !task->m_milestone)))
            continue;
        if (const Time earliest = task->earliestStart(sc))
            task->propagateStart(sc, earliest);
    }
    for (CoreAttributes *object : getSubList()) {
        auto *child = static_cast<Task *>(object);
        if (!child->hasEndDependency() && !child->m_schedulingDone)
            child->propagateEnd(sc, m_end);
    }
    if (getParent())
        getParent()->scheduleContainer(sc);
}

void Task::propagateInitialValues(int sc)
{
    if (m_start != 0)
        propagateStart(sc, m_start);
    // A milestone that came with a start alone has got its end from the call above, so it passes
    // through here as well.
    if (m_end != 0)
        propagateEnd(sc, m_end);
    if (isContainer())
        scheduleContainer(sc);
}

/// Spans a container over its sub-tasks as soon as all of them have their dates; false when that happens.
bool Task::scheduleContainer(int sc)
{
    if (m_schedulingDone || isLeaf())
        return true;
    Time start = 0, end = 0;
    for (const CoreAttributes *object : getSubList()) {
        const auto *child = static_cast<const Task *>(object);
        // One missing date puts the container off; it is tried again when a date of a sub-task is
        // spread.
        if (child->m_start == 0 || child->m_end == 0)
            return true;
        start = start == 0 ? child->m_start : qMin(start, child->m_start);
        end = qMax(end, child->m_end);
    }
    // Dates are only widened. Sub-tasks at 100-199 and 150-299 move a container start of 120 to
    // 100, but a start of 50 stays.
    if (m_start == 0 || m_start > start)
        propagateStart(sc, start);
    if (m_end == 0 || m_end < end)
        propagateEnd(sc, end);
    quarnDebug(project(), Scheduling, 4).noquote() << "Scheduling of task" << getName() << "completed";
    // Set directly and not by setSchedulingDone(), so a container takes no turn and isn't reported
    // to noteScheduled().
    m_schedulingDone = true;
    return false;
}

Time Task::earliestStart(int sc) const
{
    if (m_openPrevious > 0)
        return 0;
    const Time step = project()->getScheduleGranularity();
    Time earliest = 0;
    for (const Task *task : m_previous) {
        if (task->m_end != 0)
            earliest = qMax(earliest, task->m_end + 1);
    }
    for (const auto &dependency : m_depends) {
        const Task *task = dependency->getTarget();
        if (!task || task->m_end == 0)
            continue;
        const Time end = task->m_end + 1;
        Time afterWork = end;
        // Walks over slots and takes the working ones off the gap. With work from 9:00, steps of
        // one hour and a gap of two hours, a predecessor that ends at 16:59:59 as work stops gives
        // 11:00 on the next working day. The project end stops the walk if there is too little
        // working time.
        for (Time gap = dependency->getWorkingGap(sc); gap > 0 && afterWork < project()->getEnd(); afterWork += step) {
            if (project()->isWorkingTime(afterWork))
                gap -= step;
        }
        // Both gaps run from the same end, so the longer one counts and not their sum.
        earliest = qMax(earliest, qMax(afterWork, end + dependency->getCalendarGap(sc)));
    }
    for (const Task *ancestor = getParent(); ancestor; ancestor = ancestor->getParent()) {
        // The nearest ancestor that starts later wins, and its start is returned without minStart
        // or rounding. As earliest may still be 0 here, a task without predecessors gets its start
        // this way.
        if (ancestor->m_start > earliest)
            return ancestor->m_start;
    }
    if (earliest < project()->getStart())
        return 0;
    if (project()->boundsHold())
        earliest = qMax(earliest, scenario(sc).minStart);
    return hasWorkingEstimate() ? project()->slotGrid().roundUp(earliest) : earliest;
}

/// The last second that the gaps of a dependency leave before a task that has its start.
Time Task::endBefore(int sc, const TaskDependency &dependency) const
{
    const Time step = project()->getScheduleGranularity();
    const Time end = dependency.getTarget()->m_start - 1;
    Time beforeWork = end;
    for (Time gap = dependency.getWorkingGap(sc); gap > 0 && beforeWork >= project()->getStart(); beforeWork -= step) {
        if (project()->isWorkingTime(beforeWork))
            gap -= step;
    }
    // The mirror of earliestStart(): of the two gaps, the one that leads to the earlier end
    // counts.
    return qMin(beforeWork, end - dependency.getCalendarGap(sc));
}

Time Task::latestEnd(int sc) const
{
    if (m_openFollowers > 0)
        return 0;
    Time latest = 0;
    const auto limitTo = [&latest](Time t) { latest = latest == 0 ? t : qMin(latest, t); };
    for (const Task *task : m_followers) {
        if (task->m_start != 0)
            limitTo(task->m_start - 1);
    }
    for (const auto &dependency : m_precedes) {
        const Task *task = dependency->getTarget();
        if (!task)
            continue;
        // Unlike in earliestStart(), a target without a date isn't skipped: there is no latest end
        // until its start is known, even if it is an ASAP task.
        if (task->m_start == 0)
            return 0;
        limitTo(endBefore(sc, *dependency));
    }
    for (const Task *ancestor = getParent(); ancestor; ancestor = ancestor->getParent()) {
        // An ancestor can only tighten a limit that followers have set; with latest at 0 this
        // doesn't match, and the result is 0.
        if (ancestor->m_end != 0 && ancestor->m_end < latest)
            return ancestor->m_end;
    }
    if (latest <= 0)
        return 0;
    if (scenario(sc).maxEnd > 0 && project()->boundsHold())
        limitTo(scenario(sc).maxEnd);
    // The end has to be the last second of a slot. With slot borders at 3600 and 7200, a latest of
    // 9000 becomes 7199, while 7199 stays as it is thanks to the added second.
    return hasWorkingEstimate() ? project()->slotGrid().roundDown(latest + 1) - 1 : latest;
}

// Looks at the dependencies on this one follower, without ancestors or maxEnd; 0 if there are none
// or it has no start.
Time Task::latestEndBefore(int sc, const Task *follower) const
{
    Time latest = 0;
    for (const auto &dependency : m_precedes) {
        if (dependency->getTarget() == follower && follower->m_start > 0)
            latest = latest == 0 ? endBefore(sc, *dependency) : qMin(latest, endBefore(sc, *dependency));
    }
    return hasWorkingEstimate() && latest > 0 ? project()->slotGrid().roundDown(latest + 1) - 1 : latest;
}

bool Task::hasAlapPredecessor() const
{
    QSet<const Task *> met;
    QVector<const Task *> open{this};
    while (!open.isEmpty()) {
        for (const Task *task : open.takeLast()->m_predecessors) {
            if (task->m_scheduling == ALAP)
                return true;
            // Tasks reached by several paths are followed once, which also ends the search if the
            // dependencies form a loop.
            if (!met.contains(task)) {
                met.insert(task);
                open.append(task);
            }
        }
    }
    return false;
}
}
