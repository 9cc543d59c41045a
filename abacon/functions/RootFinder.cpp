// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RootFinder.h"

#include <cmath>
#include <limits>

namespace Orvanta::Abacon::Functions
{
/// Newton's method; close to the solution it doubles the right digits with each step.
static bool approach(const std::function<Number(Number)> &function, Number &rate)
{
    for (int i = 0; i < 100; ++i) {
        const Number value = function(rate);
        if (value == 0.0)
            return true;
        const Number step = std::max(std::abs(rate), 1e-3) * 1e-6;
        const Number slope = (function(rate + step) - function(rate - step)) / (2.0 * step);
        const Number next = rate - value / slope;
        if (!std::isfinite(next) || next <= -1.0)
            return false;
        const bool isDone = std::abs(next - rate) <= 1e-14 * std::max(1.0, std::abs(next));
        rate = next;
        if (isDone)
            return true;
    }
    return std::abs(function(rate)) < 1e-7;
}

Number root(const std::function<Number(Number)> &function, Number guess)
{
    Number rate = guess;
    if (approach(function, rate))
        return rate;

    // The guess was too far off: look for a change of sign and halve the distance.
    Number lower = -0.99;
    Number atLower = function(lower);
    for (Number upper = -0.98; upper < 1000.0; upper += std::max(0.01, std::abs(upper) * 0.1)) {
        const Number atUpper = function(upper);
        if (atLower * atUpper <= 0.0) {
            for (int i = 0; i < 200; ++i) {
                const Number middle = (lower + upper) / 2.0;
                (function(middle) * atLower > 0.0 ? lower : upper) = middle;
            }
            return upper;
        }
        lower = upper;
        atLower = atUpper;
    }
    return std::numeric_limits<Number>::quiet_NaN();
}
}
