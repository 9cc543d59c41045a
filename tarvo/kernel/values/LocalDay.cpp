// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LocalDay.h"

#include <QDateTime>

#include <ctime>

namespace Mondrel
{
namespace
{
tm localTime(qint64 seconds)
{
    const time_t time = seconds;
    tm local = {};
    localtime_r(&time, &local); // QDateTime looks at the time zone's file each time
    return local;
}
}

QDate localDate(qint64 seconds)
{
    const tm local = localTime(seconds);
    return QDate(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday);
}

int localOffset(qint64 seconds)
{
    return int(localTime(seconds).tm_gmtoff);
}

qint64 startOfLocalDay(const QDate &date)
{
    tm local = {};
    local.tm_year = date.year() - 1900;
    local.tm_mon = date.month() - 1;
    local.tm_mday = date.day();
    local.tm_isdst = -1;
    const time_t time = mktime(&local);
    return local.tm_hour == 0 && local.tm_mday == date.day() ? time : date.startOfDay().toSecsSinceEpoch();
}

bool isWithinLocalDay(qint64 start, qint64 end)
{
    const tm local = localTime(start);
    const qint64 untilMidnight = 86400 - (local.tm_hour * 3600 + local.tm_min * 60 + local.tm_sec);
    constexpr qint64 largestChange = 3 * 3600; // of a clock in one night
    return end - start <= untilMidnight - largestChange || end <= localMidnightAfter(start);
}

qint64 localMidnightAfter(qint64 seconds)
{
    const tm local = localTime(seconds);
    const qint64 midnight = seconds + 86400 - (local.tm_hour * 3600 + local.tm_min * 60 + local.tm_sec);
    const tm there = localTime(midnight);
    if (there.tm_hour == 0 && there.tm_min == 0 && there.tm_mday != local.tm_mday)
        return midnight;

    // A day whose clocks change
    return localDate(seconds).addDays(1).startOfDay().toSecsSinceEpoch();
}
}
