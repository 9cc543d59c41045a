// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AxisScale.h"

#include "ChartStyle.h"

#include <QtMath>

namespace
{
// Turns the range of a chart's numbers, or its count of categories, into the limits and step of an
// axis. The two static makers fill an AxisScale; the const methods then work from those limits to
// place a number, list the marks or find the foot of bars. Limits set by the style win over those
// worked out from the numbers, unless they can't form an axis.
constexpr double largest = 1e290; // what is added to it and multiplied is still a number

/// The next of 1, 2, 5, 10, 20, …
double roundStep(double step)
{
    // A step of 18 has the power 10 and gets 20; 60 is past 50 and gets 100. The tolerance keeps a
    // step that rounding left just above 20 from growing to 50.
    const double power = std::pow(10, std::floor(std::log10(step)));
    for (double factor : {1.0, 2.0, 5.0}) {
        if (step <= factor * power * (1 + 1e-9))
            return factor * power;
    }
    return 10 * power;
}
}

AxisScale AxisScale::ofCategories(int count, bool isBetween, const ChartStyle &style)
{
    AxisScale scale;
    // Categories count from 0. Between the marks, four of them span -0.5 to 3.5; at the marks they
    // span 0 to 3. A single one gets -0.5 to 0.5, since 0 to 0 would have no length.
    scale.m_minimum = isBetween || count < 2 ? -0.5 : 0;
    scale.m_maximum = isBetween || count < 2 ? qMax(1, count) - 0.5 : count - 1;
    scale.m_isReversed = style.is("reverse-direction");
    return scale;
}

AxisScale AxisScale::ofNumbers(double lowest, double highest, Zero zero, int mostSteps, bool hasAir, const ChartStyle &style)
{
    AxisScale scale;
    scale.m_isReversed = style.is("reverse-direction");
    double minimum = style.number("minimum", qQNaN());
    double maximum = style.number("maximum", qQNaN());
    if (minimum >= maximum || qAbs(minimum) > largest || qAbs(maximum) > largest)
        minimum = maximum = qQNaN(); // no such axis can be
    const bool isMinimumFree = qIsNaN(minimum), isMaximumFree = qIsNaN(maximum);
    if (!(lowest <= highest) || lowest < -largest || highest > largest)
        lowest = 0, highest = 1; // there is no number at all, or none to count in steps

    scale.m_isLogarithmic = style.is("logarithmic") && highest > 0 && !(minimum <= 0);
    if (scale.m_isLogarithmic) {
        // Free limits become whole powers of ten: 3 to 500 gives 1 to 1000. A lowest number of
        // zero or less has no logarithm, so the axis then starts at 1, or lower if the highest is
        // small.
        const double start = lowest > 0 && lowest < highest ? lowest : qMin(1.0, highest / 10);
        scale.m_minimum = isMinimumFree ? std::pow(10, std::floor(std::log10(start))) : minimum;
        scale.m_maximum = isMaximumFree ? std::pow(10, std::ceil(std::log10(highest))) : maximum;
        scale.m_step = 10;
        if (!(scale.m_minimum > 0 && scale.m_maximum > scale.m_minimum))
            scale.m_minimum = 1, scale.m_maximum = 10;
        return scale;
    }

    // The spread must exceed a sixth of the greatest size: 2 to 90 takes in zero, 1000 to 1090
    // does not, as 90 is less than 181.
    const bool isWide = zero == ZeroIfNear && highest - lowest > qMax(highest, -lowest) / 6;
    if (zero == WithZero || lowest == highest || isWide) {
        lowest = qMin(lowest, 0.0);
        highest = qMax(highest, 0.0);
    }
    minimum = isMinimumFree ? lowest : minimum;
    maximum = isMaximumFree ? highest : maximum;
    if (!(maximum > minimum)) {
        // A fixed minimum of 100 above a highest number of 90 gets a maximum of 100 + 50 = 150,
        // before this is rounded to steps.
        const double room = minimum == 0 ? 1 : qAbs(minimum) / 2;
        (isMaximumFree ? maximum : minimum) = isMaximumFree ? minimum + room : maximum - room;
    }
    if (!(maximum > minimum) || !qIsFinite(maximum - minimum))
        minimum = 0, maximum = 1;

    const double automatic = roundStep((maximum - minimum) / qMax(1, mostSteps));
    const double wanted = style.number("interval-major", 0);
    // Steps that nobody could tell apart are a mistake of the file.
    scale.m_step = wanted > 0 && (maximum - minimum) / wanted <= 10 * qMax(1, mostSteps) ? wanted : automatic;
    // A little air, so that the highest point does not lie on the edge.
    const double air = hasAir ? (maximum - minimum) / 20 : 0;
    // The 1e-9 stops a quotient that rounding left just beside a whole number from adding a whole
    // step.
    scale.m_minimum = isMinimumFree ? std::floor((minimum - (minimum < 0 || zero == WithoutZero ? air : 0)) / scale.m_step + 1e-9) * scale.m_step : minimum;
    if (isMinimumFree && minimum >= 0)
        scale.m_minimum = qMax(scale.m_minimum, 0.0); // below zero there is nothing to see
    scale.m_maximum = isMaximumFree ? std::ceil((maximum + (maximum > 0 ? air : 0)) / scale.m_step - 1e-9) * scale.m_step : maximum;
    return scale;
}

double AxisScale::part(double number) const
{
    double part = (number - m_minimum) / (m_maximum - m_minimum);
    if (m_isLogarithmic)
        part = number > 0 ? std::log(number / m_minimum) / std::log(m_maximum / m_minimum) : 0;
    return m_isReversed ? 1 - part : part;
}

QVector<double> AxisScale::marks() const
{
    QVector<double> marks;
    if (m_isLogarithmic) {
        const int count = qFloor(std::log10(m_maximum / m_minimum) + 1e-6);
        for (int i = 0; i <= count; ++i)
            marks.append(m_minimum * std::pow(m_step, i));
        return marks;
    }
    const int count = qFloor((m_maximum - m_minimum) / m_step + 1e-6);
    for (int i = 0; i <= count; ++i)
        marks.append(m_minimum + i * m_step);
    return marks;
}

QVector<double> AxisScale::marksBetween(const ChartStyle &style) const
{
    const int parts = qBound(2, int(style.number("interval-minor-divisor", 2)), 10);
    QVector<double> between;
    for (double mark : marks()) {
        for (int i = 1; i < parts; ++i) {
            // On a logarithmic axis nine parts between 1 and 10 give 2, 3 and so on to 9. The last
            // mark opens an interval too, whose places past the maximum are dropped.
            const double place = m_isLogarithmic ? mark * (1 + 9.0 * i / parts) : mark + m_step * i / parts;
            if (place < m_maximum)
                between.append(place);
        }
    }
    return between;
}

double AxisScale::base() const
{
    // If zero lies outside the axis, this is the end nearest to it: 980 for 980 to 1100, and -10
    // for -50 to -10.
    return m_isLogarithmic ? m_minimum : qBound(m_minimum, 0.0, m_maximum);
}
