// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

struct VyShapePaintingContext
{
    bool forPrinting = false;
    int pageNumber = 0; ///< For the shapes of a master page.
};
