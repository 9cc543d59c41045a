// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Properties.h"
#include "StoredValues.h"

namespace WordBin
{
namespace
{
struct Switch {
    quint16 code;
    bool Word97::CHP::*member;
};
constexpr Switch switches[] = {
    {0x0835, &CharacterState::fBold},
    {0x0836, &CharacterState::fItalic},
    {0x0837, &CharacterState::fStrike},
    {0x0838, &CharacterState::fOutline},
    {0x0839, &CharacterState::fShadow},
    {0x083A, &CharacterState::fSmallCaps},
    {0x083B, &CharacterState::fCaps},
    {0x083C, &CharacterState::fVanish},
    {0x2A53, &CharacterState::fDStrike},
    {0x0854, &CharacterState::fImprint},
    {0x0858, &CharacterState::fEmboss},
    {0x085C, &CharacterState::fBoldBi},
    {0x085D, &CharacterState::fItalicBi},
};

using C = CharacterState;
using Operand = const Bytes &;
constexpr Effect<CharacterState> effects[] = {
    {0x0800, [](C &c, Operand o) { c.deleted.isMade = o.u8(0); }},
    {0x0801, [](C &c, Operand o) { c.inserted.isMade = o.u8(0); }},
    {0x0806, [](C &c, Operand o) { c.fData = o.u8(0); }},
    {0x080A, [](C &c, Operand o) { c.fOle2 = o.u8(0); }},
    {0x0855, [](C &c, Operand o) { c.fSpec = o.u8(0); }},
    {0x2A0C, [](C &c, Operand o) { c.icoHighlight = o.u8(0); c.fHighlight = o.u8(0) != 0; }},
    {0x2A3E, [](C &c, Operand o) { c.kul = o.u8(0); }},
    {0x2A42, [](C &c, Operand o) { c.cv = paletteColor(o.u8(0)); }},
    {0x2A48, [](C &c, Operand o) { c.iss = o.u8(0); }},
    {0x4804, [](C &c, Operand o) { c.inserted.author = o.u16(0); }},
    {0x4845, [](C &c, Operand o) { c.hpsPos = o.s16(0); }},
    {0x4852, [](C &c, Operand o) { c.wCharScale = o.u16(0); }},
    {0x485F, [](C &c, Operand o) { c.lidBi = o.u16(0); }},
    {0x4863, [](C &c, Operand o) { c.deleted.author = o.u16(0); }},
    {0x4866, [](C &c, Operand o) { c.shd = storedOldShading(o.u16(0)); }},
    {0x486D, [](C &c, Operand o) { c.lid = o.u16(0); }},
    {0x486E, [](C &c, Operand o) { c.lidFE = o.u16(0); }},
    {0x4873, [](C &c, Operand o) { c.lid = o.u16(0); }},
    {0x4874, [](C &c, Operand o) { c.lidFE = o.u16(0); }},
    {0x4888, [](C &c, Operand o) { c.hasPictureBullet = o.u16(0) & 1; }},
    {0x4A43, [](C &c, Operand o) { c.hps = o.u16(0); }},
    {0x4A4F, [](C &c, Operand o) { c.ftcAscii = o.u16(0); }},
    {0x4A50, [](C &c, Operand o) { c.ftcFE = o.u16(0); }},
    {0x4A5E, [](C &c, Operand o) { c.ftcBi = o.u16(0); }},
    {0x4A61, [](C &c, Operand o) { c.hpsBi = o.u16(0); }},
    {0x6805, [](C &c, Operand o) { c.inserted.time = o.u32(0); }},
    {0x6864, [](C &c, Operand o) { c.deleted.time = o.u32(0); }},
    {0x6865, [](C &c, Operand o) { c.brc = plainBorder(storedOldBorder(o)); }},
    {0x6870, [](C &c, Operand o) { c.cv = storedColor(o.u32(0)); }},
    {0x6877, [](C &c, Operand o) { c.cvUl = storedColor(o.u32(0)); }},
    {0x6887, [](C &c, Operand o) { c.pictureBullet = o.u16(0); }},
    {0x6A03, [](C &c, Operand o) { c.pictureOffset = o.u32(0); c.hasPicture = c.fSpec = true; }},
    {0x6A09, [](C &c, Operand o) { c.symbolFont = o.u16(0); c.symbol = o.u16(2); c.fSpec = true; }},
    {0x8840, [](C &c, Operand o) { c.dxaSpace = o.s16(0); }},
    {0xCA71, [](C &c, Operand o) { c.shd = storedShading(o); }},
    {0xCA72, [](C &c, Operand o) { c.brc = plainBorder(storedBorder(o)); }},
    {0xCA78, [](C &c, Operand o) { c.fTNY = o.u16(0) & 1; c.fTNYCompress = o.u16(0) & 0x1000; }},
};

constexpr quint16 backToStyle = 0x2A33;

bool applySwitch(CharacterState &state, const Modifier &modifier, const CharacterState &style, Switches meaning)
{
    for (const Switch &known : switches) {
        if (known.code != modifier.code)
            continue;
        const quint8 value = modifier.operand.u8(0);
        const bool relative = value & 0x80 || meaning == Switches::Toggling;
        state.*known.member = relative ? style.*known.member != bool(value & 1) : value != 0;
        return true;
    }
    return false;
}

void resetToStyle(CharacterState &state, const CharacterState &style)
{
    CharacterState plain = state;
    static_cast<Word97::CHP &>(plain) = style;
    plain.fSpec = state.fSpec;
    plain.inserted = state.inserted;
    plain.deleted = state.deleted;
    state = plain;
}
}

void applyCharacterModifiers(CharacterState &state, const Bytes &list, const CharacterState &style, Switches meaning)
{
    ModifierReader reader(list);
    Modifier modifier;
    while (reader.next(modifier)) {
        if (modifier.code == backToStyle)
            resetToStyle(state, style);
        else if (!applySwitch(state, modifier, style, meaning))
            applyEffect(effects, state, modifier);
    }
}
}
