// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Literals.h"

#include "Value.h"

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// So many digits, and this power of ten, are exact as floating point numbers: their quotient is what the text stands for.
constexpr int longestNumber = 15;

bool isDigit(QChar c)
{
    return c >= '0' && c <= '9';
}

/// Behind the quotes that open at `text`; 0 if they stay open. Doubled ones belong to the text.
int lengthOfText(const QChar *text, const QChar *end)
{
    for (const QChar *next = text + 1; next < end; ++next) {
        if (*next != '"')
            continue;
        if (next + 1 == end || next[1] != '"')
            return int(next + 1 - text);
        ++next;
    }
    return 0;
}
}

int Literals::length(const QChar *text, const QChar *end, QChar decimalSign)
{
    if (text < end && *text == '"')
        return lengthOfText(text, end);
    const QChar *point = std::find_if_not(text, end, isDigit);
    if (point == text || (*text == '0' && point - text > 1))
        return 0;
    const QChar *const behind = point < end && *point == decimalSign ? std::find_if_not(point + 1, end, isDigit) : point;
    const int length = int((behind - point > 1 ? behind : point) - text);
    return length <= longestNumber ? length : 0;
}

void Literals::append(QStringView literal, QChar decimalSign)
{
    const int start = m_text.length();
    m_text.append(literal.data(), int(literal.size()));
    if (isDigit(literal.at(0)))
        std::replace(m_text.begin() + start, m_text.end(), decimalSign, QChar('.'));
    m_text.append(';');
}

QStringView Literals::Reader::next()
{
    const QChar *const start = m_next;
    const QChar *const behind = *start == '"' ? start + lengthOfText(start, m_end) : std::find(start, m_end, QChar(';'));
    m_next = behind + 1;
    return QStringView(start, behind);
}

Value Literals::value(int index) const
{
    Reader reader(*this);
    while (index-- > 0)
        reader.next();
    const QStringView literal = reader.next();
    if (literal.at(0) == '"')
        return Value(literal.mid(1, literal.size() - 2).toString().replace("\"\"", "\""));
    qint64 digits = 0;
    double scale = 0; // 0 without a point
    for (const QChar c : literal) {
        if (c == '.') {
            scale = 1;
            continue;
        }
        digits = 10 * digits + (c.unicode() - '0');
        scale *= 10;
    }
    return scale > 0 ? Value(double(digits) / scale) : Value(digits);
}
}
