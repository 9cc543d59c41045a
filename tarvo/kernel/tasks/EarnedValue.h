// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "EffortCostMap.h"
#include "ScheduleId.h"

#include <optional>
#include <vector>

namespace Mondrel
{
class Node;

/// What was planned, done and spent of a node: in money, or in hours if its plan costs nothing.
class MONDRELKERNEL_EXPORT EarnedValue
{
public:
    EarnedValue(const Node &node, long schedule = ScheduleId::Current);

    /// Totals up to the end of a day.
    struct Sums {
        double scheduled = 0, performed = 0, actual = 0;

        /// Above 1 is ahead of the plan; nothing where the plan has nothing yet.
        std::optional<double> schedulePerformance() const { return quotient(performed, scheduled); }
        /// Above 1 is cheaper than planned.
        std::optional<double> costPerformance() const { return quotient(performed, actual); }

    private:
        static std::optional<double> quotient(double value, double divisor) { return divisor > 0 ? std::optional(value / divisor) : std::nullopt; }
    };
    Sums upTo(const QDate &day) const;

    QDate first() const; ///< Invalid if there is nothing.
    QDate last() const;
    QDate lastReport() const;

private:
    /// A day on which something was added, and the total since the beginning.
    struct Total {
        QDate day;
        double sum;
    };
    using Totals = std::vector<Total>;
    static Totals totals(const EffortCostMap &days, bool inMoney);
    static double upTo(const QDate &day, const Totals &totals);

    Totals m_scheduled, m_performed, m_actual;
};
}
