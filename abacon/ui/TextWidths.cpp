// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextWidths.h"

namespace Orvanta::Abacon
{
constexpr ushort letters = 256; // those of western languages
constexpr ushort noLetter = 0;

TextWidths::TextWidths(const CellFont &font)
    : m_font(font)
    , m_steps(letters * letters, -1)
{
}

double TextWidths::width(const QString &text)
{
    double width = 0;
    ushort before = noLetter;
    for (const QChar letter : text) {
        if (letter.unicode() >= letters || !letter.isPrint())
            return -1;
        width += step(before, letter.unicode());
        before = letter.unicode();
    }
    return width;
}

double TextWidths::step(ushort before, ushort letter)
{
    float &known = m_steps[std::size_t(before) * letters + letter];
    if (known < 0) {
        const QString start = before == noLetter ? QString() : QString(QChar(before));
        known = float(measured(start + QChar(letter)) - measured(start));
    }
    return known;
}

/// The end of a line has no room for a blank.
double TextWidths::measured(const QString &text) const
{
    return CellText::lines(text + '|', m_font, Qt::AlignLeft).size().width();
}
}
