// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ZpGeometry.h"
#include "vyreport_export.h"

/// Where an item stands in its section.
class VYREPORT_EXPORT ZpPos : public ZpGeometry<QPointF>
{
public:
    explicit ZpPos(const VyUnit &unit);

    // Takes points, the stored form, so nothing is converted.
    void setPointPos(const QPointF &position, UpdatePropertyFlag flag = UpdateProperty) { setPoints(position, flag); }
    void setScenePos(const QPointF &position, UpdatePropertyFlag flag = UpdateProperty) { setPixels(position, flag); }
    // The unit is the one last given to setUnit() or the constructor; the same numbers mean
    // another place once it changes.
    void setUnitPos(const QPointF &position, UpdatePropertyFlag flag = UpdateProperty) { setUnits(position, flag); }
};
