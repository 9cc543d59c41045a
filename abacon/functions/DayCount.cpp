// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DayCount.h"

#include "FinancialMath.h"

namespace Orvanta::Abacon::Functions
{
/// From the end of February to a 31st, that day counts as the 30th.
static int american30(const QDate &start, const QDate &end)
{
    const bool isFromEndOfFebruary = start.month() == 2 && start.day() == start.daysInMonth();
    return days360(start, isFromEndOfFebruary && end.day() == 31 ? end.addDays(-1) : end, false);
}

int DayCount::days(const QDate &start, const QDate &end) const
{
    if (m_basis == 0)
        return american30(start, end);
    return m_basis == 4 ? days360(start, end, true) : int(start.daysTo(end));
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
