// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyAsk.h>

namespace Orvanta::Abacon
{
class Sheet;

/// Asks until the name is one that the sheet can have, here and in other programs. Null if it keeps its own.
ABACONCOMMON_EXPORT QString askForSheetName(VyAsk::Question question, const Sheet *sheet);
}
