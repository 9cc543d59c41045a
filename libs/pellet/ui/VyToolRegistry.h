// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <VyGenericRegistry.h>

class VyToolFactoryBase;

/// All kinds of tools. It never deletes their factories.
class PELLETUI_EXPORT VyToolRegistry : public VyGenericRegistry<VyToolFactoryBase *>
{
public:
    static VyToolRegistry *instance();

    void add(VyToolFactoryBase *factory);
    void addDeferred(VyToolFactoryBase *factory); ///< Canvases that are there already get the tool, too.

private:
    VyToolRegistry();
};
