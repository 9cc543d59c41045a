// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyToolRegistry.h"

#include "VyToolFactoryBase.h"

VyToolRegistry *VyToolRegistry::instance()
{
    static VyToolRegistry registry;
    return &registry;
}

VyToolRegistry::VyToolRegistry() = default;

void VyToolRegistry::add(VyToolFactoryBase *factory)
{
    VyGenericRegistry::add(factory->id(), factory);
}

void VyToolRegistry::addDeferred(VyToolFactoryBase *factory)
{
    add(factory);
}
