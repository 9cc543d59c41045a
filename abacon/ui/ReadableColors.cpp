// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReadableColors.h"

#include <Style.h>

#include <KColorUtils>

#include <QPalette>
#include <QPen>

namespace Orvanta::Abacon
{
/// What was chosen on white paper, and a dark screen would hide
static bool isLost(const QColor &chosen, const QPalette &palette)
{
    return !isReadable(chosen, palette.color(QPalette::Base)) && isReadable(chosen, Qt::white);
}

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

QPen visiblePen(const QPen &pen, const QPalette &palette)
{
    if (!isLost(pen.color(), palette))
        return pen;
    QPen visible = pen;
    visible.setColor(palette.color(QPalette::Text));
    return visible;
}

QColor textColor(const Style &style, const QPalette &palette)
{
    const QColor chosen = style.fontColor();
    const QColor background = style.backgroundColor();
    if (chosen.isValid() && (background.isValid() || !isLost(chosen, palette)))
        return chosen;
    const QColor text = palette.color(QPalette::Text);
    if (!background.isValid() || isReadable(text, background))
        return text;
    return QColor(255 - text.red(), 255 - text.green(), 255 - text.blue());
}
}
