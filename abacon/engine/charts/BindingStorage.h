// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Binding.h"
#include "RectStorage.h"

namespace Orvanta::Abacon
{
/// The ranges that charts read.
class BindingStorage : public RectStorage<Binding>
{
public:
    BindingStorage()
        : RectStorage(RectData::Range) { }
};
}
