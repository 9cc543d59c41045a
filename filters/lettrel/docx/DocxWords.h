// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

/// A word of the format, and what it is called in ODF.
struct DocxWord {
    const char *word, *meaning;
};

/// Null for what isn't listed. An entry without a word is for all the rest and must be the last.
template<std::size_t count>
const char *meaningOf(const QString &word, const DocxWord (&words)[count])
{
    for (const DocxWord &each : words) {
        if (!each.word || word == QLatin1String(each.word))
            return each.meaning;
    }
    return nullptr;
}
