// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OlderFile.h"

#include "OlderDrawings.h"
#include "OlderLists.h"
#include "OlderModifiers.h"
#include "Plc.h"
#include "WordFile.h"

#include <CodePage.h>
#include <QHash>
#include <QTextCodec>
#include <vector>

namespace WordBin
{
namespace
{
// `modernize` acts on a stream that begins with one of the two older numbers; `write` puts the
// newer one at the front of its result, with `newerVersion` behind it.
constexpr quint16 olderIdentifier = 0xA5DC, olderAsianIdentifier = 0xA699, newerIdentifier = 0xA5EC;
constexpr quint16 newerVersion = 0xC1;
constexpr int flagsOffset = 0x0A, charsetOffset = 0x14;
constexpr quint16 macintosh = 256;
// The limit for pictures and section lists together, as a multiple of the old stream: 100,000
// bytes let `takeRoom` grant 800,000.
constexpr int mostCopies = 8;
constexpr quint16 encryptedFlag = 0x0100, wideTextFlag = 0x1000;
constexpr int pageSize = 512;
constexpr int textStart = 2 * pageSize; ///< Behind the block that says where everything lies.
// The entries of this many tables have to fit into the first block: from 0x9A on, 93 entries of 8
// bytes end at 898 of its 1024 bytes.
constexpr int tableCount = 93;
constexpr quint32 nowhere = 0xFFFFFFFF;
constexpr quint8 macintoshCharset = 77;
constexpr quint8 fontModifier = 93, numberModifier = 12, numberKindModifier = 13;
constexpr int numberSize = 52; ///< Of the description of a paragraph's number.
constexpr quint16 longestSectionList = 2048;

// Overwrites as many bytes as `value` has, so `data` keeps its size as long as that range lies
// within it. The first block, the pages and the picture heads need this, as their other parts must
// not move.
void replace(QByteArray &data, int at, const QByteArray &value)
{
    data.replace(at, value.size(), value);
}

/// A stretch of the text stream with its property list.
struct Run {
    // Offsets in the old stream, not character positions; `end` is the first one behind the run.
    // They stay old ones until `writePages` maps them.
    quint32 start, end;
    QByteArray properties;
};

/// What a style says of fonts and numbers, as operands of modifiers.
struct OlderStyle {
    int base;
    // Empty where the style itself says nothing; `valueOfStyle` then goes on to `base`.
    Bytes font, numberKind, number;
};

// Converts one old stream in a single call of `write`. Fonts, heading numbers and styles are read
// first, as the runs of paragraphs and characters look things up in them. Reading the runs marks
// the code page of each stretch in `m_charsets`, and only then can the text be decoded. Pages and
// section lists are appended to the new text stream, pictures and long lists to the data stream.
// Members carry the state from step to step, so the order in `write` matters and an object serves
// for one conversion.
class OlderFile
{
public:
    explicit OlderFile(const QByteArray &stream);

    Streams write();

private:
    Bytes table(Table table) const;
    // The whole old stream is kept as 16-bit characters behind the first block, so places map by
    // plain arithmetic: with one byte per character 768 becomes 1024 + 2 * 768 = 2560, with two it
    // becomes 1024 + 768 = 1792. Offsets behind the end of the old stream lead to the end of the
    // converted one.
    quint32 newOffset(quint32 offset) const { return textStart + 2 / m_characterSize * std::min(offset, quint32(m_old.size())); }
    QByteArray newerList(const Bytes &list);
    QString decoded(const QByteArray &text) const;
    QString decoded(const QByteArray &text, int font) const;
    QStringList strings(const Bytes &table, int start) const;

    void readFonts();
    quint8 charsetOf(int font) const;
    Bytes valueOfStyle(int istd, Bytes OlderStyle::*value) const;
    QByteArray textOfPairs() const;
    void markCharset(quint32 &markedUntil, const Run &run, int font);

    QByteArray pieces();
    QByteArray styles();
    QByteArray fonts() const;
    QByteArray stringTable(Table table) const;
    QByteArray annotationAuthors() const;
    QByteArray annotations() const;
    QByteArray sections();
    QByteArray headers() const;
    QByteArray textBoxes(Table table) const;
    QByteArray documentProperties() const;

    std::vector<Bytes> pages(Table table, int firstPageAt) const;
    QByteArray fitted(const QByteArray &list);
    void readHeadingNumbers();
    QByteArray numbering(int style, const Bytes &list);
    std::vector<Run> paragraphRuns();
    std::vector<Run> characterRuns();
    QByteArray writePages(const std::vector<Run> &runs, int recordSize);
    QByteArray textStream() const;
    quint32 newPicture(quint32 offset);
    bool takeRoom(int size);

    struct Font {
        QByteArray name;
        quint8 family, charset;
    };

