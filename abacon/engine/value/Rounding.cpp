// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Rounding.h"

#include <cmath>

namespace Orvanta::Abacon
{
/// The number cut to 15 digits, if it has so few before the point that others follow.
static Number withoutLastBits(Number number)
{
    const Number magnitude = std::abs(number);
    if (magnitude < 1e-3 || magnitude >= 1e15)
        return number;
    const Number scale = std::pow(10.0, 14 - std::floor(std::log10(magnitude)));
    return std::round(number * scale) / scale;
}

Number roundDecimals(Number number, int decimals, double (*round)(double))
{
    constexpr Number noFraction = 9007199254740992.0; // 2^53
    const Number scale = std::pow(10.0, std::abs(Number(decimals)));
    if (decimals < 0)
        return std::isinf(scale) ? 0.0 : round(withoutLastBits(number / scale)) * scale;

    const Number scaled = number * scale;
    if (!(std::abs(scaled) < noFraction))
        return number;
    return round(withoutLastBits(scaled)) / scale;
}
}
