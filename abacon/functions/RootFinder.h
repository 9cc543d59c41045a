// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"

#include <functional>

namespace Orvanta::Abacon::Functions
{
/// The rate of interest (above −1) near `guess` at which a function is 0; not a number if none is found.
Number root(const std::function<Number(Number)> &function, Number guess);
}
