// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Properties.h"
#include "StoredValues.h"

namespace WordBin
{
using namespace Word97;

namespace
{
// Works out the properties of one table row from a list of modifiers. Each modifier's code picks a
// function from a table of effects, which changes a working row whose cells have widths instead of
// edges. Once all lists are applied, cells that only the text has are added, and borders, merges
// and margins that depend on neighbours or on the whole row are settled. At the end the widths
// become edges again. The order matters throughout: later modifiers build on or replace what
// earlier ones left.
constexpr int mostCells = 63;
constexpr int storedCellSize = 20;

enum Side {
    Top,
    Left,
    Bottom,
    Right,
    InsideHorizontal,
    InsideVertical,
};
// The first four stand in the order of Side, so a Side can serve as index. The two diagonals
// behind them are reached by bits 4 and 5 in setCellBorders.
constexpr BRC TC::*cellBorders[] = {&TC::brcTop, &TC::brcLeft, &TC::brcBottom, &TC::brcRight, &TC::brcTL2BR, &TC::brcTR2BL};
constexpr qint32 TC::*cellMargins[] = {&TC::dyaTop, &TC::dxaLeft, &TC::dyaBottom, &TC::dxaRight};

struct CellState : TC {
    qint32 width = 0;
    quint8 merge = 0; ///< Cells of one merged set have a value, the first another one than the rest.
    // Tells a margin set to 0 from one never set, which takes the row's.
    bool ownMargin[4] = {};
};

/// Cells have widths here, not edges: they come, go and grow while the modifiers are applied.
struct RowState : TAP {
    // The left edge of the first cell; the other edges follow from the widths.
    qint32 start = 0;
    qint32 halfGap = 0;
    QVector<CellState> cells;
    qint32 margins[4] = {};
    bool ownMargins[4] = {};
};

using R = RowState;
using Operand = const Bytes &;

void defineCells(RowState &row, const Bytes &operand)
{
    const int stored = operand.u8(0);
    // A count byte and one edge more than there are cells take 2 * count + 3 bytes, so an operand
    // of 9 bytes has edges for 3 cells at most, whatever its first byte says.
    const int count = std::min({stored, mostCells, std::max((operand.size() - 3) / 2, 0)});
    row.start = operand.s16(1);
    // Emptied first so that nothing of an earlier definition remains in the cells.
    row.cells.resize(0);
    row.cells.resize(count);
    for (int i = 0; i < count; ++i) {
        CellState &cell = row.cells[i];
        // Edges at -108, 2000 and 5000 give a start of -108 and widths of 2108 and 3000.
        cell.width = operand.s16(1 + 2 * (i + 1)) - operand.s16(1 + 2 * i);
        // The records begin behind all stored edges, so their place depends on `stored` even where
        // fewer cells are taken.
        const Bytes record = operand.mid(1 + 2 * (stored + 1) + storedCellSize * i, storedCellSize);
        const quint16 flags = record.u16(0);
        cell.merge = flags & 3;
        cell.fVertMerge = flags & 0x20;
        cell.fVertRestart = flags & 0x40;
        cell.vertAlign = flags >> 7 & 3;
        cell.textFlow = flags >> 2 & 7;
        for (int side = Top; side <= Right; ++side)
            cell.*cellBorders[side] = storedOldBorder(record.mid(4 + 4 * side, 4));
    }
}

/// Calls `change` for the cells that the operand's first two bytes name: the first one and the one behind the last.
template<class Change>
void changeCells(RowState &row, const Bytes &operand, Change change)
{
    // Cells that the row doesn't have are passed over, and a range that ends before it starts
    // changes nothing. The bytes 1 and 3 mean cells 1 and 2.
    const int end = std::min<int>(operand.u8(1), row.cells.size());
    for (int i = operand.u8(0); i < end; ++i)
        change(row.cells[i], i == operand.u8(0));
}

void insertCells(RowState &row, const Bytes &operand)
{
    CellState cell;
    cell.width = operand.u16(2);
    const int place = std::min<int>(operand.u8(0), row.cells.size());
    // A row never grows beyond mostCells: with 60 cells, a request for 5 more adds 3. A place
    // behind the end appends.
    row.cells.insert(place, std::min<int>(operand.u8(1), mostCells - row.cells.size()), cell);
}

void deleteCells(RowState &row, const Bytes &operand)
{
    const int first = std::min<int>(operand.u8(0), row.cells.size());
    const int end = std::min<int>(operand.u8(1), row.cells.size());
    if (first < end)
        row.cells.remove(first, end - first);
}

void mergeVertically(RowState &row, const Bytes &operand)
{
    if (operand.u8(0) >= row.cells.size())
        return;
    CellState &cell = row.cells[operand.u8(0)];
    cell.fVertMerge = operand.u8(1) & 1;
    cell.fVertRestart = operand.u8(1) & 2;
}

template<int size, BRC (*read)(const Bytes &)>
void setTableBorders(RowState &row, const Bytes &operand)
{
    for (int side = Top; side <= InsideVertical; ++side)
        row.rgbrcTable[side] = read(operand.mid(size * side, size));
}

template<BRC (*read)(const Bytes &)>
void setCellBorders(RowState &row, const Bytes &operand)
{
    const BRC border = read(operand.mid(3));
    changeCells(row, operand, [&](CellState &cell, bool) {
        // Each bit of the third byte stands for one border, so 0x05 sets top and bottom.
        for (int side = 0; side < int(std::size(cellBorders)); ++side) {
            if (operand.u8(2) & 1 << side)
                cell.*cellBorders[side] = border;
        }
    });
}

/// The exact colours of borders whose old form only knows the palette.
template<Side side>
void setBorderColors(RowState &row, const Bytes &operand)
{
    for (int i = 0; i < row.cells.size() && 4 * i + 4 <= operand.size(); ++i) {
        BRC &border = row.cells[i].*cellBorders[side];
        // Only a border that is already there takes the colour, so this works on what earlier
        // modifiers have set.
        if (border.brcType != 0 && border.brcType != noBorder)
            border.cv = storedColor(operand.u32(4 * i));
    }
}

void setOldShadings(RowState &row, const Bytes &operand)
{
    for (int i = 0; i < row.cells.size() && 2 * i + 2 <= operand.size(); ++i)
        row.cells[i].shd = storedOldShading(operand.u16(2 * i));
}

template<int firstCell>
void setShadings(RowState &row, const Bytes &operand)
{
    constexpr int size = 10;
    // Records count from firstCell: with 22, the second one shades cell 23. An incomplete record
    // at the end is ignored.
    for (int i = 0; firstCell + i < row.cells.size() && size * (i + 1) <= operand.size(); ++i)
        row.cells[firstCell + i].shd = storedShading(operand.mid(size * i, size));
}

qint32 marginWidth(const Bytes &operand)
{
    constexpr quint8 inTwips = 3;
    // A width in any other unit counts as 0, yet the callers still mark the margin as set.
    return operand.u8(3) == inTwips ? operand.u16(4) : 0;
}

void setCellMargins(RowState &row, const Bytes &operand)
{
    changeCells(row, operand, [&](CellState &cell, bool) {
        for (int side = Top; side <= Right; ++side) {
            if (operand.u8(2) & 1 << side) {
                cell.*cellMargins[side] = marginWidth(operand);
                cell.ownMargin[side] = true;
            }
        }
    });
}

void setMargins(RowState &row, const Bytes &operand)
{
    for (int side = Top; side <= Right; ++side) {
        if (operand.u8(2) & 1 << side) {
            row.margins[side] = marginWidth(operand);
            row.ownMargins[side] = true;
        }
    }
}

void setHalfGap(RowState &row, const Bytes &operand)
{
    // The sum of start and halfGap stays the same, so the old gap is needed before it is replaced.
    // From 0 and 0, a gap of 108 moves the start to -108.
    row.start += row.halfGap - operand.s16(0);
    row.halfGap = operand.s16(0);
}

void setPosition(RowState &row, const Bytes &operand)
{
    row.pcVert = operand.u8(0) >> 4 & 3;
    row.pcHorz = operand.u8(0) >> 6;
}

template<qint32 TAP::*distance>
void setDistance(RowState &row, const Bytes &operand)
{
    row.*distance = operand.u16(0);
    row.fWrap = true;
}

// Codes stand in ascending order here, but the effects happen in the order of the list. Where two
// codes set the same field, such as fCantSplit, the later modifier wins.
constexpr Effect<RowState> effects[] = {
    {0x3403, [](R &r, Operand o) { r.fCantSplit = o.u8(0); }},
    {0x3404, [](R &r, Operand o) { r.fTableHeader = o.u8(0); }},
    {0x3466, [](R &r, Operand o) { r.fCantSplit = o.u8(0); }},
    {0x360D, setPosition},
    {0x5400, [](R &r, Operand o) { r.jc = o.u8(0); }},
    {0x548A, [](R &r, Operand o) { r.jc = o.u8(0); }},
    {0x560B, [](R &r, Operand o) { r.fBiDi = o.u16(0); }},
    {0x5622, deleteCells},
    {0x5624, [](R &r, Operand o) { changeCells(r, o, [](CellState &cell, bool first) { cell.merge = first ? 1 : 2; }); }},
    {0x5625, [](R &r, Operand o) { changeCells(r, o, [](CellState &cell, bool) { cell.merge = 0; }); }},
    {0x7621, insertCells},
    {0x7623, [](R &r, Operand o) { changeCells(r, o, [&](CellState &cell, bool) { cell.width = o.u16(2); }); }},
    {0x7629, [](R &r, Operand o) { changeCells(r, o, [&](CellState &cell, bool) { cell.textFlow = o.u8(2) & 7; }); }},
    {0x9407, [](R &r, Operand o) { r.dyaRowHeight = o.s16(0); }},
    {0x940E, [](R &r, Operand o) { r.dxaAbs = o.s16(0); }},
    {0x940F, [](R &r, Operand o) { r.dyaAbs = o.s16(0); }},
    {0x9410, setDistance<&TAP::dxaFromText>},
    {0x9411, setDistance<&TAP::dyaFromText>},
    {0x941E, setDistance<&TAP::dxaFromTextRight>},
    {0x941F, setDistance<&TAP::dyaFromTextBottom>},
    {0x9601, [](R &r, Operand o) { r.start = o.s16(0) - r.halfGap; }},
    {0x9602, setHalfGap},
    {0xD605, setTableBorders<4, storedOldBorder>},
    {0xD608, defineCells},
    {0xD609, setOldShadings},
    {0xD60C, setShadings<44>},
    {0xD612, setShadings<0>},
    {0xD613, setTableBorders<8, storedBorder>},
    {0xD616, setShadings<22>},
    {0xD61A, setBorderColors<Top>},
    {0xD61B, setBorderColors<Left>},
    {0xD61C, setBorderColors<Bottom>},
    {0xD61D, setBorderColors<Right>},
    {0xD620, setCellBorders<storedOldBorder>},
    {0xD62B, mergeVertically},
    {0xD62C, [](R &r, Operand o) { changeCells(r, o, [&](CellState &cell, bool) { cell.vertAlign = o.u8(2); }); }},
    {0xD62F, setCellBorders<storedBorder>},
    {0xD632, setCellMargins},
    {0xD634, setMargins},
};

constexpr quint16 longLists[] = {0x6645, 0x6646, 0x646B};

void applyModifiers(RowState &row, const Bytes &list)
{
    constexpr quint16 formerRow = 0x3668; // what follows is the row before a change
    ModifierReader reader(list);
    Modifier modifier;
    // The present properties stand before this mark; reading on would replace them with the former
    // ones. With an operand of 0 it doesn't end the list.
    while (reader.next(modifier) && !(modifier.code == formerRow && modifier.operand.u8(0) != 0))
        applyEffect(effects, row, modifier);
}

/// The text may have more cells than the row's definition, which some programs leave out altogether.
void addMissingCells(RowState &row, const RowPlace &place)
{
    const int wanted = std::min(place.cellCount, mostCells);
    CellState cell;
    // Without any definition the cells share the text width evenly, 9000 for 3 cells making 3000
    // each; otherwise the last cell's width is repeated. The lower limit of 1 avoids a division by
    // zero when the text has no cells.
    cell.width = row.cells.isEmpty() ? place.textWidth / std::max(wanted, 1) : row.cells.last().width;
    while (row.cells.size() < wanted)
        row.cells += cell;
}

void resolveMerges(QVector<CellState> &cells)
{
    int first = -1;
    for (int i = 0; i < cells.size(); ++i) {
        CellState &cell = cells[i];
        if (cell.merge == 0) {
            // The value of a set's first cell starts a new set when it comes again: 1, 2, 1, 2 are
            // two sets of two cells, though no unmerged cell lies between them.
            first = -1;
        } else if (first < 0 || cell.merge == cells[first].merge) {
            first = i;
            cell.fFirstMerged = true;
        } else {
            cell.fMerged = true;
            // Repeated for each cell of the set, so the first one ends up with the right border of
            // the last.
            cells[first].brcRight = cell.brcRight;
        }
    }
}

void resolveBorders(RowState &row, const RowPlace &place)
{
    const int last = row.cells.size() - 1;
    for (int i = 0; i <= last; ++i) {
        // In the order of Side. The table's outer borders count only at its edges; a cell in a
        // middle row takes InsideHorizontal both above and below.
        const Side behind[] = {place.first ? Top : InsideHorizontal, i == 0 ? Left : InsideVertical,
                               place.last ? Bottom : InsideHorizontal, i == last ? Right : InsideVertical};
        for (int side = Top; side <= Right; ++side) {
            BRC &border = row.cells[i].*cellBorders[side];
            // Type 0 means that nothing was said. A cell with noBorder has said something and
            // doesn't take the table's border.
            if (border.brcType == 0)
                border = row.rgbrcTable[behind[side]];
        }
        // Comes after the fallback, which tests the type as it was stored. The diagonals are
        // included, though the table has no border for them to take.
        for (const auto border : cellBorders)
            row.cells[i].*border = plainBorder(row.cells[i].*border);
    }
    // Left until the cells have taken their copies, which would otherwise be converted twice.
    for (BRC &border : row.rgbrcTable)
        border = plainBorder(border);
}

void resolveMargins(RowState &row)
{
    // Top and bottom have no such fallback and stay 0 unless set. This has to be done before the
    // cells take over the row's margins.
    for (const Side side : {Left, Right}) {
        if (!row.ownMargins[side])
            row.margins[side] = row.halfGap;
    }
    for (CellState &cell : row.cells) {
        for (int side = Top; side <= Right; ++side) {
            if (!cell.ownMargin[side])
                cell.*cellMargins[side] = row.margins[side];
        }
    }
}
}

TAP rowProperties(const Bytes &list, const Bytes &data, const RowPlace &place)
{
    RowState row;
    // These lists go first so that modifiers standing in the row's own list prevail over them.
    for (const quint16 code : longLists)
        applyModifiers(row, listElsewhere(list, code, data));
    applyModifiers(row, list);

    // The cells must be complete before the borders, as the last one takes the table's right
    // border. Borders come before merges, which hand the last cell's finished right border to the
    // first.
    addMissingCells(row, place);
    resolveBorders(row, place);
    resolveMerges(row.cells);
    resolveMargins(row);

    // Copies only the TAP part; widths, merge values and own-margin marks end here.
    TAP tap = row;
    tap.itcMac = row.cells.size();
    tap.rgdxaCenter += row.start;
    for (const CellState &cell : qAsConst(row.cells)) {
        tap.rgtc += cell;
        // Gives one edge more than there are cells. Each width counts as at least 1, so edges
        // always ascend: a start of -108 with widths 2108 and 0 gives -108, 2000 and 2001.
        tap.rgdxaCenter += tap.rgdxaCenter.last() + std::max(cell.width, 1);
    }
    return tap;
}
}
