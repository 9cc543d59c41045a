// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QDate>

namespace Mondrel
{
// Local days of times in seconds since 1970, without the detour through QDateTime

/// The first one after the time.
MONDRELKERNEL_EXPORT qint64 localMidnightAfter(qint64 seconds);

MONDRELKERNEL_EXPORT QDate localDate(qint64 seconds);
MONDRELKERNEL_EXPORT qint64 startOfLocalDay(const QDate &date);
MONDRELKERNEL_EXPORT int localOffset(qint64 seconds); ///< Seconds that clocks are ahead of UTC.

/// Whether no local midnight lies between both times: cheaper to tell than where it is.
MONDRELKERNEL_EXPORT bool isWithinLocalDay(qint64 start, qint64 end);
}
