// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <QPalette>

/// Black on white, for what is printed and for pages on the screen, whatever the windows look like.
VYMAINUI_EXPORT const QPalette &paperColors();
