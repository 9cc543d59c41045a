// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

namespace Orvanta::Abacon
{
class Region;
class Sheet;

/// The cells of a sheet that may look different now because their conditional styles ask about changed cells.
ABACONODF_EXPORT Region cellsWithConditionsOn(const Region &changed, Sheet *sheet);
}
