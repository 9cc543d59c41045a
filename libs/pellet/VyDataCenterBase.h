// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

class VyShapeSavingContext;
class VyStore;
class VyXmlWriter;

/// Data that several shapes share and that is read and written once for all of them.
class PELLET_EXPORT VyDataCenterBase
{
public:
    virtual ~VyDataCenterBase();
    virtual bool completeLoading(VyStore *store) = 0;
    virtual bool completeSaving(VyStore *store, VyXmlWriter *manifest, VyShapeSavingContext *context) = 0;
};
