// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcharts_export.h"

#include <QVector>

class ChartStyle;

/// Which numbers an axis shows, and where along it they stand.
class ABACONCHARTS_EXPORT AxisScale
{
public:
    /// A place for each category, between the marks of the axis or at them.
    static AxisScale ofCategories(int count, bool isBetween, const ChartStyle &style);
    enum Zero {
        WithZero,
        ZeroIfNear, ///< Unless all numbers lie far from it and close together.
        WithoutZero,
    };
    /// Whole steps around the numbers unless the style wants others; no more steps than there is room for.
    static AxisScale ofNumbers(double lowest, double highest, Zero zero, int mostSteps, bool hasAir, const ChartStyle &style);

    double part(double number) const; ///< From 0 at the start of the axis to 1 at its end.
    QVector<double> marks() const;
    QVector<double> marksBetween(const ChartStyle &style) const; ///< For the minor grid.
    double base() const; ///< Where bars and areas stand.
    double minimum() const { return m_minimum; }
    double maximum() const { return m_maximum; }

private:
    double m_minimum = 0, m_maximum = 1, m_step = 1;
    bool m_isLogarithmic = false, m_isReversed = false;
};
