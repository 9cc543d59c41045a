// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

#include <charconv>
#include <cmath>
#include <string_view>

/// A number as documents have it: all its digits, no exponent; 0 for what is no number.
class NumberText
{
public:
    explicit NumberText(double value)
    {
        m_text[0] = '0';
        if (std::isfinite(value) && value != 0)
            m_end = std::to_chars(m_text, m_text + sizeof m_text, value, std::chars_format::fixed).ptr;
    }

    std::string_view view() const { return {m_text, std::size_t(m_end - m_text)}; }
    QString toString() const { return QString::fromLatin1(m_text, int(m_end - m_text)); }

private:
    char m_text[1088]; // the longest number has 1074 digits behind the point
    char *m_end = m_text + 1;
};
