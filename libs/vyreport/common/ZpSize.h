// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ZpGeometry.h"
#include "vyreport_export.h"

/// How large an item is.
class VYREPORT_EXPORT ZpSize : public ZpGeometry<QSizeF>
{
public:
    explicit ZpSize(const VyUnit &unit);

    void setPointSize(const QSizeF &size, UpdatePropertyFlag flag = UpdateProperty) { setPoints(size, flag); }
    // The user's unit plays no part in the conversion, only in what the property shows afterwards.
    void setSceneSize(const QSizeF &size, UpdatePropertyFlag flag = UpdateProperty) { setPixels(size, flag); }
    // With centimetres as the unit, 2 by 1 is stored as about 56.7 by 28.3 points.
    void setUnitSize(const QSizeF &size, UpdatePropertyFlag flag = UpdateProperty) { setUnits(size, flag); }
};
