// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Interval.h"

#include <QDate>
#include <QString>

/*
 * The calendar of the engine, in the local time of the process.
 *
 * No function here keeps anything, so that two projects can be scheduled at once. Clock times
 * survive daylight saving: the next day of 08:00 is 08:00, 23 to 25 hours later.
 */
namespace Quarn
{
/// The local calendar fields of a time; those of 1970 for a negative one.
std::tm localTime(Time t);
/// The time of calendar fields, of which any may be out of range.
Time toTime(std::tm fields);
Time toMidnight(std::tm fields);
/// As `strftime` writes it.
QString format(const std::tm &fields, const QByteArray &format);

Time hourStart(Time t);
Time dayStart(Time t);
Time weekStart(Time t, bool startsMonday);
Time monthStart(Time t);
Time quarterStart(Time t);
Time yearStart(Time t);

Time nextDay(Time t);
Time previousDay(Time t);
Time nextWeek(Time t);
Time previousWeek(Time t);
/// Days beyond the end of the next month run over into the one behind: 31 January gives 2 or 3 March.
Time nextMonth(Time t);
Time nextQuarter(Time t);
Time nextYear(Time t);
Time previousYear(Time t);
Time addHours(Time t, int hours);

int secondsIntoDay(Time t);
int hourNumber(Time t);
int dayNumber(Time t);
int monthNumber(Time t);
int quarterNumber(Time t);
/// 0 is Monday when weeks start on Monday, else Sunday.
int weekdayIndex(Time t, bool startsMonday);
int yearDayNumber(Time t);
int yearNumber(Time t);
bool isWeekendDay(Time t);

int weekNumber(Time t, bool startsMonday);
int weekMonthNumber(Time t, bool startsMonday);
int weekYearNumber(Time t, bool startsMonday);

int remainingDaysInMonth(Time t);
int remainingWeeksInMonth(Time t);
int remainingMonthsInYear(Time t);
int remainingQuartersInYear(Time t);
int daysUntil(Time from, Time to);
int weeksUntil(Time from, Time to);
int monthsUntil(Time from, Time to);
int quartersUntil(Time from, Time to);

QString formatTimeWithZone(Time t); ///< 2012-03-05 08:00:00 CET
QString formatTimeWithOffset(Time t); ///< 2012-03-05-08:00:00-+0100
QString formatLocaleTime(Time t); ///< as people here write it
QString formatClockWithZone(Time t);
QString formatIsoDate(Time t);
QString formatMonthYear(Time t);
QString formatWeekdayName(Time t);
QString monthAbbreviation(int month); ///< 0 is January
/// Any strftime format; "undefined" for time 0.
QString formatTimeCustom(Time t, const QString &format, bool local);

QDate toCalendarDate(Time t);
Time fromCalendarDate(const QDate &date);
/// The clock time `seconds` after midnight, on the day of `t`.
Time timeOfDayOn(Time t, int seconds);

/// The value of the variable TZ for a zone as people write it ("+0100", "CET"); null if it isn't one of those.
QString lookupTimeZone(const QString &zone);
/// Whether the system has rules for a zone. If not, `error` says so.
bool isKnownTimeZone(const QString &zone, QString *error = nullptr);
/// Reads "2012-06-01-08:30:00-CET", with or without seconds, zone and clock time. 0 and an `error` if it can't.
Time date2time(const QString &text, QString *error = nullptr);

/// Whether each "<" of a text is closed by a ">", and there is at least one such pair.
bool looksLikeMarkup(const QString &text);
}
