// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>

/// The ranges of a series that leaves out cells, "([Data.$B$2:.$B$3]~[Data.$B$5:.$B$6])". None for names and calculations.
QStringList cellRangesIn(const QString &formula);

/**
 * A cell range of a chart, from the notation of its file to that of ODF: "Sheet1!$B$2:$B$6" becomes
 * "Sheet1.B2:.B6", or "local.B2:.B6" when the same cells of the table "local" are meant. Blanks separate the ranges of a list.
 *
 * Texts that name no cells come back without their "$".
 */
QString chartRangeToOdf(const QString &range, const QString &table = QString());
