// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Formula.h"
#include "PointStorage.h"

namespace Orvanta::Abacon
{
/// The formulas of a sheet's cells.
class FormulaStorage : public PointStorage<Formula>
{
public:
    FormulaStorage() = default;
    FormulaStorage(const PointStorage<Formula> &other)
        : PointStorage<Formula>(other) { }
};
}
