// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Interval.h"
#include "TimeUtilities.h"

#include <QDateTime>
#include <QRegularExpression>
#include <QTimeZone>
#include <ctime>
#include <iterator>

namespace Quarn
{
namespace
{
/// Steps until a calendar number changes; at least one.
int stepsUntilChanged(Time t, Time (*step)(Time), int (*number)(Time))
{
    // The number is compared for change, not for growth, so going from December (12) to January
    // (1) ends the loop too.
    const int first = number(t);
    int steps = 0;
    do {
        t = step(t);
        ++steps;
    } while (number(t) == first);
    return steps;
}

// Counts begun steps, so a part of one counts in full: from Monday 08:00 to Tuesday 09:00 are 2
// days. If `to` isn't after `from`, the result is 0.
int stepsUntil(Time from, Time to, Time (*step)(Time))
{
    int steps = 0;
    for (; from < to; from = step(from))
        ++steps;
    return steps;
}

struct ZoneName {
    const char *name;
    // Positive to the east, the opposite of the sign in TZ.
    int hoursEast;
};
constexpr ZoneName zoneNames[] = {
    {"PST", -8},
    {"PDT", -7},
    {"MST", -7},
    {"MDT", -6},
    {"CST", -6},
    {"CDT", -5},
    {"EST", -5},
    {"EDT", -4},
    {"GMT", 0},
    {"UTC", 0},
    {"CET", 1},
    {"CEDT", 2},
};

/// Hours east of Greenwich of "CET" or "+0100"; false for anything else.
bool fixedZone(const QString &zone, int *hoursEast)
{
    for (const ZoneName &name : zoneNames) {
        if (zone == QLatin1String(name.name)) {
            *hoursEast = name.hoursEast;
            return true;
        }
    }
    // Whole hours only: the last two digits must be 00, so "+0530" is refused.
    static const QRegularExpression offset(QStringLiteral("^([+-])(\\d\\d)00$"));
    const QRegularExpressionMatch match = offset.match(zone);
    if (!match.hasMatch() || zone == QLatin1String("-0000"))
        return false;
    const int hours = match.captured(2).toInt();
    const bool east = match.captured(1) == QLatin1String("+");
    *hoursEast = east ? hours : -hours;
    // The hours are stored before this check, so callers may use them only if the result is true.
    return hours <= (east ? 13 : 12);
}

struct FieldRange {
    int first;
    int last;
    const char *error;
};
// In the order of the groups in the pattern of date2time, which walks both with one index. The
// first field out of range determines the error.
constexpr FieldRange fieldRanges[] = {
    {1970, INT_MAX, "Year must be larger than 1969"},
    {1, 12, "Month must be between 1 and 12"},
    {1, 31, "Day must be between 1 and 31"},
    {0, 23, "Hour must be between 0 and 23"},
    {0, 59, "Minutes must be between 0 and 59"},
    {0, 59, "Seconds must be between 0 and 59"},
};
}

// Joins an interval that ends right before this one. Ends belong to their interval, so 100 to 199
// can precede 200 to 299, but neither a gap nor an overlap of one second is accepted. On failure
// nothing changes.
bool Interval::prepend(const Interval &other)
{
    // The second condition refuses an interval whose start isn't before this one's, as joining it
    // wouldn't extend anything.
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

// Gives -1 if this one lies wholly before the other and 1 if wholly behind. 0 means that they
// share at least a second, not that they are equal.
int Interval::compare(const Interval &other) const
{
    if (m_end < other.m_start)
        return -1;
    return other.m_end < m_start ? 1 : 0;
}

// Widens or shrinks the interval to the whole day its start lies in; the old end has no influence.
// The functions for week, month, quarter and year below work alike.
Interval &Interval::firstDay()
{
    m_start = dayStart(m_start);
    // Computed from the start just set, and one second short of the next midnight because the end
    // is inclusive.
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

Time hourStart(Time t)
{
    std::tm fields = localTime(t);
    fields.tm_min = fields.tm_sec = 0;
    return toTime(fields);
}

Time weekStart(Time t, bool startsMonday)
{
    std::tm fields = localTime(t);
    // The day may drop to zero or below, which mktime resolves: Wednesday 1 May 2024 has index 2
    // from Monday, and day -1 of May is 29 April.
    fields.tm_mday -= startsMonday ? (fields.tm_wday + 6) % 7 : fields.tm_wday;
    return toMidnight(fields);
}

Time monthStart(Time t)
{
    std::tm fields = localTime(t);
    fields.tm_mday = 1;
    return toMidnight(fields);
}

Time quarterStart(Time t)
{
    std::tm fields = localTime(t);
    fields.tm_mday = 1;
    // Months count from 0, so November is 10, and 10 - 10 % 3 = 9 is October.
    fields.tm_mon -= fields.tm_mon % 3;
    return toMidnight(fields);
}

Time yearStart(Time t)
{
    std::tm fields = localTime(t);
    fields.tm_mday = 1;
    fields.tm_mon = 0;
    return toMidnight(fields);
}

Time previousDay(Time t)
{
    std::tm fields = localTime(t);
    --fields.tm_mday;
    return toTime(fields);
}

Time nextWeek(Time t)
{
    std::tm fields = localTime(t);
    fields.tm_mday += 7;
    return toTime(fields);
}

Time previousWeek(Time t)
{
    std::tm fields = localTime(t);
    fields.tm_mday -= 7;
    return toTime(fields);
}

Time nextMonth(Time t)
{
    std::tm fields = localTime(t);
    ++fields.tm_mon;
    return toTime(fields);
}

// A day that the target month lacks runs over as in nextMonth: 30 November 2024 gives 2 March
// 2025.
Time nextQuarter(Time t)
{
    std::tm fields = localTime(t);
    fields.tm_mon += 3;
    return toTime(fields);
}

Time nextYear(Time t)
{
    std::tm fields = localTime(t);
    ++fields.tm_year;
    return toTime(fields);
}

Time previousYear(Time t)
{
    std::tm fields = localTime(t);
    --fields.tm_year;
    return toTime(fields);
}

// Adds elapsed hours, not clock hours. In Berlin one hour after 01:00 on 2024-03-31 is 03:00,
// whereas the functions above keep the clock time.
Time addHours(Time t, int hours)
{
    return t + Time(hours) * 3600;
}

int hourNumber(Time t)
{
    return localTime(t).tm_hour;
}

int monthNumber(Time t)
{
    return localTime(t).tm_mon + 1;
}

int quarterNumber(Time t)
{
    return localTime(t).tm_mon / 3 + 1;
}

int yearDayNumber(Time t)
{
    return localTime(t).tm_yday + 1;
}

int yearNumber(Time t)
{
    return localTime(t).tm_year + 1900;
}

bool isWeekendDay(Time t)
{
    return weekdayIndex(t, true) >= 5;
}

// Numbers weeks so that a week belongs to the year holding its fourth day, as ISO 8601 does for
// weeks from Monday. The first days of January can thus fall into week 52 or 53, the last of
// December into week 1. weekYearNumber gives the matching year.
int weekNumber(Time t, bool startsMonday)
{
    const Time newYear = yearStart(t);
    const int firstDay = weekdayIndex(newYear, startsMonday);
    // Days since the start of week 1. A year beginning on one of the first four weekdays has its
    // first day in week 1; otherwise week 1 starts later, hence the 7. For Friday 1 January 2021
    // this is 0 + 4 - 7 = -3, for the Monday after it 0.
    const int day = yearDayNumber(t) - 1 + firstDay - (firstDay <= 3 ? 0 : 7);
    if (day < 0) { // still in the last week of the year before
        // A year has 53 weeks if its first or its last day is the fourth of a week. The last day
        // of the year before was such a day if this year starts on the fifth.
        const bool longYear = firstDay == 4 || weekdayIndex(yearStart(newYear - 1), startsMonday) == 3;
        return longYear ? 53 : 52;
    }
    const int week = day / 7 + 1;
    if (day <= 360 || week < 53)
        return week;
    // Monday 30 December 2024 comes out as week 53 first. The year neither begins nor ends on a
    // Thursday, so the day belongs to week 1 of 2025.
    const bool longYear = firstDay == 3 || weekdayIndex(nextYear(newYear), startsMonday) == 4;
    return longYear ? 53 : 1;
}

// The month that holds the fourth day of the week `t` lies in, which can be the one before or
// after the month of `t`.
int weekMonthNumber(Time t, bool startsMonday)
{
    const int day = dayNumber(t);
    const int weekday = weekdayIndex(t, startsMonday);
    const int month = monthNumber(t);
    // Only the first three days can belong to the month before. Friday 1 March 2024 has 4 - 1 = 3,
    // its Thursday was 29 February, and the result is 2.
    if (day <= 3)
        return weekday - day < 3 ? month : (month == 1 ? 12 : month - 1);
    // The second before the next month starts lies on the last day, whatever the length of the
    // month.
    const int lastDay = dayNumber(nextMonth(monthStart(t)) - 1);
    if (day - weekday > lastDay - 3) // its Thursday lies in the next one
        return month == 12 ? 1 : month + 1;
    return month;
}

// Applies the rule of weekMonthNumber to the year: Friday 1 January 2021 gives 2020, and Monday 30
// December 2024 gives 2025.
int weekYearNumber(Time t, bool startsMonday)
{
    const int day = yearDayNumber(t);
    const int weekday = weekdayIndex(t, startsMonday);
    const int year = yearNumber(t);
    if (day < 4)
        return weekday - day >= 3 ? year - 1 : year;
    const int lastDay = yearDayNumber(nextYear(yearStart(t)) - 1);
    return day - weekday > lastDay - 3 ? year + 1 : year;
}

// The day of `t` counts as well: 1 on the last day of a month, 2 on the day before.
int remainingDaysInMonth(Time t)
{
    return stepsUntilChanged(t, nextDay, monthNumber);
}

// Counts how often this weekday still occurs, today included: 10 January gives 4, for the 10th,
// 17th, 24th and 31st.
int remainingWeeksInMonth(Time t)
{
    return stepsUntilChanged(t, nextWeek, monthNumber);
}

int remainingMonthsInYear(Time t)
{
    return stepsUntilChanged(t, nextMonth, yearNumber);
}

int remainingQuartersInYear(Time t)
{
    return stepsUntilChanged(t, nextQuarter, yearNumber);
}

int daysUntil(Time from, Time to)
{
    return stepsUntil(from, to, nextDay);
}

int weeksUntil(Time from, Time to)
{
    return stepsUntil(from, to, nextWeek);
}

int monthsUntil(Time from, Time to)
{
    return stepsUntil(from, to, nextMonth);
}

int quartersUntil(Time from, Time to)
{
    return stepsUntil(from, to, nextQuarter);
}

QString formatClockWithZone(Time t)
{
    return format(localTime(t), "%H:%M %Z");
}

QString formatIsoDate(Time t)
{
    return format(localTime(t), "%Y-%m-%d");
}

QString formatMonthYear(Time t)
{
    return format(localTime(t), "%b %Y");
}

QString formatWeekdayName(Time t)
{
    return format(localTime(t), "%A");
}

// The fields go to strftime without passing mktime, so nothing carries an overflowing month; it
// has to be 0 to 11.
QString monthAbbreviation(int month)
{
    std::tm fields = {};
    fields.tm_mon = month;
    fields.tm_mday = 1;
    return format(fields, "%b");
}

QString formatTimeCustom(Time t, const QString &format, bool local)
{
    if (t == 0)
        return QStringLiteral("undefined");
    std::tm fields = {};
    const time_t seconds = t;
    if (local)
        fields = localTime(t);
    else
        gmtime_r(&seconds, &fields);
    // Qualified because the parameter hides the function of the same name.
    return Quarn::format(fields, format.toLocal8Bit());
}

QDate toCalendarDate(Time t)
{
    const std::tm fields = localTime(t);
    return QDate(fields.tm_year + 1900, fields.tm_mon + 1, fields.tm_mday);
}

Time fromCalendarDate(const QDate &date)
{
    std::tm fields = {};
    fields.tm_year = date.year() - 1900;
    fields.tm_mon = date.month() - 1;
    fields.tm_mday = date.day();
    return toTime(fields);
}

// The seconds are split into clock fields instead of being added to midnight, so 30600 is 08:30
// even on a day when the clocks change. 86400 becomes hour 24, which mktime carries to the next
// midnight.
Time timeOfDayOn(Time t, int seconds)
{
    std::tm fields = localTime(t);
    fields.tm_hour = seconds / 3600;
    fields.tm_min = seconds / 60 % 60;
    fields.tm_sec = seconds % 60;
    return toTime(fields);
}

QString lookupTimeZone(const QString &zone)
{
    int hoursEast = 0;
    if (!fixedZone(zone, &hoursEast))
        return {};
    if (zone == QLatin1String("GMT") || zone == QLatin1String("UTC"))
        return QStringLiteral("GMT");
    // The C library counts westwards.
    return QStringLiteral("GMT%1%2:00").arg(hoursEast >= 0 ? QLatin1Char('-') : QLatin1Char('+')).arg(qAbs(hoursEast));
}

// Accepts the fixed zones of lookupTimeZone and the identifiers that Qt finds on the system.
// `error` is emptied on success.
bool isKnownTimeZone(const QString &zone, QString *error)
{
    const bool known = !lookupTimeZone(zone).isNull() || QTimeZone::isTimeZoneIdAvailable(zone.toUtf8());
    if (error)
        *error = known ? QString() : QStringLiteral("Illegal timezone '%1'").arg(zone);
    return known;
}

Time date2time(const QString &text, QString *error)
{
    QString ignored;
    QString &problem = error ? *error : ignored;
    problem.clear();

    // Hours and minutes come together; seconds and zone need them. A group that didn't take part
    // reads as an empty text and converts to 0, so a bare date means midnight.
    static const QRegularExpression form(
        QStringLiteral("^(-?\\d+)-(-?\\d+)-(-?\\d+)(?:-(-?\\d+):(-?\\d+)(?::(-?\\d+))?(?:-(\\S{1,63}))?)?$"));
    const QRegularExpressionMatch match = form.match(text);
    if (!match.hasMatch()) {
        problem = QStringLiteral("Illegal date: %1").arg(text);
        return 0;
    }
    const QString zone = match.captured(7);
    int hoursEast = 0;
    // Fixed offsets only: a name such as Europe/Berlin is refused here, though isKnownTimeZone may
    // accept it.
    if (!zone.isEmpty() && !fixedZone(zone, &hoursEast)) {
        problem = QStringLiteral("Illegal timezone %1").arg(zone);
        return 0;
    }
    int values[std::size(fieldRanges)];
    for (size_t i = 0; i < std::size(fieldRanges); ++i) {
        values[i] = match.captured(int(i) + 1).toInt();
        if (values[i] < fieldRanges[i].first || values[i] > fieldRanges[i].last) {
            problem = QLatin1String(fieldRanges[i].error);
            return 0;
        }
    }
    std::tm fields = {};
    fields.tm_year = values[0] - 1900;
    fields.tm_mon = values[1] - 1;
    fields.tm_mday = values[2];
    fields.tm_hour = values[3];
    fields.tm_min = values[4];
    fields.tm_sec = values[5];
    // Without a zone the fields are local time. With one they are read as UTC and moved by the
    // offset: 08:30 CET becomes 07:30 UTC.
    return zone.isEmpty() ? toTime(fields) : timegm(&fields) - Time(hoursEast) * 3600;
}

bool looksLikeMarkup(const QString &text)
{
    bool open = false, found = false;
    for (const QChar c : text) {
        if (c == QLatin1Char('<') || c == QLatin1Char('>')) {
            // True for a second "<" in a row and for a ">" with nothing open, so brackets have to
            // alternate: "<b>" passes, "a > b" and "<<b>>" don't.
            if (open == (c == QLatin1Char('<')))
                return false;
            open = !open;
            found = true;
        }
    }
    return found && !open;
}
}
