// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyToolFactoryBase.h>

namespace Orvanta::Abacon
{
class CellToolFactory : public VyToolFactoryBase
{
public:
    explicit CellToolFactory(const QString &id);

    VyToolBase *createTool(VyCanvasBase *canvas) override;
};
}
