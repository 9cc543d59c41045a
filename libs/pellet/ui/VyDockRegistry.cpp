// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDockRegistry.h"

#include "VyDockFactoryBase.h"

// Keeps one registry for the process, made on the first call, where factories are filed under
// their own `id()`.
VyDockRegistry *VyDockRegistry::instance()
{
    static VyDockRegistry registry;
    return &registry;
}

VyDockRegistry::VyDockRegistry() = default;

VyDockRegistry::~VyDockRegistry()
{
    // Factories in either list are owned, so both are deleted.
    qDeleteAll(values());
    qDeleteAll(doubleEntries());
}

void VyDockRegistry::add(VyDockFactoryBase *factory)
{
    VyGenericRegistry::add(factory->id(), factory);
}
