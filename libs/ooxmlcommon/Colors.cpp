// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Utils.h"

#include <iterator>
#include <QHash>

namespace REVAZIV::Utils
{
namespace
{
// clang-format off
constexpr QRgb palette[] = {
    0x000000, 0xFFFFFF, 0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00, 0xFF00FF, 0x00FFFF,
    0x800000, 0x008000, 0x000080, 0x808000, 0x800080, 0x008080, 0xC0C0C0, 0x808080,
    0x9999FF, 0x993366, 0xFFFFCC, 0xCCFFFF, 0x660066, 0xFF8080, 0x0066CC, 0xCCCCFF,
    0x000080, 0xFF00FF, 0xFFFF00, 0x00FFFF, 0x800080, 0x800000, 0x008080, 0x0000FF,
    0x00CCFF, 0xCCFFFF, 0xCCFFCC, 0xFFFF99, 0x99CCFF, 0xFF99CC, 0xCC99FF, 0xFFCC99,
    0x3366FF, 0x33CCCC, 0x99CC00, 0xFFCC00, 0xFF9900, 0xFF6600, 0x666699, 0x969696,
    0x003366, 0x339966, 0x003300, 0x333300, 0x993300, 0x993366, 0x333399, 0x333333,
};
// clang-format on
constexpr int firstPaletteIndex = 8;

QColor withHsl(const QColor &color, double saturationFactor, double lightnessFactor, double lightnessOffset)
{
    double hue, saturation, lightness;
    color.getHslF(&hue, &saturation, &lightness);
    QColor result = QColor::fromHslF(hue, qBound(0.0, saturation * saturationFactor, 1.0),
                                     qBound(0.0, lightness * lightnessFactor + lightnessOffset, 1.0));
    // fromHslF() makes an opaque colour, so the transparency has to be carried over.
    result.setAlpha(color.alpha());
    return result;
}

// Keeps `share` of each channel and takes the rest from `other`, white or black. With a share of
// 0.25, a channel of 100 becomes 216 towards 255. Alpha stays as it is.
QColor mixed(const QColor &color, double share, int other)
{
    const auto channel = [&](int value) { return qBound(0, qRound(share * value + (1 - share) * other), 255); };
    return QColor(channel(color.red()), channel(color.green()), channel(color.blue()), color.alpha());
}
}

QColor defaultIndexedColor(int index)
{
    // Index 8 is the first entry and 63 the last; others give an invalid colour.
    const int entry = index - firstPaletteIndex;
    return entry >= 0 && entry < int(std::size(palette)) ? QColor(palette[entry]) : QColor();
}

QColor colorForLuminance(const QColor &color, const DoubleModifier &mod, const DoubleModifier &off)
{
    // Without a modifier the colour is returned untouched, which also spares it the rounding on
    // the way through HSL.
    if (!color.isValid() || (!mod.valid && !off.valid))
        return color;
    return withHsl(color, 1, mod.valid ? mod.value : 1, off.valid ? off.value : 0);
}

// Each modifier works on the result of the one before it, so their order matters. Zero or less
// means that a modifier isn't given. A tint or shade of 1 keeps the colour; the smaller it is, the
// nearer the colour comes to white or black.
void modifyColor(QColor &color, qreal tint, qreal shade, qreal satMod)
{
    if (!color.isValid())
        return;
    if (tint > 0)
        color = mixed(color, qMin(tint, 1.0), 255);
    if (shade > 0)
        color = mixed(color, qMin(shade, 1.0), 0);
    if (satMod > 0)
        color = withHsl(color, satMod, 1, 0);
}

QColor ST_HighlightColor_to_QColor(const QString &name)
{
    static const QHash<QString, QRgb> colors{
        // clang-format off
        {"black", 0x000000},    {"blue", 0x0000FF},      {"cyan", 0x00FFFF},       {"darkBlue", 0x000080},
        {"darkCyan", 0x008080}, {"darkGray", 0x808080},  {"darkGreen", 0x008000},  {"darkMagenta", 0x800080},
        {"darkRed", 0x800000},  {"darkYellow", 0x808000}, {"green", 0x00FF00},     {"lightGray", 0xC0C0C0},
        {"magenta", 0xFF00FF},  {"red", 0xFF0000},       {"white", 0xFFFFFF},      {"yellow", 0xFFFF00}};
    // clang-format on
    const auto found = colors.constFind(name);
    // Names are compared with their capitals. An unknown one gives an invalid colour, not black.
    return found == colors.constEnd() ? QColor() : QColor(*found);
}
}
