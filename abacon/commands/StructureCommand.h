// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

namespace Orvanta::Abacon
{
/// Lets cells, columns or rows come or go. That moves cells far beyond the region, so a protected sheet refuses it.
class ABACONCOMMON_EXPORT StructureCommand : public AbstractRegionCommand
{
public:
    using AbstractRegionCommand::AbstractRegionCommand;

    bool isApproved() const override;
};
}
