// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Record.h"

// clang-format off
#include "DeclareRecords.h"
#include "General.def"
#include "EndRecords.h"
// clang-format on
