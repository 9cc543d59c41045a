// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>

struct VyShapePaintingContext {
    bool forPrinting = false;
    QColor paper = Qt::white; ///< What lies under all shapes. Sheets are dark in dark windows.
};
