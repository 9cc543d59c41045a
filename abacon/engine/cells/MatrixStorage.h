// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RectStorage.h"

namespace Orvanta::Abacon
{
/// The areas that the results of array formulas fill.
class MatrixStorage : public RectStorage<bool>
{
public:
    MatrixStorage()
        : RectStorage(RectData::Area) { }
};
}
