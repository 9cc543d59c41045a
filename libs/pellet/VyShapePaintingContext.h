// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

struct VyShapePaintingContext {
    bool forPrinting = false;
};
