// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DayCount.h"

namespace Orvanta::Abacon::Functions
{
static int days30(const QDate &start, const QDate &end, int startDay, int endDay)
{
    return 360 * (end.year() - start.year()) + 30 * (end.month() - start.month()) + endDay - startDay;
}

static bool isLastOfFebruary(const QDate &date)
{
    return date.month() == 2 && date.day() == date.daysInMonth();
}

int DayCount::american30(QDate start, QDate end)
{
    int startDay = start.day();
    int endDay = end.day();
    if (isLastOfFebruary(start)) {
        if (isLastOfFebruary(end))
            endDay = 30;
        startDay = 30;
    }
    startDay = qMin(startDay, 30);
    if (endDay == 31 && startDay == 30)
        endDay = 30;
    return days30(start, end, startDay, endDay);
}

int DayCount::european30(const QDate &start, const QDate &end)
{
    return days30(start, end, qMin(start.day(), 30), qMin(end.day(), 30));
}

int DayCount::days(const QDate &start, const QDate &end) const
{
    if (m_basis == 0)
        return american30(start, end);
    return m_basis == 4 ? european30(start, end) : int(start.daysTo(end));
}

Number DayCount::daysInYear(const QDate &start) const
{
    if (m_basis == 1)
        return start.daysInYear();
    return m_basis == 3 ? 365.0 : 360.0;
}

Number DayCount::yearFraction(const QDate &start, const QDate &end) const
{
    if (m_basis != 1)
        return days(start, end) / daysInYear(start);

    // Within a year its own length counts, over several years their average.
    Number length = 0.0;
    if (end <= start.addYears(1)) {
        const QDate leapDay(QDate::isLeapYear(start.year()) ? start.year() : end.year(), 2, 29);
        length = leapDay.isValid() && start <= leapDay && leapDay <= end ? 366.0 : 365.0;
        if (start.year() == end.year())
            length = start.daysInYear();
    } else {
        for (int year = start.year(); year <= end.year(); ++year)
            length += QDate(year, 1, 1).daysInYear();
        length /= end.year() - start.year() + 1;
    }
    return Number(start.daysTo(end)) / length;
}
}
