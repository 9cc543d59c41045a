// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TimeUtilities.h"

#include <QDateTime>
#include <QLocale>

#include <ctime>

namespace Quarn
{
// Turns times into local calendar fields and back, and prints them. Day arithmetic takes one path:
// localTime splits a time, the fields are changed, and toTime lets mktime carry overflowing fields
// and find the offset. The fields are passed by value, so callers keep theirs unchanged.
Time toTime(std::tm fields)
{
    fields.tm_isdst = -1;
    return mktime(&fields);
}

Time toMidnight(std::tm fields)
{
    fields.tm_hour = fields.tm_min = fields.tm_sec = 0;
    return toTime(fields);
}

QString format(const std::tm &fields, const QByteArray &format)
{
    // The result of strftime can be longer than its format. If even this is too small, it returns
    // 0 and the text comes out empty.
    QByteArray text(256 + 4 * format.size(), Qt::Uninitialized);
    text.truncate(int(strftime(text.data(), size_t(text.size()), format.constData(), &fields)));
    return QString::fromLocal8Bit(text);
}

std::tm localTime(Time t)
{
    const time_t seconds = qMax<Time>(t, 0);
    std::tm fields = {};
    localtime_r(&seconds, &fields);
    return fields;
}

Time dayStart(Time t)
{
    return toMidnight(localTime(t));
}

Time nextDay(Time t)
{
    std::tm fields = localTime(t);
    ++fields.tm_mday;
    return toTime(fields);
}

int secondsIntoDay(Time t)
{
    const std::tm fields = localTime(t);
    return fields.tm_sec + 60 * fields.tm_min + 3600 * fields.tm_hour;
}

int dayNumber(Time t)
{
    return localTime(t).tm_mday;
}

int weekdayIndex(Time t, bool startsMonday)
{
    const int day = localTime(t).tm_wday;
    // Sunday is 0 in tm_wday; the shift makes it 6 and Monday 0.
    return startsMonday ? (day + 6) % 7 : day;
}

QString formatTimeWithZone(Time t)
{
    return format(localTime(t), "%Y-%m-%d %H:%M:%S %Z");
}

QString formatTimeWithOffset(Time t)
{
    return format(localTime(t), "%Y-%m-%d-%H:%M:%S-%z");
}

QString formatLocaleTime(Time t)
{
    return QLocale().toString(QDateTime::fromSecsSinceEpoch(t), QLocale::ShortFormat);
}
}
