// SPDX-License-Identifier: LGPL-2.0-or-later
// A task before and after the scheduling of a scenario: is its data sound, what does it start from, was it placed well.
#include "Task.h"

#include "Project.h"
#include "TimeUtilities.h"

#include <KLocalizedString>

#include <algorithm>
#include <QDebug>

namespace Quarn
{
// Frames the scheduling of a scenario: checks what was specified, loads it into the task's working
// members, stores the result and judges it. The specified bookings have to be saved before
// finishScenario overwrites the booked resources, because prepareScenario starts from the saved
// copy. preScheduleOk reads the scenario's record, while scheduleOk inspects the working members.
// These hold one scenario at a time, so finishScenario and scheduleOk belong before the next
// prepareScenario. A time of 0 means not set, and ends are inclusive.
void Task::saveSpecifiedBookedResources()
{
    for (TaskScenario &scenario : m_scenarios)
        scenario.specifiedBookedResources = scenario.bookedResources;
}

bool Task::preScheduleOk(int sc)
{
    QString problem = problemOf(sc);
    if (problem.isEmpty())
        return true;
    // The texts carry %1 for the task and some also %2 for the scenario. Replacing by hand leaves
    // a text without one of them as it is.
    errorMessage(
        problem.replace(QLatin1String("%1"), getName()).replace(QLatin1String("%2"), project()->getScenarioId(sc)));
    return false;
}

/// The first fault in what was specified for a scenario; empty if there is none.
QString Task::problemOf(int sc) const
{
    const TaskScenario &s = scenario(sc);
    const bool booked = !s.bookedResources.isEmpty();
    const bool complete = s.specifiedStart != 0 && s.specifiedEnd != 0;

    if (isContainer() && booked)
        return QStringLiteral("Task '%1' is a container task and must not have bookings assigned to it.");
    if (m_milestone && booked)
        return QStringLiteral("Task '%1' is a milestone task and must not have bookings assigned to it.");
    if (isContainer() && s.specifiedScheduled && !complete)
        return QStringLiteral("Task '%1' is marked as scheduled but does not have a fixed start and end date.");
    // A task already marked as scheduled needs no allocations, since nobody has to be found for
    // it.
    if (s.effort > 0 && m_allocations.empty() && !s.specifiedScheduled)
        return QStringLiteral("No allocations specified for effort based task '%1'");
    // The buffers are percentages of the same task: 60 and 39 pass, 60 and 40 are refused because
    // nothing would be left between them.
    if (s.startBuffer + s.endBuffer >= 100)
        return QStringLiteral("Start and end buffers may not overlap. So their sum must be smaller then 100%.");
    if (s.estimateCount() > 1)
        return QStringLiteral("Task '%1' may only have one duration criteria in '%2' scenario.");

    // Containers are asked first, so a container that is also a milestone gets the container's
    // message and skips the milestone checks.
    if (isContainer()) {
        if (s.estimateCount() > 0)
            return QStringLiteral("Container task '%1' may not have a duration criteria in '%2' scenario");
        if (m_milestone)
            return QStringLiteral("The container task '%1' may not be a milestone.");
    } else if (m_milestone) {
        if (s.estimateCount() > 0)
            return QStringLiteral("Milestone '%1' may not have a duration criteria in '%2' scenario");
        if (!hasStartDependency(sc) && !hasEndDependency(sc))
            return QStringLiteral("Milestone '%1' must have a start or end specification in '%2' scenario.");
        // A milestone takes no time, and with inclusive ends that puts its end one second before
        // its start: start 1000 goes with end 999.
        if (complete && s.specifiedStart != s.specifiedEnd + 1)
            return QStringLiteral("Milestone '%1' may not have both a start and an end specification that do not match "
                                  "in the '%2' scenario.");
    } else {
        const QString problem = problemOfLeaf(sc);
        if (!problem.isEmpty())
            return problem;
    }
    if (booked && m_scheduling == ALAP && !s.specifiedScheduled)
        return QStringLiteral(
            "Error in task '%1'. An ALAP task can only have bookings if it has been completely scheduled. "
            "The 'scheduled' attribute must be present. Keep in mind that certain attributes such as "
            "'precedes' or 'end' implicitly set the scheduling mode to ALAP. Put 'scheduling asap' at the "
            "end of the task definition to avoid the problem.");
    return {};
}

QString Task::problemOfLeaf(int sc) const
{
    const TaskScenario &s = scenario(sc);
    const bool startTied = hasStartDependency(sc), endTied = hasEndDependency(sc);
    // Both ends also count as fixed if one date is specified and the other end, without a date, is
    // tied by a dependency on the side from which the task is scheduled. An ASAP task with a start
    // dependency, a specified end and a duration is thus refused below; the same task in ALAP mode
    // is not.
    const bool bothFixed = (s.specifiedStart != 0 && s.specifiedEnd != 0)
        || (startTied && s.specifiedStart == 0 && s.specifiedEnd != 0 && m_scheduling == ASAP)
        || (endTied && s.specifiedEnd == 0 && s.specifiedStart != 0 && m_scheduling == ALAP);

    if (bothFixed && s.estimateCount() > 0 && !s.specifiedScheduled)
        return QStringLiteral("Task '%1' has a start, an end and a duration specification for '%2' scenario.");
    // With one end tied and no estimate, there is nothing to work out the other end from.
    if (startTied != endTied && s.estimateCount() == 0)
        return QStringLiteral("Task '%1' has only a start or end specification but no duration for the '%2' scenario.");
    // Each mode needs the end it sets out from: ASAP the start, ALAP the end. A task with neither
    // end tied is caught here or by the next check.
    if (!startTied && m_scheduling == ASAP)
        return QStringLiteral(
            "Task '%1' needs a start specification to be scheduled in ASAP mode in the '%2' scenario.");
    if (!endTied && m_scheduling == ALAP)
        return QStringLiteral(
            "Task '%1' needs an end specification to be scheduled in ALAP mode in the '%2' scenario.");
    return {};
}

// Sets the task back to what was specified, so that nothing from an earlier run or another
// scenario is left. It has to run before any booking for the scenario.
void Task::prepareScenario(int sc)
{
    TaskScenario &s = record(sc);
    // Goes into the working member and the record alike. The fixed flags below remember whether a
    // date was specified, which can't be told from the member once scheduling has filled it.
    m_start = s.start = s.specifiedStart;
    m_end = s.end = s.specifiedEnd;
    m_startFixed = s.specifiedStart != 0;
    m_endFixed = s.specifiedEnd != 0;
    m_schedulingDone = s.scheduled = s.specifiedScheduled;
    s.isOnCriticalPath = false;
    s.criticalLinks.clear();
    s.pathCriticalness = -1;

    m_duration = s.duration;
    m_length = s.length;
    m_effort = s.effort;
    m_doneDuration = m_doneLength = m_doneEffort = 0;
    m_lastSlot = m_tentativeStart = m_tentativeEnd = 0;
    m_workStarted = m_runAway = false;
    m_turn = -1;
    // Taken from the saved copy, not from bookedResources, which holds the result of the last run
    // once finishScenario has been there. Both calls below read this list, so it has to be set
    // first.
    m_bookedResources = s.specifiedBookedResources;

    if (!m_bookedResources.isEmpty())
        takeSpecifiedBookings(sc);
    prepareAllocations(sc);
}

/// Goes on from what was booked before scheduling.
void Task::takeSpecifiedBookings(int sc)
{
    TaskScenario &s = record(sc);
    Time firstSlot = 0;
    for (Resource *resource : m_bookedResources) {
        const double load
            = resource->getEffectiveLoad(sc, Interval(project()->getStart(), project()->getEnd()), Cost, this);
        // A resource without load for this task in the project's time has no part in the first and
        // last slot.
        if (load <= 0)
            continue;
        m_doneEffort += load;
        const Time start = resource->getStartOfFirstSlot(sc, this);
        if (firstSlot == 0 || start < firstSlot)
            firstSlot = start;
        m_lastSlot = qMax(m_lastSlot, resource->getEndOfLastSlot(sc, this));
    }
    // Still 0 if no resource had any load; the specified dates then stay as they are.
    if (m_lastSlot == 0)
        return;
    // For a task marked as scheduled the bookings only fill in missing dates; specified ones win.
    if (m_schedulingDone) {
        if (s.start == 0)
            m_start = s.start = firstSlot;
        if (s.end == 0)
            m_end = s.end = m_lastSlot;
        return;
    }
    // Here the bookings win over a specified start. The record follows in finishScenario.
    m_start = firstSlot;
    m_workStarted = true;
    const Scenario *scenario = project()->getScenario(sc);
    if (!scenario->getProjectionMode() || m_effort <= 0)
        return;
    // 3 days done of 4 give 75; 5 of 4 would give 125 and are cut to 100.
    s.complete = qMin(m_doneEffort / m_effort * 100, 100.0);
    if (m_effort > m_doneEffort) {
        // Moves the last slot up to now, however long ago the last booking was. This fits
        // bookResources, which in projection mode refuses to book a task with specified bookings
        // before now.
        m_lastSlot = project()->getNow() - 1; // the rest is still to be done
        return;
    }
    m_end = s.end = m_lastSlot;
    m_schedulingDone = true;
    // Bookings come in slots and can overshoot the effort by part of one. With slots of 0.125 days
    // and an effort of 4, 4.1 days pass without a warning and 4.25 don't.
    const double partOfSlot = project()->convertToDailyLoad(project()->getScheduleGranularity() - 1);
    if (scenario->getStrictBookings() && m_doneEffort > m_effort + partOfSlot)
        warningMessage(i18nc("info/plain", "Planned effort %1 exceeds estimated effort %2",
                             QString::number(m_doneEffort), QString::number(m_effort)));
}

// Works in two rounds: the first finds the efficiency of the whole team and the locked resources,
// the second spreads the effort as a probability. It reads m_effort and m_bookedResources, so
// prepareScenario calls it last.
void Task::prepareAllocations(int sc)
{
    double efficiency = 0; // that can be had at once
    for (const auto &allocation : m_allocations) {
        allocation->init();
        double best = 0;
        Time lastEnd = 0;
        for (Resource *candidate : allocation->getCandidates()) {
            candidate->anyLeaf([&](const Resource *leaf) {
                best = qMax(best, leaf->getEfficiency());
                if (allocation->isPersistent() && m_bookedResources.contains(const_cast<Resource *>(leaf))) {
                    const Time end = leaf->getEndOfLastSlot(sc, this);
                    // Of several candidates with specified bookings, the one who worked last is
                    // kept. The lock holds the candidate, not the leaf, so a group stays together.
                    if (!allocation->getLockedResource() || end > lastEnd) {
                        allocation->setLockedResource(candidate);
                        lastEnd = end;
                    }
                }
                return false;
            });
        }
        // One candidate of each allocation can work at the same time, so the best of each are
        // added up.
        efficiency += best;
    }
    // Also keeps the division below from having a zero divisor.
    if (m_effort <= 0 || efficiency <= 0)
        return;
    // An effort of 10 with two allocations whose best efficiency is 1 gives a share of 5, and a
    // leaf with efficiency 0.5 is then credited with 2.5. The share isn't divided among
    // alternative candidates. createCandidateList compares these sums for
    // minAllocationProbability.
    const double share = m_effort / efficiency;
    for (const auto &allocation : m_allocations) {
        for (Resource *candidate : allocation->getCandidates()) {
            candidate->anyLeaf([&](Resource *leaf) {
                leaf->addAllocationProbability(sc, share * leaf->getEfficiency());
                return false;
            });
        }
    }
}

// Writes the working members back to the record. The specified bookings are left alone, so the
// scenario can be prepared again from the same state.
void Task::finishScenario(int sc)
{
    TaskScenario &s = record(sc);
    s.start = m_start;
    s.end = m_end;
    s.bookedResources = m_bookedResources;
    s.scheduled = m_schedulingDone;
}

bool Task::scheduleOk(int sc)
{
    // The subtasks' return values are ignored and the error count is compared instead, so all of
    // them are checked and report their own errors before this task gives up.
    const int oldErrors = project()->messageHandler().errorCount();
    for (CoreAttributes *child : getSubList())
        static_cast<Task *>(child)->scheduleOk(sc);
    if (project()->messageHandler().errorCount() > oldErrors) {
        quarnDebug(project(), Driver, 2) << QStringLiteral("Scheduling errors in sub tasks of '%1'.").arg(getName());
        return false;
    }
    // Fails without a message of its own, as the checks below would only report consequences.
    if (m_runAway)
        return false;
    quarnDebug(project(), Driver, 3) << "Checking task" << getName();
    for (const TaskDependencies *dependencies : {&m_depends, &m_precedes}) {
        for (const auto &dependency : *dependencies) {
            if (dependency->getTarget() && dependency->getTarget()->m_runAway)
                return false; // reported there
        }
    }

    const Time first = project()->getStart(), last = project()->getEnd();
    // Has to precede the range check, which would otherwise report a missing start as one outside
    // the project.
    if (m_start == 0) {
        errorMessage(i18nc("@info/plain", "Start time is not calculated"));
        return false;
    }
    const bool mayBeLate = m_milestone; // it needs nobody's time
    if (m_start < first || (m_start > last && !mayBeLate)) {
        errorMessage(i18nc("@info/plain", "Start time %1 is outside of the project target times (%2 - %3)",
                           formatLocaleTime(m_start), formatLocaleTime(first), formatLocaleTime(last)));
        return false;
    }
    if (m_end == 0) {
        errorMessage(i18nc("info/plain", "End time is not calculated"));
        return false;
    }
    // The end is inclusive, so the second after it is compared. A milestone at the very start of
    // the project ends one second before it and still passes.
    if (m_end + 1 < first || (m_end > last && !mayBeLate)) {
        errorMessage(i18nc("info/plain", "End time %1 is outside of the project target times (%2 - %3)",
                           formatLocaleTime(m_end + 1), formatLocaleTime(first), formatLocaleTime(last + 1)));
        return false;
    }
    for (const Task *task : m_predecessors) {
        // A predecessor that ends at 999 fits a start at 1000, one that ends at 1001 doesn't.
        // Runaway tasks are left out because their times mean nothing here.
        if (task->m_end > m_start && !task->isRunaway() && !m_waitsForNobody) {
            errorMessage(xi18nc("@info/plain",
                                "Impossible dependency:<nl/>Task '%1' ends at %2 but must precede<nl/>task '%3' which starts at %4",
                                task->getName(), formatLocaleTime(task->m_end + 1), getName(), formatLocaleTime(m_start)));
            project()->noteConflict();
            return false;
        }
    }
    for (const Task *task : m_successors) {
        // The mirror of the check above. In both, the m_waitsForNobody that excuses an overlap is
        // that of the later task, here the successor.
        if (task->m_start < m_end && !task->isRunaway() && !task->m_waitsForNobody) {
            errorMessage(xi18nc("@info/plain",
                                "Impossible dependency:<nl/>Task '%1' starts at %2 but must follow<nl/>task %3 which ends at %4",
                                task->getName(), formatLocaleTime(task->m_start), getName(), formatLocaleTime(m_end + 1)));
            project()->noteConflict();
            return false;
        }
    }
    // Comes last, when both times are known to be set and can be shown. It only warns, but the
    // task still counts as failed.
    if (!m_schedulingDone) {
        warningMessage(i18nc("info/plain",
                             "Task has not been marked completed.\nIt is scheduled to last from %1 to %2.\nThis might be a bug in the "
                             "scheduler.",
                             formatLocaleTime(m_start), formatLocaleTime(m_end + 1)));
        return false;
    }
    return true;
}
}
