// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Resource.h"

#include "Project.h"
#include "Task.h"

namespace Quarn
{
namespace
{
bool isMeant(const Task &booked, const Task *task)
{
    return !task || &booked == task || booked.isDescendantOf(task);
}

/// What an interval has in common with the project; false if that is nothing.
bool clip(const Project *project, Interval &interval)
{
    return interval.overlap(Interval(project->getStart(), project->getEnd()));
}
}

uint Resource::countBookings(const Scoreboard &scoreboard, const SlotRange &range, const Task *task) const
{
    if (!task)
        return scoreboard.count(range, Scoreboard::isBooked);
    if (task->isLeaf()) {
        const Scoreboard::Cell cell = cellOf(task);
        return cell == 0 ? 0 : scoreboard.count(range, [cell](Scoreboard::Cell other) { return other == cell; });
    }
    uint count = 0;
    scoreboard.eachBooking(range, [&](Scoreboard::Cell cell, const SlotRange &booked) {
        if (isMeant(*taskOf(cell), task))
            count += booked.last - booked.first + 1;
        return true;
    });
    return count;
}

template<class Sum, class Query> Sum Resource::sumOfMembers(Query query) const
{
    Sum sum = 0;
    for (CoreAttributes *member : getSubList())
        sum += query(static_cast<Resource *>(member));
    return sum;
}

uint Resource::getWorkSlots(Time t) const
{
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
    if (!clip(getProject(), clipped))
        return 0;
    const SlotRange range{sbIndex(clipped.getStart()), sbIndex(clipped.getEnd())};
    uint count = countBookings(m_scoreboard, range, task);
    for (CoreAttributes *member : getSubList())
        const_cast<Resource *>(static_cast<const Resource *>(member))->anyLeaf([&](const Resource *leaf) {
            count += leaf->countBookings(leaf->m_scoreboard, range, task);
            return false;
        });
    return getProject()->slotLoad(count) * m_efficiency;
}

uint Resource::getAllocatedSlots(int sc, uint first, uint last, AccountType account, const Task *task) const
{
    if (isGroup())
        return sumOfMembers<uint>(
            [&](const Resource *r) { return r->getAllocatedSlots(sc, first, last, account, task); });
    const ScenarioRecord &record = m_scenarios[size_t(sc)];
    if (record.firstSlot > 0 && record.lastSlot > 0) { // what is booked is known
        first = qMax(first, uint(record.firstSlot));
        last = qMin(last, uint(record.lastSlot));
    }
    return countBookings(record.scoreboard, {first, last}, task);
}

long Resource::getAllocatedTime(int sc, const Interval &interval, AccountType account, const Task *task) const
{
    Interval clipped = interval;
    if (!clip(getProject(), clipped))
        return 0;
    return long(getProject()->getScheduleGranularity())
        * getAllocatedSlots(sc, sbIndex(clipped.getStart()), sbIndex(clipped.getEnd()), account, task);
}

double Resource::getAllocatedTimeLoad(int sc, const Interval &interval, AccountType account, const Task *task) const
{
    return getProject()->convertToDailyLoad(getAllocatedTime(sc, interval, account, task));
}

double Resource::getEffectiveLoad(int sc, const Interval &interval, AccountType account, const Task *task) const
{
    if (isGroup())
        return sumOfMembers<double>(
            [&](const Resource *r) { return r->getEffectiveLoad(sc, interval, account, task); });
    return getAllocatedTimeLoad(sc, interval, account, task) * m_efficiency;
}

double Resource::getCredits(int sc, const Interval &interval, AccountType account, const Task *task) const
{
    return getAllocatedTimeLoad(sc, interval, account, task) * m_rate;
}

uint Resource::getAvailableSlots(int sc, uint first, uint last)
{
    if (isGroup())
        return sumOfMembers<uint>([&](Resource *r) { return r->getAvailableSlots(sc, first, last); });
    Scoreboard &scoreboard = m_scenarios[size_t(sc)].scoreboard;
    if (scoreboard.isNull())
        scoreboard = madeScoreboard();
    return scoreboard.count({first, last}, [](Scoreboard::Cell cell) { return cell == Scoreboard::Free; });
}

long Resource::getAvailableTime(int sc, const Interval &interval)
{
    Interval clipped = interval;
    if (!clip(getProject(), clipped))
        return 0;
    return long(getProject()->getScheduleGranularity())
        * getAvailableSlots(sc, sbIndex(clipped.getStart()), sbIndex(clipped.getEnd()));
}

double Resource::getAvailableTimeLoad(int sc, const Interval &interval)
{
    return getProject()->convertToDailyLoad(getAvailableTime(sc, interval));
}

double Resource::getEffectiveFreeLoad(int sc, const Interval &interval)
{
    if (isGroup())
        return sumOfMembers<double>([&](Resource *r) { return r->getEffectiveFreeLoad(sc, interval); });
    return getAvailableTimeLoad(sc, interval) * m_efficiency;
}

bool Resource::holdsTask(const SlotRange &range, int sc, const std::function<bool(const Task &)> &isWanted) const
{
    return const_cast<Resource *>(this)->anyLeaf([&](const Resource *leaf) {
        return !leaf->m_scenarios[size_t(sc)].scoreboard.eachBooking(
            range, [&](Scoreboard::Cell cell, const SlotRange &) { return !isWanted(*leaf->taskOf(cell)); });
    });
}

bool Resource::isAllocated(int sc, const Interval &interval, const QString &projectId) const
{
    Interval clipped = interval;
    return clip(getProject(), clipped)
        && holdsTask({sbIndex(clipped.getStart()), sbIndex(clipped.getEnd())}, sc,
                     [&](const Task &booked) { return projectId.isNull() || booked.getProjectId() == projectId; });
}

bool Resource::isAllocated(int sc, const Interval &interval, const Task *task) const
{
    Interval clipped = interval;
    return clip(getProject(), clipped)
        && holdsTask({sbIndex(clipped.getStart()), sbIndex(clipped.getEnd())}, sc,
                     [&](const Task &booked) { return isMeant(booked, task); });
}

void Resource::getPIDs(int sc, const Interval &interval, const Task *task, QStringList &pids) const
{
    Interval clipped = interval;
    if (!clip(getProject(), clipped))
        return;
    holdsTask({sbIndex(clipped.getStart()), sbIndex(clipped.getEnd())}, sc, [&](const Task &booked) {
        if (isMeant(booked, task) && !pids.contains(booked.getProjectId()))
            pids.append(booked.getProjectId());
        return false; // go on through all of them
    });
}

QString Resource::getProjectIDs(int sc, const Interval &interval, const Task *task) const
{
    QStringList pids;
    getPIDs(sc, interval, task, pids);
    return pids.join(QLatin1String(", "));
}

BookingList Resource::getJobs(int sc) const
{
    const Scoreboard &scoreboard = m_scenarios[size_t(sc)].scoreboard;
    BookingList jobs;
    scoreboard.eachBooking({0, scoreboard.size()}, [&](Scoreboard::Cell cell, const SlotRange &range) {
        jobs.append({Interval(index2start(range.first), index2end(range.last)), taskOf(cell)});
        return true;
    });
    return jobs;
}

QVector<Interval> Resource::getBookedIntervals(int sc, const Task *task) const
{
    const Scoreboard &scoreboard = m_scenarios[size_t(sc)].scoreboard;
    const Scoreboard::Cell wanted = cellOf(task);
    QVector<Interval> intervals;
    if (scoreboard.isNull() || wanted == 0)
        return intervals;
    SlotRange range{0, scoreboard.size()};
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
    return range.first > range.last ? 0 : index2start(range.first);
}

Time Resource::getEndOfLastSlot(int sc, const Task *task) const
{
    const SlotRange range = bookedRange(sc, task);
    return range.first > range.last ? 0 : index2end(range.last);
}
}
