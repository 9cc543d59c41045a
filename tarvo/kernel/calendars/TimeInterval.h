// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QTime>

namespace Mondrel
{
/// Working hours within one day; they end at 24:00 at the latest.
struct TimeInterval {
    QTime startTime;
    qint64 length = 0; ///< Milliseconds.

    bool operator==(const TimeInterval &other) const { return startTime == other.startTime && length == other.length; }
};
}
