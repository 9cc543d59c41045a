// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/// What drawings in OOXML files count lengths (EMU) and angles in.
namespace REVAZIV
{
constexpr double emuPerPoint = 12700, emuPerCm = 360000;
constexpr double pointsPerTwip = 0.05; ///< What the text of documents counts in.
constexpr int degree = 60000, quarterTurn = 90 * degree, halfTurn = 2 * quarterTurn, fullTurn = 2 * halfTurn;
}
