// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <SettingsFile.h>

/// Settings that lie in the planner's own file, whichever program reads them.
class TARVOPRIVATE_EXPORT MondrelConfigSkeleton : public SettingsSkeleton
{
    Q_OBJECT
public:
    MondrelConfigSkeleton();
};
