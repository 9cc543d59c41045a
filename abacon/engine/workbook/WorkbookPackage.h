// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <VyOdfDocument.h>

namespace Orvanta::Abacon
{
class Map;

/// Writes content and styles, without settings. `scripts` is markup that stands before the styles, `fonts` declares some.
ABACONODF_EXPORT bool saveWorkbook(Map &map, VyOdfDocument::SavingContext &context, const QByteArray &scripts = QByteArray(),
                                  const QByteArray &fonts = QByteArray());
}
