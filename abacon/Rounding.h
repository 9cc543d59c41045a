// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"
#include "abaconodf_export.h"

namespace Orvanta::Abacon
{
/**
 * Rounds to a number of decimals, negative for tens, hundreds …, with `::round`, `::floor` or `::ceil`.
 *
 * The number counts as its first 15 digits: 0.285 is a little less in binary, but rounds to 0.29.
 */
ABACONODF_EXPORT Number roundDecimals(Number number, int decimals, double (*round)(double));
}
