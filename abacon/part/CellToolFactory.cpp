// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellToolFactory.h"

#include "CanvasBase.h"
#include "CellTool.h"

#include <KLocalizedString>

namespace Orvanta::Abacon
{
CellToolFactory::CellToolFactory(const QString &id)
    : VyToolFactoryBase(id)
{
    setToolTip(i18n("Cell formatting"));
    setIconName("x-office-spreadsheet");
    setToolType(dynamicToolType() + ",orvantaabacon");
    setPriority(0);
    setActivationShapeId("pellet/always");
}

VyToolBase *CellToolFactory::createTool(VyCanvasBase *canvas)
{
    return dynamic_cast<CanvasBase *>(canvas) ? new CellTool(canvas) : nullptr; // drawings of the same process have no cells beside their shapes
}
}
