// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StructureCommand.h"

#include <Sheet.h>

#include <VyAsk.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

bool StructureCommand::isApproved() const
{
    if (sheet() && sheet()->isProtected()) {
        VyAsk::ask({VyAsk::Notice, i18n("Processing is not possible, because some cells are protected.")});
        return false;
    }
    return AbstractRegionCommand::isApproved();
}
