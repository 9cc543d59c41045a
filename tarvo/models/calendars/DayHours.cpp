// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DayHours.h"

#include <KLocalizedString>
#include <QRegularExpression>

namespace Mondrel
{
namespace
{
// Converts the hours of a day between CalendarDay and two outer forms: text for people and lists
// for programs. Each form has a writer and a reader. The readers collect all intervals before they
// touch the day, so a bad entry leaves it as it was, and both hold every interval against
// isInDay(). Times are counted in milliseconds from midnight.
constexpr qint64 dayLength = 24 * 3600000;

QString clock(qint64 milliseconds)
{
    // QTime ends just before 24:00 and would give an empty text for it, so the end of the day is
    // spelled out.
    return milliseconds == dayLength ? QStringLiteral("24:00") : QTime::fromMSecsSinceStartOfDay(int(milliseconds)).toString(QStringLiteral("HH:mm"));
}

bool isInDay(qint64 start, qint64 length)
{
    // An interval may end exactly at midnight: 22:00 is 79200000, and two hours more make
    // 86400000, which passes. An empty interval doesn't.
    return start >= 0 && length > 0 && start + length <= dayLength;
}
}

QString hoursText(const CalendarDay &day)
{
    if (day.state() == CalendarDay::Undefined)
        return QString();
    QStringList texts;
    const auto intervals = day.timeIntervals();
    for (const TimeInterval &interval : intervals) {
        const qint64 start = interval.startTime.msecsSinceStartOfDay();
        texts << clock(start) + QLatin1Char('-') + clock(start + interval.length);
    }
    // A working day without intervals also reads "off", so its cell can be told from the blank one
    // of an undefined day.
    return day.state() == CalendarDay::NonWorking || texts.isEmpty() ? i18n("off") : texts.join(QStringLiteral(", "));
}

bool readHours(const QString &text, CalendarDay *day)
{
    const QString trimmed = text.trimmed();
    // Compared with the whole text: "0" alone means off, while "0-8" is read as a span below.
    static const QStringList off{i18n("Non-working"), i18n("off"), QStringLiteral("0"), QStringLiteral("-"), QStringLiteral("–")};
    if (trimmed.isEmpty() || off.contains(trimmed, Qt::CaseInsensitive)) {
        day->setState(trimmed.isEmpty() ? CalendarDay::Undefined : CalendarDay::NonWorking);
        day->setTimeIntervals({});
        return true;
    }
    // Separator and minutes may be missing: "8-12", "8.30-12:00" and "830-1200 Uhr" all match. In
    // "830" the first group gives back a digit, so that it reads as 8:30.
    static const QRegularExpression span(QStringLiteral("^\\s*(\\d{1,2})[:.]?(\\d\\d)?\\s*[-–]\\s*(\\d{1,2})[:.]?(\\d\\d)?\\s*(?:h|Uhr)?\\s*$"),
                                         QRegularExpression::CaseInsensitiveOption);
    QList<TimeInterval> intervals;
    const QStringList parts = trimmed.split(QLatin1Char(','));
    for (const QString &part : parts) {
        const QRegularExpressionMatch match = span.match(part);
        // Minutes that were left out are captured as empty text and count as 0, so "8-12" runs
        // from 28800000 to 43200000.
        const qint64 start = (match.captured(1).toInt() * 60 + match.captured(2).toInt()) * 60000;
        const qint64 end = (match.captured(3).toInt() * 60 + match.captured(4).toInt()) * 60000;
        // An end of 0 means the midnight that closes the day, so "22-0" lasts two hours. "22-6"
        // gets a negative length and is refused; a span can't reach into the next day.
        const qint64 length = (end == 0 ? dayLength : end) - start;
        if (!match.hasMatch() || !isInDay(start, length))
            return false;
        intervals << TimeInterval{QTime::fromMSecsSinceStartOfDay(int(start)), length};
    }
    day->setState(CalendarDay::Working);
    day->setTimeIntervals(intervals);
    return true;
}

QVariantList hoursList(const QVariant &day, const CalendarDay &hours)
{
    QVariantList list{day, hours.state()};
    const auto intervals = hours.timeIntervals();
    for (const TimeInterval &interval : intervals)
        list << interval.startTime.toString(QStringLiteral("HH:mm:ss")) << interval.length;
    return list;
}

bool readHours(const QVariantList &list, CalendarDay *day)
{
    const int state = list.value(1).toInt();
    // Two leading elements and then pairs of start and length make the count even. The first
    // element isn't looked at here; the caller reads it as a weekday or a date.
    if (list.count() < 2 || list.count() % 2 || state < CalendarDay::Undefined || state > CalendarDay::Working)
        return false;
    QList<TimeInterval> intervals;
    for (int i = 2; i < list.count(); i += 2) {
        const QTime start = QTime::fromString(list.at(i).toString(), Qt::ISODate);
        const qint64 length = list.at(i + 1).toLongLong();
        if (!start.isValid() || !isInDay(start.msecsSinceStartOfDay(), length))
            return false;
        intervals << TimeInterval{start, length};
    }
    day->setState(state);
    day->setTimeIntervals(intervals);
    return true;
}
}
