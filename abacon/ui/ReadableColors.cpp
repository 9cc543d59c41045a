// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReadableColors.h"

#include <Style.h>

#include <KColorUtils>

#include <QPalette>

namespace Orvanta::Abacon
{
bool isReadable(const QColor &text, const QColor &background)
{
    constexpr double leastContrast = 3;
    return KColorUtils::contrastRatio(background, text) >= leastContrast;
}

QColor readableOn(const QColor &background, const QColor &color)
{
    const bool isDark = KColorUtils::contrastRatio(background, Qt::white) > KColorUtils::contrastRatio(background, Qt::black);
    const QColor farthest = isDark ? Qt::white : Qt::black;
    QColor readable = color;
    for (int tenths = 1; tenths <= 10 && !isReadable(readable, background); ++tenths)
        readable = KColorUtils::mix(color, farthest, tenths / 10.0);
    return readable;
}

QColor textColor(const Style &style, const QPalette &palette)
{
    const QColor chosen = style.fontColor();
    const QColor background = style.backgroundColor();
    // Text that was written for white paper would be lost on a dark screen.
    const bool isLost = !background.isValid() && !isReadable(chosen, palette.color(QPalette::Base)) && isReadable(chosen, Qt::white);
    if (chosen.isValid() && !isLost)
        return chosen;
    const QColor text = palette.color(QPalette::Text);
    if (!background.isValid() || isReadable(text, background))
        return text;
    return QColor(255 - text.red(), 255 - text.green(), 255 - text.blue());
}
}
