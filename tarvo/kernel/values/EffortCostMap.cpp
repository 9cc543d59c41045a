// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EffortCostMap.h"

namespace Mondrel
{
void EffortCostMap::add(const QDate &date, const Duration &effort, double cost)
{
    EffortCost &day = (*this)[date];
    day.effort += effort;
    day.cost += cost;
}

EffortCostMap &EffortCostMap::operator+=(const EffortCostMap &other)
{
    for (auto day = other.cbegin(); day != other.cend(); ++day)
        add(day.key(), day->effort, day->cost);
    return *this;
}

EffortCost EffortCostMap::total() const
{
    return isEmpty() ? EffortCost() : upTo(lastKey());
}

EffortCost EffortCostMap::upTo(const QDate &date) const
{
    EffortCost sum;
    for (auto day = cbegin(); day != cend() && day.key() <= date; ++day) {
        sum.effort += day->effort;
        sum.cost += day->cost;
    }
    return sum;
}
}
