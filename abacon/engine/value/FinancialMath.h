// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QDate>

/**
 * What modules with functions for dates and money build on.
 *
 * A basis says how days are counted: 0 American months of 30 days, 1 as they are, 2 real days over 360,
 * 3 real days over 365, 4 European months of 30 days.
 */
namespace Orvanta::Abacon
{
/// -1 for an unknown basis.
ABACONODF_EXPORT int daysPerYear(const QDate &date, int basis);

/// Negative when `date2` is earlier; -1 for an unknown basis.
ABACONODF_EXPORT int daysBetweenDates(const QDate &date1, const QDate &date2, int basis);

/// The days between two dates when each month has 30.
ABACONODF_EXPORT int days360(int day1, int month1, int year1, bool leapYear1, int day2, int month2, int year2, bool leapYear2, bool usaMethod);
ABACONODF_EXPORT int days360(const QDate &date1, const QDate &date2, bool european);

/// The part of a year between two dates, in whichever order. `refDate` has no influence.
ABACONODF_EXPORT double yearFrac(const QDate &refDate, const QDate &startDate, const QDate &endDate, int basis);

/// (1 + x)^y, exact for a small `x` too.
ABACONODF_EXPORT double pow1p(const double &x, const double &y);
/// (1 + x)^y - 1, exact for a small `x` too.
ABACONODF_EXPORT double pow1pm1(const double &x, const double &y);

/// For how many years the money in a bond is bound on average (Macaulay's duration). `refDate` has no influence.
ABACONODF_EXPORT double duration(const QDate &refDate, const QDate &settlement, const QDate &maturity, const double &coupon, const double &yield,
                                 const int &frequency, const int &basis, const double &numOfCoupons);
}
