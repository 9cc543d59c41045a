// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

/// The resolution of the screen in dots per inch, by which points become pixels.
class VYODF_EXPORT VyDpi
{
public:
    static VyDpi *self();

    int dpiX() const;
    int dpiY() const;
    /// Holds from now on, whatever the screen says.
    void setDpi(int x, int y);

private:
    VyDpi() = default;

    int m_x = 0; // 0: as the screen says
    int m_y = 0;
};
