// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "DayCount.h"

#include <cmath>
#include <set>

namespace Orvanta::Abacon::Functions
{
/// Not valid where the calendar ends.
static QDate monthsFrom(const QDate &date, qint64 months)
{
    return std::abs(months) <= 12 * latestYear ? date.addMonths(int(months)) : QDate();
}

// Made of numbers and texts

/// Months and days beyond their range run on: 30 February is a day in March.
static Value date(const Call &call, int year, int month, int day)
{
    const int firstShortYear = call.settings()->referenceYear(); // two digits mean one of the hundred years from here on
    if (year >= 0 && year < 100)
        year += firstShortYear - firstShortYear % 100 + (year < firstShortYear % 100 ? 100 : 0);
    return year < 0 || year > latestYear ? Value::errorVALUE() : toValue(call, monthsFrom(QDate(year, 1, 1), qint64(month) - 1).addDays(qint64(day) - 1));
}

static Value time(Number hours, Number minutes, Number seconds)
{
    const Number days = (std::trunc(hours) * 3600.0 + std::trunc(minutes) * 60.0 + std::trunc(seconds)) / 86400.0;
    Value time(days - std::floor(days));
    time.setFormat(Value::Format::Time);
    return days < 0.0 ? Value::errorNUM() : time;
}

static Value today(const Call &call)
{
    return Value(QDate::currentDate(), call.settings());
}

static Value now(const Call &call)
{
    return Value(QDateTime::currentDateTime(), call.settings());
}

static Value dateValue(const Call &call, QString text)
{
    bool ok = false;
    const Value date = call.converter().asDate(Value(text), &ok);
    return ok ? Value(date.asInteger()) : Value::errorVALUE();
}

static Value timeValue(const Call &call, QString text)
{
    bool ok = false;
    const Number time = call.converter().asTime(Value(text), &ok).asFloat();
    return ok ? Value(time - std::floor(time)) : Value::errorVALUE();
}

// Their parts

static int year(QDate date)
{
    return date.year();
}

static int month(QDate date)
{
    return date.month();
}

static int day(QDate date)
{
    return date.day();
}

/// The seconds since midnight; a last bit that is missing doesn't make 11:59:59 of noon.
static int secondsOfDay(Number number)
{
    return int(std::llround((number - std::floor(number)) * 86400.0) % 86400);
}

static int hour(Number time)
{
    return secondsOfDay(time) / 3600;
}

static int minute(Number time)
{
    return secondsOfDay(time) / 60 % 60;
}

static int second(Number time)
{
    return secondsOfDay(time) % 60;
}

static Value weekday(QDate date, std::optional<int> type)
{
    const int monday = date.dayOfWeek(); // 1 … 7
    const int kind = type.value_or(1);
    if (kind == 1)
        return Value(monday % 7 + 1);
    if (kind == 2)
        return Value(monday);
    if (kind == 3)
        return Value(monday - 1);
    return kind >= 11 && kind <= 17 ? Value((monday - (kind - 10) + 7) % 7 + 1) : Value::errorNUM();
}

/// Weeks from Monday or another day on, the first with most of its days in the year.
static int isoWeek(const QDate &date, int firstDay = Qt::Monday)
{
    const QDate middle = date.addDays(3 - (date.dayOfWeek() - firstDay + 7) % 7);
    return (middle.dayOfYear() - 1) / 7 + 1;
}

/// Weeks counted from the one with 1 January; `type` tells their first day.
static Value week(QDate date, std::optional<int> type)
{
    const int kind = type.value_or(1);
    if (kind == 21 || kind == 150)
        return Value(isoWeek(date));
    const int firstDay = kind == 1 || kind == 17 ? 7 : (kind == 2 ? 1 : qMax(kind, 10) - 10);
    if (firstDay < 1 || firstDay > 7)
        return Value::errorNUM();
    const QDate firstDate(1899, 12, 31); // day 1, from which others count as from 1 January 1900
    const QDate newYear = date == firstDate ? date : QDate(date.year(), 1, 1);
    const int offset = (newYear.dayOfWeek() - firstDay + 7) % 7;
    return Value(int(newYear.daysTo(date) + offset) / 7 + 1);
}

/// Older workbooks ask for weeks from Sunday on by mode 1.
static int isoWeekFunction(QDate date, std::optional<int> mode)
{
    return isoWeek(date, mode.value_or(2) == 1 ? Qt::Sunday : Qt::Monday);
}

static int weeksInYear(QDate date)
{
    return QDate(date.year(), 12, 28).weekNumber(); // always in the last week
}

static int daysInMonth(QDate date)
{
    return date.daysInMonth();
}

static int daysInYear(QDate date)
{
    return date.daysInYear();
}

/// A number, since documents compare it with 1.
static int isLeapYear(QDate date)
{
    return QDate::isLeapYear(date.year());
}

// Between two dates

static Number days(Number end, Number start)
{
    return std::floor(end) - std::floor(start);
}

static int daysOf360(QDate start, QDate end, std::optional<bool> isEuropean)
{
    return isEuropean.value_or(false) ? DayCount(4).days(start, end) : days360(start, end);
}

static Value yearFraction(QDate start, QDate end, std::optional<int> basis)
{
    const DayCount count(basis.value_or(0));
    return count.isValid() ? Value(start < end ? count.yearFraction(start, end) : count.yearFraction(end, start)) : Value::errorNUM();
}

static int fullMonths(const QDate &start, const QDate &end)
{
    const int months = 12 * (end.year() - start.year()) + end.month() - start.month();
    return end.day() < start.day() ? months - 1 : months;
}

static Value dateDifference(QDate start, QDate end, QString unit)
{
    if (start > end)
        return Value::errorNUM();
    unit = unit.toLower();
    const int months = fullMonths(start, end);
    if (unit == "d")
        return Value(start.daysTo(end));
    if (unit == "m")
        return Value(months);
    if (unit == "y")
        return Value(months / 12);
    if (unit == "ym")
        return Value(months % 12);
    if (unit == "md")
        return Value(start.addMonths(months).daysTo(end));
    if (unit == "yd")
        return Value(start.addYears(months / 12).daysTo(end));
    return Value::errorNUM();
}

/// In full weeks, months and years (mode 0), or in those of the calendar.
static int weeksBetween(QDate start, QDate end, std::optional<int> mode)
{
    const qint64 shift = mode.value_or(0) == 0 ? 0 : start.dayOfWeek() - end.dayOfWeek();
    return int((start.daysTo(end) + shift) / 7);
}

static int monthsBetween(QDate start, QDate end, std::optional<int> mode)
{
    if (mode.value_or(0) != 0)
        return 12 * (end.year() - start.year()) + end.month() - start.month();
    return start <= end ? fullMonths(start, end) : -fullMonths(end, start);
}

static int yearsBetween(QDate start, QDate end, std::optional<int> mode)
{
    return mode.value_or(0) == 0 ? monthsBetween(start, end, 0) / 12 : end.year() - start.year();
}

// Moved dates

static QDate addMonths(QDate date, int months)
{
    return monthsFrom(date, months);
}

static QDate endOfMonth(QDate date, int months)
{
    const QDate month = monthsFrom(date, months);
    return QDate(month.year(), month.month(), month.daysInMonth());
}

static Value easterSunday(const Call &call, int year)
{
    if (year > latestYear)
        return Value::errorVALUE();
    if (year < 100)
        year += year < 30 ? 2000 : 1900;
    // The anonymous Gregorian algorithm
    const int a = year % 19;
    const int b = year / 100;
    const int c = year % 100;
    const int h = (19 * a + b - b / 4 - (b - (b + 8) / 25 + 1) / 3 + 15) % 30;
    const int l = (32 + 2 * (b % 4) + 2 * (c / 4) - h - c % 4) % 7;
    const int m = (a + 11 * h + 22 * l) / 451;
    const int day = h + l - 7 * m + 114;
    return toValue(call, QDate(year, day / 31, day % 31 + 1));
}

// Working days

namespace
{
/// Weekends and holidays.
class Calendar
{
public:
    Calendar(const Call &call, const std::optional<Numbers> &holidays)
    {
        for (Number holiday : holidays.value_or(Numbers()))
            m_holidays.insert(call.settings()->referenceDate().addDays(qint64(std::floor(holiday))));
    }

