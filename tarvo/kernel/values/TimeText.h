// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QByteArray>

namespace Mondrel
{
/// A time as files have it, "2024-03-04T08:00:00+01:00", without the detour through QDateTime: a plan has many.
MONDRELKERNEL_EXPORT QByteArray timeToXml(qint64 secondsSinceEpoch);

/// DateTime::noSeconds for what isn't a time.
MONDRELKERNEL_EXPORT qint64 timeFromXml(const QString &text);
}
