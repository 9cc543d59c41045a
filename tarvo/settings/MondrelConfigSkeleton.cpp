// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MondrelConfigSkeleton.h"

#include "Factory.h"

#include <VyComponentData.h>

// Binds these settings to the configuration that the planner's factory holds.
MondrelConfigSkeleton::MondrelConfigSkeleton()
    : SettingsSkeleton(Mondrel::Factory::global().config())
{
}
