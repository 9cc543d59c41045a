// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"
#include "abaconodf_export.h"

#include <QString>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
/**
 * Rounds to a number of decimals, negative for tens, hundreds …, with `::round`, `::floor` or `::ceil`.
 *
 * The number counts as its first 15 digits: 0.285 is a little less in binary, but rounds to 0.29.
 */
ABACONODF_EXPORT Number roundDecimals(Number number, int decimals, double (*round)(double));

/// The number with these decimals. Behind its first 15 digits stand zeros, not what is left of its binary form.
ABACONODF_EXPORT QString fixedText(Number number, int decimals);

/// A sum of which only the last bits of its parts are left is 0; whole numbers, however long, have exact ones.
inline Number sumOf(Number a, Number b)
{
    const Number result = a + b;
    const bool isRest = std::abs(result) < std::max(std::abs(a), std::abs(b)) * 0x1p-48;
    return isRest && (a != std::floor(a) || b != std::floor(b)) ? 0.0 : result;
}
}
