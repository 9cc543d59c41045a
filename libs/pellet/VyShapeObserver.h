// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

// Interface through which an object hears of a shape's updates and of its end.
class VyShape;

class PELLET_EXPORT VyShapeObserver
{
public:
    virtual ~VyShapeObserver();
    virtual void shapeUpdated(const VyShape *shape) = 0;
    virtual void shapeDying(VyShape *shape) = 0;
};
