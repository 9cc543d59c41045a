// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Calendar.h"

#include "Appointment.h"
#include "Project.h"
#include "Schedule.h"
#include "ZoneClock.h"
#include "assign.h"

#include <map>

namespace Mondrel
{
namespace
{
// Works out from weekdays, single dates and parent calendars when there is work, and searches
// these hours for free moments. definition() chooses what holds on a date, and workHours() makes a
// table of it in seconds since 1970, which the searches read. The table is kept until a setter
// discards it, here and in the calendars below, whose days may be inherited. Only then is the
// project told, so that whoever reacts already gets the new hours.
constexpr qint64 day = 86400;

QDate utcDate(qint64 seconds)
{
    // 2440588 is the Julian day of 1970-01-01. Division cuts towards zero, so earlier times are
    // rounded down by hand: -1 gives the day before, not the same day.
    return QDate::fromJulianDay(2440588 + (seconds >= 0 ? seconds / day : -((-seconds + day - 1) / day)));
}

/// When the schedule has somebody fully at work.
QVector<AppointmentInterval> fullyBooked(const Schedule *schedule)
{
    AppointmentIntervals booked;
    if (schedule) {
        const auto appointments = schedule->appointments();
        for (const Appointment *appointment : appointments)
            booked += appointment->intervals();
    }
    QVector<AppointmentInterval> full;
    // Tested after the appointments are joined, not for each of them alone.
    for (const AppointmentInterval &interval : booked.list()) {
        if (interval.load() >= 100)
            full.append(interval);
    }
    return full;
}
}

Calendar::Calendar(const QString &name)
    : m_name(name)
    , m_timeZone(QTimeZone::systemTimeZone())
{
}

Calendar::~Calendar()
{
    // A calendar owns its children, and they delete theirs in turn.
    qDeleteAll(m_children);
}

void Calendar::setId(const QString &id)
{
    if (assign(m_id, id))
        changed();
}

void Calendar::setName(const QString &name)
{
    if (assign(m_name, name))
        changed();
}

void Calendar::setTimeZone(const QTimeZone &zone)
{
    // Validity is tested first, as assign() would already have stored the zone.
    if (!zone.isValid() || !assign(m_timeZone, zone))
        return;
    hoursChanged();
    changed();
}

CalendarDay Calendar::weekday(int day) const
{
    return day >= 1 && day <= 7 ? m_weekdays[size_t(day - 1)] : CalendarDay();
}

void Calendar::setWeekday(int day, const CalendarDay &hours)
{
    if (day < 1 || day > 7 || !assign(m_weekdays[size_t(day - 1)], hours))
        return;
    hoursChanged();
    changed();
}

void Calendar::setDay(const CalendarDay &day)
{
    const CalendarDay former = m_days.value(day.date());
    if (!day.date().isValid() || former == day || (former.state() == CalendarDay::Undefined && day.state() == CalendarDay::Undefined))
        return;
    // An undefined day must not stay in the table: definition() takes any dated entry it finds,
    // and would no longer get to the weekdays or the parent.
    if (day.state() == CalendarDay::Undefined)
        m_days.remove(day.date());
    else
        m_days.insert(day.date(), day);
    hoursChanged();
    changed();
}

// Takes over the hours and the name; the id, the project and the place among parents and children
// stay.
void Calendar::copy(const Calendar &other)
{
    m_name = other.m_name;
    m_timeZone = other.m_timeZone;
    m_weekdays = other.m_weekdays;
    m_days = other.m_days;
    hoursChanged();
    changed();
}

void Calendar::changed()
{
    if (!m_project)
        return;
    Q_EMIT m_project->calendarChanged(this);
    m_project->touch();
}

void Calendar::hoursChanged()
{
    m_hours = WorkHours();
    // Equal bounds mean that there is no table.
    m_hoursFrom = m_hoursTo = 0;
    for (Calendar *child : qAsConst(m_children))
        child->hoursChanged();
}

// A date wins over weekdays even if it comes from further up: a holiday of the parent on a Monday
// outweighs the child's own Monday. Among weekdays the nearest defined one counts. The calendar is
// returned too, because the hours are meant in its time zone.
Calendar::Definition Calendar::definition(const QDate &date) const
{
    Definition weekday;
    for (const Calendar *calendar = this; calendar; calendar = calendar->m_parent) {
        const auto dated = calendar->m_days.constFind(date);
        if (dated != calendar->m_days.constEnd())
            return {&*dated, calendar};
        const CalendarDay &there = calendar->m_weekdays[size_t(date.dayOfWeek() - 1)];
        if (!weekday.hours && there.state() != CalendarDay::Undefined)
            weekday = {&there, calendar};
    }
    return weekday;
}

const WorkHours &Calendar::workHours(qint64 from, qint64 to) const
{
    // An empty range gets the table as it is, whatever that covers. The reference is to the one
    // table, which a later call may rebuild.
    if (from >= to || (from >= m_hoursFrom && to <= m_hoursTo))
        return m_hours;
    // Joined with the former window, so that two callers with different ranges don't displace each
    // other's hours.
    if (m_hoursFrom != m_hoursTo) {
        from = qMin(from, m_hoursFrom);
        to = qMax(to, m_hoursTo);
    }
    // More than asked for, so that a window that slides on doesn't build a table each time
    const qint64 margin = qMax(7 * day, (to - from) / 2);
    // 30 days asked for get 15 more on either side, 10 days get the minimum of 7.
    m_hoursFrom = from - margin;
    m_hoursTo = to + margin;

    m_hours = WorkHours();
    // One day more at both ends, since the local date may differ from that in UTC.
    const QDate last = utcDate(m_hoursTo).addDays(1);
    std::map<QByteArray, ZoneClock> clocks;
    for (QDate date = utcDate(m_hoursFrom).addDays(-1); date <= last; date = date.addDays(1)) {
        const auto [hours, calendar] = definition(date);
        if (!hours || hours->state() != CalendarDay::Working)
            continue;
        // One clock for each zone, made when first needed. Dates ascend, so it can start at the
        // present one.
        const ZoneClock &clock = clocks.try_emplace(calendar->m_timeZone.id(), calendar->m_timeZone, date, last).first->second;
        const auto intervals = hours->timeIntervals();
        for (const TimeInterval &interval : intervals) {
            const qint64 start = interval.startTime.msecsSinceStartOfDay() / 1000;
            // The end is counted from the same date even if it is midnight: 22:00 and two hours
            // give 86400.
            m_hours.append(clock.seconds(date, start), clock.seconds(date, start + interval.length / 1000));
        }
    }
    return m_hours;
}

AppointmentIntervals Calendar::workIntervals(const DateTime &start, const DateTime &end) const
{
    AppointmentIntervals found;
    if (!start.isValid() || !end.isValid())
        return found;
    const qint64 from = start.seconds();
    const qint64 to = end.seconds();
    const auto &spans = workHours(from, to).spans();
    // The table usually reaches further than asked, so the spans at both ends are cut to the
    // range.
    for (int i = m_hours.firstEndingAfter(from); i < spans.count() && spans.at(i).start < to; ++i)
        found.add({qMax(from, spans.at(i).start), qMin(to, spans.at(i).end), 100});
    return found;
}

DateTime Calendar::firstAvailableAfter(const DateTime &time, const DateTime &limit, Schedule *schedule) const
{
    const qint64 last = limit.seconds();
    const auto booked = fullyBooked(schedule);
    qint64 candidate = time.seconds();
    // Looks 30 days ahead, then 60, then 120, so a near result needs no large table. An invalid
    // time skips the search.
    for (qint64 step = 30 * day; time.isValid() && candidate < last; step *= 2) {
        const qint64 until = qMin(last, candidate + step);
        const auto &spans = workHours(candidate, until).spans();
        for (int i = m_hours.firstEndingAfter(candidate); i < spans.count() && spans.at(i).start < until; ++i) {
            candidate = qMax(candidate, spans.at(i).start);
            // One pass is enough if bookings ascend: with 8 to 10 and 10 to 12 booked, 8 moves to
            // 10 and then to 12.
            for (const AppointmentInterval &interval : booked) {
                if (interval.startSeconds() <= candidate && candidate < interval.endSeconds())
                    candidate = interval.endSeconds();
            }
            // If bookings have pushed the candidate past this span, the next one goes on from
            // there.
            if (candidate < spans.at(i).end && candidate < last)
                return DateTime::fromSeconds(candidate);
        }
        // A booking may already have led beyond this stretch; the search must not fall back.
        candidate = qMax(candidate, until);
    }
    return DateTime();
}

DateTime Calendar::firstAvailableBefore(const DateTime &time, const DateTime &limit, Schedule *schedule) const
{
    // Without a valid limit nothing lies above it, so the loop doesn't run and the result is
    // invalid.
    const qint64 first = limit.isValid() ? limit.seconds() : std::numeric_limits<qint64>::max();
    const auto booked = fullyBooked(schedule);
    qint64 candidate = time.seconds();
    for (qint64 step = 30 * day; time.isValid() && candidate > first; step *= 2) {
        const qint64 until = qMax(first, candidate - step);
        const auto &spans = workHours(until, candidate).spans();
        // The candidate is an exclusive end, so the second before it is looked up. That may give a
        // later span or none, which the loop passes over.
        for (int i = m_hours.firstEndingAfter(candidate - 1); i >= 0; --i) {
            if (i == spans.count() || spans.at(i).start >= candidate)
                continue;
            // What lies before this stretch is left for the next one, or is beyond the limit.
            if (spans.at(i).end <= until)
                break;
            candidate = qMin(candidate, spans.at(i).end);
            // Latest first, so that adjoining bookings lead back one after the other.
            for (auto interval = booked.crbegin(); interval != booked.crend(); ++interval) {
                if (interval->startSeconds() < candidate && candidate <= interval->endSeconds())
                    candidate = interval->startSeconds();
            }
            // The result is the end of free working time, which lies directly before it.
            if (candidate > spans.at(i).start && candidate > first)
                return DateTime::fromSeconds(candidate);
        }
        candidate = qMin(candidate, until);
    }
    return DateTime();
}
}
