// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyZoomHandler.h"

#include "VyDpi.h"

VyZoomHandler::VyZoomHandler()
{
    setZoom(1);
}

void VyZoomHandler::setZoom(qreal zoom)
{
    constexpr qreal pointsPerInch = 72;
    m_zoom = zoom;
    VyViewConverter::operator=(VyViewConverter(zoom * VyDpi::self()->dpiX() / pointsPerInch, //
                                               zoom * VyDpi::self()->dpiY() / pointsPerInch));
}