    Bytes m_old;
    quint32 m_characterSize; ///< Two bytes in East Asian editions, where the text is Unicode already.
    quint8 m_usualCharset;
    // It has an entry for each byte of the old stream, so an old offset is an index into it, in
    // two-byte editions too.
    QByteArray m_charsets; ///< Of each character in the stream.
    qint64 m_room;
    std::vector<Font> m_fonts;
    std::vector<OlderStyle> m_styles;
    // One entry per section, in their order; `sections` fills it and `headers` needs it.
    std::vector<quint8> m_headersOfSections; ///< Bits that tell which ones they have.
    QByteArray m_headingNumbers; ///< How each level is numbered where headings don't say it.
    OlderLists m_lists;
    // The streams in the making. `m_text` stays empty until the runs are read, as its contents
    // depend on their fonts, while `m_data` grows from the first converted list on.
    QByteArray m_text, m_data;
    QHash<quint32, quint32> m_pictures; ///< New places by the old ones.
};

// The members are set up in the order of their declaration: `m_old` must come before the sizes and
// charsets read from it, and `m_usualCharset` before `m_charsets`. The function given to `m_lists`
// holds `this`, so a copied or moved object would still decode with the fonts of the first one.
OlderFile::OlderFile(const QByteArray &stream)
    : m_old(stream)
    , m_characterSize(m_old.u16(flagsOffset) & wideTextFlag ? 2 : 1)
    , m_usualCharset(m_old.u16(charsetOffset) == macintosh ? macintoshCharset : 0)
    , m_charsets(stream.size(), char(m_usualCharset))
    , m_room(mostCopies * qint64(stream.size()))
    , m_lists([this](const QByteArray &text, int font) { return decoded(text, font); })
{
}

/// Lists and pictures that lie on each other could unfold a small file without end.
bool OlderFile::takeRoom(int size)
{
    // The size is taken off even when the answer is no, so after one refusal the later requests
    // are refused too.
    m_room -= size;
    return m_room >= 0;
}

Bytes OlderFile::table(Table table) const
{
    // The first 38 entries end at 0x58 + 8 * 38 = 0x188. The ten bytes up to 0x192 belong to the
    // numbers that `pages` reads, hence the jump: table 37 has its entry at 0x180, table 38 at
    // 0x192.
    constexpr int firstTables = 0x58, firstTableCount = 38, otherTables = 0x192;
    const int number = int(table);
    const int at = number < firstTableCount ? firstTables + 8 * number : otherTables + 8 * (number - firstTableCount);
    return m_old.mid(m_old.u32(at), m_old.u32(at + 4));
}

// A picture in the list gets appended to `m_data` on the way, so a place at the end of `m_data`
// that was noted before this call may be taken after it.
QByteArray OlderFile::newerList(const Bytes &list)
{
    return newerModifiers(list, [this](quint32 offset) { return newPicture(offset); });
}

QString OlderFile::decoded(const QByteArray &text) const
{
    return codecForCharset(m_usualCharset)->toUnicode(text);
}

/// Signs stay places in their font.
QString OlderFile::decoded(const QByteArray &text, int font) const
{
    constexpr quint8 signs = 2;
    constexpr ushort firstSign = 0xF000;
    const quint8 charset = charsetOf(font);
    QString decoded = codecForCharset(charset)->toUnicode(text);
    for (QChar &character : decoded) {
        // A sign decoded as 0x00B7 becomes 0xF0B7. Text of other charsets stays as the codec gave
        // it.
        if (charset == signs)
            character = QChar(character.unicode() | firstSign);
    }
    return decoded;
}

/// Each has its length in front.
QStringList OlderFile::strings(const Bytes &table, int start) const
{
    QStringList strings;
    // An empty string still takes its length byte, so the loop moves on and the string keeps its
    // number in the list.
    for (int at = start; at < table.size(); at += 1 + table.u8(at))
        strings += decoded(table.mid(at + 1, table.u8(at)).bytes());
    return strings;
}

// Fonts and styles

void OlderFile::readFonts()
{
    constexpr int nameAt = 5;
    const Bytes table = this->table(Table::Fonts);
    // Runs and styles name a font by its number, which is the index in `m_fonts`: no entry may be
    // left out here, not even one without a name. The name ends at its first zero byte, and what
    // follows it is dropped.
    for (int at = 2; at < table.size(); at += 1 + table.u8(at)) {
        const Bytes font = table.mid(at + 1, table.u8(at));
        const QByteArray name = font.mid(nameAt).bytes();
        m_fonts.push_back({name.left(name.indexOf('\0')), font.u8(0), font.u8(3)});
    }
}

QByteArray OlderFile::fonts() const
{
    constexpr int nameAt = 39, longestName = 100;
    QByteArray table = storedNumber(quint32(m_fonts.size()), 2) + storedNumber(0, 2);
    for (const Font &font : m_fonts) {
        QByteArray entry(nameAt, 0);
        entry[0] = char(font.family);
        entry[3] = char(font.charset);
        // The name is cut because the size of the entry has to fit into one byte: 39 + 2 * 100 + 2
        // = 241. `mid(2)` drops the count that `storedText` puts in front, since here a zero
        // character ends the name.
        entry += storedText(codecForCharset(font.charset)->toUnicode(font.name).left(longestName)).mid(2) + storedNumber(0, 2);
        table += char(entry.size()) + entry;
    }
    return table;
}

quint8 OlderFile::charsetOf(int font) const
{
    constexpr quint8 usual = 1;
    const quint8 charset = font < int(m_fonts.size()) ? m_fonts[std::size_t(font)].charset : usual;
    // Charsets 0 and 1 say nothing certain about the code page, and a number without a font counts
    // like 1: they take that of the whole file.
    return charset <= usual ? m_usualCharset : charset;
}

/// It may come from a base of the style.
Bytes OlderFile::valueOfStyle(int istd, Bytes OlderStyle::*value) const
{
    // Bases may lead in a circle in a damaged file, so the search ends after this many steps. It
    // also ends at a number that no style has, and the result is empty then. A base may stand
    // behind its style in the table, so `styles` must have read the whole table before.
    constexpr int deepestBase = 16;
    Bytes found;
    for (int depth = 0; depth < deepestBase && found.isEmpty() && istd < int(m_styles.size()); ++depth) {
        found = m_styles[std::size_t(istd)].*value;
        istd = m_styles[std::size_t(istd)].base;
    }
    return found;
}

QByteArray OlderFile::styles()
{
    constexpr int headSize = 18, fixedSize = 8, newerFixedSize = 10;
    constexpr quint8 paragraphStyle = 1;
    const Bytes table = this->table(Table::Styles);
    const int oldHeadSize = table.u16(0);
    // A longer old head is cut and a shorter one filled with zeros, as the newer sheet states a
    // fixed size for it.
    QByteArray head = table.mid(2, std::min(oldHeadSize, headSize)).bytes().leftJustified(headSize, '\0');
    replace(head, 2, storedNumber(newerFixedSize, 2));
    QByteArray sheet = storedNumber(headSize, 2) + head;

    for (int at = 2 + oldHeadSize; at + 2 <= table.size(); at += 2 + table.u16(at)) {
        const Bytes style = table.mid(at + 2, table.u16(at));
        // The upper 12 bits are the base, the lower 4 the kind of style: 0x0231 means base 0x23
        // and kind 1. Empty slots are entered as well, here and in the sheet, because paragraphs
        // refer to styles by their index.
        m_styles.push_back({style.u16(2) >> 4, {}, {}, {}});
        if (style.isEmpty()) {
            sheet += storedNumber(0, 2);
            continue;
        }
        const int nameLength = style.u8(fixedSize);
        const QString name = decoded(style.mid(fixedSize + 1, nameLength).bytes());
        QByteArray entry = style.mid(0, fixedSize).bytes() + storedNumber(0, newerFixedSize - fixedSize);
        entry += storedText(name) + storedNumber(0, 2);

        const bool ofParagraphs = (style.u16(2) & 0xF) == paragraphStyle;
        // Behind the name stands a zero byte, and lists begin at even places. A name of 6 letters
        // puts the first list at 8 + 1 + 6 + 1 = 16, one of 7 letters at 17, which is rounded up
        // to 18.
        int listAt = fixedSize + 1 + nameLength + 1;
        // Styles of paragraphs have two lists, that of the paragraph and that of its characters;
        // others have just the latter.
        for (int i = 0; i <= ofParagraphs; ++i) {
            listAt += listAt & 1;
            const Bytes list = style.mid(listAt + 2, style.u16(listAt));
            listAt += 2 + style.u16(listAt);
            // The list of the paragraph starts with two bytes that are no modifier. They are
            // copied as they are and must not reach `newerList`.
            const int ownNumberSize = ofParagraphs && i == 0 ? 2 : 0;
            const Bytes modifiers = list.mid(ownNumberSize);
            if (ownNumberSize > 0) {
                m_styles.back().numberKind = findOlderModifier(modifiers, numberKindModifier);
                m_styles.back().number = findOlderModifier(modifiers, numberModifier);
            } else {
                m_styles.back().font = findOlderModifier(modifiers, fontModifier);
            }
            const QByteArray newer = list.mid(0, ownNumberSize).bytes() + newerList(modifiers);
            // The zero that makes the length even isn't counted in the stored size.
            entry += storedNumber(quint32(newer.size()), 2) + newer + QByteArray(newer.size() & 1, 0);
        }
        sheet += storedNumber(quint32(entry.size()), 2) + entry;
    }
    return sheet;
}

// Text

/// Keeps the code page of the run's text in mind; `markedUntil` lets runs that lie on each other count once.
void OlderFile::markCharset(quint32 &markedUntil, const Run &run, int font)
{
    // With runs 100 to 200 and 150 to 250 the second one marks only 200 to 250. So the first run
    // wins, and many overlapping runs can't make the work grow beyond the length of the stream.
    const quint32 start = std::max(run.start, markedUntil), end = std::min(run.end, quint32(m_charsets.size()));
    if (start >= end)
        return;
    markedUntil = end;
    std::fill(m_charsets.begin() + start, m_charsets.begin() + end, char(charsetOf(font)));
}

/// In East Asian editions a character is a pair of bytes in its font's code page. The first one is empty, or a mark, where one is enough.
QByteArray OlderFile::textOfPairs() const
{
    QByteArray text = m_old.bytes();
    QTextCodec *codec = nullptr;
    char charset = 0; // of the codec
    for (int at = 0; at + 1 < text.size(); at += 2) {
        // The stored pair has its low byte first, the codec wants the lead byte first. Where the
        // codec is that of Shift-JIS, the stored bytes A0 82 are decoded as 82 A0, which is
        // U+3042, and go back as 42 30.
        const char pair[] = {text.at(at + 1), text.at(at)};
        // Such a pair is the right 16-bit character already.
        if (pair[0] == 0 && quint8(pair[1]) < 0x80)
            continue;
        if (!codec || m_charsets.at(at) != charset)
            codec = codecForCharset(quint8(charset = m_charsets.at(at)));
        // A first byte below a space is no lead byte, so only the second one is decoded.
        const bool isMark = quint8(pair[0]) < ' ';
        QTextCodec::ConverterState state;
        const QString decoded = codec->toUnicode(pair + isMark, 2 - isMark, &state);
        // The codec gave nothing or still waits for more: the second byte is taken alone then, as
        // a letter of charset 0.
        const bool isHalf = decoded.isEmpty() || state.remainingChars > 0; // western letters in an eastern font
        const ushort character = (isHalf ? codecForCharset(0)->toUnicode(pair + 1, 1) : decoded).at(0).unicode();
        text[at] = char(character & 0xFF);
        text[at + 1] = char(character >> 8);
    }
    return text;
}

/// The old stream in 16-bit characters. The second byte of a pair that is one character becomes nothing.
QByteArray OlderFile::textStream() const
{
    if (m_characterSize == 2)
        return textOfPairs();
    // Tables and pictures between the texts are converted along with them. That makes no sense of
    // them, but leaving them out would break the arithmetic of `newOffset`.
    QByteArray text(2 * m_old.size(), 0);
    const QByteArray stored = m_old.bytes();
    for (int at = 0, end = 0; at < stored.size();) {
        // A stretch has one codec and a fresh state, so a lead byte at its end isn't joined with
        // the first byte of the next one.
        while (end < stored.size() && m_charsets.at(end) == m_charsets.at(at))
            ++end;
        QTextCodec *codec = codecForCharset(quint8(m_charsets.at(at)));
        QTextCodec::ConverterState state;
        for (; at < end; ++at) {
            ushort character = quint8(stored.at(at));
            // Bytes below 0x80 are copied without the codec, unless it waits for the second byte
            // of a pair, which may well be below 0x80.
            if (character >= 0x80 || state.remainingChars > 0) {
                const QString decoded = codec->toUnicode(stored.constData() + at, 1, &state);
                // A byte that completes no character leaves 0 in its place, and the character goes
                // to the place of the byte that completes it. Each old byte thus keeps exactly one
                // place, and character positions in other tables stay valid.
                character = decoded.isEmpty() ? 0 : decoded.at(0).unicode();
            }
            text[2 * at] = char(character & 0xFF);
            text[2 * at + 1] = char(character >> 8);
        }
    }
    return text;
}

QByteArray OlderFile::pieces()
{
    constexpr int recordSize = 8, firstTextAt = 0x18, endOfTextAt = 0x1C;
    const Bytes table = this->table(Table::Pieces);
    QByteArray newer;
    int at = 0;
    // Blocks of kind 1 hold modifiers: a byte for the kind, two for the length, then the list.
    // They are kept one for one and in their order, as the pieces' modifier words are copied
    // unchanged.
    for (; table.u8(at) == 1; at += 3 + table.u16(at + 1)) {
        const QByteArray list = newerList(table.mid(at + 3, table.u16(at + 1)));
        newer += char(1) + storedNumber(quint32(list.size()), 2) + list;
    }

    QByteArray places, records;
    const auto add = [&](quint32 offset, quint16 modifier) { records += storedNumber(0, 2) + storedNumber(newOffset(offset), 4) + storedNumber(modifier, 2); };
    if (table.u8(at) == 2) {
        const Bytes stored = table.mid(at + 5, table.u32(at + 1));
        const Plc old(stored, recordSize);
        places = stored.mid(0, 4 * (old.count() + 1)).bytes();
        for (int i = 0; i < old.count(); ++i)
            add(old.record(i).u32(2), old.record(i).u16(6));
    } else {
        // Without a table of pieces the text is one piece. With text from 768 to 1000 it has 232
        // characters of one byte or 116 of two; an end in front of the start gives 0 instead of a
        // huge unsigned number.
        const quint32 first = m_old.u32(firstTextAt);
        places = storedNumber(0, 4) + storedNumber((std::max(m_old.u32(endOfTextAt), first) - first) / m_characterSize, 4);
        add(first, 0);
    }
    return newer + char(2) + storedNumber(quint32(places.size() + records.size()), 4) + places + records;
}

// Properties of text

/// Their table may be cut: the pages lie behind each other then.
std::vector<Bytes> OlderFile::pages(Table table, int firstPageAt) const
{
    constexpr int countBehind = 4;
    const Plc bins(this->table(table), 2);
    const int most = m_old.size() / pageSize;
    // The count in the first block may exceed that of the table, but no more pages are read than
    // the file has room for, whatever a damaged count says.
    const int count = std::min(std::max<int>(bins.count(), m_old.u16(firstPageAt + countBehind)), most);
    std::vector<Bytes> pages;
    for (int i = 0; i < count; ++i) {
        // With 3 entries in the table, a count of 5 and 10 as the first page, the last two pages
        // are 10 + 3 and 10 + 4.
        const int page = i < bins.count() ? bins.record(i).u16(0) : m_old.u16(firstPageAt) + i;
        pages.push_back(m_old.mid(qint64(page) * pageSize, pageSize));
    }
    return pages;
}

/// The definitions of many cells have grown too long for a page: they go elsewhere.
QByteArray OlderFile::fitted(const QByteArray &list)
{
    // The limit also keeps `writePages` going, which needs every run to fit into an empty page.
    // With the style and the length bytes a list takes at most 2 + 400 + 2 = 404 bytes of the 511,
    // which leaves enough for two positions and a record.
    constexpr int longestInPage = 400;
    constexpr quint16 listElsewhere = 0x6646;
    if (list.size() <= longestInPage)
        return list;
    const quint32 place = quint32(m_data.size());
    m_data += storedNumber(quint32(list.size()), 2) + list;
    return storedNumber(listElsewhere, 2) + storedNumber(place, 4);
}

/// The first section describes them like paragraphs do their own, but for the texts, which stand together behind all levels.
void OlderFile::readHeadingNumbers()
{
    // Nine levels of 16 bytes and 4 more bytes put the first text at 148.
    constexpr int sectionSize = 12, levelCount = 9, levelSize = 16, textsAt = levelCount * levelSize + 4;
    constexpr quint8 headingNumbers = 133;
    const quint32 offset = Plc(table(Table::Sections), sectionSize).record(0).u32(2);
    const Bytes numbers = findOlderModifier(m_old.mid(qint64(offset) + 2, std::min(m_old.u16(offset), longestSectionList)), headingNumbers);
    if (numbers.size() < textsAt)
        return;
    int textAt = textsAt;
    for (int i = 0; i < levelCount; ++i) {
        const Bytes level = numbers.mid(levelSize * i, levelSize);
        const int length = level.u8(1) + level.u8(2);
        // Each level becomes a description like that of a paragraph: 16 bytes, 4 zeros and up to
        // 32 bytes of its two texts, 52 in all. The fixed size lets `numbering` find a level by
        // multiplication, while `textAt` moves on by the full length even if the text was cut.
        m_headingNumbers += (level.bytes() + QByteArray(4, 0) + numbers.mid(textAt, length).bytes()).leftJustified(numberSize, '\0', true);
        textAt += length;
    }
}

QByteArray OlderFile::numbering(int style, const Bytes &list)
{
    const Bytes ownKind = findOlderModifier(list, numberKindModifier);
    // Kind and description are looked up apart from each other: a paragraph may set one of them
    // and take the other from its style. Kind 3 without a description uses bytes 104 to 155 of the
    // heading numbers.
    const quint8 kind = (ownKind.isEmpty() ? valueOfStyle(style, &OlderStyle::numberKind) : ownKind).u8(0);
    Bytes number = findOlderModifier(list, numberModifier);
    if (number.isEmpty())
        number = valueOfStyle(style, &OlderStyle::number);
    if (number.isEmpty())
        number = Bytes(m_headingNumbers).mid(numberSize * (kind - 1), numberSize);
    return m_lists.next(kind, number);
}

std::vector<Run> OlderFile::paragraphRuns()
{
    constexpr int firstPageAt = 0x18C, recordSize = 7;
    std::vector<Run> runs;
    quint32 markedUntil = 0;
    for (const Bytes &page : pages(Table::ParagraphBins, firstPageAt)) {
        const int count = page.u8(pageSize - 1);
        const Plc stored(page.mid(0, 4 * (count + 1) + recordSize * count), recordSize);
        for (int i = 0; i < stored.count(); ++i) {
            // The record gives the place of the list in units of two bytes, and 0 means that there
            // is none. The byte found there counts words here, but single bytes in the pages of
            // characters.
            const int at = 2 * stored.record(i).u8(0);
            const Bytes list = at > 0 ? page.mid(at + 1, 2 * page.u8(at)) : Bytes();
            Run run{stored.position(i), stored.position(i + 1), {}};
            const int style = list.u16(0);
            markCharset(markedUntil, run, valueOfStyle(style, &OlderStyle::font).u16(0));
            const QByteArray newer = numbering(style, list.mid(2)) + newerList(list.mid(2));
            // A run of style 0 without modifiers gets no list at all, which saves room in its
            // page.
            if (style > 0 || !newer.isEmpty())
                run.properties = storedNumber(quint32(style), 2) + fitted(newer);
            runs.push_back(run);
        }
    }
    return runs;
}

std::vector<Run> OlderFile::characterRuns()
{
    constexpr int firstPageAt = 0x18A, recordSize = 1, longestCharacterList = 255;
    std::vector<Run> runs;
    quint32 markedUntil = 0;
    for (const Bytes &page : pages(Table::CharacterBins, firstPageAt)) {
        const int count = page.u8(pageSize - 1);
        const Plc stored(page.mid(0, (4 + recordSize) * count + 4), recordSize);
        for (int i = 0; i < stored.count(); ++i) {
            const int at = 2 * stored.record(i).u8(0);
            const Bytes list = at > 0 ? page.mid(at + 1, page.u8(at)) : Bytes();
            // The length must fit into the one byte that `writePages` puts in front of the list.
            const Run run{stored.position(i), stored.position(i + 1), newerList(list).left(longestCharacterList)};
            const Bytes font = findOlderModifier(list, fontModifier);
            // Runs that name no font leave the mark of the paragraph's style in place.
            if (!font.isEmpty())
                markCharset(markedUntil, run, font.u16(0));
            runs.push_back(run);
        }
    }
    return runs;
}

/// Appends pages with the runs to the text and gives the table that leads to them.
QByteArray OlderFile::writePages(const std::vector<Run> &runs, int recordSize)
{
    const bool ofParagraphs = recordSize > 1;
    QByteArray starts, numbers;
    quint32 end = 0;
    for (std::size_t next = 0; next < runs.size();) {
        QByteArray positions = storedNumber(newOffset(runs[next].start), 4), records, page(pageSize, 0);
        int room = pageSize - 1; // where the lists begin, from the end on
        starts += positions;
        end = runs[next].start;
        // Within a page the end of a run is also the start of the next, so a gap or a step back in
        // the old offsets starts a new page.
        for (; next < runs.size() && runs[next].start == end; ++next) {
            QByteArray list = runs[next].properties;
            // Paragraph lists are counted in words. One of 5 bytes gets the byte 3 in front,
            // meaning 2 * 3 - 1; one of 6 bytes gets 0 and then 3. Either way the whole has an
            // even size.
            if (!list.isEmpty() && ofParagraphs)
                list = list.size() & 1 ? char((list.size() + 1) / 2) + list : QByteArray(1, 0) + char(list.size() / 2) + list;
            else if (!list.isEmpty())
                list.prepend(char(list.size()));
            // Lists fill the page from its end towards the front, at even places, because the
            // record holds half the place in one byte.
            const int place = list.isEmpty() ? room : (room - list.size()) & ~1;
            // Positions and records grow from the front and must not run into the lists. The added
            // 4 and `recordSize` are what this run would need.
            if (positions.size() + 4 + records.size() + recordSize > place)
                break;
            room = place;
            replace(page, place, list);
            end = runs[next].end;
            positions += storedNumber(newOffset(end), 4);
            records += QByteArray(1, list.isEmpty() ? '\0' : char(place / 2)) + QByteArray(recordSize - 1, 0);
        }
        replace(page, 0, positions + records);
        page[pageSize - 1] = char(records.size() / recordSize);
        // The page number is right only while the size of `m_text` is a multiple of 512.
        numbers += storedNumber(quint32(m_text.size() / pageSize), 4);
        m_text += page;
    }
    // One start for each page, the end of the last run, then the page numbers.
    return runs.empty() ? QByteArray() : starts + storedNumber(newOffset(end), 4) + numbers;
}

// Pictures

/// The picture as one of Word 97's: a shape in front of it, in a record of its own.
quint32 OlderFile::newPicture(quint32 offset)
{
    constexpr int headSize = 58, newerHeadSize = 68, sharedHeadSize = 46;
    constexpr quint16 metafile = 8, shape = 100;
    const auto known = m_pictures.constFind(offset);
    if (known != m_pictures.cend())
        return *known;
    const quint32 place = quint32(m_data.size());
    // Entered before the picture is converted, so that further references to it share one copy.
    m_pictures.insert(offset, place);

    const Bytes head = m_old.mid(offset, headSize);
    // The head gives the full size and its own: 1058 and 58 mean 1000 bytes of content behind the
    // head. The 64-bit arithmetic keeps damaged sizes from wrapping round.
    const Bytes content = m_old.mid(qint64(offset) + head.u16(4), qint64(head.u32(0)) - head.u16(4));
    if (!takeRoom(content.size()))
        return place;
    // Pictures that aren't metafiles keep just their head, with nothing behind it.
    const QByteArray stored = head.u16(6) == metafile && !content.isEmpty() ? pictureRecords(content.bytes()) : QByteArray();
    QByteArray newerHead = head.mid(0, sharedHeadSize).bytes() + newerBorders(head.mid(sharedHeadSize, 8));
    newerHead = newerHead.leftJustified(newerHeadSize, '\0');
    // The copied head still has the old sizes and kind in its first 8 bytes, so these are written
    // last, when the size of the records is known.
    replace(newerHead, 0, storedNumber(quint32(newerHeadSize + stored.size()), 4) + storedNumber(newerHeadSize, 2) + storedNumber(shape, 2));
    m_data += newerHead + stored;
    return place;
}

// Other tables

QByteArray OlderFile::stringTable(Table table) const
{
    const QStringList found = strings(this->table(table), 2);
    QByteArray newer = storedNumber(0xFFFF, 2) + storedNumber(quint32(found.size()), 2) + storedNumber(0, 2);
    for (const QString &string : found)
        newer += storedText(string);
    return newer;
}

QByteArray OlderFile::annotationAuthors() const
{
    QByteArray newer;
    for (const QString &name : strings(table(Table::AnnotationAuthors), 0))
        newer += storedText(name);
    return newer;
}

QByteArray OlderFile::annotations() const
{
    constexpr int recordSize = 20, mostInitials = 9, authorAt = 10, authorSize = 6;
    const Bytes table = this->table(Table::AnnotationReferences);
    const Plc old(table, recordSize);
    QByteArray newer = table.mid(0, 4 * (old.count() + 1)).bytes();
    for (int i = 0; i < old.count(); ++i) {
        const Bytes annotation = old.record(i);
        const QString initials = decoded(annotation.mid(1, std::min<int>(annotation.u8(0), mostInitials)).bytes());
        // Initials have a fixed width now: 2 bytes for the count and 18 for nine characters. With
        // the 10 bytes copied behind them a record grows from 20 to 30.
        newer += storedText(initials).leftJustified(2 + 2 * mostInitials, '\0', true);
        newer += annotation.mid(authorAt, authorSize).bytes() + annotation.mid(authorAt + authorSize).bytes();
    }
    return newer;
}

QByteArray OlderFile::sections()
{
    constexpr int recordSize = 12;
    constexpr quint8 headersModifier = 153;
    const Bytes table = this->table(Table::Sections);
    const Plc old(table, recordSize);
    QByteArray newer = table.mid(0, 4 * (old.count() + 1)).bytes();
    for (int i = 0; i < old.count(); ++i) {
        const quint32 offset = old.record(i).u32(2);
        quint32 place = nowhere;
        // Entered before it's known whether the section has a usable list, so that a section
        // without one still counts in `headers`.
        m_headersOfSections.push_back(0);
        const Bytes list = offset == nowhere ? Bytes() : m_old.mid(qint64(offset) + 2, std::min(m_old.u16(offset), longestSectionList));
        if (!list.isEmpty() && takeRoom(list.size())) {
            m_headersOfSections.back() = findOlderModifier(list, headersModifier).u8(0);
            const QByteArray newerProperties = newerList(list);
            // `m_text` starts with the first block, so its size is already the offset in the new
            // stream.
            place = quint32(m_text.size());
            m_text += storedNumber(quint32(newerProperties.size()), 2) + newerProperties;
        }
        newer += storedNumber(0, 2) + storedNumber(place, 4) + storedNumber(0, recordSize - 6);
    }
    return newer;
}

/// Only texts that exist have a place in the old table: bits tell which.
QByteArray OlderFile::headers() const
{
    constexpr int textsOfSection = 6;
    const Plc old(table(Table::HeaderTexts), 0);
    if (old.count() == 0)
        return {};
    int next = 0;
    QByteArray newer = storedNumber(old.position(0), 4);
    const auto add = [&](quint8 present) {
        for (int i = 0; i < textsOfSection; ++i) {
            // An absent text repeats the last position and so becomes empty. With old positions 0,
            // 10, 25 and bits for the first and third text, the ends written are 10, 10, 25, 25,
            // 25, 25.
            next += present >> i & 1 && next < old.count();
            newer += storedNumber(old.position(next), 4);
        }
    };
    add(table(Table::DocumentProperties).u8(1)); // the lines above notes
    for (const quint8 present : m_headersOfSections)
        add(present);
    return newer + storedNumber(old.position(old.count()), 4);
}

QByteArray OlderFile::textBoxes(Table table) const
{
    constexpr int recordSize = 22;
    const Bytes positions = this->table(table);
    // The old table has positions only. There is one record less than positions, so 16 bytes get 3
    // records, and an empty table gets none.
    return positions.bytes() + QByteArray(recordSize * std::max(positions.size() / 4 - 1, 0), 0);
}

/// Lines were always broken as wide as the printer's letters are, which is a choice now.
QByteArray OlderFile::documentProperties() const
{
    constexpr int choicesAt = 84;
    constexpr quint32 asPrinted = 1u << 31;
    const Bytes old = table(Table::DocumentProperties);
    return old.mid(0, choicesAt).bytes().leftJustified(choicesAt, '\0') + storedNumber(old.u32(choicesAt) | asPrinted, 4);
}

// The whole

Streams OlderFile::write()
{
    constexpr int partLengthsAt = 0x34, newerPartLengthsAt = 0x4C, tableCountAt = 0x98, tablesAt = 0x9A;
    constexpr int paragraphRecordSize = 13, characterRecordSize = 1;
    constexpr Table unchanged[] = {
        Table::FootnoteReferences,
        Table::FootnoteTexts,
        Table::AnnotationTexts,
        Table::BodyFields,
        Table::HeaderFields,
        Table::FootnoteFields,
        Table::AnnotationFields,
        Table::BookmarkStarts,
        Table::BookmarkEnds,
        Table::EndnoteReferences,
        Table::EndnoteTexts,
        Table::EndnoteFields,
        Table::TextBoxFields,
        Table::HeaderTextBoxFields,
    };
    constexpr Table ofStrings[] = {Table::BookmarkNames, Table::AssociatedStrings, Table::RevisionAuthors};

    QByteArray block(textStart, 0);
    replace(block, 0, storedNumber(newerIdentifier, 2) + storedNumber(newerVersion, 2));
    replace(block, newerPartLengthsAt, m_old.mid(partLengthsAt, 4 * PartCount).bytes());
    replace(block, tableCountAt, storedNumber(tableCount, 2));
    QByteArray tables;
    // Places are those in `tables` at the time of the call. A table that is never added keeps
    // place and size 0 in the block.
    const auto add = [&](Table table, const QByteArray &content) {
        replace(block, tablesAt + 8 * int(table), storedNumber(quint32(tables.size()), 4) + storedNumber(quint32(content.size()), 4));
        tables += content;
    };

    readFonts();
    readHeadingNumbers();
    add(Table::Fonts, fonts());
    add(Table::Styles, styles());
    // Paragraphs must come first: they mark the font of their style, and the characters' own fonts
    // then replace it where they are set. Both need the fonts and styles read above.
    const std::vector<Run> paragraphs = paragraphRuns(), characters = characterRuns();
    m_text = block + textStream();
    // Fills the last page, so that `writePages` can count in whole pages; a text that ends on a
    // page's border gets an empty page more.
    m_text.append(QByteArray(pageSize - m_text.size() % pageSize, 0));
    add(Table::Lists, m_lists.table());
    // The levels directly follow the table of lists but aren't counted in its size, so nothing may
    // be added in between. Both are complete only after `paragraphRuns`, which hands each
    // paragraph's number to `m_lists`.
    tables += m_lists.levels();
    add(Table::ListOverrides, m_lists.overrides());
    add(Table::ParagraphBins, writePages(paragraphs, paragraphRecordSize));
    add(Table::CharacterBins, writePages(characters, characterRecordSize));
    add(Table::Pieces, pieces());
    // Section lists have odd lengths too, so they go behind the last page written. `headers` needs
    // the bits collected here and has to follow.
    add(Table::Sections, sections());
    add(Table::HeaderTexts, headers());
    add(Table::AnnotationReferences, annotations());
    add(Table::AnnotationAuthors, annotationAuthors());
    add(Table::DocumentProperties, documentProperties());
    add(Table::TextBoxTexts, textBoxes(Table::TextBoxTexts));
    add(Table::HeaderTextBoxTexts, textBoxes(Table::HeaderTextBoxTexts));
    const OlderDrawings drawings(m_old, table(Table::OldBodyDrawings), false), headerDrawings(m_old, table(Table::OldHeaderDrawings), true);
    add(Table::BodyShapes, drawings.places());
    add(Table::HeaderShapes, headerDrawings.places());
    // The bytes 0 and 1 tell body from headers. Both parts are written as soon as one of them has
    // a drawing.
    if (!drawings.isEmpty() || !headerDrawings.isEmpty())
        add(Table::Drawings, drawingGroup() + '\0' + drawings.shapes() + '\1' + headerDrawings.shapes());
    // These can be copied because their positions count characters, and the conversion keeps the
    // number of characters.
    for (const Table table : unchanged)
        add(table, this->table(table).bytes());
    for (const Table table : ofStrings)
        add(table, stringTable(table));

    // Until now the front of `m_text` held the block as it was before its tables were entered.
    replace(m_text, 0, block);
    return {m_text, tables, m_data};
}
}

void modernize(Streams &streams)
{
    const Bytes block(streams.text);
    const bool isOlder = block.u16(0) == olderIdentifier || block.u16(0) == olderAsianIdentifier;
    // An encrypted file is left as it is, since its tables and text can't be read without
    // decryption. Otherwise all three streams are replaced, though only the text stream was read.
    if (isOlder && !(block.u16(flagsOffset) & encryptedFlag))
        streams = OlderFile(streams.text).write();
}
}
