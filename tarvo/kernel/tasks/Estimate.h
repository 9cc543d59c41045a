// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Duration.h"

#include <QList>

namespace Mondrel
{
class Calendar;
class Node;
class StandardWorktime;

/**
 * How much work a task is, or how long it takes, as it was typed.
 *
 * Effort, and a duration with a calendar, count in working units (a day has
 * 8 hours), a duration without one in elapsed units: scales() says which.
 */
class MONDRELKERNEL_EXPORT Estimate
{
public:
    enum Type {
        Type_Effort = 0,
        Type_Duration = 1,
    };
    enum Use {
        Use_Expected = 0,
        Use_Optimistic = 1,
        Use_Pessimistic = 2,
    };

    explicit Estimate(Node *node = nullptr);
    Estimate(const Estimate &other); ///< Data, not the node.
    Estimate &operator=(const Estimate &other);

    int type() const { return m_type; }
    void setType(int type);
    QString typeToString(bool translated = false) const;
    static QStringList typeList(bool translated = false); ///< "effort", "duration"
    int unit() const { return m_unit; }
    void setUnit(int unit);
    double expectedEstimate() const { return m_expected; }
    void setExpectedEstimate(double amount);
    int optimisticRatio() const { return m_optimisticRatio; } ///< Percent, added to the expected amount.
    void setOptimisticRatio(int ratio);
    int pessimisticRatio() const { return m_pessimisticRatio; }
    void setPessimisticRatio(int ratio);
    Calendar *calendar() const { return m_calendar; }
    void setCalendar(Calendar *calendar);

    void clear(); ///< Nothing to do: the task becomes a milestone.

    /// With `pert`, the expected value is the weighted mean of all three.
    Duration value(int use, bool pert) const;
    QList<double> scales() const;
    static double scale(const Duration &duration, int unit, const QList<double> &scales);

private:
    void changed();

    Node *m_node;
    int m_type = Type_Effort;
    int m_unit = Duration::Unit_Hour;
    double m_expected = 8;
    int m_optimisticRatio = -75;
    int m_pessimisticRatio = 100;
    Calendar *m_calendar = nullptr;
};
}
