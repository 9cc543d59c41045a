// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>
#include "Bytes.h"

namespace WordBin
{
/// The strings of a table that holds nothing else.
QStringList readStrings(const Bytes &table);
/// The names of the fonts, by the numbers that runs use.
QStringList readFontNames(const Bytes &table);
}
