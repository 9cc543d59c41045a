// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZoneClock.h"

#include <QDateTime>

namespace Mondrel
{
ZoneClock::ZoneClock(const QTimeZone &zone, const QDate &first, const QDate &last)
    : m_zone(zone)
{
    const QDateTime from(first.addDays(-2), QTime(0, 0), Qt::UTC);
    const QDateTime to(last.addDays(2), QTime(0, 0), Qt::UTC);
    m_firstOffset = zone.offsetFromUtc(from);
    if (zone.hasTransitions()) {
        const auto changes = zone.transitions(from, to);
        for (const QTimeZone::OffsetData &change : changes)
            m_changes.append({change.atUtc.toSecsSinceEpoch(), change.offsetFromUtc});
    }
}

qint64 ZoneClock::seconds(const QDate &date, qint64 secondsOfDay) const
{
    const qint64 wallClock = (date.toJulianDay() - 2440588) * 86400 + secondsOfDay;
    int offset = m_firstOffset;
    for (const Change &change : m_changes) {
        // Before the change, or in the hour that it skips
        if (wallClock - offset < change.time || wallClock - change.offset < change.time)
            break;
        offset = change.offset;
    }
    return wallClock - offset;
}
}
