// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WBSDefinition.h"

#include <Numeral.h>

namespace Mondrel
{
QString WBSDefinition::code(int level, int number) const
{
    const int code = m_levelCodes.isEmpty() ? int(Number) : m_levelCodes.at(qBound(0, level - 1, m_levelCodes.count() - 1));
    switch (code) {
    case RomanUpper:
        return numeral(number, "I");
    case RomanLower:
        return numeral(number, "i");
    case LetterUpper:
        return numeral(number, "A");
    case LetterLower:
        return numeral(number, "a");
    }
    return QString::number(number);
}

bool WBSDefinition::operator==(const WBSDefinition &other) const
{
    return m_levelCodes == other.m_levelCodes && m_separator == other.m_separator;
}
}
