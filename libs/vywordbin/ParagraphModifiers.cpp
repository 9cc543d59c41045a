// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ListTable.h"
#include "Properties.h"
#include "StoredValues.h"

namespace WordBin
{
namespace
{
using T = ParagraphState;
using Operand = const Bytes &;

void removeTab(ParagraphState &state, qint32 position, qint32 closeness)
{
    const auto isMeant = [=](const Word97::TBD &tab) { return qAbs(tab.dxaTab - position) <= closeness; };
    state.rgtbd.erase(std::remove_if(state.rgtbd.begin(), state.rgtbd.end(), isMeant), state.rgtbd.end());
}

void addTab(ParagraphState &state, qint32 position, quint8 kind)
{
    constexpr int mostTabs = 64;
    removeTab(state, position, 0);
    if (state.rgtbd.size() >= mostTabs)
        return;
    const auto behind = std::find_if(state.rgtbd.begin(), state.rgtbd.end(), [=](const Word97::TBD &tab) { return tab.dxaTab > position; });
    state.rgtbd.insert(behind, {position, quint8(kind & 7), quint8(kind >> 3 & 7)});
}

void addTabs(ParagraphState &state, const Bytes &tabs)
{
    const int count = tabs.u8(0);
    for (int i = 0; i < count && 1 + 2 * i + 2 <= tabs.size(); ++i)
        addTab(state, tabs.s16(1 + 2 * i), tabs.u8(1 + 2 * count + i));
}

void changeTabs(ParagraphState &state, const Bytes &tabs)
{
    const int deleted = tabs.u8(0);
    for (int i = 0; i < deleted; ++i)
        removeTab(state, tabs.s16(1 + 2 * i), 0);
    addTabs(state, tabs.mid(1 + 2 * deleted));
}

void changeTabsNearby(ParagraphState &state, const Bytes &tabs)
{
    const int deleted = tabs.u8(0);
    for (int i = 0; i < deleted; ++i)
        removeTab(state, tabs.s16(1 + 2 * i), tabs.s16(1 + 2 * (deleted + i)));
    addTabs(state, tabs.mid(1 + 4 * deleted));
}

void setPosition(ParagraphState &state, const Bytes &operand)
{
    constexpr quint8 unchanged = 3;
    const quint8 vertical = operand.u8(0) >> 4 & 3, horizontal = operand.u8(0) >> 6;
    if (vertical != unchanged)
        state.pcVert = vertical;
    if (horizontal != unchanged)
        state.pcHorz = horizontal;
}

void setAlignment(ParagraphState &state, quint8 alignment, bool physical)
{
    state.jc = alignment;
    state.physicalAlignment = physical;
}

void indentFurther(ParagraphState &state, const Bytes &operand)
{
    state.dxaLeft = std::max(state.dxaLeft + operand.s16(0), 0);
}

constexpr Effect<ParagraphState> effects[] = {
    {0x2403, [](T &p, Operand o) { setAlignment(p, o.u8(0), true); }},
    {0x2405, [](T &p, Operand o) { p.fKeep = o.u8(0); }},
    {0x2406, [](T &p, Operand o) { p.fKeepFollow = o.u8(0); }},
    {0x2407, [](T &p, Operand o) { p.fPageBreakBefore = o.u8(0); }},
    {0x240C, [](T &p, Operand o) { p.fNoLnn = o.u8(0); }},
    {0x2416, [](T &p, Operand o) { p.fInTable = o.u8(0); }},
    {0x2417, [](T &p, Operand o) { p.fRowEnd = o.u8(0); }},
    {0x2441, [](T &p, Operand o) { p.fBiDi = o.u8(0); }},
    {0x244B, [](T &p, Operand o) { p.fInnerCellEnd = o.u8(0); }},
    {0x244C, [](T &p, Operand o) { p.fInnerRowEnd = o.u8(0); }},
    {0x245B, [](T &p, Operand o) { p.fDyaBeforeAuto = o.u8(0); }},
    {0x245C, [](T &p, Operand o) { p.fDyaAfterAuto = o.u8(0); }},
    {0x2461, [](T &p, Operand o) { setAlignment(p, o.u8(0), false); }},
    {0x246D, [](T &p, Operand o) { p.fContextualSpacing = o.u8(0); }},
    {0x261B, setPosition},
    {0x2640, [](T &p, Operand o) { p.lvl = qint8(std::min<quint8>(o.u8(0), 9)); }},
    {0x442B, [](T &p, Operand o) { p.dyaHeight = o.u16(0); }},
    {0x442C, [](T &p, Operand o) { p.dcs.fdct = o.u8(0) & 7; p.dcs.lines = o.u8(0) >> 3; }},
    {0x442D, [](T &p, Operand o) { p.shd = storedOldShading(o.u16(0)); }},
    {0x4610, indentFurther},
    {0x465F, indentFurther},
    {0x6412, [](T &p, Operand o) { p.lspd = {o.s16(0), o.s16(2)}; }},
    {0x6424, [](T &p, Operand o) { p.brcTop = plainBorder(storedOldBorder(o)); }},
    {0x6425, [](T &p, Operand o) { p.brcLeft = plainBorder(storedOldBorder(o)); }},
    {0x6426, [](T &p, Operand o) { p.brcBottom = plainBorder(storedOldBorder(o)); }},
    {0x6427, [](T &p, Operand o) { p.brcRight = plainBorder(storedOldBorder(o)); }},
    {0x6649, [](T &p, Operand o) { p.depth = std::max(o.s32(0), 0); }},
    {0x8411, [](T &p, Operand o) { p.dxaLeft1 = o.s16(0); }},
    {0x8418, [](T &p, Operand o) { p.dxaAbs = o.s16(0); }},
    {0x8419, [](T &p, Operand o) { p.dyaAbs = o.s16(0); }},
    {0x841A, [](T &p, Operand o) { p.dxaWidth = o.u16(0); }},
    {0x842F, [](T &p, Operand o) { p.dxaFromText = o.u16(0); }},
    {0x840E, [](T &p, Operand o) { p.dxaRight = o.s16(0); }},
    {0x840F, [](T &p, Operand o) { p.dxaLeft = o.s16(0); }},
    {0x845D, [](T &p, Operand o) { p.dxaRight = o.s16(0); }},
    {0x845E, [](T &p, Operand o) { p.dxaLeft = o.s16(0); }},
    {0x8460, [](T &p, Operand o) { p.dxaLeft1 = o.s16(0); }},
    {0xA413, [](T &p, Operand o) { p.dyaBefore = o.u16(0); }},
    {0xA414, [](T &p, Operand o) { p.dyaAfter = o.u16(0); }},
    {0xC60D, changeTabs},
    {0xC615, changeTabsNearby},
    {0xC64D, [](T &p, Operand o) { p.shd = storedShading(o); }},
    {0xC64E, [](T &p, Operand o) { p.brcTop = plainBorder(storedBorder(o)); }},
    {0xC64F, [](T &p, Operand o) { p.brcLeft = plainBorder(storedBorder(o)); }},
    {0xC650, [](T &p, Operand o) { p.brcBottom = plainBorder(storedBorder(o)); }},
    {0xC651, [](T &p, Operand o) { p.brcRight = plainBorder(storedBorder(o)); }},
};

constexpr quint16 listLevel = 0x260A;
constexpr quint16 listOverride = 0x460B;
constexpr quint16 longLists[] = {0x6645, 0x6646};
constexpr quint8 deepestLevel = 8;

void applyModifiers(ParagraphState &state, const Bytes &list, const Bytes &data, const ListTable *lists);

/// A list's own indents come first, so that explicit ones behind them win.
void indentAsList(ParagraphState &state, const Bytes &data, const ListTable *lists)
{
    if (lists && state.ilfo > 0 && !state.keepsOwnIndents)
        applyModifiers(state, lists->paragraphModifiers(state.ilfo, state.ilvl), data, nullptr);
}

void setList(ParagraphState &state, qint16 number)
{
    constexpr qint16 formerlyInList = -2047;
    if (number == 0 && state.ilfo > 0 && !state.keepsOwnIndents) // the list's indents go with it
        state.dxaLeft = state.dxaLeft1 = 0;
    state.keepsOwnIndents = number < 0;
    state.ilfo = number == formerlyInList ? 0 : qint16(qAbs(int(number)) & 0x7FFF);
}

/// Without `lists` the modifiers are a list's own, which can't name another one.
void applyModifiers(ParagraphState &state, const Bytes &list, const Bytes &data, const ListTable *lists)
{
    ModifierReader reader(list);
    Modifier modifier;
    while (reader.next(modifier)) {
        switch (modifier.code) {
        case listLevel:
            if (!lists)
                break;
            state.ilvl = std::min(modifier.operand.u8(0), deepestLevel);
            indentAsList(state, data, lists);
            break;
        case listOverride:
            if (!lists)
                break;
            setList(state, modifier.operand.s16(0));
            indentAsList(state, data, lists);
            break;
        default:
            applyEffect(effects, state, modifier);
        }
    }
}
}

void applyParagraphModifiers(ParagraphState &state, const Bytes &list, const Bytes &data, const ListTable &lists)
{
    for (const quint16 code : longLists)
        applyModifiers(state, listElsewhere(list, code, data), data, &lists);
    applyModifiers(state, list, data, &lists);
}

void finishParagraph(ParagraphState &state, bool doSpacesAddUp)
{
    constexpr quint8 left = 0, right = 2;
    const int automaticSpace = doSpacesAddUp ? 100 : 280;
    if (state.fDyaBeforeAuto)
        state.dyaBefore = automaticSpace;
    if (state.fDyaAfterAuto)
        state.dyaAfter = automaticSpace;
    if (state.physicalAlignment && state.fBiDi && (state.jc == left || state.jc == right))
        state.jc = left + right - state.jc;
    state.physicalAlignment = false;
    state.fInTable = state.tableDepth() > 0;
}
}