    /// "0000011" from Monday on, or the numbers that stand for the usual weekends. False if it is neither.
    bool setWeekend(const Value &weekend)
    {
        const QString text = weekend.asString();
        if (weekend.isString()) {
            for (int i = 0; i < 7; ++i)
                m_isFree[i] = text.mid(i, 1) == "1";
            return text.length() == 7 && text.count('0') + text.count('1') == 7;
        }
        const int number = weekend.isEmpty() ? 1 : int(weekend.asInteger());
        const bool isPair = number >= 1 && number <= 7;
        if (!isPair && (number < 11 || number > 17))
            return false;
        for (int i = 0; i < 7; ++i)
            m_isFree[i] = isPair ? i == (number + 4) % 7 || i == (number + 5) % 7 : i == (number - 11 + 6) % 7;
        return true;
    }

    bool hasWorkdays() const { return std::count(std::begin(m_isFree), std::end(m_isFree), false) > 0; }
    bool isWorkday(const QDate &date) const { return !m_isFree[date.dayOfWeek() - 1] && m_holidays.count(date) == 0; }

    int workdays(QDate start, QDate end) const
    {
        const int sign = start > end ? -1 : 1;
        if (sign < 0)
            std::swap(start, end);
        const int free = int(std::count(std::begin(m_isFree), std::end(m_isFree), true));
        const qint64 weeks = (start.daysTo(end) + 1) / 7;
        qint64 count = weeks * (7 - free);
        for (QDate date = start.addDays(weeks * 7); date <= end; date = date.addDays(1))
            count += !m_isFree[date.dayOfWeek() - 1];
        for (const QDate &holiday : m_holidays)
            count -= holiday >= start && holiday <= end && !m_isFree[holiday.dayOfWeek() - 1];
        return sign * int(count);
    }

