// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <algorithm>

/**
 * Decimals and indentation in a style that is laid over cells are steps from what
 * these have, so that "one decimal more" can be applied to many of them at once. A
 * step of 0 takes the attribute away.
 */
namespace Orvanta::Abacon::PrecisionStep
{
constexpr int unset = -1;
constexpr int most = 10;
constexpr int toNone = -11; ///< gives 0 decimals from anywhere

inline int apply(int present, int step)
{
    if (step == 0)
        return unset;
    return present == unset ? std::max(0, step) : std::clamp(present + step, 0, most);
}

/// The step that leads there from cells without decimals of their own.
inline int to(int wanted)
{
    if (wanted == unset)
        return 0;
    return wanted == 0 ? toNone : wanted;
}
}

namespace Orvanta::Abacon::IndentationStep
{
inline double apply(double present, double step)
{
    return step == 0 ? 0 : std::max(0.0, present + step);
}
}
