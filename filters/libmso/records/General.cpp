// SPDX-License-Identifier: LGPL-2.0-or-later
#include "General.h"

#include "RecordReader.h"

// clang-format off
#include "ReadRecords.h"
#include "General.def"
#include "EndRecords.h"
// clang-format on
