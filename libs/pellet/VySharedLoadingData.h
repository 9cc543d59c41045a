// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

/// What several shapes need while one document is loaded.
class PELLET_EXPORT VySharedLoadingData
{
public:
    virtual ~VySharedLoadingData();
};
