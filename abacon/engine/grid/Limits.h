// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Orvanta::Abacon
{
/// Columns and rows are counted from 1.
constexpr int lastColumn = 0x7FFF;
constexpr int lastRow = 0x100000;
/// Formulas make no longer texts: =A1&A1, forty times over, would take all memory.
constexpr int longestText = 0x100000;
}
