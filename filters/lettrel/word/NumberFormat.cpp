// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NumberFormat.h"

#include <algorithm>

namespace
{
// Finds ODF's way to write a number format in one table, by Word's name or by its number. Both
// overloads hand odfFormat() a condition, and it returns the text of the first row that meets it.
// What has no row becomes "1", so plain figures need none. Only the overload for names can answer
// with an empty string.
struct Format {
    int number;
    const char *word, *odf;
};
// clang-format off
constexpr Format formats[] = {
    {1, "upperRoman", "I"},
    {2, "lowerRoman", "i"},
    {3, "upperLetter", "A"},
    {4, "lowerLetter", "a"},
    {5, "ordinal", "1st"},
    {6, "cardinalText", "One"},
    {7, "ordinalText", "First"},
    {9, "chicago", "*, †, ‡, §, **, ††, ..."},
    {10, "ideographDigital", "一, 二, 三, ..."},
    {11, "japaneseCounting", "一, 二, 三, ..."},
    {12, "aiueo", "ｱ, ｲ, ｳ, ..."},
    {13, "iroha", "ｲ, ﾛ, ﾊ, ..."},
    {18, "decimalEnclosedCircle", "①, ②, ③, ..."},
    {20, "aiueoFullWidth", "ア, イ, ウ, ..."},
    {21, "irohaFullWidth", "イ, ロ, ハ, ..."},
    {22, "decimalZero", "01, 02, 03, ..."},
    {24, "ganada", "가, 나, 다, ..."},
    {29, "ideographEnclosedCircle", "①, ②, ③, ..."},
    {30, "ideographTraditional", "甲, 乙, 丙, ..."},
    {33, "taiwaneseCounting", "一, 二, 三, ..."},
    {35, "taiwaneseCountingThousand", "一, 二, 三, ..."},
    {37, "chineseCounting", "一, 二, 三, ..."},
    {39, "chineseCountingThousand", "一, 二, 三, ..."},
    {42, "koreanCounting", "일, 이, 삼, ..."},
    {45, "hebrew1", "א, י, ק, ..."},
    {46, "arabicAlpha", "أ, ب, ت, ..."},
    {47, "hebrew2", "א, ב, ג, ..."},
    {48, "arabicAbjad", "ا, ب, ج, ..."},
    {53, "thaiLetters", "ก, ข, ค, ..."},
    {58, "russianLower", "а, б, .., аа, аб, ... (ru)"},
    {59, "russianUpper", "А, Б, .., Аа, Аб, ... (ru)"},
};
// clang-format on

template<class Matches> QString odfFormat(Matches matches)
{
    const Format *const found = std::find_if(std::begin(formats), std::end(formats), matches);
    // The table holds characters beyond Latin-1, so its texts have to be read as UTF-8.
    // "lowerRoman" gives "i", while "decimal" isn't found and gives "1".
    return found == std::end(formats) ? QStringLiteral("1") : QString::fromUtf8(found->odf);
}
}

QString odfNumberFormat(const QString &word)
{
    // "none" has to be caught before the search, which would turn it into "1" and show a number
    // where there should be none.
    return word == "none" ? QString() : odfFormat([&](const Format &format) { return word == QLatin1String(format.word); });
}

QString odfNumberFormat(int number)
{
    return odfFormat([=](const Format &format) { return format.number == number; });
}
