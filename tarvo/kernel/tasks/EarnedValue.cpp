// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EarnedValue.h"

#include "Node.h"

namespace Mondrel
{
EarnedValue::EarnedValue(const Node &node, long schedule)
    : m_scheduled(node.bcwsPrDay(schedule))
    , m_performed(node.bcwpPrDay(schedule))
    , m_actual(node.acwp(schedule))
    , m_inMoney(m_scheduled.total().cost > 0)
{
}

EarnedValue::Sums EarnedValue::upTo(const QDate &day) const
{
    const auto value = [&](const EffortCostMap &days) {
        const EffortCost sum = days.upTo(day);
        return m_inMoney ? sum.cost : sum.effort.toDouble();
    };
    Sums sums;
    sums.scheduled = value(m_scheduled);
    sums.performed = value(m_performed);
    sums.actual = value(m_actual);
    return sums;
}

QDate EarnedValue::first() const
{
    QDate first;
    for (const EffortCostMap *days : {&m_scheduled, &m_performed, &m_actual}) {
        if (!days->isEmpty() && (!first.isValid() || days->firstKey() < first))
            first = days->firstKey();
    }
    return first;
}

QDate EarnedValue::last() const
{
    return m_scheduled.isEmpty() ? lastReport() : qMax(m_scheduled.lastKey(), lastReport());
}

QDate EarnedValue::lastReport() const
{
    QDate last;
    for (const EffortCostMap *days : {&m_performed, &m_actual}) {
        if (!days->isEmpty() && (!last.isValid() || days->lastKey() > last))
            last = days->lastKey();
    }
    return last;
}
}
