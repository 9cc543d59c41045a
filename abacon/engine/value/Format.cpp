// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Format.h"

namespace Orvanta::Abacon
{
// Tells dates, times and fractions apart by ranges of values, so the order in which Type lists
// them matters.
bool Format::isDate(Type type)
{
    return type == ShortDate || type == LongDate || (type >= Date1 && type <= Date35);
}

bool Format::isTime(Type type)
{
    return type >= Time && type <= Time9;
}

bool Format::isFraction(Type type)
{
    return type >= Fraction2 && type <= FractionThreeDigits;
}
}
