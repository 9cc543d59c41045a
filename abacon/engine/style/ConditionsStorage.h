// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Condition.h"
#include "RectStorage.h"

namespace Orvanta::Abacon
{
/// The conditional styles of a sheet's cells.
class ConditionsStorage : public RectStorage<Conditions>
{
public:
    ConditionsStorage()
        : RectStorage(RectData::Format) { }
};
}
