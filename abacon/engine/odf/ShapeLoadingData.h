// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Region.h"

#include <QPoint>
#include <QPointF>
#include <QSizeF>

class VyShape;

namespace Orvanta::Abacon
{
/// Where a file anchors a shape. Rows below the anchor get their heights later, so the sheet sizes the shape at the end.
struct ShapeLoadingData {
    VyShape *shape = nullptr; // the sheet owns it; null when there is nothing to size
    QPoint startCell;
    QPointF offset; // in the start cell
    QSizeF size; // as the file has it; with hidden lines under the shape it differs from the one shown
    Region endCell; // holds the bottom right corner
    QPointF endPoint; // in the end cell

    /// Lets the shape reach its end as columns and rows are now.
    ABACONODF_EXPORT void resizeShape(const Sheet *sheet) const;
};
}
