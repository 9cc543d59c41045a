// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <VyGenericRegistry.h>

class VyDockFactoryBase;

/// The dock widgets that every window has.
class PELLETUI_EXPORT VyDockRegistry : public VyGenericRegistry<VyDockFactoryBase *>
{
public:
    static VyDockRegistry *instance();
    ~VyDockRegistry() override;

    void add(VyDockFactoryBase *factory); ///< Owned.

private:
    VyDockRegistry();
};
