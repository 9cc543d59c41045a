// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WordFileWriter.h"

#include <TestCompoundFile.h>

#include <algorithm>

namespace WordBin
{
namespace
{
// Builds a small Word 97 file in memory from text, pieces, modifiers and ready-made tables.
// write() keeps the first 2048 bytes for the information block, lays the text behind them, then
// the property pages and sections, whose offsets depend on where the text came to lie. The tables
// are gathered last into a stream of their own, and their places are entered in the block. The
// other functions make the bytes of single structures, all on top of put().
constexpr int blockSize = 512, textStart = 2048;

// Lowest byte first, growing the data if needed. Bytes from the fifth on are zero, since a 32-bit
// value can't be shifted that far.
void put(QByteArray &data, int at, quint32 value, int size = 4)
{
    if (data.size() < at + size)
        data.resize(at + size);
    for (int i = 0; i < size; ++i)
        data[at + i] = i < 4 ? char(value >> 8 * i) : '\0';
}

void pad(QByteArray &data, int unit)
{
    // The outer remainder keeps data that already fits as it is: 1000 bytes get 24 more for a unit
    // of 512, 1024 get none.
    data.append(QByteArray((unit - data.size() % unit) % unit, 0));
}

struct StoredPiece {
    // `start` and `end` count characters, `offset` counts bytes in the stream, and `size` is the
    // bytes of one character.
    int start, end, offset, size;
};
struct StoredRun {
    // Byte offsets in the stream, unlike those of a piece.
    int start, end;
    QByteArray properties;
};

/// Stretches of characters as stretches of the file, which end where a piece does.
QVector<StoredRun> storedRuns(QVector<WordFileWriter::Stretch> stretches, const QVector<StoredPiece> &pieces)
{
    QVector<StoredRun> runs;
    // A plain stretch as long as the whole text covers whatever the given ones leave over; what
    // reaches too far is cut off at the piece's end.
    if (!pieces.isEmpty())
        stretches.push_back({pieces.last().end, {}});
    for (const StoredPiece &piece : pieces) {
        int start = 0;
        for (const WordFileWriter::Stretch &stretch : stretches) {
            // The part of the stretch inside this piece. With characters 0 to 4 narrow at 2060 and
            // 4 to 10 wide at 2048, a stretch from 2 to 6 becomes 2062 to 2064 and 2048 to 2052.
            const int first = std::max(start, piece.start), end = std::min(start + stretch.length, piece.end);
            start += stretch.length;
            if (first < end)
                runs += {piece.offset + (first - piece.start) * piece.size, piece.offset + (end - piece.start) * piece.size, stretch.modifiers};
        }
    }
    // Later pieces lie earlier in the stream, but a page lists its runs by rising offset.
    std::sort(runs.begin(), runs.end(), [](const StoredRun &a, const StoredRun &b) { return a.start < b.start; });
    return runs;
}

/// Appends a page for the runs and gives the table that leads to it.
QByteArray writePage(QByteArray &stream, const QVector<StoredRun> &runs, bool ofParagraphs)
{
    pad(stream, blockSize);
    const int page = stream.size() / blockSize, recordSize = ofParagraphs ? 13 : 1;
    QByteArray content(blockSize, 0);
    // Offsets and records grow from the front, property lists from the back; the last byte is kept
    // for the number of runs. All must fit this one page.
    int room = blockSize - 1;
    for (int i = 0; i < runs.size(); ++i) {
        put(content, 4 * i, quint32(runs[i].start));
        // The next run writes its start into this same slot, so runs have to follow each other
        // without a gap.
        put(content, 4 * (i + 1), quint32(runs[i].end));
        QByteArray list = runs[i].properties;
        // Its record stays 0, which means no properties.
        if (list.isEmpty())
            continue;
        if (ofParagraphs)
            list = list.size() % 2 ? char((list.size() + 1) / 2) + list : QByteArray(1, 0) + char(list.size() / 2) + list;
        else
            list.prepend(char(list.size()));
        // Rounded down to an even place because the record keeps half of it: from 511, a list of 4
        // bytes goes to 506 and is stored as 253.
        room = (room - list.size()) & ~1;
        content.replace(room, list.size(), list);
        content[4 * (runs.size() + 1) + recordSize * i] = char(room / 2);
    }
    content[blockSize - 1] = char(runs.size());
    stream += content;
    return runs.isEmpty() ? QByteArray() : plc({runs.first().start, runs.last().end}, {number(quint32(page), 4)});
}
}

QByteArray number(quint32 value, int size)
{
    QByteArray bytes;
    put(bytes, 0, value, size);
    return bytes;
}

QByteArray modifier(quint16 code, quint32 value)
{
    // The top three bits of the code choose the operand's size: 0x4845 gives 2, thus two bytes.
    // Codes with 6 have a length of their own and belong to the other overload.
    constexpr int sizes[] = {1, 1, 2, 4, 2, 2, 0, 3};
    return number(code, 2) + number(value, sizes[code >> 13]);
}

QByteArray modifier(quint16 code, const QByteArray &operand)
{
    constexpr quint16 cellDefinitions = 0xD608;
    // The cell definitions have a length of two bytes that is one more than the operand, 6 for 5
    // bytes; all others have a single byte, so at most 255.
    return number(code, 2) + (code == cellDefinitions ? number(quint32(operand.size() + 1), 2) : number(quint32(operand.size()), 1)) + operand;
}

// Needs one position more than records, as each record applies between two of them.
QByteArray plc(const QVector<int> &positions, const QVector<QByteArray> &records)
{
    QByteArray table;
    for (const int position : positions)
        table += number(quint32(position), 4);
    for (const QByteArray &record : records)
        table += record;
    return table;
}

QByteArray styleSheet(const QVector<TestStyle> &styles)
{
    // The head's 18 bytes don't include this length itself: the count, the 10 and 14 zeros. The 10
    // is the size of the fixed part that begins each entry.
    QByteArray sheet = number(18, 2) + number(quint32(styles.size()), 2) + number(10, 2);
    sheet.append(QByteArray(14, 0));
    for (int i = 0; i < styles.size(); ++i) {
        const TestStyle &style = styles[i];
        // The type takes the low four bits and the base the rest, so type 1 on base 2 gives 0x21.
        QByteArray entry = number(quint32(style.sti), 2) + number(quint32(style.type | style.base << 4), 2) + number(quint32(i << 4), 2) + number(0, 4);
        entry += number(quint32(style.name.size()), 2);
        for (const QChar character : style.name)
            entry += number(character.unicode(), 2);
        entry += number(0, 2);
        const auto add = [&](const QByteArray &list) {
            // Each list starts at an even place, counted from the start of the entry.
            pad(entry, 2);
            entry += number(quint32(list.size()), 2) + list;
        };
        // Only paragraph styles have this first list, which begins with the style's own number.
        if (style.type == 1)
            add(number(quint32(i), 2) + style.paragraph);
        add(style.characters);
        // A style without a name becomes an empty slot, so those behind it keep their numbers.
        sheet += style.name.isEmpty() ? number(0, 2) : number(quint32(entry.size()), 2) + entry;
        pad(sheet, 2);
    }
    return sheet;
}

QByteArray strings(const QStringList &strings)
{
    // 0xFFFF says that characters take two bytes; the last 0 that no extra data follows each
    // string.
    QByteArray table = number(0xFFFF, 2) + number(quint32(strings.size()), 2) + number(0, 2);
    for (const QString &string : strings) {
        table += number(quint32(string.size()), 2);
        for (const QChar character : string)
            table += number(character.unicode(), 2);
    }
    return table;
}

QByteArray writeSections(const QVector<QPair<int, QByteArray>> &sections, QByteArray &stream)
{
    QVector<int> ends{0};
    QVector<QByteArray> places;
    for (const auto &section : sections) {
        // The first of the pair is where the section ends, not its length.
        ends += section.first;
        // The offset is taken before the properties are appended, so it points at their length.
        places += number(0, 2) + number(quint32(stream.size()), 4) + number(0, 6);
        stream += number(quint32(section.second.size()), 2) + section.second;
    }
    return plc(ends, places);
}

QByteArray WordFileWriter::write() const
{
    QByteArray stream(textStart, 0);
    QVector<Piece> all = pieces;
    if (all.isEmpty())
        all += {text.size(), false};
    QVector<StoredPiece> stored;
    int end = text.size();
    // From the last piece to the first, so their order in the stream is the reverse of that in the
    // text; prepend() keeps `stored` in the order of the text.
    for (int i = all.size() - 1; i >= 0; --i) {
        const Piece &piece = all[i];
        stored.prepend({end - piece.length, end, stream.size(), piece.wide ? 2 : 1});
        end -= piece.length;
        for (const QChar character : text.midRef(end, piece.length))
            stream += number(character.unicode(), piece.wide ? 2 : 1);
    }
    put(stream, 0x18, textStart);
    // Set before pages and sections are appended, so it marks the end of the text alone.
    put(stream, 0x1C, quint32(stream.size()));

    QMap<Table, QByteArray> written = tables;
    // These two replace whatever `tables` has for them, whereas a piece table given there is kept.
    written[Table::CharacterBins] = writePage(stream, storedRuns(characters, stored), false);
    written[Table::ParagraphBins] = writePage(stream, storedRuns(paragraphs, stored), true);

    QVector<int> positions{0};
    QVector<QByteArray> records;
    for (int i = 0; i < stored.size(); ++i) {
        constexpr quint32 narrow = 0x40000000;
        const quint32 offset = quint32(stored[i].offset);
        positions += stored[i].end;
        // Narrow pieces store twice their offset with a flag bit: 2060 becomes 0x40001018.
        records += number(0, 2) + number(all[i].wide ? offset : offset * 2 | narrow, 4) + number(all[i].modifier, 2);
    }
    const QByteArray pieceTable = plc(positions, records);
    if (!written.contains(Table::Pieces))
        written[Table::Pieces] = number(2, 1) + number(quint32(pieceTable.size()), 4) + pieceTable;

    if (!sections.isEmpty())
        written[Table::Sections] = writeSections(sections, stream);

    put(stream, 0, 0xA5EC, 2);
    put(stream, 2, version, 2);
    put(stream, 10, flags, 2);
    for (auto part = partLengths.begin(); part != partLengths.end(); ++part)
        put(stream, 0x4C + 4 * part.key(), quint32(part.value()));
    // Without lengths, all the text is body.
    if (partLengths.isEmpty())
        put(stream, 0x4C, quint32(text.size()));
    put(stream, 0x98, 93, 2);
    QByteArray tableStream;
    for (auto table = written.begin(); table != written.end(); ++table) {
        put(stream, 0x9A + 8 * int(table.key()), quint32(tableStream.size()));
        put(stream, 0x9A + 8 * int(table.key()) + 4, quint32(table->size()));
        // Not counted in the table's length, so it is reached through WordFile::behind().
        tableStream += *table + (table.key() == Table::Lists ? behindLists : QByteArray());
    }
    // readStreams() looks in "0Table" only while `flags` lacks 0x0200.
    return testCompoundFile({{QStringLiteral("WordDocument"), stream}, {QStringLiteral("0Table"), tableStream}, {QStringLiteral("Data"), data}});
}
}
