// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Limits.h"
#include "Paste.h"

#include <QRect>

namespace Orvanta::Abacon
{
/// The whole sheet, as a rectangle of cells.
inline QRect wholeSheet()
{
    return QRect(1, 1, lastColumn, lastRow);
}

/// The most columns or rows that a merged cell covers besides its own.
constexpr int maxMergedLines = 4095;

/// Stored sizes in millimetres were always converted with this factor.
constexpr double pointsPerMillimetre = 2.83465058;

/// Where the cursor goes after an input; the numbers stand in configuration files.
enum class MoveTo {
    Down = 0,
    Left = 1,
    Up = 2,
    Right = 3,
    DownFirstColumn = 4,
    None = 5,
};

/// What the status bar shows of the selected cells; the numbers stand in configuration files.
enum class MethodOfCalc {
    Sum = 0,
    Min = 1,
    Max = 2,
    Average = 3,
    Count = 4,
    None = 5,
    CountA = 6,
};
}
