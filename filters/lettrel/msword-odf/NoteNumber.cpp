// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NoteNumber.h"

namespace
{
// Turns the number of a note into the text that cites it. noteNumber() picks the form by the
// format and sends numbers below 1 past the helpers, which count on at least 1.
QString roman(int number)
{
    struct Digit {
        int value;
        const char *text;
    };
    // clang-format off
    constexpr Digit digits[] = {
        {1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
        {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"},
    };
    // clang-format on
    QString result;
    // The pairs such as IV and XC stand in the table by themselves, so taking the largest value
    // that fits is enough: 14 gives X, then IV.
    for (const Digit &digit : digits) {
        for (; number >= digit.value; number -= digit.value)
            result += QLatin1String(digit.text);
    }
    return result;
}

/// a … z, aa, bb …
QString letters(int number)
{
    // 26 gives one Z, 27 gives AA and 28 gives BB.
    return QString((number - 1) / 26 + 1, QChar('A' + (number - 1) % 26));
}

QString symbols(int number)
{
    // After the fourth sign they begin again doubled: 5 gives two asterisks.
    constexpr char16_t signs[] = {'*', 0x2020, 0x2021, 0xA7};
    return QString((number - 1) / 4 + 1, QChar(signs[(number - 1) % 4]));
}
}

QString noteNumber(int number, int format)
{
    if (number < 1)
        return QString::number(number);
    switch (format) {
    case 1: return roman(number);
    case 2: return roman(number).toLower();
    case 3: return letters(number);
    case 4: return letters(number).toLower();
    case 9: return symbols(number);
    }
    // Formats without a case get plain digits.
    return QString::number(number);
}
