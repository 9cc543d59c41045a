// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PieceTable.h"

#include "Plc.h"

namespace WordBin
{
namespace
{
// Puts the document's text together from the pieces listed in one of the file's tables, and leads
// a character back to where it is stored. The constructor gathers the modifier lists, then lets
// readPieces take the pieces, with readWhole stepping in when there are none. Both add through
// append, which keeps text, pieces and short modifiers in step for the search in place.
constexpr quint32 narrowFlag = 0x40000000;

// The characters 80 to 9F of the Western code page.
// clang-format off
constexpr quint16 westernCharacters[] = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
    0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178,
};

// Modifiers that a piece can name by a short number.
struct ShortModifier { quint8 number; quint16 code; };
constexpr ShortModifier shortModifiers[] = {
    {0x05, 0x2403}, {0x07, 0x2405}, {0x08, 0x2406}, {0x09, 0x2407}, {0x0C, 0x260A}, {0x18, 0x2416}, {0x19, 0x2417}, {0x1D, 0x261B},
    {0x41, 0x0800}, {0x47, 0x0806}, {0x4B, 0x080A}, {0x4D, 0x2A0C}, {0x53, 0x2A33}, {0x55, 0x0835}, {0x56, 0x0836}, {0x57, 0x0837},
    {0x58, 0x0838}, {0x59, 0x0839}, {0x5A, 0x083A}, {0x5B, 0x083B}, {0x5C, 0x083C}, {0x5E, 0x2A3E}, {0x62, 0x2A42}, {0x68, 0x2A48},
    {0x73, 0x2A53}, {0x74, 0x0854}, {0x75, 0x0855},
};
// clang-format on
constexpr int shortModifierSize = 3;

/// A list of one modifier; code 0 is none.
QByteArray shortModifier(quint16 modifier)
{
    // Bits 1 to 7 hold the number and the high byte the operand: 0x010A is number 5 with operand
    // 1, which gives the bytes 03 24 01. An unknown number leaves zeros.
    QByteArray list(shortModifierSize, 0);
    for (const ShortModifier &known : shortModifiers) {
        if (known.number == (modifier >> 1 & 0x7F)) {
            list[0] = char(known.code & 0xFF);
            list[1] = char(known.code >> 8);
            list[2] = char(modifier >> 8);
        }
    }
    return list;
}

QChar westernCharacter(quint8 byte)
{
    // Outside 80 to 9F the byte is already the Unicode value; 0x93 takes entry 0x13, which is
    // 0x201C.
    return byte >= 0x80 && byte < 0xA0 ? QChar(westernCharacters[byte - 0x80]) : QChar(byte);
}
}

PieceTable::PieceTable(const WordFile &file)
{
    const Bytes table = file.table(Table::Pieces);
    int at = 0;
    // Each list follows a 1 and a 16-bit length. Pieces name the lists by their order here, so an
    // empty one must keep its place, too.
    while (table.u8(at) == 1) {
        const int length = table.u16(at + 1);
        m_modifierLists.push_back(table.mid(at + 3, length));
        at += 3 + length;
    }
    if (table.u8(at) == 2)
        readPieces(file, Plc(table.mid(at + 5, table.u32(at + 1)), 8));
    if (m_pieces.empty())
        readWhole(file);
}

void PieceTable::readPieces(const WordFile &file, const Plc &pieces)
{
    // Pieces that lie on each other could unfold a small file without end.
    quint32 left = std::min(quint32(file.text().size()), file.partEnd(HeaderTextBoxes) + 1);
    m_text.reserve(int(left));
    for (int i = 0; i < pieces.count() && left > 0; ++i) {
        const Bytes record = pieces.record(i);
        const quint32 first = pieces.position(i), next = pieces.position(i + 1);
        // Pieces must join without a gap, since a piece's cp is also its index in m_text. The
        // first that doesn't ends the reading; those before it stay.
        if (first != quint32(m_text.size()) || next < first)
            break;
        const quint32 position = record.u32(2);
        const bool narrow = position & narrowFlag;
        // A narrow piece has its offset doubled: 0x40000800 means byte 0x400, while 0x800 without
        // the flag means byte 0x800.
        const quint32 offset = narrow ? (position & (narrowFlag - 1)) / 2 : position & (narrowFlag - 1);
        if (offset >= quint32(file.text().size()))
            break;
        const quint32 length = std::min(next - first, left);
        left -= length;
        if (length > 0)
            append(file.text(), {first, offset, record.u16(6), narrow}, length);
    }
}

/// Most files keep their text in one piece. Where the table is damaged, its size tells whether this is one of them.
void PieceTable::readWhole(const WordFile &file)
{
    constexpr int startOffset = 0x18, endOffset = 0x1C;
    const Bytes stream = file.text();
    const quint32 last = file.partEnd(HeaderTextBoxes);
    const quint32 length = last > file.partEnd(Body) ? last + 1 : last; // a mark of its own ends the other parts
    const quint32 start = stream.u32(startOffset), end = stream.u32(endOffset);
    // With 100 characters from 0x400, an end of 0x464 means one byte each and 0x4C8 two. With any
    // other size the text stays empty.
    const bool narrow = end - start == length;
    if (length > 0 && start < end && end <= quint32(stream.size()) && (narrow || end - start == 2 * length))
        append(stream, {0, start, 0, narrow}, length);
}

void PieceTable::append(const Bytes &stream, const Piece &piece, quint32 length)
{
    m_pieces.push_back(piece);
    // Every piece adds three bytes, zeros if need be, because modifiersOf finds them by the
    // piece's index.
    m_shortModifiers += shortModifier(piece.modifier);
    m_text.resize(int(piece.cp + length));
    QChar *out = m_text.data() + piece.cp;
    const Bytes stored = stream.mid(piece.offset, qint64(length) * (piece.narrow ? 1 : 2));
    for (quint32 c = 0; c < length; ++c)
        out[c] = piece.narrow ? westernCharacter(stored.u8(c)) : QChar(stored.u16(2 * qint64(c)));
}

Bytes PieceTable::modifiersOf(const Piece &piece) const
{
    // An odd modifier holds a list's index above bit 0: 5 names list 2.
    if (piece.modifier & 1)
        return piece.modifier >> 1 < int(m_modifierLists.size()) ? m_modifierLists[piece.modifier >> 1] : Bytes();
    if (piece.modifier == 0)
        return {};
    // The index comes from the address, so `piece` must be the element of m_pieces itself, not a
    // copy.
    return Bytes(m_shortModifiers).mid(shortModifierSize * qint64(&piece - m_pieces.data()), shortModifierSize);
}

PieceTable::Place PieceTable::place(quint32 cp) const
{
    const auto next = std::upper_bound(m_pieces.begin(), m_pieces.end(), cp, [](quint32 position, const Piece &piece) { return position < piece.cp; });
    const quint32 end = next == m_pieces.end() ? quint32(m_text.size()) : next->cp;
    if (next == m_pieces.begin())
        return {0, end, 1, {}};
    const Piece &piece = *std::prev(next);
    const quint8 size = piece.narrow ? 1 : 2;
    // In a two-byte piece from cp 100 at offset 0x800, character 130 lies at 0x83C.
    return {piece.offset + (cp - piece.cp) * size, end, size, modifiersOf(piece)};
}
}
