// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkTime.h"

#include "Calendar.h"
#include "Resource.h"

namespace Mondrel
{
namespace
{
// Keeps the load of a resource as steps along its seconds of work, and converts between these and
// real time with a table of hours. Booking and looking for free time first have reach() extend
// that table, in which the place of the origin may then move. Steps count from the origin and not
// from the table's start, so they stay valid. Appointments from outside enter as ordinary bookings
// when the table first covers their time.
constexpr qint64 never = std::numeric_limits<qint64>::max();
constexpr double least = 1e-6; ///< Loads are sums of fractions.

bool isSame(double a, double b)
{
    return std::abs(a - b) < least;
}
}

// The window starts empty at the origin, so the first reach() has to build the table.
WorkTime::WorkTime(const Calendar *calendar, const Horizon &horizon, qint64 origin)
    : m_calendar(calendar)
    , m_horizon(horizon)
    , m_origin(qBound(horizon.start, origin, horizon.end))
    , m_from(m_origin)
    , m_to(m_origin)
{
}

WorkTime::WorkTime(const Resource &resource, const Horizon &horizon, qint64 origin)
    : WorkTime(resource.calendar(), horizon, origin)
{
    // The origin was bounded by the wider horizon already, and may lie outside the dates of the
    // resource.
    m_resource = &resource;
    m_units = resource.units();
    if (resource.availableFrom().isValid())
        m_horizon.start = qMax(m_horizon.start, resource.availableFrom().seconds());
    if (resource.availableUntil().isValid())
        m_horizon.end = qMin(m_horizon.end, resource.availableUntil().seconds());
}

bool WorkTime::isLimited() const
{
    return m_resource && (m_resource->availableFrom().isValid() || m_resource->availableUntil().isValid());
}

// Two resources with dates of their own count as different even if these dates are equal.
bool WorkTime::hasHoursOf(const WorkTime &other) const
{
    return this == &other || (m_calendar == other.m_calendar && !isLimited() && !other.isLimited());
}

// Extends one side by a year or by the present length, whichever is more: one year becomes two,
// then four. So a long search builds few tables. The outer bounds stop it at the horizon without
// ever shrinking the window.
void WorkTime::reach(qint64 time)
{
    if (!m_calendar || (time >= m_from && time < m_to))
        return;
    constexpr qint64 year = 366 * 86400;
    const qint64 formerFrom = m_from;
    const qint64 formerTo = m_to;
    const qint64 more = qMax(year, m_to - m_from);
    if (time >= m_to)
        m_to = qMin(qMax(time + 1, m_to + more), qMax(m_to, m_horizon.end));
    else
        m_from = qMax(qMin(time, m_from - more), qMin(m_from, m_horizon.start));
    if (m_from == formerFrom && m_to == formerTo)
        return;

    m_hours = m_calendar->workHours(m_from, m_to); // shared by all who have that calendar
    if (isLimited())
        m_hours = m_hours.within(m_horizon.start, m_horizon.end);
    // Has to come before the external bookings, which are placed relative to it.
    m_workToOrigin = m_hours.workUntil(m_origin);
    // Just the part that is new, and one of the two is empty. Asking for the whole window again
    // would book the former part twice.
    bookExternal(m_from, formerFrom);
    bookExternal(formerTo, m_to);
}

void WorkTime::bookExternal(qint64 from, qint64 to)
{
    if (!m_resource || from >= to)
        return;
    const AppointmentIntervals external = m_resource->externalAppointments({DateTime::fromSeconds(from), DateTime::fromSeconds(to)});
    for (const AppointmentInterval &interval : external.list())
        book(interval.startSeconds(), interval.endSeconds(), interval.load());
}

qint64 WorkTime::workAt(qint64 time) const
{
    return m_hours.workUntil(time) - m_workToOrigin;
}

// The first step lies at the lowest possible number, so there is always one to go back to.
std::vector<WorkTime::Step>::const_iterator WorkTime::lastStepUpTo(qint64 work) const
{
    return std::prev(std::upper_bound(m_steps.cbegin(), m_steps.cend(), work, [](qint64 work, const Step &step) { return work < step.work; }));
}

// Splitting a step copies its load, so nothing changes until somebody adds to it. Inserting
// invalidates iterators fetched before.
std::vector<WorkTime::Step>::iterator WorkTime::stepAt(qint64 work)
{
    const auto before = lastStepUpTo(work);
    if (before->work == work)
        return m_steps.begin() + (before - m_steps.cbegin());
    return m_steps.insert(before + 1, {work, before->load});
}

void WorkTime::book(qint64 start, qint64 end, double load)
{
    reach(start);
    // The end is exclusive: its last second is the one that must be covered.
    reach(end - 1);
    const qint64 from = workAt(start);
    const qint64 to = workAt(end);
    if (from >= to)
        return;
    // The end is split off first, while it still has the load from before this booking. With 50
    // booked from 0 to 28800, another 50 from 28800 to 57600 raises the step at 28800 to 50. That
    // equals its neighbour, so it goes, and one entry from 0 to 57600 remains.
    stepAt(to);
    auto first = stepAt(from);
    auto last = first;
    for (; last->work < to; ++last)
        last->load += load;
    // What now equals its neighbour goes.
    if (isSame(last->load, std::prev(last)->load))
        m_steps.erase(last);
    first = stepAt(from);
    if (isSame(first->load, std::prev(first)->load))
        m_steps.erase(first);
}

WorkTime::Stretch WorkTime::free(qint64 time, Direction direction, bool withBookings)
{
    const bool forward = direction == Direction::Forward;
    if (m_units <= 0)
        return {0, forward ? never : -never};
    const qint64 inside = forward ? time : time - 1; // the second that is meant
    reach(inside);
    // Nobody works beyond the horizon, even if the calendar's table goes on there for others.
    if (m_calendar && inside >= m_to)
        return {0, forward ? never : m_to};
    if (m_calendar && inside < m_from)
        return {0, forward ? m_from : -never};
    const auto &spans = m_hours.spans();
    int place = m_hours.firstEndingAfter(inside);
    // The span found may begin only after the second that is meant; going backward, the one before
    // it counts.
    if (!forward && (place == spans.count() || spans.at(place).start > inside))
        --place;
    if (place < 0 || place >= spans.count()) {
        // Nothing more in the table; perhaps there is beyond it.
        const qint64 edge = forward ? m_to : m_from;
        // If the table can still grow, its edge is returned with nothing free, and asking again
        // from there extends it.
        const bool atTheEnd = !m_calendar || (forward ? m_to >= m_horizon.end || time >= m_to : m_from <= m_horizon.start || time <= m_from);
        return {0, atTheEnd ? (forward ? never : -never) : edge};
    }

    const WorkHours::Span &span = spans.at(place);
    if (forward ? inside < span.start : inside >= span.end)
        return {0, forward ? span.start : span.end};
    const qint64 edge = forward ? span.end : span.start;
    if (!withBookings)
        return {double(m_units), edge};

    // For a span with 57600 before it, an origin at 28800 and a moment 3600 into the span, this
    // gives 32400.
    const qint64 work = span.before - m_workToOrigin + inside - span.start;
    const auto step = lastStepUpTo(work);
    const double free = qMax(0.0, m_units - step->load);
    const bool isLast = forward ? step + 1 == m_steps.cend() : step == m_steps.cbegin();
    if (isLast)
        return {free < least ? 0 : free, edge};
    const qint64 change = forward ? (step + 1)->work : step->work;
    if (free < least) // on to where it ends, however many nights away
        return {0, forward ? m_hours.startOfWork(change + m_workToOrigin, m_to) : m_hours.endOfWork(change + m_workToOrigin, m_from)};
    // The same sum turned round. The change may lie in another span, so the edge of this one
    // limits it below.
    const qint64 changeTime = span.start + change + m_workToOrigin - span.before;
    return {free, forward ? qMin(edge, changeTime) : qMax(edge, changeTime)};
}

// Begins with the step already in force at the start, which may have begun long before. It reads
// the table as it stands and doesn't extend it.
bool WorkTime::isOverbooked(qint64 start, qint64 end)
{
    const qint64 from = workAt(start);
    const qint64 to = workAt(end);
    if (from >= to)
        return false;
    for (auto step = lastStepUpTo(from); step != m_steps.cend() && step->work < to; ++step) {
        if (step->load > m_units + least)
            return true;
    }
    return false;
}

qint64 WorkTime::workBetween(qint64 from, qint64 to)
{
    reach(from);
    reach(to);
    return m_hours.between(from, to);
}
}
