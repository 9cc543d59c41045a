// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

/**
 * A cell range of a chart, from the notation of its file to that of ODF: "Sheet1!$B$2:$B$6" becomes
 * "Sheet1.B2:.B6", or "local.B2:.B6" when the same cells of the table "local" are meant.
 *
 * Texts that name no cells come back without their "$".
 */
QString chartRangeToOdf(const QString &range, const QString &table = QString());
