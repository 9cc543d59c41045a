// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RectStorage.h"
#include "Validity.h"

namespace Orvanta::Abacon
{
/// The rules for what may be entered into a sheet's cells.
class ValidityStorage : public RectStorage<Validity>
{
public:
    ValidityStorage()
        : RectStorage(RectData::Format) { }
};
}