    QDate after(QDate date, int workdays) const
    {
        const int step = workdays < 0 ? -1 : 1;
        while (workdays != 0 && date.isValid() && date.year() > 0 && date.year() < 10000) {
            date = date.addDays(step);
            if (isWorkday(date))
                workdays -= step;
        }
        return workdays == 0 ? date : QDate();
    }

private:
    bool m_isFree[7] = {false, false, false, false, false, true, true};
    std::set<QDate> m_holidays;
};
}

static int workdaysBetween(const Call &call, QDate start, QDate end, std::optional<Numbers> holidays)
{
    return Calendar(call, holidays).workdays(start, end);
}

static Value workdaysBetweenWithWeekend(const Call &call, QDate start, QDate end, std::optional<Value> weekend, std::optional<Numbers> holidays)
{
    Calendar calendar(call, holidays);
    return calendar.setWeekend(weekend.value_or(Value())) ? Value(calendar.workdays(start, end)) : Value::errorNUM();
}

static QDate workday(const Call &call, QDate start, int days, std::optional<Numbers> holidays)
{
    return Calendar(call, holidays).after(start, days);
}

static Value workdayWithWeekend(const Call &call, QDate start, int days, std::optional<Value> weekend, std::optional<Numbers> holidays)
{
    Calendar calendar(call, holidays);
    return calendar.setWeekend(weekend.value_or(Value())) && calendar.hasWorkdays() ? toValue(call, calendar.after(start, days)) : Value::errorNUM();
}

Table dateFunctions()
{
    return {
        entry<date>("DATE"),
        entry<dateDifference>("DATEDIF"),
        entry<dateValue>("DATEVALUE"),
        entry<day>("DAY"),
        entry<days>("DAYS"),
        entry<daysOf360>("DAYS360"),
        entry<daysInMonth>("DAYSINMONTH", "ORG.OPENOFFICE.DAYSINMONTH"),
        entry<daysInYear>("DAYSINYEAR", "ORG.OPENOFFICE.DAYSINYEAR"),
        entry<easterSunday>("EASTERSUNDAY", "ORG.OPENOFFICE.EASTERSUNDAY"),
        entry<addMonths>("EDATE"),
        entry<endOfMonth>("EOMONTH"),
        entry<hour>("HOUR"),
        entry<isLeapYear>("ISLEAPYEAR", "ORG.OPENOFFICE.ISLEAPYEAR"),
        entry<isoWeekFunction>("ISOWEEKNUM"),
        entry<minute>("MINUTE"),
        entry<month>("MONTH"),
        entry<monthsBetween>("MONTHS", "ORG.OPENOFFICE.MONTHS"),
        entry<workdaysBetween>("NETWORKDAYS"),
        entry<workdaysBetweenWithWeekend>("NETWORKDAYS.INTL", "COM.MICROSOFT.NETWORKDAYS.INTL"),
        entry<now>("NOW", ChangesByItself),
        entry<second>("SECOND"),
        entry<time>("TIME"),
        entry<timeValue>("TIMEVALUE"),
        entry<today>("TODAY", ChangesByItself),
        entry<weekday>("WEEKDAY"),
        entry<week>("WEEKNUM"),
        entry<weeksBetween>("WEEKS", "ORG.OPENOFFICE.WEEKS"),
        entry<weeksInYear>("WEEKSINYEAR", "ORG.OPENOFFICE.WEEKSINYEAR"),
        entry<workday>("WORKDAY"),
        entry<workdayWithWeekend>("WORKDAY.INTL", "COM.MICROSOFT.WORKDAY.INTL"),
        entry<year>("YEAR"),
        entry<yearFraction>("YEARFRAC"),
        entry<yearsBetween>("YEARS", "ORG.OPENOFFICE.YEARS"),
    };
}
}
