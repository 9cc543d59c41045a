// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Call.h"

namespace Orvanta::Abacon::Functions
{
Number mean(const Numbers &numbers);
/// The sum of the squared distances from the mean.
Number squaredDeviations(const Numbers &numbers);

/// AGGREGATE's functions from 12 on: median, most frequent, n-th largest and smallest, percentiles and quartiles.
Value placeInOrder(int function, const Numbers &numbers, Number place);

/// Two ranges of the same size, read in pairs; pairs with anything but numbers are left out.
struct Samples {
    Samples(const Range &first, const Range &second);

    Number covariation() const;

    Numbers x;
    Numbers y;
    Value error;
};
}
