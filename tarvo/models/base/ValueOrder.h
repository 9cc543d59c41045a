// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

class QVariant;

namespace Mondrel
{
/// How two values of one column, as they are edited, follow each other: below 0, 0 or above. Efforts may have different units.
MONDRELMODELS_EXPORT int compareValues(const QVariant &a, const QVariant &b);
}
