// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Project.h"
#include "Resource.h"
#include "Task.h"
#include "TimeUtilities.h"

#include <QDomElement>
#include <algorithm>

namespace Quarn
{
// Books resources and reports what is booked or free, with a scoreboard of slots for each
// scenario. A booking swaps the scenario's scoreboard into m_scoreboard, works there and swaps it
// back, so both swaps have to run on every path. Queries clip an interval to the project, turn it
// into slot indices and read the scenario's scoreboard directly. For a group, free slots and loads
// are summed over its members.
bool Resource::addBooking(int sc, const Booking &booking, int sloppy, int overtime)
{
    Scoreboard &scoreboard = m_scenarios[size_t(sc)].scoreboard;
    std::swap(scoreboard, m_scoreboard);
    // After the swap this is the scenario's scoreboard, which is null until it is first needed.
    if (m_scoreboard.isNull())
        initScoreboard();
    const bool booked = bookInterval(booking, sloppy, overtime);
    std::swap(scoreboard, m_scoreboard);
    // The task learns of the resource only if the booking succeeded, and a booking may have no
    // task.
    if (booked && booking.task)
        booking.task->addBookedResource(sc, this);
    return booked;
}

double Resource::getCredits(int sc, const Interval &interval, AccountType account, const Task *task) const
{
    return getAllocatedTimeLoad(sc, interval, account, task) * m_rate;
}

// Counts the slots that are free, not those that are merely unbooked: any other cell value is left
// out.
uint Resource::getAvailableSlots(int sc, uint first, uint last)
{
    if (isGroup())
        return sumOfMembers<uint>([&](Resource *r) { return r->getAvailableSlots(sc, first, last); });
    Scoreboard &scoreboard = m_scenarios[size_t(sc)].scoreboard;
    // Made on first use and kept, which is why this query can't be const.
    if (scoreboard.isNull())
        scoreboard = madeScoreboard();
    return scoreboard.count({first, last}, [](Scoreboard::Cell cell) { return cell == Scoreboard::Free; });
}

// Free slots times the length of a slot: 8 slots of 3600 seconds give 28800. An interval that
// can't be clipped to the project gives 0.
long Resource::getAvailableTime(int sc, const Interval &interval)
{
    Interval clipped = interval;
    if (!getProject()->clip(clipped))
        return 0;
    return long(getProject()->getScheduleGranularity())
        * getAvailableSlots(sc, sbIndex(clipped.getStart()), sbIndex(clipped.getEnd()));
}

double Resource::getAvailableTimeLoad(int sc, const Interval &interval)
{
    return getProject()->convertToDailyLoad(getAvailableTime(sc, interval));
}

// Each member of a group weighs its time with its own efficiency; that of the group doesn't enter.
// A free load of 2 at an efficiency of 0.5 counts as 1.
double Resource::getEffectiveFreeLoad(int sc, const Interval &interval)
{
    if (isGroup())
        return sumOfMembers<double>([&](Resource *r) { return r->getEffectiveFreeLoad(sc, interval); });
    return getAvailableTimeLoad(sc, interval) * m_efficiency;
}

// Whether some leaf has a booking in the range whose task is wanted. The search stops at the first
// hit, so `isWanted` needn't see every booking.
bool Resource::holdsTask(const SlotRange &range, int sc, const std::function<bool(const Task &)> &isWanted) const
{
    return const_cast<Resource *>(this)->anyLeaf([&](const Resource *leaf) {
        // The inner function returns true to go on, so it negates `isWanted`; the outer negation
        // turns a walk that was stopped into a hit.
        return !leaf->m_scenarios[size_t(sc)].scoreboard.eachBooking(
            range, [&](Scoreboard::Cell cell, const SlotRange &) { return !isWanted(*leaf->taskOf(cell)); });
    });
}

bool Resource::isAllocated(int sc, const Interval &interval, const QString &projectId) const
{
    Interval clipped = interval;
    // A null project id accepts a booking of any project. An empty one that isn't null is compared
    // like any other.
    return getProject()->clip(clipped)
        && holdsTask({sbIndex(clipped.getStart()), sbIndex(clipped.getEnd())}, sc,
                     [&](const Task &booked) { return projectId.isNull() || booked.getProjectId() == projectId; });
}

bool Resource::isAllocated(int sc, const Interval &interval, const Task *task) const
{
    Interval clipped = interval;
    return getProject()->clip(clipped)
        && holdsTask({sbIndex(clipped.getStart()), sbIndex(clipped.getEnd())}, sc,
                     [&](const Task &booked) { return booked.isPartOf(task); });
}

// Uses holdsTask as a loop over the bookings and ignores its result. Ids are appended to what
// `pids` already holds, each one once, so a caller can collect over several calls.
void Resource::getPIDs(int sc, const Interval &interval, const Task *task, QStringList &pids) const
{
    Interval clipped = interval;
    if (!getProject()->clip(clipped))
        return;
    holdsTask({sbIndex(clipped.getStart()), sbIndex(clipped.getEnd())}, sc, [&](const Task &booked) {
        if (booked.isPartOf(task) && !pids.contains(booked.getProjectId()))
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

// Lists the bookings on the resource's own scoreboard; members of a group aren't visited. Slot
// indices are turned back into times, from the start of the first slot to the end of the last.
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

// Takes the defaults from the parent or, at the top, from the project. Flags and vacations are
// added to those present, but the other values are overwritten, so this has to run before the
// resource gets its own.
void Resource::inheritValues()
{
    const Project *project = getProject();
    if (const Resource *parent = getParent()) {
        for (const QString &flag : parent->getFlagList())
            addFlag(flag);
        m_workingHours = parent->m_workingHours;
        m_vacations += parent->m_vacations;
        m_minEffort = parent->m_minEffort;
        m_limits = parent->m_limits;
        m_rate = parent->m_rate;
        m_efficiency = parent->m_efficiency;
        // Needs the parent's custom attributes to be complete, so parents come before their
        // children.
        inheritCustomAttributes(project->getResourceAttributeDict());
    } else {
        m_workingHours = project->getWorkingHours();
        m_minEffort = project->getMinEffort();
        m_limits = project->getResourceLimits();
        // The project supplies no efficiency, so a resource at the top starts with 1, which leaves
        // loads unchanged.
        m_efficiency = 1;
    }
}

bool Resource::hasVacationDay(Time t) const
{
    // The whole local day around `t` is tested, so a vacation of one hour in the afternoon counts
    // even if `t` is in the morning.
    const Interval day = Interval(t).firstDay();
    return std::any_of(m_vacations.begin(), m_vacations.end(), [&](const Interval &v) { return v.overlaps(day); })
        || m_shifts.isVacationDay(t) || m_workingHours.isFree(t);
}

QDomElement Resource::xmlIDElement(QDomDocument &) const
{
    return {};
}

bool ResourceList::isSupportedSortingCriteria(int criterion)
{
    // The range depends on the order of the enumerators from MinEffortUp to RateDown.
    return criterion == TreeMode || (criterion >= MinEffortUp && criterion <= RateDown)
        || CoreAttributesList::isSupportedSortingCriteria(criterion);
}
}
