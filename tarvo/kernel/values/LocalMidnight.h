// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QtGlobal>

namespace Mondrel
{
/// The first local midnight after a time, both in seconds since 1970.
MONDRELKERNEL_EXPORT qint64 localMidnightAfter(qint64 seconds);

/// Whether no local midnight lies between both times: cheaper to tell than where it is.
MONDRELKERNEL_EXPORT bool isWithinLocalDay(qint64 start, qint64 end);
}
