// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QString>

namespace Orvanta::Abacon
{
class CalculationSettings;
class Value;

/// What somebody would type, in the present locale, to get exactly this number, date, time, percentage or amount.
ABACONODF_EXPORT QString inputText(const Value &value, const CalculationSettings *settings);
}
