// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelreports_export.h"

#include <QString>

namespace Report
{
/// The `tarvoreportdefinition` that comes with the planner: how far the tasks are, phase by phase.
MONDRELREPORTS_EXPORT QString standardTaskStatusReport();
}
