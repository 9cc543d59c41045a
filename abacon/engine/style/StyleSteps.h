// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <algorithm>

/**
 * Decimals and indentation in the style of a cell are steps from what lies below,
 * so that "one decimal more" can be applied to many cells at once. A step of 0
 * takes the attribute away.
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

/// The step that leads from one to the other, which must be different.
inline int between(int present, int wanted)
{
    if (wanted == unset)
        return 0;
    if (wanted == 0)
        return toNone;
    return present == unset ? wanted : wanted - present;
}
}

namespace Orvanta::Abacon::IndentationStep
{
inline int apply(int present, int step)
{
    return step == 0 ? 0 : std::max(0, present + step);
}

inline int between(int present, int wanted)
{
    return wanted == 0 ? 0 : wanted - present;
}
}
