// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

namespace Orvanta::Abacon
{
class Cell;
class Region;
class Value;

/**
 * Where the chosen format of a cell can't show what is entered, such as a date in a cell for money, that is shown as what it is, and
 * the format waits for the next value.
 */
ABACONODF_EXPORT void adaptFormat(const Cell &cell, const Value &entered);
/// The same for all that these cells hold now.
ABACONODF_EXPORT void adaptFormats(const Region &cells);
}
