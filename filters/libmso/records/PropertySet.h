// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "General.h"

// clang-format off
#include "DeclareRecords.h"
#define VALUES(Type, name) QList<Type> name;
#include "PropertySet.def"
#undef VALUES
#include "EndRecords.h"
// clang-format on
