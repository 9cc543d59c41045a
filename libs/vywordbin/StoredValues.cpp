// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StoredValues.h"

namespace WordBin
{
using namespace Word97;

namespace
{
// clang-format off
constexpr quint32 palette[] = {
    automaticColor, 0x000000, 0x0000FF, 0x00FFFF, 0x00FF00, 0xFF00FF, 0xFF0000, 0xFFFF00, 0xFFFFFF,
    0x000080, 0x008080, 0x008000, 0x800080, 0x800000, 0x808000, 0x808080, 0xC0C0C0,
};
// clang-format on
constexpr quint8 spaceMask = 0x1F;
}

// Index 0 and whatever lies outside 0 to 16 give the automatic colour. Callers rely on this, as
// they pass whole bytes or five-bit numbers up to 31 unchecked.
quint32 paletteColor(int index)
{
    return index >= 0 && index < int(std::size(palette)) ? palette[index] : automaticColor;
}

quint32 storedColor(quint32 value)
{
    // A value with anything in its top byte is no plain colour. The shift below counts on that
    // byte being 0.
    if (value >> 24)
        return automaticColor;
    // Swaps the outer two of the three bytes: 0x112233 becomes 0x332211.
    return (value & 0xFF) << 16 | (value & 0xFF00) | value >> 16;
}

BRC storedBorder(const Bytes &value)
{
    BRC border;
    border.cv = storedColor(value.u32(0));
    border.dptLineWidth = value.u8(4);
    border.brcType = value.u8(5);
    border.dptSpace = value.u8(6) & spaceMask;
    return border;
}

BRC storedOldBorder(const Bytes &value)
{
    BRC border;
    border.dptLineWidth = value.u8(0);
    border.brcType = value.u8(1);
    border.cv = paletteColor(value.u8(2));
    border.dptSpace = value.u8(3) & spaceMask;
    return border;
}

SHD storedShading(const Bytes &value)
{
    SHD shading;
    shading.cvFore = storedColor(value.u32(0));
    shading.cvBack = storedColor(value.u32(4));
    shading.ipat = value.u16(8);
    return shading;
}

SHD storedOldShading(quint16 value)
{
    SHD shading;
    // Has to come before the split, which would make pattern 63 of it; the colours keep their
    // defaults.
    if (value == 0xFFFF) {
        shading.ipat = value;
        return shading;
    }
    // 0x0422 splits into foreground 2, background 1 and pattern 1.
    shading.cvFore = paletteColor(value & 0x1F);
    shading.cvBack = paletteColor(value >> 5 & 0x1F);
    shading.ipat = value >> 10;
    return shading;
}

BRC plainBorder(BRC border)
{
    return border.brcType == noBorder ? BRC() : border;
}
}
