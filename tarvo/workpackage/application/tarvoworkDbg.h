// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoworkfactory_export.h"

/// The debug area "tarvowork", which says nothing until somebody turns it on.
TARVOWORKFACTORY_EXPORT int tarvoworkDbg();
