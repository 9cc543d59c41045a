// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QString>

namespace Orvanta::Abacon
{
/// Negative, zero or positive, as the dictionaries of the user's language have two texts: "Ä" stands before "B".
ABACONODF_EXPORT int compareTexts(const QString &a, const QString &b, Qt::CaseSensitivity sensitivity = Qt::CaseInsensitive);
}
