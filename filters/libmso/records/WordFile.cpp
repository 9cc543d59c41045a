// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WordFile.h"

#include "RecordReader.h"

// clang-format off
#include "ReadRecords.h"
#include "WordFile.def"
#include "EndRecords.h"
// clang-format on
