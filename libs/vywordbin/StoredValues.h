// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Bytes.h"
#include "Word97.h"

/// Colours, borders and shadings as property lists hold them; the "Old" ones name colours by their place in the palette.
namespace WordBin
{
/// Marks a border that is switched off, where type 0 would let another one through.
constexpr quint8 noBorder = 0xFF;

quint32 paletteColor(int index);
quint32 storedColor(quint32 value);
Word97::BRC storedBorder(const Bytes &value);
Word97::BRC storedOldBorder(const Bytes &value);
Word97::SHD storedShading(const Bytes &value);
Word97::SHD storedOldShading(quint16 value);
/// For places where nothing else could show through: a switched-off border is none.
Word97::BRC plainBorder(Word97::BRC border);
}
