// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Workbook.h"

namespace Brantel
{
namespace
{
// clang-format off
constexpr QRgb defaultPalette[] = {
    0x000000, 0xffffff, 0xff0000, 0x00ff00, 0x0000ff, 0xffff00, 0xff00ff, 0x00ffff, 0x800000, 0x008000, 0x000080, 0x808000,
    0x800080, 0x008080, 0xc0c0c0, 0x808080, 0x9999ff, 0x993366, 0xffffcc, 0xccffff, 0x660066, 0xff8080, 0x0066cc, 0xccccff,
    0x000080, 0xff00ff, 0xffff00, 0x00ffff, 0x800080, 0x800000, 0x008080, 0x0000ff, 0x00ccff, 0xccffff, 0xccffcc, 0xffff99,
    0x99ccff, 0xff99cc, 0xcc99ff, 0xffcc99, 0x3366ff, 0x33cccc, 0x99cc00, 0xffcc00, 0xff9900, 0xff6600, 0x666699, 0x969696,
    0x003366, 0x339966, 0x003300, 0x333300, 0x993300, 0x993366, 0x333399, 0x333333,
};
// clang-format on
constexpr int firstPaletteColor = 8;
constexpr int systemText = 64, systemBackground = 65, tooltipBackground = 80, tooltipText = 81, automaticFont = 0x7FFF;
}

Workbook::Workbook()
{
    // Fills colours 8 to 63. QColor(QRgb) ignores the alpha bits, so these values without any
    // become opaque.
    for (const QRgb color : defaultPalette)
        palette.append(QColor(color));
}

QColor Workbook::color(int index) const
{
    // The first eight are fixed: they come from the default table even when `palette` has been
    // changed.
    if (index >= 0 && index < firstPaletteColor)
        return QColor(defaultPalette[index]);
    if (index == systemText || index == tooltipText || index == automaticFont)
        return Qt::black;
    if (index == systemBackground)
        return Qt::white;
    if (index == tooltipBackground)
        return QColor(0xff, 0xff, 0xe1);
    // Colour 10 is palette[2], red by default. value() returns an invalid colour for places
    // outside the list, negative ones included.
    return palette.value(index - firstPaletteColor);
}

QColor Workbook::fontColor(int index) const
{
    return index == automaticFont ? QColor() : color(index);
}

const FontFormat &Workbook::font(int index) const
{
    // Static, because callers get a reference to it when the number has no font.
    static const FontFormat none;
    // As number 4 is left out in the file, font 5 is the fifth in the list, at place 4.
    const int place = index > 4 ? index - 1 : index;
    return place >= 0 && place < fonts.size() ? fonts[place] : none;
}
}
