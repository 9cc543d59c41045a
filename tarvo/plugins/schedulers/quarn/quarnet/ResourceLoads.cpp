// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Resource.h"

#include "Project.h"
#include "Task.h"

namespace Quarn
{
// Answers how much a resource is booked by looking through the cells of a scoreboard. The queries
// for the current day, week, month or load read m_scoreboard, while those that take a scenario
// index read the scoreboard in that scenario's record. Times are turned into slot indices first,
// and booked slots are then counted by countBookings(), which takes a null task as any booking, a
// leaf as its own cell number and a container through isPartOf(). The two searches for a task's
// booked intervals and range walk the booked stretches instead of counting.
uint Resource::countBookings(const Scoreboard &scoreboard, const SlotRange &range, const Task *task) const
{
    if (!task)
        return scoreboard.count(range, Scoreboard::isBooked);
    if (task->isLeaf()) {
        const Scoreboard::Cell cell = cellOf(task);
        // A cell number of 0 equals Scoreboard::Free, so without this check the free slots would
        // be counted as bookings of the task.
        return cell == 0 ? 0 : scoreboard.count(range, [cell](Scoreboard::Cell other) { return other == cell; });
    }
    uint count = 0;
    scoreboard.eachBooking(range, [&](Scoreboard::Cell cell, const SlotRange &booked) {
        // Both ends of a stretch are included, hence the + 1: slots 8 to 11 are four.
        if (taskOf(cell)->isPartOf(task))
            count += booked.last - booked.first + 1;
        return true;
    });
    return count;
}

uint Resource::getWorkSlots(Time t) const
{
    // Booked cells count as well as free ones, so the result doesn't shrink while the day fills
    // up; off-hours and vacation stay out.
    return m_scoreboard.count(getProject()->slotGrid().day(sbIndex(t)),
                              [](Scoreboard::Cell cell) { return cell == Scoreboard::Free || Scoreboard::isBooked(cell); });
}

uint Resource::getCurrentDaySlots(Time t, const Task *task) const
{
    if (isGroup())
        return sumOfMembers<uint>([&](const Resource *r) { return r->getCurrentDaySlots(t, task); });
    return countBookings(m_scoreboard, getProject()->slotGrid().day(sbIndex(t)), task);
}

uint Resource::getCurrentWeekSlots(Time t, const Task *task) const
{
    if (isGroup())
        return sumOfMembers<uint>([&](const Resource *r) { return r->getCurrentWeekSlots(t, task); });
    return countBookings(m_scoreboard, getProject()->slotGrid().week(sbIndex(t)), task);
}

uint Resource::getCurrentMonthSlots(Time t, const Task *task) const
{
    if (isGroup())
        return sumOfMembers<uint>([&](const Resource *r) { return r->getCurrentMonthSlots(t, task); });
    return countBookings(m_scoreboard, getProject()->slotGrid().month(sbIndex(t)), task);
}

double Resource::getCurrentLoad(const Interval &interval, const Task *task) const
{
    Interval clipped = interval;
    // Clipping changes the copy, and an interval for which it fails has no load.
    if (!getProject()->clip(clipped))
        return 0;
    const SlotRange range{sbIndex(clipped.getStart()), sbIndex(clipped.getEnd())};
    uint count = countBookings(m_scoreboard, range, task);
    for (CoreAttributes *member : getSubList())
        const_cast<Resource *>(static_cast<const Resource *>(member))->anyLeaf([&](const Resource *leaf) {
            count += leaf->countBookings(leaf->m_scoreboard, range, task);
            return false;
        });
    // The efficiency is that of this resource, also for the slots counted on leaves below it,
    // whereas getEffectiveLoad() lets each member of a group apply its own.
    return getProject()->slotLoad(count) * m_efficiency;
}

uint Resource::getAllocatedSlots(int sc, uint first, uint last, AccountType account, const Task *task) const
{
    if (isGroup())
        return sumOfMembers<uint>(
            [&](const Resource *r) { return r->getAllocatedSlots(sc, first, last, account, task); });
    const ScenarioRecord &record = m_scenarios[size_t(sc)];
    // The search is narrowed only if both ends are known. If the request misses the bookings,
    // first ends up above last and the count is 0: slots 0 to 9 against bookings in 20 to 30
    // become 20 to 9.
    if (record.firstSlot > 0 && record.lastSlot > 0) { // what is booked is known
        first = qMax(first, uint(record.firstSlot));
        last = qMin(last, uint(record.lastSlot));
    }
    return countBookings(record.scoreboard, {first, last}, task);
}

long Resource::getAllocatedTime(int sc, const Interval &interval, AccountType account, const Task *task) const
{
    Interval clipped = interval;
    if (!getProject()->clip(clipped))
        return 0;
    // Whole slots are counted, then turned into seconds: 8 slots of an hour give 28800.
    return long(getProject()->getScheduleGranularity())
        * getAllocatedSlots(sc, sbIndex(clipped.getStart()), sbIndex(clipped.getEnd()), account, task);
}

double Resource::getAllocatedTimeLoad(int sc, const Interval &interval, AccountType account, const Task *task) const
{
    return getProject()->convertToDailyLoad(getAllocatedTime(sc, interval, account, task));
}

double Resource::getEffectiveLoad(int sc, const Interval &interval, AccountType account, const Task *task) const
{
    // Summing per member keeps different efficiencies apart: two members with half a day each at
    // 0.5 give 0.25 + 0.25 = 0.5.
    if (isGroup())
        return sumOfMembers<double>(
            [&](const Resource *r) { return r->getEffectiveLoad(sc, interval, account, task); });
    return getAllocatedTimeLoad(sc, interval, account, task) * m_efficiency;
}

QVector<Interval> Resource::getBookedIntervals(int sc, const Task *task) const
{
    const Scoreboard &scoreboard = m_scenarios[size_t(sc)].scoreboard;
    const Scoreboard::Cell wanted = cellOf(task);
    QVector<Interval> intervals;
    // The test for 0 also keeps free cells from being taken for the task's.
    if (scoreboard.isNull() || wanted == 0)
        return intervals;
    SlotRange range{0, scoreboard.size()};
    // With both dates known, only the task's own period is searched. Its start is raised to that
    // of the project, because slot indices are unsigned and begin there.
    if (task->getStart(sc) > 0 && task->getEnd(sc) > 0)
        range = {sbIndex(qMax(task->getStart(sc), getProject()->getStart())), sbIndex(task->getEnd(sc))};
    scoreboard.eachBooking(range, [&](Scoreboard::Cell cell, const SlotRange &booked) {
        if (cell == wanted)
            intervals.append(Interval(index2start(booked.first), index2end(booked.last)));
        return true;
    });
    return intervals;
}

SlotRange Resource::bookedRange(int sc, const Task *task) const
{
    const Scoreboard &scoreboard = m_scenarios[size_t(sc)].scoreboard;
    // A first slot above the last one means that nothing was found. The first hit sets both ends
    // and later ones move only the last, so stretches 3 to 5 and 9 to 10 give 3 to 10, gap
    // included.
    SlotRange found{1, 0};
    scoreboard.eachBooking({0, scoreboard.size()}, [&](Scoreboard::Cell cell, const SlotRange &booked) {
        if (taskOf(cell) == task)
            found = {found.first > found.last ? booked.first : found.first, booked.last};
        return true;
    });
    return found;
}

Time Resource::getStartOfFirstSlot(int sc, const Task *task) const
{
    const SlotRange range = bookedRange(sc, task);
    // 0 stands for no booking, as it does in getEndOfLastSlot().
    return range.first > range.last ? 0 : index2start(range.first);
}

Time Resource::getEndOfLastSlot(int sc, const Task *task) const
{
    const SlotRange range = bookedRange(sc, task);
    return range.first > range.last ? 0 : index2end(range.last);
}
}
