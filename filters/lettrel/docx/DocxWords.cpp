// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxWords.h"

// Turns a word for a number format into the sample text that ODF uses to name that format, by
// looking it up in a fixed table through meaningOf. The result is never null, because the last
// entry answers for every word that isn't listed.
QString odfNumberFormat(const QString &word)
{
    // The search runs from the top and stops at the entry without a word, so new entries must go
    // above it: "upperRoman" gives "I", while "decimal" or an empty word gets as far as "1". The
    // empty text for "none" is a result of its own.
    static constexpr DocxWord formats[] = {
        {"none", ""},
        {"decimalZero", "01, 02, 03, ..."},
        {"ordinal", "1st"},
        {"lowerRoman", "i"},
        {"upperRoman", "I"},
        {"lowerLetter", "a"},
        {"upperLetter", "A"},
        {"russianLower", "а, б, .., аа, аб, ... (ru)"},
        {"russianUpper", "А, Б, .., Аа, Аб, ... (ru)"},
        {"hebrew1", "א, י, ק, ..."},
        {"hebrew2", "א, ב, ג, ..."},
        {"arabicAlpha", "أ, ب, ت, ..."},
        {"arabicAbjad", "ا, ب, ج, ..."},
        {"thaiLetters", "ก, ข, ค, ..."},
        {"decimalEnclosedCircle", "①, ②, ③, ..."},
        {"chineseCounting", "一, 二, 三, ..."},
        {"chineseCountingThousand", "一, 二, 三, ..."},
        {"japaneseCounting", "一, 二, 三, ..."},
        {"ideographTraditional", "甲, 乙, 丙, ..."},
        {"koreanCounting", "일, 이, 삼, ..."},
        {"ganada", "가, 나, 다, ..."},
        {"chicago", "*, †, ‡, §, **, ††, ..."},
        {"cardinalText", "One"},
        {"ordinalText", "First"},
        {"aiueo", "ｱ, ｲ, ｳ, ..."},
        {"aiueoFullWidth", "ア, イ, ウ, ..."},
        {"iroha", "ｲ, ﾛ, ﾊ, ..."},
        {"irohaFullWidth", "イ, ロ, ハ, ..."},
        {"ideographDigital", "一, 二, 三, ..."},
        {"taiwaneseCounting", "一, 二, 三, ..."},
        {"taiwaneseCountingThousand", "一, 二, 三, ..."},
        {"ideographEnclosedCircle", "①, ②, ③, ..."},
        {nullptr, "1"},
    };
    return QString::fromUtf8(meaningOf(word, formats));
}
