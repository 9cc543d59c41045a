// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StandardWorktime.h"

namespace Mondrel
{
QList<double> StandardWorktime::scales() const
{
    const auto ratio = [](const Duration &large, const Duration &small) {
        return small > Duration() ? double(large.milliseconds()) / small.milliseconds() : 1;
    };
    return {ratio(m_year, m_month), ratio(m_month, m_week), ratio(m_week, m_day), m_day.toDouble(Duration::Unit_Hour), 60, 60, 1000};
}

bool StandardWorktime::operator==(const StandardWorktime &other) const
{
    return m_year == other.m_year && m_month == other.m_month && m_week == other.m_week && m_day == other.m_day;
}
}
