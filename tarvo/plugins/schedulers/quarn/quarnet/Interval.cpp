// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Interval.h"

#include "TimeUtilities.h"

#include <QDebug>

namespace Quarn
{
// Tests two intervals for a common second, cuts one down to the part it shares with another, and
// prints them for debugging; an interval that runs backwards overlaps nothing.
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
    // Ending one second before the start, e.g. 5 to 4, gives duration 0, and contains() finds no
    // time inside.
    m_end = m_start - 1;
    return false;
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
