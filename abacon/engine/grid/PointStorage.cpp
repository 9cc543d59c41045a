// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PointStorage.h"

#include "Region.h"

namespace Orvanta::Abacon
{
QVector<QRect> rectanglesOf(const Region &region)
{
    return region.rects();
}
}
