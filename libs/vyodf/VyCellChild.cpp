// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCellChild.h"

VyCellChild::~VyCellChild() = default;
