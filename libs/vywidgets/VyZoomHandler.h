// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyViewConverter.h"
#include "vywidgets_export.h"

/// Turns points into the pixels of the screen at a zoom that can change.
class VYWIDGETS_EXPORT VyZoomHandler : public VyViewConverter
{
public:
    /// Stands at 100 %, where an inch of the document is an inch of the screen.
    VyZoomHandler();

    qreal zoom() const { return m_zoom; }
    using VyViewConverter::zoom;
    /// 1.0 is 100 %.
    void setZoom(qreal zoom);

    /// Pixels per point at the present zoom.
    qreal zoomedResolutionX() const { return documentToViewX(1); }
    qreal zoomedResolutionY() const { return documentToViewY(1); }

private:
    qreal m_zoom = 1;
};
