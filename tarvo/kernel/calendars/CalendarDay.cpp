// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalendarDay.h"

namespace Mondrel
{
CalendarDay::CalendarDay(int state)
    : m_state(state)
{
}

CalendarDay::CalendarDay(const QDate &date, int state)
    : m_state(state)
    , m_date(date)
{
}

void CalendarDay::setTimeIntervals(const QList<TimeInterval> &intervals)
{
    m_intervals.clear();
    for (TimeInterval interval : intervals) {
        const qint64 untilMidnight = 86400000 - interval.startTime.msecsSinceStartOfDay();
        interval.length = qMin(interval.length, untilMidnight);
        if (interval.startTime.isValid() && interval.length > 0)
            m_intervals << interval;
    }
    std::sort(m_intervals.begin(), m_intervals.end(), [](const TimeInterval &a, const TimeInterval &b) {
        return a.startTime < b.startTime;
    });
}

DateTime CalendarDay::start() const
{
    return m_date.isValid() ? DateTime(m_date.startOfDay()) : DateTime();
}

DateTime CalendarDay::end() const
{
    return m_date.isValid() ? DateTime(m_date.addDays(1).startOfDay()) : DateTime();
}

bool CalendarDay::operator==(const CalendarDay &other) const
{
    return m_state == other.m_state && m_date == other.m_date && m_intervals == other.m_intervals;
}
}
