// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyToolRegistry.h"

#include "CanvasTools.h"
#include "ShapeTool.h"
#include "VyToolFactoryBase.h"
#include "VyToolManager.h"

#include <KLocalizedString>

namespace
{
class ShapeToolFactory : public VyToolFactoryBase
{
public:
    ShapeToolFactory()
        : VyToolFactoryBase(interactionToolId)
    {
        setToolTip(i18n("Select shapes"));
        setIconName("edit-select");
        setToolType("main");
        setPriority(0);
    }
    VyToolBase *createTool(VyCanvasBase *canvas) override { return new ShapeTool(canvas); }
};
}

VyToolRegistry *VyToolRegistry::instance()
{
    static VyToolRegistry registry;
    return &registry;
}

VyToolRegistry::VyToolRegistry()
{
    static ShapeToolFactory shapeTool;
    add(&shapeTool);
}

void VyToolRegistry::add(VyToolFactoryBase *factory)
{
    VyGenericRegistry::add(factory->id(), factory);
}

void VyToolRegistry::addDeferred(VyToolFactoryBase *factory)
{
    add(factory);
    VyToolManager::instance()->addMissingTools();
}
