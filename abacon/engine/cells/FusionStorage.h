// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RectStorage.h"

namespace Orvanta::Abacon
{
/// The merged areas of a sheet.
class FusionStorage : public RectStorage<bool>
{
public:
    FusionStorage()
        : RectStorage(RectData::Area) { }
};
}
