// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPen>

namespace VyBorder
{
enum BorderStyle {
    NoBorder = 0,
    Dotted = 1,
    Dashed = 2,
    Solid = 3,
    Double = 4,
    Groove = 5,
    Ridge = 6,
    Inset = 7,
    Outset = 8,
    DotDash = 14,
    DotDotDash = 15
};

/// One side of a frame. A single line takes its width from whichever pen has one.
struct BorderData {
    BorderStyle style = NoBorder;
    QPen outerPen;
    QPen innerPen;
    qreal spacing = 0; ///< Between the two lines of a double one.
};
}
