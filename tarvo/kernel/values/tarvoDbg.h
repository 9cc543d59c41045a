// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

namespace Mondrel
{
/// The debug area "tarvo", which says nothing until somebody turns it on.
MONDRELKERNEL_EXPORT int tarvoDbg();
}
