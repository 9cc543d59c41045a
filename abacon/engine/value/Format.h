// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

namespace Orvanta::Abacon::Format
{
/// How a cell shows its number. The numbers are stored in native files.
enum Type {
    // Values without a number count on from the one before, so Time9 is 59, Fraction100 is 75 and
    // Date35 is 234. Something new put between them would shift those behind it and change what
    // stored numbers mean.
    Generic = 0,
    Number = 1,
    Text = 5,
    Money = 10,
    Percentage = 25,
    Scientific = 30,
    ShortDate = 35,
    LongDate = 36,
    DateTime = 40,

    // clang-format off
    Time = 50,
    Time1, Time2, Time3, Time4, Time5, Time6, Time7, Time8, Time9,

    Fraction2 = 70,
    Fraction4, Fraction8, Fraction16, Fraction10, Fraction100,
    FractionOneDigit, FractionTwoDigits, FractionThreeDigits,

    Date1 = 200,
    Date2, Date3, Date4, Date5, Date6, Date7, Date8, Date9, Date10,
    Date11, Date12, Date13, Date14, Date15, Date16, Date17, Date18, Date19, Date20,
    Date21, Date22, Date23, Date24, Date25, Date26, Date27, Date28, Date29, Date30,
    Date31, Date32, Date33, Date34, Date35,

    // Stands clear of the run of dates, which ends at 234.
    Custom = 300,
};
// clang-format on

ABACONODF_EXPORT bool isDate(Type type);
ABACONODF_EXPORT bool isTime(Type type);
ABACONODF_EXPORT bool isFraction(Type type);
}
