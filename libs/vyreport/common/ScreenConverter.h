// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyDpi.h"
#include "VyViewConverter.h"

/**
 * Turns points into pixels of the screen and back.
 *
 * What lies on a page or in a scene is measured in pixels; what definitions
 * store and what sections tell of their height and their items' places, in points.
 */
inline VyViewConverter screenConverter()
{
    constexpr qreal pointsPerInch = 72;
    return VyViewConverter(VyDpi::self()->dpiX() / pointsPerInch, VyDpi::self()->dpiY() / pointsPerInch);
}
