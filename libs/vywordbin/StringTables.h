// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>
#include "Bytes.h"
#include "Word97.h"

namespace WordBin
{
/// The strings of a table that holds nothing else.
QStringList readStrings(const Bytes &table);
/// Names that follow each other without a count.
QStringList readNames(const Bytes &table);
/// The fonts, by the numbers that runs use.
QVector<Word97::FFN> readFonts(const Bytes &table);
}
