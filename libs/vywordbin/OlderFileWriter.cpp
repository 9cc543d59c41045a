// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OlderFileWriter.h"

#include <TestCompoundFile.h>

namespace WordBin
{
namespace
{
// The page of the characters begins at 5 * 512 = 2560 and that of the paragraphs at 3072, so the
// text has room for 2560 - 768 = 1792 bytes before the pages overwrite it.
constexpr int textStart = 768, pageSize = 512, firstPage = 5;

void put(QByteArray &stream, int at, const QByteArray &value)
{
    stream.resize(std::max(stream.size(), at + value.size()));
    stream.replace(at, value.size(), value);
}

QByteArray page(QVector<WordFileWriter::Stretch> stretches, int textLength, bool ofParagraphs)
{
    int covered = 0;
    for (const WordFileWriter::Stretch &stretch : stretches)
        covered += stretch.length;
    if (covered < textLength)
        stretches.push_back({textLength - covered, {}});

    QByteArray positions = number(textStart, 4), records, page(pageSize, 0);
    // Property lists are stacked downwards from byte 511, which holds the number of stretches,
    // while positions and records grow from the front. Both have to fit between.
    int end = textStart, room = pageSize - 1;
    for (const WordFileWriter::Stretch &stretch : qAsConst(stretches)) {
        QByteArray list = stretch.modifiers;
        if (ofParagraphs)
            list += QByteArray(list.size() & 1, 0);
        list.prepend(char(ofParagraphs ? list.size() / 2 : list.size()));
        // A record holds half the place of its list in one byte, so lists begin at even places. A
        // list of 5 bytes takes 6 with its length: (511 - 6) & ~1 = 504, recorded as 252. Lists of
        // paragraphs count their length in words, hence the padding above.
        room = (room - list.size()) & ~1;
        put(page, room, list);
        records += char(stretch.modifiers.isEmpty() ? 0 : room / 2) + QByteArray(ofParagraphs ? 6 : 0, 0);
        positions += number(quint32(end += stretch.length), 4);
    }
    put(page, 0, positions + records);
    page[pageSize - 1] = char(stretches.size());
    return page;
}
}

QByteArray OlderFileWriter::stream() const
{
    QByteArray stream(textStart, 0);
    stream += text;
    const int end = stream.size();
    put(stream, 0, number(identifier, 2) + number(101, 2));
    put(stream, 0x0A, number(flags, 2));
    put(stream, 0x14, number(charset, 2));
    put(stream, 0x18, number(textStart, 4) + number(quint32(end), 4));
    put(stream, 0x34, number(quint32(text.size()), 4));
    // Comes after the size of the text, so that a length given for the body replaces it.
    for (auto part = partLengths.begin(); part != partLengths.end(); ++part)
        put(stream, 0x34 + 4 * part.key(), number(quint32(part.value()), 4));
    put(stream, firstPage * pageSize, page(characters, text.size(), false) + page(paragraphs, text.size(), true));
    put(stream, picturePlace, picture);

    QMap<Table, QByteArray> written = tables;
    written[Table::CharacterBins] = plc({textStart, end}, {number(firstPage, 2)});
    written[Table::ParagraphBins] = plc({textStart, end}, {number(firstPage + 1, 2)});
    if (!sections.isEmpty())
        written[Table::Sections] = writeSections(sections, stream);
    for (auto table = written.begin(); table != written.end(); ++table) {
        const int place = int(table.key());
        // The places lie in two rows: table 37 has its entry at 0x180, table 38 at 0x192. The
        // entry is written before the table is appended, while the size of the stream is still the
        // place where the table will begin.
        put(stream, place < 38 ? 0x58 + 8 * place : 0x192 + 8 * (place - 38), number(quint32(stream.size()), 4) + number(quint32(table->size()), 4));
        stream += *table;
    }
    return stream;
}

QByteArray OlderFileWriter::write() const
{
    return testCompoundFile({{QStringLiteral("WordDocument"), stream()}});
}

QByteArray olderFont(const QByteArray &name, int charset)
{
    // The size leaves out its own byte: `Times` gives 3 + 1 + 1 + 5 + 1 = 11, in an entry of 12
    // bytes.
    const QByteArray font = number(0, 3) + char(charset) + '\0' + name + '\0';
    return char(font.size()) + font;
}
}
