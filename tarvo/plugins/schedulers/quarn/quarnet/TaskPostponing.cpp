// SPDX-License-Identifier: LGPL-2.0-or-later
// A task that may wait gives up its place for the latest one that its followers leave.
#include "Task.h"

#include "Project.h"

namespace Quarn
{
/// When a task happens, and who is booked for it when.
struct Task::Place {
    struct Bookings {
        Resource *resource;
        QVector<Interval> intervals;
    };
    Interval time;
    ResourceList resources;
    QVector<Bookings> bookings;
};

void Task::postpone(int sc, Time slotDuration)
{
    const Time allowed = latestEnd(sc), latest = m_milestone ? allowed : qMin(allowed, project()->getEnd() - 1);
    if (!m_schedulingDone || m_runAway || latest <= m_end)
        return;
    if (m_milestone) {
        m_start = latest + 1;
        m_end = latest;
        return;
    }
    const Time earliest = qMax(earliestStart(sc), project()->getStart());
    const Place oldPlace = leavePlace();
    if (!workBackwards(sc, Interval(earliest, latest), slotDuration) || m_start <= oldPlace.time.getStart()) {
        leavePlace();
        returnTo(oldPlace);
    }
    m_scheduling = ASAP;
}

void Task::giveUp(int sc)
{
    const bool forwards = m_scheduling == ASAP;
    const Time first = project()->getStart(), last = project()->getEnd() - 1;
    const Time anchor = qBound(first, forwards ? m_start : m_end, last);
    m_start = first;
    m_end = last;
    leavePlace();
    m_start = forwards ? anchor : 0;
    m_end = forwards ? 0 : anchor;
    setRunaway();
    const double days = m_duration > 0 ? m_duration : (m_length + m_effort) * project()->getDailyWorkingHours() / 24;
    const Time length = Time(days * 86400);
    if (forwards)
        propagateEnd(sc, qMin(anchor + length - 1, last));
    else
        propagateStart(sc, qMax(anchor - length + 1, first));
}

/// Frees all that is booked, and is as if nothing had been done.
Task::Place Task::leavePlace()
{
    Place place{Interval(m_start, m_end), m_bookedResources, {}};
    for (Resource *resource : m_bookedResources)
        place.bookings.append({resource, resource->takeSlots(this, place.time)});
    m_doneDuration = m_doneLength = m_doneEffort = 0;
    m_lastSlot = m_tentativeStart = m_tentativeEnd = 0;
    m_workStarted = m_schedulingDone = false;
    m_bookedResources.clear();
    for (const auto &allocation : m_allocations)
        allocation->init();
    return place;
}

void Task::returnTo(const Place &place)
{
    m_start = place.time.getStart();
    m_end = place.time.getEnd();
    m_schedulingDone = true;
    m_bookedResources = place.resources;
    for (const Place::Bookings &bookings : place.bookings) {
        for (const Interval &interval : bookings.intervals)
            bookings.resource->bookInterval({interval, this});
    }
}

/// Takes slots from the end of some time on; false if there are too few.
bool Task::workBackwards(int sc, const Interval &time, Time slotDuration)
{
    m_scheduling = ALAP;
    m_start = time.getStart(); // its neighbours know that it has one
    m_end = time.getEnd();
    while (!m_schedulingDone) {
        skipBusySlots(slotDuration);
        const Time slot = nextSlot(slotDuration);
        if (slot < time.getStart())
            return false;
        schedule(sc, slot, slotDuration);
    }
    return true;
}
}
