// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AppointmentIntervals.h"

#include "LocalDay.h"

namespace Mondrel
{
void AppointmentIntervals::add(const AppointmentInterval &interval)
{
    if (!interval.isValid() || interval.load() == 0)
        return;
    if (isWithinLocalDay(interval.startSeconds(), interval.endSeconds())) {
        addWithinDay(interval);
        return;
    }
    qint64 start = interval.startSeconds();
    while (start < interval.endSeconds()) {
        const qint64 end = qMin(localMidnightAfter(start), interval.endSeconds());
        addWithinDay({start, end, interval.load()});
        start = end;
    }
}

void AppointmentIntervals::addWithinDay(const AppointmentInterval &added)
{
    if (m_intervals.isEmpty() || m_intervals.last().endSeconds() < added.startSeconds()) {
        m_intervals.append(added);
        return;
    }
    const auto first = std::partition_point(m_intervals.cbegin(), m_intervals.cend(), [&](const AppointmentInterval &there) {
        return there.endSeconds() < added.startSeconds();
    });
    auto last = first;
    while (last != m_intervals.cend() && last->startSeconds() <= added.endSeconds())
        ++last;

    // What touches or overlaps is cut at the ends of the new one; equal neighbours of one day become one.
    QVector<AppointmentInterval> pieces;
    const auto append = [&pieces](qint64 start, qint64 end, double load) {
        if (start >= end)
            return;
        if (!pieces.isEmpty()) {
            const AppointmentInterval &before = pieces.last();
            if (before.endSeconds() == start && before.load() == load && localMidnightAfter(start - 1) != start)
                start = pieces.takeLast().startSeconds();
        }
        pieces.append({start, end, load});
    };
    qint64 done = added.startSeconds();
    for (auto there = first; there != last; ++there) {
        const qint64 start = there->startSeconds();
        const qint64 end = there->endSeconds();
        append(start, qMin(end, added.startSeconds()), there->load());
        append(done, qMin(start, added.endSeconds()), added.load());
        append(qMax(start, added.startSeconds()), qMin(end, added.endSeconds()), there->load() + added.load());
        append(qMax(start, added.endSeconds()), end, there->load());
        done = qMax(done, qMin(end, added.endSeconds()));
    }
    append(done, added.endSeconds(), added.load());

    const int place = int(first - m_intervals.cbegin());
    m_intervals.remove(place, int(last - first));
    for (int i = 0; i < pieces.count(); ++i)
        m_intervals.insert(place + i, pieces.at(i));
}

AppointmentIntervals &AppointmentIntervals::operator+=(const AppointmentIntervals &other)
{
    if (m_intervals.isEmpty()) {
        m_intervals = other.m_intervals;
        return *this;
    }
    for (const AppointmentInterval &interval : other.m_intervals)
        addWithinDay(interval);
    return *this;
}

QMultiMap<QDate, AppointmentInterval> AppointmentIntervals::map() const
{
    // A multi map hands out the youngest value of a key first.
    QMultiMap<QDate, AppointmentInterval> days;
    for (auto interval = m_intervals.crbegin(); interval != m_intervals.crend(); ++interval)
        days.insert(interval->date(), *interval);
    return days;
}

Duration AppointmentIntervals::effort() const
{
    Duration sum;
    for (const AppointmentInterval &interval : m_intervals)
        sum += interval.effort();
    return sum;
}

AppointmentIntervals AppointmentIntervals::within(const DateTime &start, const DateTime &end) const
{
    return within(start.seconds(), end.isValid() ? end.seconds() : std::numeric_limits<qint64>::max()); // without a start, before everything
}

AppointmentIntervals AppointmentIntervals::within(qint64 from, qint64 to) const
{
    if (!m_intervals.isEmpty() && from <= m_intervals.first().startSeconds() && m_intervals.last().endSeconds() <= to)
        return *this;
    AppointmentIntervals found;
    for (const AppointmentInterval &interval : m_intervals) {
        const AppointmentInterval part(qMax(from, interval.startSeconds()), qMin(to, interval.endSeconds()), interval.load());
        if (part.isValid())
            found.m_intervals.append(part);
    }
    return found;
}
}
