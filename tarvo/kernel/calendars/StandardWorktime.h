// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Duration.h"

#include <QList>

namespace Mondrel
{
/// How much work a day, a week, a month and a year stand for in estimates.
class MONDRELKERNEL_EXPORT StandardWorktime
{
public:
    Duration year() const { return m_year; }
    void setYear(const Duration &year) { m_year = year; }
    Duration month() const { return m_month; }
    void setMonth(const Duration &month) { m_month = month; }
    Duration week() const { return m_week; }
    void setWeek(const Duration &week) { m_week = week; }
    Duration day() const { return m_day; }
    void setDay(const Duration &day) { m_day = day; }

    /// Factors between neighbouring units, the largest first: 10, 4.4, 5, 8, 60, 60, 1000.
    QList<double> scales() const;

    bool operator==(const StandardWorktime &other) const;

private:
    Duration m_year{1760.0, Duration::Unit_Hour};
    Duration m_month{176.0, Duration::Unit_Hour};
    Duration m_week{40.0, Duration::Unit_Hour};
    Duration m_day{8.0, Duration::Unit_Hour};
};
}
