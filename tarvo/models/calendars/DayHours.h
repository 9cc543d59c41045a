// SPDX-License-Identifier: LGPL-2.0-or-later
// The hours of a day as people read them, and as programs do
#pragma once

#include "CalendarDay.h"
#include "mondrelmodels_export.h"

#include <QVariant>

namespace Mondrel
{
/// "08:00-12:00, 13:00-17:00", "off", or "" for a day that follows other calendars.
MONDRELMODELS_EXPORT QString hoursText(const CalendarDay &day);
/// Also "8-12" and "off". False, and nothing is changed, for what isn't such a text.
MONDRELMODELS_EXPORT bool readHours(const QString &text, CalendarDay *day);

/// Number of the weekday or ISO date, state, start, length in milliseconds, start, length …
QVariantList hoursList(const QVariant &day, const CalendarDay &hours);
bool readHours(const QVariantList &list, CalendarDay *day);
}
