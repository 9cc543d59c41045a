// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Binding.h"
#include "RectStorage.h"
#include "Region.h"

#include <algorithm>

namespace Orvanta::Abacon
{
/// The ranges that charts read.
class BindingStorage : public RectStorage<Binding>
{
public:
    BindingStorage()
        : RectStorage(RectData::Range) { }

    /// Puts all ranges back to where they were then. Charts that have come since stay, and those that have gone stay away.
    void restore(const BindingStorage &former)
    {
        const Region everywhere(QRect(1, 1, lastColumn, lastRow));
        QList<Pair> pairs = former.intersectingPairs(everywhere);
        const QList<Pair> present = intersectingPairs(everywhere);
        for (const Pair &pair : present) {
            const auto isSame = [&](const Pair &other) { return other.second == pair.second; };
            if (std::none_of(pairs.begin(), pairs.end(), isSame))
                pairs.append(pair);
        }
        *this = BindingStorage();
        for (const Pair &pair : qAsConst(pairs)) {
            if (!pair.second.isReleased())
                insert(pair.first.toRect(), pair.second);
        }
    }
};
}
