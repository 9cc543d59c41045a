// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

/// What an application keeps with a shape; the shape owns it.
class PELLET_EXPORT VyShapeApplicationData
{
public:
    virtual ~VyShapeApplicationData();
};
