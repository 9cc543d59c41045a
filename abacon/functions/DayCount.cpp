// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DayCount.h"

#include "FinancialMath.h"

#include <algorithm>

namespace Orvanta::Abacon::Functions
{
static bool endsFebruary(const QDate &date)
{
    return date.month() == 2 && date.day() == date.daysInMonth();
}

/// The days between two months of 30 days each, from one day to the other.
static int daysBetween(const QDate &start, int startDay, const QDate &end, int endDay)
{
    return 360 * (end.year() - start.year()) + 30 * (end.month() - start.month()) + endDay - startDay;
}

int days360(const QDate &start, const QDate &end)
{
    const int startDay = endsFebruary(start) ? 30 : std::min(start.day(), 30);
    return daysBetween(start, startDay, end, startDay == 30 ? std::min(end.day(), 30) : end.day());
}

/// Unlike DAYS360 from the end of one February to that of another in full years, and to a 31st as such.
static int daysOfBond(const QDate &start, const QDate &end)
{
    if (endsFebruary(start))
        return daysBetween(start, 30, end, endsFebruary(end) ? 30 : end.day());
    return days360(start, end);
}

int DayCount::days(const QDate &start, const QDate &end) const
{
    if (m_basis == 0)
        return daysOfBond(start, end);
    return m_basis == 4 ? Abacon::days360(start, end, true) : int(start.daysTo(end));
}

Number DayCount::daysInYear(const QDate &start) const
{
    return isValid() ? daysPerYear(start, m_basis) : 360;
}

Number DayCount::yearFraction(const QDate &start, const QDate &end) const
{
    if (m_basis != 1)
        return days(start, end) / daysInYear(start);

    // The year that begins on 29 February ends on the 28th.
    const bool isFromLeapDay = start.month() == 2 && start.day() == 29;
    return isFromLeapDay && end <= start.addYears(1) ? start.daysTo(end) / 366.0 : yearFrac(start, start, end, m_basis);
}
}
