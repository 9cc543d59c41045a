// SPDX-License-Identifier: LGPL-2.0-or-later
// Interfaces without code of their own: their tables have to stand in one library, or casts between plug-ins fail.
#include "VyCanvasObserverBase.h"
#include "VyDockFactoryBase.h"

VyCanvasObserverBase::~VyCanvasObserverBase() = default;
VyDockFactoryBase::~VyDockFactoryBase() = default;
