// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PointStorage.h"
#include "Value.h"

namespace Orvanta::Abacon
{
/// The values of a sheet's cells, or the elements of an array value: element (c, r) at (c + 1, r + 1).
class ValueStorage : public PointStorage<Value>
{
public:
    ValueStorage() = default;
    ValueStorage(const PointStorage<Value> &other)
        : PointStorage<Value>(other) { }
};
}
