// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyGlobal.h"

#include <QFont>

QFont VyGlobal::defaultFont()
{
    // Row heights and column widths follow from this size, so it must not change while a program runs.
    static const QFont font = [] {
        QFont systemFont;
        if (systemFont.pointSizeF() <= 0)
            systemFont.setPointSizeF(10);
        return systemFont;
    }();
    return font;
}
