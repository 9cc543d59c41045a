// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DateTime.h"

#include <QLocale>

namespace Mondrel
{
namespace
{
const QString englishFormat = QStringLiteral("ddd MMM d HH:mm:ss yyyy");

/// When clocks go forward, a time that the night lacks is as long after midnight as on other days.
QDateTime existing(const QDateTime &time)
{
    if (time.isValid() || !time.date().isValid() || !time.time().isValid())
        return time;
    const QDateTime midnight = time.timeSpec() == Qt::TimeZone ? time.date().startOfDay(time.timeZone()) : time.date().startOfDay(time.timeSpec());
    return midnight.addMSecs(time.time().msecsSinceStartOfDay());
}

QDateTime wholeSeconds(const QDateTime &said)
{
    const QDateTime time = existing(said);
    const int milliseconds = time.isValid() ? time.time().msec() : 0;
    return milliseconds ? time.addMSecs(-milliseconds) : time;
}

QDateTime inZone(const QDate &date, const QTime &time, const QTimeZone &zone)
{
    return zone == QTimeZone::systemTimeZone() ? QDateTime(date, time, Qt::LocalTime) : QDateTime(date, time, zone);
}
}

DateTime::DateTime(const QDateTime &time)
    : QDateTime(wholeSeconds(time))
{
}

DateTime::DateTime(const QDate &date, const QTime &time)
    : QDateTime(wholeSeconds(QDateTime(date, time)))
{
}

DateTime::DateTime(const QDate &date, const QTime &time, const QTimeZone &zone)
    : QDateTime(wholeSeconds(inZone(date, time, zone)))
{
}

DateTime DateTime::fromString(const QString &text, Qt::TimeSpec spec)
{
    QDateTime time = QDateTime::fromString(text, Qt::ISODate);
    if (!time.isValid())
        time = QLocale::c().toDateTime(text, englishFormat);
    if (!time.isValid())
        time = QDateTime::fromString(text, Qt::TextDate);
    return time.isValid() ? time.toTimeSpec(spec) : DateTime();
}

QString DateTime::toXml() const
{
    return isValid() ? toOffsetFromUtc(offsetFromUtc()).toString(Qt::ISODate) : QString();
}

QString DateTime::toEnglish() const
{
    return QLocale::c().toString(*this, englishFormat);
}

DateTime DateTime::fromSeconds(qint64 secondsSinceEpoch)
{
    return secondsSinceEpoch == noSeconds ? DateTime() : DateTime(QDateTime::fromSecsSinceEpoch(secondsSinceEpoch));
}

qint64 DateTime::seconds() const
{
    return isValid() ? toSecsSinceEpoch() : noSeconds;
}

Duration operator-(const DateTime &a, const DateTime &b)
{
    return a.isValid() && b.isValid() ? Duration((a.toSecsSinceEpoch() - b.toSecsSinceEpoch()) * 1000) : Duration();
}

DateTime operator+(const DateTime &time, Duration duration)
{
    return time.isValid() ? DateTime(time.addMSecs(duration.milliseconds())) : DateTime();
}

DateTime operator-(const DateTime &time, Duration duration)
{
    return time + -duration;
}
}
