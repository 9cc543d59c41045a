// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Duration.h"

#include <QDate>
#include <QMap>

namespace Mondrel
{
struct EffortCost {
    Duration effort;
    double cost = 0;
};

/// Effort and cost of single days, in their order.
class MONDRELKERNEL_EXPORT EffortCostMap : public QMap<QDate, EffortCost>
{
public:
    void add(const QDate &date, const Duration &effort, double cost);
    EffortCostMap &operator+=(const EffortCostMap &other);

    EffortCost total() const;
    EffortCost upTo(const QDate &date) const; ///< With that day.
};
}
