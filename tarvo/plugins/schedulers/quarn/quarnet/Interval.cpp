// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Interval.h"

#include "TimeUtilities.h"

#include <QDebug>

namespace Quarn
{
bool Interval::overlaps(const Interval &other) const
{
    if (m_start > m_end || other.m_start > other.m_end)
        return false;
    return contains(other.m_start) || other.contains(m_start);
}

bool Interval::overlap(const Interval &other)
{
    if (other.m_start < m_end && m_start < other.m_end) {
        m_start = qMax(m_start, other.m_start);
        m_end = qMin(m_end, other.m_end);
        return true;
    }
    m_end = m_start - 1;
    return false;
}

bool Interval::prepend(const Interval &other)
{
    if (other.m_end + 1 != m_start || other.m_start >= m_start)
        return false;
    m_start = other.m_start;
    return true;
}

bool Interval::append(const Interval &other)
{
    if (m_end + 1 != other.m_start || other.m_end <= m_end)
        return false;
    m_end = other.m_end;
    return true;
}

int Interval::compare(const Interval &other) const
{
    if (m_end < other.m_start)
        return -1;
    return other.m_end < m_start ? 1 : 0;
}

Interval &Interval::firstDay()
{
    m_start = dayStart(m_start);
    m_end = nextDay(m_start) - 1;
    return *this;
}

Interval &Interval::firstWeek(bool startsMonday)
{
    m_start = weekStart(m_start, startsMonday);
    m_end = nextWeek(m_start) - 1;
    return *this;
}

Interval &Interval::firstMonth()
{
    m_start = monthStart(m_start);
    m_end = nextMonth(m_start) - 1;
    return *this;
}

Interval &Interval::firstQuarter()
{
    m_start = quarterStart(m_start);
    m_end = nextQuarter(m_start) - 1;
    return *this;
}

Interval &Interval::firstYear()
{
    m_start = yearStart(m_start);
    m_end = nextYear(m_start) - 1;
    return *this;
}

QDebug operator<<(QDebug debug, const Interval &interval)
{
    QDebugStateSaver saver(debug);
    debug.nospace().noquote() << "Interval[";
    if (interval.isNull())
        debug << "Null";
    else
        debug << formatTimeWithZone(interval.getStart()) << '-' << formatTimeWithZone(interval.getEnd());
    return debug << ']';
}
}
