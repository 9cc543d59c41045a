// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EarnedValue.h"

#include "Node.h"

#include <algorithm>

namespace Mondrel
{
EarnedValue::EarnedValue(const Node &node, long schedule)
{
    const EffortCostMap scheduled = node.bcwsPrDay(schedule);
    const bool inMoney = scheduled.total().cost > 0;
    m_scheduled = totals(scheduled, inMoney);
    m_performed = totals(node.bcwpPrDay(schedule), inMoney);
    m_actual = totals(node.acwp(schedule), inMoney);
}

EarnedValue::Totals EarnedValue::totals(const EffortCostMap &days, bool inMoney)
{
    Totals totals;
    totals.reserve(size_t(days.size()));
    EffortCost sum;
    for (auto day = days.cbegin(); day != days.cend(); ++day) {
        sum.effort += day->effort;
        sum.cost += day->cost;
        totals.push_back({day.key(), inMoney ? sum.cost : sum.effort.toDouble()});
    }
    return totals;
}

double EarnedValue::upTo(const QDate &day, const Totals &totals)
{
    const auto next = std::upper_bound(totals.cbegin(), totals.cend(), day, [](const QDate &day, const Total &total) { return day < total.day; });
    return next == totals.cbegin() ? 0 : std::prev(next)->sum;
}

EarnedValue::Sums EarnedValue::upTo(const QDate &day) const
{
    return {upTo(day, m_scheduled), upTo(day, m_performed), upTo(day, m_actual)};
}

QDate EarnedValue::first() const
{
    QDate first;
    for (const Totals *totals : {&m_scheduled, &m_performed, &m_actual}) {
        if (!totals->empty() && (!first.isValid() || totals->front().day < first))
            first = totals->front().day;
    }
    return first;
}

QDate EarnedValue::last() const
{
    return m_scheduled.empty() ? lastReport() : qMax(m_scheduled.back().day, lastReport());
}

QDate EarnedValue::lastReport() const
{
    QDate last;
    for (const Totals *totals : {&m_performed, &m_actual}) {
        if (!totals->empty() && (!last.isValid() || totals->back().day > last))
            last = totals->back().day;
    }
    return last;
}
}
