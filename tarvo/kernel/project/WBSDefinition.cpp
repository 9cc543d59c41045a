// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WBSDefinition.h"

namespace Mondrel
{
namespace
{
QString roman(int number)
{
    // clang-format off
    constexpr struct { int value; const char *letters; } digits[] = {
        {1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"},
        {50, "L"}, {40, "XL"}, {10, "X"}, {9, "IX"}, {5, "V"}, {4, "IV"}, {1, "I"},
    };
    // clang-format on
    QString text;
    for (const auto &digit : digits) {
        for (; number >= digit.value; number -= digit.value)
            text += QLatin1String(digit.letters);
    }
    return text;
}

/// A … Z, AA, AB …
QString letters(int number)
{
    QString text;
    for (; number > 0; number = (number - 1) / 26)
        text.prepend(QChar('A' + (number - 1) % 26));
    return text;
}
}

QString WBSDefinition::code(int level, int number) const
{
    const int code = m_levelCodes.isEmpty() ? int(Number) : m_levelCodes.at(qBound(0, level - 1, m_levelCodes.count() - 1));
    switch (code) {
    case RomanUpper:
        return roman(number);
    case RomanLower:
        return roman(number).toLower();
    case LetterUpper:
        return letters(number);
    case LetterLower:
        return letters(number).toLower();
    }
    return QString::number(number);
}

bool WBSDefinition::operator==(const WBSDefinition &other) const
{
    return m_levelCodes == other.m_levelCodes && m_separator == other.m_separator;
}
}
