// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "OfficeArt.h"

// clang-format off
#include "DeclareRecords.h"
#define OPTIONAL_CHOICE(name, ...) Shared<StreamOffset> name;
#define ZERO_BYTES(name) QByteArray name;
#define READ_LATER(Type, name) Type name;
#define STYLE_RUNS
#include "PowerPointAtoms.def"
#include "PowerPointText.def"
#include "PowerPointTags.def"
#include "PowerPointSlides.def"
#include "PowerPointDocument.def"
#undef OPTIONAL_CHOICE
#undef ZERO_BYTES
#undef READ_LATER
#undef STYLE_RUNS
#include "EndRecords.h"
// clang-format on
