// SPDX-License-Identifier: LGPL-2.0-or-later
// A task takes slots, one after the other in its direction, until its work is done.
#include "Task.h"

#include "Project.h"
#include "TimeUtilities.h"

#include <KLocalizedString>

#include <algorithm>
#include <cmath>
#include <QDebug>

namespace Quarn
{
/// Sums of many small parts aren't exact: what is less than some seconds of a working day counts as done.
bool Task::isReached(double done, double wanted)
{
    // With a working day of 8 hours this is about 7 seconds. It also holds when done is beyond
    // wanted, which scheduleEffort() uses by swapping the two.
    return wanted - done < 1.0 / 4096;
}

// The order decides: a task with both a length and an effort is a LengthTask, and a milestone with
// an estimate is treated by its estimate.
Task::Kind Task::kind() const
{
    if (m_duration > 0 || m_length > 0)
        return LengthTask;
    if (m_effort > 0)
        return EffortTask;
    return m_milestone ? Milestone : FixedInterval;
}

bool Task::isReadyForScheduling() const
{
    if (m_schedulingDone)
        return false;
    const Time anchor = m_scheduling == ASAP ? m_start : m_end;
    const Time otherSide = m_scheduling == ASAP ? m_end : m_start;
    // Without an estimate there is nothing to find the other side by, so a task that is no
    // milestone needs both dates.
    return anchor != 0 && (hasWorkingEstimate() || m_milestone || otherSide != 0);
}

// Gives the start of the slot to take next, or 0 if there is none. m_lastSlot is the last second
// of the slot taken before for ASAP, but the first second for ALAP.
Time Task::nextSlot(Time slotDuration) const
{
    const Time anchor = m_scheduling == ASAP ? m_start : m_end;
    if (m_schedulingDone || (m_lastSlot == 0 && anchor == 0))
        return 0;
    const SlotGrid &grid = project()->slotGrid();
    // Rounds down in both directions, so a slot that is only partly covered is included: with
    // slots of one hour, a start at 9:20 begins with the slot at 9:00.
    if (m_lastSlot == 0 && kind() == FixedInterval) // all that it touches
        return m_scheduling == ASAP ? grid.roundDown(m_start) : grid.roundDown(m_end);

    const bool byTheClock = m_duration > 0; // may begin anywhere
    if (m_scheduling == ASAP) {
        const Time next = m_lastSlot == 0 ? m_start : m_lastSlot + 1;
        return byTheClock ? next : grid.roundUp(next);
    }
    // Steps back from the border that follows the free time. With slots of 3600, an end of 7199
    // gives the border 7200 and the slot 3600.
    const Time next = m_lastSlot == 0 ? m_end + 1 : m_lastSlot;
    return (byTheClock ? next : grid.roundDown(next)) - slotDuration;
}

void Task::skipBusySlots(Time slotDuration)
{
    if (kind() != EffortTask)
        return;
    const Time next = nextSlot(slotDuration);
    if (next < project()->getStart() || next > project()->getEnd())
        return;
    const bool forwards = m_scheduling == ASAP;
    // Lies just outside the project. If no candidate has a free slot, the task moves there, and
    // workBackwards() sees that there are too few.
    Time nearest = forwards ? project()->getEnd() + 1 : project()->getStart() - slotDuration;
    for (const auto &allocation : m_allocations) {
        for (Resource *candidate : allocation->getCandidates()) {
            const bool freeNow = candidate->anyLeaf([&](Resource *leaf) {
                const Time free = forwards ? leaf->nextFreeSlot(next) : leaf->previousFreeSlot(next);
                if (free != 0)
                    nearest = forwards ? qMin(nearest, free) : qMax(nearest, free);
                return free == next;
            });
            // Somebody is free in the very next slot, so m_lastSlot has to stay as it is.
            if (freeNow)
                return;
        }
    }
    // Chosen so that nextSlot() comes out at nearest. For 7200 and slots of 3600 it is 7199
    // forwards and 10800 backwards. As it is no longer 0, takeSlot() then leaves out its setup for
    // a first slot.
    m_lastSlot = forwards ? nearest - 1 : nearest + slotDuration;
}

/// Warns about a task that has nothing to start from.
bool Task::isAnchored()
{
    const bool forwards = m_scheduling == ASAP;
    if ((forwards ? m_start : m_end) == 0) {
        warningMessage(forwards ? i18nc("@info/plain", "Cannot schedule: Valid start time is not set")
                                : i18nc("@info/plain", "Cannot schedule: Valid end time is not set"));
        return false;
    }
    if (!hasWorkingEstimate() && (forwards ? m_end : m_start) == 0) {
        warningMessage(i18nc("@info/plain", "Cannot schedule: Estimate is 0"));
        return false;
    }
    return true;
}

/// Moves on to a slot; false if it isn't the next one.
bool Task::takeSlot(Time slot, Time slotDuration)
{
    const bool forwards = m_scheduling == ASAP;
    // Pretends that a slot just before the task was taken, so that the check below also holds for
    // the first one. A fixed interval from 9:20 whose slot begins at 9:00 gets 8:59:59.
    if (m_lastSlot == 0) {
        const bool reachesOut = kind() == FixedInterval; // the first slot may begin before the task
        if (forwards)
            m_lastSlot = (reachesOut ? qMin(m_start, slot) : m_start) - 1;
        else
            m_lastSlot = (reachesOut ? qMax(m_end, slot + slotDuration - 1) : m_end) + 1;
        quarnDebug(project(), Scheduling, 5)
            << (forwards ? "Scheduling of ASAP task" : "Scheduling of ALAP task") << getName() << "starts at"
            << formatTimeWithOffset(forwards ? m_start : m_lastSlot);
    }
    // The distance may be shorter than a whole slot, because nextSlot() rounds to the grid. For
    // slot 7200 of 3600 seconds, m_lastSlot may be 3600 to 7199 forwards and 10800 to 14399
    // backwards.
    const bool next = forwards ? slot - slotDuration <= m_lastSlot && m_lastSlot < slot
                               : slot + slotDuration <= m_lastSlot && m_lastSlot < slot + 2 * slotDuration;
    if (!next) {
        quarnDebug(project(), Scheduling, 20)
            << "Scheduling of task" << getName() << "not continuous slots:" << formatTimeWithOffset(slot)
            << "last:" << formatTimeWithOffset(m_lastSlot);
        return false;
    }
    m_lastSlot = forwards ? slot + slotDuration - 1 : slot;
    quarnDebug(project(), Scheduling, 10) << "Scheduling" << getName() << "at" << formatTimeWithOffset(slot);
    return true;
}

// True only when this slot completes the task. False may mean that more slots are needed as well
// as that the slot was refused, so callers have to look at m_schedulingDone or the dates.
bool Task::schedule(int sc, Time slot, Time slotDuration)
{
    if (m_schedulingDone || isContainer())
        return false;
    quarnDebug(project(), Scheduling, 15).noquote()
        << "Trying to schedule" << getName() << "at" << formatTimeWithOffset(slot);
    // The anchor is checked first, since takeSlot() computes m_lastSlot from it.
    if (!isAnchored() || !takeSlot(slot, slotDuration))
        return false;

    const Interval interval(slot, slot + slotDuration - 1);
    switch (kind()) {
    case LengthTask:
        return scheduleLength(sc, interval);
    case EffortTask:
        return scheduleEffort(sc, interval);
    case Milestone:
        return scheduleMilestone(sc);
    case FixedInterval:
        return scheduleFixedInterval(sc, interval);
    }
    return false;
}

/// The work ends with this slot; ALAP it begins there.
void Task::completeAt(int sc, const Interval &slot)
{
    // A kept end may lie after the work, but not before minEnd; if the last slot ends later than
    // that, the slot counts.
    if (m_scheduling == ASAP)
        propagateEnd(sc, m_endKept ? qMax(slot.getEnd(), scenario(sc).minEnd) : slot.getEnd());
    else
        propagateStart(sc, slot.getStart());
    setSchedulingDone();
}

/// Moves the side on which the task was begun to its first work, unless that date is fixed.
void Task::beginAt(const Interval &slot)
{
    // Written without propagateStart() or propagateEnd(): the date was known before, so the
    // counters of the neighbours are right, and the move isn't spread.
    if (m_scheduling == ASAP && !m_startFixed)
        m_start = slot.getStart();
    else if (m_scheduling == ALAP && !m_endFixed)
        m_end = slot.getEnd();
}

bool Task::worksAt(const Interval &slot) const
{
    if (!m_workTime)
        return project()->isWorkingTime(slot);
    // Finds the first interval that starts after the slot does; just the one before it can contain
    // the slot. This needs m_workTime sorted by start and without overlaps. With work at 9-12 and
    // 13-17, a slot at 12:00 is checked against 9-12 and fails.
    const auto next = std::upper_bound(m_workTime->begin(), m_workTime->end(), slot.getStart(),
                                       [](Time t, const Interval &work) { return t < work.getStart(); });
    return next != m_workTime->begin() && (next - 1)->contains(slot);
}

bool Task::scheduleLength(int sc, const Interval &slot)
{
    const bool works = m_length > 0 && worksAt(slot);
    if (works && m_doneLength == 0 && !m_begun)
        beginAt(slot); // not in the night before
    if (works)
        m_doneLength += project()->convertToDailyLoad(slot.getDuration());
    // Counts every slot, working or not, so a duration of one day takes 24 slots of one hour.
    m_doneDuration += slot.getDuration() / 86400.0;
    // A task with just a length books nobody before its first working slot, unless it has begun
    // already.
    if (!m_allocations.empty() && (m_begun || m_duration > 0 || m_doneLength > 0))
        bookResources(sc, slot.getStart(), slot.getDuration());

    // If both a length and a duration are given, the one that is reached first ends the task.
    if (!(m_length > 0 && isReached(m_doneLength, m_length))
        && !(m_duration > 0 && isReached(m_doneDuration, m_duration)))
        return false;
    completeAt(sc, slot);
    project()->messageHandler().reportDebug(QStringLiteral("Task scheduled: %1 - %2, estimated %3: %4")
                                                .arg(formatTimeWithZone(m_start), formatTimeWithZone(m_end),
                                                     m_length > 0 ? QLatin1String("length") : QLatin1String("duration"))
                                                .arg(m_length > 0 ? m_length : m_duration),
                                            this);
    return true;
}

bool Task::scheduleEffort(int sc, const Interval &slot)
{
    const double before = m_doneEffort;
    bookResources(sc, slot.getStart(), slot.getDuration());
    if (!m_workStarted || !isReached(m_doneEffort, m_effort))
        return false;
    Interval last(m_tentativeStart, m_tentativeEnd);
    // The swapped arguments ask whether the surplus is small enough to ignore; if so, the interval
    // stays whole.
    if (!isReached(m_effort, m_doneEffort)) { // a part of it is enough
        // Takes the share of the interval that was still missing. If 3600 seconds raise the effort
        // from 0.95 to 1.075 and 1.0 is wanted, 0.05 / 0.125 of them are needed, which is 1440.
        // Without the 0.01, a tiny rounding error would make that 1441.
        const Time needed = std::ceil(last.getDuration() * (m_effort - before) / (m_doneEffort - before) - 0.01); // sums aren't exact
        if (m_scheduling == ASAP)
            last.setEnd(last.getStart() + needed - 1);
        else
            last.setStart(last.getEnd() - needed + 1);
    }
    completeAt(sc, last);
    project()->messageHandler().reportDebug(QStringLiteral("Task scheduled: %3 - %4, estimated effort=%1d, booked=%2d")
                                                .arg(m_effort)
                                                .arg(m_doneEffort)
                                                .arg(formatTimeWithZone(m_start), formatTimeWithZone(m_end)),
                                            this);
    return true;
}

// Needs no setSchedulingDone() of its own, as propagateEnd() and propagateStart() do that for a
// milestone and set its other date again to the same value.
bool Task::scheduleMilestone(int sc)
{
    if (m_scheduling == ASAP)
        propagateEnd(sc, m_start - 1);
    else
        propagateStart(sc, m_end + 1);
    project()->messageHandler().reportDebug(
        QStringLiteral("Milestone scheduled: %1").arg(formatTimeWithZone(m_start)), this);
    return true;
}

bool Task::scheduleFixedInterval(int sc, const Interval &slot)
{
    if (!m_allocations.empty() && !project()->isVacation(slot.getStart()))
        bookResources(sc, slot.getStart(), slot.getDuration());
    // Both dates are known, so nothing is propagated; the task is done when its slots cover the
    // far side. Forwards, an end one second past the slot also counts as covered: 7200 for a slot
    // that ends at 7199.
    if (m_scheduling == ASAP ? slot.getEnd() + 1 < m_end : slot.getStart() > m_start)
        return false;
    setSchedulingDone();
    project()->messageHandler().reportDebug(
        QStringLiteral("Task scheduled: %1 - %2").arg(formatTimeWithZone(m_start), formatTimeWithZone(m_end)), this);
    return true;
}

void Task::setSchedulingDone()
{
    m_schedulingDone = true;
    // Drawn once. A task that leaves its place and is scheduled again, as in postpone(), keeps its
    // turn.
    if (m_turn < 0)
        m_turn = project()->nextTurn();
    project()->noteScheduled(*this);
}

void Task::changeDirection(SchedulingInfo direction)
{
    // Has to come before the recounts, which read it. When an ASAP task without an end becomes
    // ALAP, its followers no longer wait for it, but its predecessors do if it has no start.
    m_scheduling = direction;
    // The neighbours count those in one direction only.
    for (Task *task : m_followers)
        task->countOpenNeighbours();
    for (Task *task : m_previous)
        task->countOpenNeighbours();
}

bool Task::isIndependentOfTurns() const
{
    // Holds if each allocation has a fixed order or a single candidate and no leaf resource has
    // limits. A task without allocations qualifies too.
    return std::all_of(m_allocations.begin(), m_allocations.end(), [](const auto &allocation) {
        const QList<Resource *> &candidates = allocation->getCandidates();
        return (allocation->getSelectionMode() == Allocation::order || candidates.size() == 1)
            && std::none_of(candidates.begin(), candidates.end(), [](Resource *candidate) {
                   return candidate->anyLeaf([](const Resource *leaf) { return leaf->getLimits().has_value(); });
               });
    });
}

}
