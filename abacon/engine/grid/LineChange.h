// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Limits.h"
#include "LineRun.h"

#include <QRect>

#include <algorithm>

namespace Orvanta::Abacon
{
/// Columns or rows that come or go, and what that does to others.
struct LineChange {
    Qt::Orientation orientation; // Qt::Horizontal: columns
    int position;
    int count; // negative when they go
    ClosedGaps gaps = ClosedGaps({{position, position + (count < 0 ? -count : count) - 1}}); // several may come, or go, at once

    /// Moves, stretches or shrinks a span of lines; false when nothing is left of it.
    bool apply(int &first, int &last) const
    {
        const int end = orientation == Qt::Horizontal ? lastColumn : lastRow;
        if (first == 1 && last == end)
            return true;
        if (count > 0) {
            first = gaps.afterReturn(first);
            last = std::min(gaps.afterReturn(last), end);
        } else {
            first -= gaps.before(first);
            last -= gaps.before(last + 1);
        }
        return first <= last;
    }

    bool apply(QRect &cells) const
    {
        int first = orientation == Qt::Horizontal ? cells.left() : cells.top();
        int last = orientation == Qt::Horizontal ? cells.right() : cells.bottom();
        const bool isLeft = apply(first, last);
        if (orientation == Qt::Horizontal)
            cells.setCoords(first, cells.top(), last, cells.bottom());
        else
            cells.setCoords(cells.left(), first, cells.right(), last);
        return isLeft;
    }
};
}
