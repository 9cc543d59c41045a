// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyplugin_export.h"

/**
 * What is installed with the suite's programs lies beside them, under whatever prefix: plug-ins, data, types of files.
 */
namespace VyInstallation
{
/// Tells the toolkit, which only looks in folders of the system. To be called once the application is there.
VYPLUGIN_EXPORT void announce();
}
