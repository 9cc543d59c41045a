// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <Qt>

#include <optional>

class QRect;

namespace Orvanta::Abacon
{
class Sheet;

/// Whether only texts stand there, as above the columns of a table and beside its rows.
ABACONODF_EXPORT bool looksLikeHeader(const Sheet *sheet, const QRect &cells);

/// Whether the first of these records are titles, where a list of the workbook tells it.
ABACONODF_EXPORT std::optional<bool> knownHeader(const Sheet *sheet, const QRect &records, Qt::Orientation orientation);
}
