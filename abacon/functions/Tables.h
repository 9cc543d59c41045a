// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Call.h"

namespace Orvanta::Abacon::Functions
{
// The functions of each group, each defined beside its implementations.
Table logicFunctions();
Table informationFunctions();
Table lookupFunctions();
Table totalFunctions();
Table mathematicalFunctions();
Table textFunctions();
Table dateFunctions();
Table statisticalFunctions();
Table distributionFunctions();
Table forecastFunctions();
Table financialFunctions();
Table bondFunctions();
Table databaseFunctions();
Table engineeringFunctions();
Table complexFunctions();
}
