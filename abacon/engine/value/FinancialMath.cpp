// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FinancialMath.h"

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
// Counts days and parts of a year by the chosen basis, raises numbers near one to a power and
// averages the payment times of a bond. duration() takes its time span from yearFrac(), which
// divides real days by a length of the year or calls days360(). Nothing is kept between calls.
static int monthsBetween(int month1, int year1, int month2, int year2)
{
    return (year2 - year1) * 12 + month2 - month1;
}

static bool isLastOfFebruary(int day, int month, bool isLeapYear)
{
    return month == 2 && (day == 29 || (day == 28 && !isLeapYear));
}

int daysPerYear(const QDate &date, int basis)
{
    switch (basis) {
    case 0:
    case 2:
    case 4:
        return 360;
    case 1:
        return QDate::isLeapYear(date.year()) ? 366 : 365;
    case 3:
        return 365;
    default:
        return -1;
    }
}

int daysBetweenDates(const QDate &date1, const QDate &date2, int basis)
{
    if (basis < 0 || basis > 4)
        return -1;
    if (basis >= 1 && basis <= 3)
        return int(date1.daysTo(date2));

    // From 31 January to 1 March 2011: 2 * 30 + 1 - 31 = 30. Unlike in days360(), a 31st is not
    // cut to 30.
    const int days = monthsBetween(date1.month(), date1.year(), date2.month(), date2.year()) * 30 + date2.day() - date1.day();
    const bool leavesFebruary = date1.month() == 2 && date2.month() != 2 && date1.year() == date2.year();
    if (basis == 4 || !leavesFebruary)
        return days;
    // 15 February to 15 March 2011 is 30 - 2 = 28 days, in a leap year 29.
    return days - (QDate::isLeapYear(date1.year()) ? 1 : 2);
}

int days360(int day1, int month1, int year1, bool leapYear1, int day2, int month2, int year2, bool leapYear2, bool usaMethod)
{
    if (!usaMethod) {
        day1 = std::min(day1, 30);
        day2 = std::min(day2, 30);
    } else if (day1 >= 30) {
        // The American method cuts the end day only if the start is a 30th or 31st: 29 January to
        // 31 March is 62 days, but 61 in the European one.
        day1 = 30;
        day2 = std::min(day2, 30);
    } else if (isLastOfFebruary(day1, month1, leapYear1)) {
        // The last of February counts as a 30th, so 28 February to 31 March 2011 is 30 + 31 - 30 =
        // 31.
        day1 = 30;
        if (isLastOfFebruary(day2, month2, leapYear2))
            day2 = 30;
    }
    return monthsBetween(month1, year1, month2, year2) * 30 + day2 - day1;
}

int days360(const QDate &date1, const QDate &date2, bool european)
{
    return days360(date1.day(), date1.month(), date1.year(), QDate::isLeapYear(date1.year()),
                   date2.day(), date2.month(), date2.year(), QDate::isLeapYear(date2.year()), !european);
}

/// Within a year its own length counts, over several years their average.
static double actualYearLength(const QDate &start, const QDate &end)
{
    const QDate yearLater(start.year() + 1, start.month(), start.day());
    if (!yearLater.isValid() || yearLater < end) { // a year after 29 February is no date
        double days = 0.0;
        for (int year = start.year(); year <= end.year(); ++year)
            days += QDate::isLeapYear(year) ? 366.0 : 365.0;
        // All calendar years touched count in full: 1 January 2011 to 1 January 2013 gives 1096 /
        // 3.
        return days / (end.year() - start.year() + 1);
    }
    // Either condition is enough by itself: a start in January of a leap year gives 366 even if
    // the end comes before the leap day.
    const bool startsBeforeLeapDay = QDate::isLeapYear(start.year()) && start.month() <= 2;
    const bool endsFromLeapDay = QDate::isLeapYear(end.year()) && end >= QDate(end.year(), 2, 29);
    return startsBeforeLeapDay || endsFromLeapDay ? 366.0 : 365.0;
}

double yearFrac(const QDate &, const QDate &startDate, const QDate &endDate, int basis)
{
    const QDate start = std::min(startDate, endDate);
    const QDate end = std::max(startDate, endDate);
    switch (basis) {
    case 1:
        return start.daysTo(end) / actualYearLength(start, end);
    case 2:
        return start.daysTo(end) / 360.0;
    case 3:
        return start.daysTo(end) / 365.0;
    default:
        // An unknown basis is counted like 0.
        return days360(start, end, basis == 4) / 360.0;
    }
}

double pow1p(const double &x, const double &y)
{
    // 1 + 1e-17 rounds to 1, which log1p() avoids. Below -1 there is no real logarithm, so pow()
    // has to take over.
    return std::abs(x) > 0.5 ? std::pow(1.0 + x, y) : std::exp(std::log1p(x) * y);
}

double pow1pm1(const double &x, const double &y)
{
    // At -1 the logarithm is infinite, and times a `y` of 0 it would give NaN.
    return x <= -1.0 ? std::pow(1.0 + x, y) - 1.0 : std::expm1(std::log1p(x) * y);
}

double duration(const QDate &refDate, const QDate &settlement, const QDate &maturity, const double &coupon, const double &yield,
                const int &frequency, const int &basis, const double &numOfCoupons)
{
    const double payment = coupon * (100.0 / frequency);
    const double growth = yield / frequency + 1.0;
    // Shifts all payments so that the last falls on maturity: two yearly periods with 0.5 coupons
    // give 1.5.
    const double offset = yearFrac(refDate, settlement, maturity, basis) * frequency - numOfCoupons;

    double weighted = 0.0;
    double worth = 0.0;
    const auto pay = [&](double amount, double period) {
        const double grown = std::pow(growth, period);
        weighted += amount * period / grown;
        worth += amount / grown;
    };
    // The last coupon is left to the line below, which adds the 100 paid back.
    for (double i = 1.0; i < numOfCoupons; ++i)
        pay(payment, i + offset);
    pay(payment + 100.0, numOfCoupons + offset);
    // The quotient is in periods; dividing by the frequency makes it years.
    return weighted / worth / frequency;
}
}
