// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Region.h"

#include <QPoint>
#include <QPointF>

class VyShape;

namespace Orvanta::Abacon
{
/// Where a file anchors a shape. Rows below the anchor get their heights later, so the sheet sizes the shape at the end.
struct ShapeLoadingData {
    VyShape *shape = nullptr; // the sheet owns it; null when there is nothing to size
    QPoint startCell;
    QPointF offset; // in the start cell
    Region endCell; // holds the bottom right corner
    QPointF endPoint; // in the end cell
};
}
