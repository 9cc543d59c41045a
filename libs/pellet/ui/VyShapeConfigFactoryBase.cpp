// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeConfigFactoryBase.h"

#include <VyShapeFactoryBase.h>
#include <VyShapeRegistry.h>

VyShapeConfigFactoryBase::~VyShapeConfigFactoryBase()
{
    const auto factories = VyShapeRegistry::instance()->values();
    for (VyShapeFactoryBase *factory : factories) {
        auto panels = factory->optionPanels();
        if (panels.removeAll(this))
            factory->setOptionPanels(panels);
    }
}
