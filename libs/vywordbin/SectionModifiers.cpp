// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Properties.h"
#include "StoredValues.h"

namespace WordBin
{
namespace
{
using S = SectionState;
using Operand = const Bytes &;
/// The column that the operand is about.
Word97::SCOL &column(S &state, Operand operand)
{
    // Column modifiers may come in any order: number 3 on an empty list makes four entries and
    // leaves 0 to 2 at their defaults. The number is one byte, so the list can't grow beyond 256
    // here. A later call may move the entries, so the returned reference has to be used at once.
    state.rgscol.resize(std::max(state.rgscol.size(), operand.u8(0) + 1));
    return state.rgscol[operand.u8(0)];
}

// Pairs a modifier's code with the function that writes its operand into the state. Both the old
// borders (0x702B to 0x702E) and the newer ones (0xD234 to 0xD237) fill the same four fields, so
// the one applied last stays. For 0x522F one byte holds two values: 0x21 gives `pgbApplyTo` 1 and
// `pgbOffsetFrom` 1, and bits 3 and 4 are dropped. The top and bottom margins are read as signed
// numbers, so 0xFF38 is -200 there.
constexpr Effect<SectionState> effects[] = {
    {0x3005, [](S &s, Operand o) { s.fEvenlySpaced = o.u8(0); }},
    {0x3009, [](S &s, Operand o) { s.bkc = o.u8(0); }},
    {0x300A, [](S &s, Operand o) { s.fTitlePage = o.u8(0); }},
    {0x300E, [](S &s, Operand o) { s.nfcPgn = o.u8(0); }},
    {0x3011, [](S &s, Operand o) { s.fPgnRestart = o.u8(0); }},
    {0x3013, [](S &s, Operand o) { s.lnc = o.u8(0); }},
    {0x3019, [](S &s, Operand o) { s.fLBetween = o.u8(0); }},
    {0x301D, [](S &s, Operand o) { s.dmOrientPage = o.u8(0); }},
    {0x303B, [](S &s, Operand o) { s.fpc = o.u8(0); }},
    {0x303C, [](S &s, Operand o) { s.rncFtn = o.u8(0); }},
    {0x500B, [](S &s, Operand o) { s.ccolM1 = o.u16(0); }},
    {0x5015, [](S &s, Operand o) { s.nLnnMod = o.u16(0); }},
    {0x501C, [](S &s, Operand o) { s.pgnStart = o.u16(0); }},
    {0x5032, [](S &s, Operand o) { s.clm = o.u16(0); }},
    {0x503F, [](S &s, Operand o) { s.nFtn = o.u16(0); }},
    {0x5040, [](S &s, Operand o) { s.nfcFtnRef = o.u16(0); }},
    {0x5041, [](S &s, Operand o) { s.nEdn = o.u16(0); }},
    {0x5042, [](S &s, Operand o) { s.nfcEdnRef = o.u16(0); }},
    {0x522F, [](S &s, Operand o) { s.pgbApplyTo = o.u8(0) & 7; s.pgbOffsetFrom = o.u8(0) >> 5; }},
    {0x702B, [](S &s, Operand o) { s.brcTop = plainBorder(storedOldBorder(o)); }},
    {0x702C, [](S &s, Operand o) { s.brcLeft = plainBorder(storedOldBorder(o)); }},
    {0x702D, [](S &s, Operand o) { s.brcBottom = plainBorder(storedOldBorder(o)); }},
    {0x702E, [](S &s, Operand o) { s.brcRight = plainBorder(storedOldBorder(o)); }},
    {0x900C, [](S &s, Operand o) { s.dxaColumns = o.u16(0); }},
    {0x9023, [](S &s, Operand o) { s.dyaTop = o.s16(0); }},
    {0x9024, [](S &s, Operand o) { s.dyaBottom = o.s16(0); }},
    {0x9031, [](S &s, Operand o) { s.dyaLinePitch = o.u16(0); }},
    {0xB017, [](S &s, Operand o) { s.dyaHdrTop = o.u16(0); }},
    {0xB018, [](S &s, Operand o) { s.dyaHdrBottom = o.u16(0); }},
    {0xB01F, [](S &s, Operand o) { s.xaPage = o.u16(0); }},
    {0xB020, [](S &s, Operand o) { s.yaPage = o.u16(0); }},
    {0xB021, [](S &s, Operand o) { s.dxaLeft = o.u16(0); }},
    {0xB022, [](S &s, Operand o) { s.dxaRight = o.u16(0); }},
    {0xF203, [](S &s, Operand o) { column(s, o).dxaWidth = o.u16(1); }},
    {0xF204, [](S &s, Operand o) { column(s, o).dxaSpace = o.u16(1); }},
    {0xD234, [](S &s, Operand o) { s.brcTop = plainBorder(storedBorder(o)); }},
    {0xD235, [](S &s, Operand o) { s.brcLeft = plainBorder(storedBorder(o)); }},
    {0xD236, [](S &s, Operand o) { s.brcBottom = plainBorder(storedBorder(o)); }},
    {0xD237, [](S &s, Operand o) { s.brcRight = plainBorder(storedBorder(o)); }},
};
}

// Changes `state` in place and in the order of the list, so it has to hold its starting values
// before the call; an empty list leaves them as they are.
void applySectionModifiers(SectionState &state, const Bytes &list)
{
    ModifierReader reader(list);
    Modifier modifier;
    while (reader.next(modifier))
        applyEffect(effects, state, modifier);
}
}
