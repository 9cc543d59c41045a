// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Numeral.h"

namespace
{
QString roman(int number)
{
    // clang-format off
    constexpr struct { int value; const char *digits; } parts[] = {
        {1000, "m"}, {900, "cm"}, {500, "d"}, {400, "cd"}, {100, "c"}, {90, "xc"}, {50, "l"},
        {40, "xl"}, {10, "x"}, {9, "ix"}, {5, "v"}, {4, "iv"}, {1, "i"},
    };
    // clang-format on
    QString text;
    for (const auto &part : parts) {
        for (; number >= part.value; number -= part.value)
            text += QLatin1String(part.digits);
    }
    return text;
}

QString counted(int number)
{
    QString text;
    for (; number > 0; number = (number - 1) / 26)
        text.prepend(QChar('a' + (number - 1) % 26));
    return text;
}
}

QString numeral(int number, const QString &format, LettersBehindZ letters)
{
    constexpr int mostRoman = 3999, mostRepeated = 780;
    const QString kind = format.toLower();
    QString text;
    if (kind == "i" && number > 0 && number <= mostRoman)
        text = roman(number);
    else if (kind == "a" && number > 0 && letters == LettersBehindZ::Count)
        text = counted(number);
    else if (kind == "a" && number > 0 && number <= mostRepeated)
        text = QString((number - 1) / 26 + 1, QChar('a' + (number - 1) % 26));
    if (text.isEmpty())
        return QString::number(number);
    return kind == format ? text : text.toUpper();
}
