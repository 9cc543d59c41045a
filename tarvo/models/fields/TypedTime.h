// SPDX-License-Identifier: LGPL-2.0-or-later
// Dates and times as people write them
#pragma once

#include "mondrelmodels_export.h"

#include <QDateTime>
#include <QLocale>

namespace Mondrel
{
enum class TimeParts {
    Date,
    DateAndTime,
};

/// Says all there is, also the century and seconds, so that it is read back as the same moment.
MONDRELMODELS_EXPORT QString timeText(const QDateTime &time, TimeParts parts, const QLocale &locale = QLocale());

/**
 * What a text such as "14 Dec 26", "24.12.2026 8:00" or "2026-12-24 3pm" means; invalid if nothing for certain.
 *
 * What it leaves out, year, time or date, is as in `former`.
 */
MONDRELMODELS_EXPORT QDateTime typedTime(const QString &text, TimeParts parts, const QDateTime &former, const QLocale &locale = QLocale());
}
