// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OlderFile.h"

#include "OlderFileWriter.h"
#include "PropertyTranscript.h"

#include <QtTest>

using namespace WordBin;
using namespace WordBin::Word97;

/// Files of Word 6 and Word 95.
class OlderFileTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void codePages();
    void eastAsianEditions();
    void paragraphs();
    void manyCells();
    void lists();
    void headingNumbers();
    void headers();
    void damagedFilesEnd();
};

namespace
{
// Fills only the main stream, as an older file keeps everything in one, and converts it in place
// before the parser is made, so the parser sees the newer form.
SharedPtr<Parser> parserOf(const QByteArray &text)
{
    Streams streams{text, {}, {}};
    modernize(streams);
    return ParserFactory::createParser(streams);
}

// Style 0 in two bytes. The properties of each paragraph begin with this number, ahead of the
// first modifier.
const QByteArray plainStyle = number(0, 2);

// One modifier of the old form: a code of one byte, then the operand with its low byte first and
// no length. `old(17, 720, 2)` gives the bytes 11 D0 02. Operands of variable size need a length
// in between, so the tests put those together by hand.
QByteArray old(quint8 code, quint32 value, int size)
{
    return char(code) + number(value, size);
}
}

void OlderFileTest::codePages()
{
    OlderFileWriter file;
    file.text = "\xC4\xE0 \xC4 \x93q\x94\r";
    // Both fonts have the same name and differ only in their charset. The first two characters
    // take font 1 with charset 204 and are read as Cyrillic, while the second C4 has font 0 and
    // comes out as Ä.
    const QByteArray fonts = olderFont("Times", 0) + olderFont("Times", 204);
    file.tables[Table::Fonts] = number(quint32(fonts.size() + 2), 2) + fonts;
    file.characters = {{2, old(93, 1, 2) + old(85, 1, 1)}};
    QCOMPARE(PropertyTranscript(parserOf(file.stream())).text(), QStringLiteral("Да Ä “q”\n"));

    // With 256 the text is in the code page of the Macintosh, where 8E is é. The modifiers have to
    // go, or the first two characters would still be in font 1 of charset 204.
    file.charset = 256;
    file.text = "caf\x8E\r";
    file.characters.clear();
    QCOMPARE(PropertyTranscript(parserOf(file.stream())).text(), QStringLiteral("café\n"));
    QVERIFY(parserOf(file.stream())->dop().fPrintMet);
}

void OlderFileTest::eastAsianEditions()
{
    OlderFileWriter file;
    file.identifier = 0xA699;
    file.flags = 0x1000;
    constexpr int shiftJis = 128, russian = 204;
    // Each character takes two bytes here, even a plain `a`. The first two are Shift-JIS; of 1092
    // the low byte 92 counts, which is the quotation mark U+2019 in the Western code page.
    for (const quint32 character : {0x938C, 0x8B9E, 0x1092, 0x0061, 0x0020, 0x00C4, 0x00E0, 0x000D})
        file.text += number(character, 2);
    const QByteArray fonts = olderFont("Times", 0) + olderFont("Mincho", shiftJis) + olderFont("Times", russian);
    file.tables[Table::Fonts] = number(quint32(fonts.size() + 2), 2) + fonts;
    // The body's length counts characters, the stretches below count bytes: 4 for the two Japanese
    // characters, 4 for the quotation mark and `a`, 6 for the space and the two Russian letters.
    file.partLengths = {{Body, 8}};
    file.characters = {{4, old(85, 1, 1) + old(93, 1, 2)}, {4, {}}, {6, old(93, 2, 2)}};
    const PropertyTranscript told(parserOf(file.stream()));
    QCOMPARE(told.text(), QStringLiteral("\u6771\u4EAC\u2019a Да\n"));
    QCOMPARE(told.runs.size(), 3);
    QVERIFY(told.runs[0]->fBold && !told.runs[1]->fBold);
}

void OlderFileTest::paragraphs()
{
    OlderFileWriter file;
    file.text = "ab\r(\r";
    constexpr quint16 doubleBorder = 2 | 3 << 3 | 6 << 6 | 4 << 11; // width, kind, colour, distance
    file.paragraphs = {{3, plainStyle + old(5, 1, 1) + old(17, 720, 2) + old(38, doubleBorder, 2)}};
    // Modifier 95 packs size and position into three bytes: 18 00 FC is size 24 and, read as a
    // signed byte, position -4. Modifier 74 names font 1 and the sign 61, which takes the place of
    // the bracket and is expected as U+F061.
    file.characters = {{1, old(85, 1, 1) + old(95, 24 | 0xFC0000, 3)}, {2, {}}, {1, char(74) + number(3, 1) + number(1, 2) + '\x61'}};
    const PropertyTranscript told(parserOf(file.stream()));
    QCOMPARE(told.paragraphs.size(), 2);
    const PAP &first = told.paragraphs[0]->pap();
    QCOMPARE(int(first.jc), 1);
    QCOMPARE(first.dxaLeft, 720);
    // Width 2 means two steps of six eighths of a point, which makes 12.
    QCOMPARE(int(first.brcTop.dptLineWidth), 12);
    QCOMPARE(int(first.brcTop.brcType), 3);
    QCOMPARE(int(first.brcTop.dptSpace), 4);
    QCOMPARE(first.brcTop.cv, 0xFF0000u);
    QCOMPARE(told.runs.size(), 3);
    QVERIFY(told.runs[0]->fBold && !told.runs[1]->fBold);
    QCOMPARE(int(told.runs[0]->hps), 24);
    QCOMPARE(int(told.runs[0]->hpsPos), -4);
    QVERIFY(told.lines().contains(QStringLiteral("text \"\uF061\"")));
}

void OlderFileTest::manyCells()
{
    constexpr int count = 30, cellSize = 10;
    constexpr quint16 thinBorder = 1 | 1 << 3;
    OlderFileWriter file;
    file.text = QByteArray("a\x07").repeated(count) + "\x07\r";
    // The operand holds the count, 31 edges of two bytes and 30 cells of ten: 1 + 62 + 300 = 363
    // bytes. Its length below takes two bytes and says 364, one more. Converted, the operand grows
    // to 663 bytes, which is more than a whole page of 512.
    QByteArray cells = number(count, 1);
    for (int i = 0; i <= count; ++i)
        cells += number(quint32(300 * i), 2);
    for (int i = 0; i < count; ++i)
        cells += number(0, 2) + number(thinBorder, 2) + QByteArray(cellSize - 4, 0);
    const QByteArray inTable = plainStyle + old(24, 1, 1);
    file.paragraphs = {{2 * count, inTable}, {1, inTable + old(25, 1, 1) + char(190) + number(quint32(cells.size() + 1), 2) + cells}, {1, plainStyle}};
    const PropertyTranscript told(parserOf(file.stream()));
    QCOMPARE(told.rows.size(), 1);
    QCOMPARE(told.rows[0]->itcMac, count);
    QCOMPARE(told.rows[0]->rgdxaCenter.last(), 300 * count);
    QCOMPARE(int(told.rows[0]->rgtc.last().brcTop.dptLineWidth), 6);
}

void OlderFileTest::lists()
{
    // The head has 20 bytes: format, lengths of both texts, flags (8 lets a tab follow), then the
    // font at 6, the size at 8 and the first number at 10. The texts follow, and zeros fill the
    // operand up to its stated 52 bytes.
    const auto description = [](int format, const QByteArray &before, const QByteArray &after, int font = 0, int start = 1) {
        const QByteArray head = number(quint32(format), 1) + char(before.size()) + char(after.size()) + '\x08' + number(0, 2) + number(quint32(font), 2)
            + number(0, 2) + number(quint32(start), 2) + number(0, 8);
        return char(12) + number(52, 1) + (head + before + after).leftJustified(52, '\0');
    };
    const auto kind = [](int kind) { return old(13, quint32(kind), 1); };
    const QByteArray roman = kind(10) + description(1, "(", ")", 0, 3), bullet = kind(11) + description(5, "\xB7", {}, 1);

    OlderFileWriter file;
    file.text = "a\rb\rc\rd\re\rf\r";
    const QByteArray fonts = olderFont("Times", 0) + olderFont("Unknown signs", 2);
    file.tables[Table::Fonts] = number(quint32(fonts.size() + 2), 2) + fonts;
    // The description of `d` equals that of `a`, so only the paragraph without a number between
    // them can part their lists.
    file.paragraphs = {{2, plainStyle + roman}, {2, plainStyle + roman}, {2, plainStyle}, {2, plainStyle + roman}, {2, plainStyle + bullet}, {2, plainStyle + kind(2) + description(0, {}, ".")}};
    const PropertyTranscript told(parserOf(file.stream()));
    QCOMPARE(told.paragraphs.size(), 6);
    const auto info = [&](int i) { return told.paragraphs[i]->listInfo(); };
    QVERIFY(info(0) && info(1) && !info(2) && info(3) && info(4) && info(5));
    QCOMPARE(info(0)->text, QString(QStringLiteral("(") + QChar(0) + QLatin1Char(')')));
    QCOMPARE(int(info(0)->nfc), 1);
    QCOMPARE(info(0)->startAt, 3);
    QCOMPARE(info(1)->lsid, info(0)->lsid);
    QVERIFY2(info(3)->lsid != info(0)->lsid, "numbers begin anew behind other text");
    QCOMPARE(info(4)->type, int(ListInfo::Bullet));
    QCOMPARE(info(4)->text, QStringLiteral("\uF0B7"));
    QCOMPARE(int(info(4)->chp->ftcAscii), 1);
    QCOMPARE(int(told.paragraphs[5]->pap().ilvl), 1);
}

void OlderFileTest::headingNumbers()
{
    constexpr int levelSize = 16, allLevels = 212;
    // The explicit lengths keep the zero bytes, at which a plain literal would end. The first
    // level has one character behind its number. The second has format 3, one character on either
    // side, and flag 4, which puts the number above in front of its own.
    const QByteArray first = QByteArray("\0\0\1", 3).leftJustified(levelSize, '\0'), second = QByteArray("\3\1\1\4", 4).leftJustified(levelSize, '\0');
    // The texts of all levels stand in a row behind nine heads and four more bytes: the full stop
    // belongs to the first level, the angle brackets to the second.
    const QByteArray levels = (first + second).leftJustified(9 * levelSize + 4, '\0') + ".<>";
    OlderFileWriter file;
    file.text = "a\rb\r";
    file.paragraphs = {{2, plainStyle + old(13, 1, 1)}, {2, plainStyle + old(13, 2, 1)}};
    file.sections = {{4, char(133) + number(allLevels, 1) + levels.leftJustified(allLevels, '\0')}};
    const PropertyTranscript told(parserOf(file.stream()));
    QCOMPARE(told.paragraphs.size(), 2);
    const ListInfo *top = told.paragraphs[0]->listInfo(), *below = told.paragraphs[1]->listInfo();
    QVERIFY(top && below);
    QCOMPARE(top->text, QString(QChar(0) + QStringLiteral(".")));
    QCOMPARE(below->text, QString(QStringLiteral("<") + QChar(0) + QLatin1Char('.') + QChar(1) + QLatin1Char('>')));
    QCOMPARE(int(below->nfc), 3);
    QCOMPARE(below->lsid, top->lsid);
}

void OlderFileTest::headers()
{
    OlderFileWriter file;
    // The literal is split because `b` is a hexadecimal digit and would be read as part of the
    // escape before it.
    file.text = "a\r\x0C"
                "b\rline\rfoot\rfirst\r\r";
    file.partLengths = {{Body, 5}, {Headers, 17}};
    constexpr quint8 oddFooter = 0x08, firstHeader = 0x10;
    file.sections = {{3, old(153, oddFooter, 1) + old(143, 1, 1)}, {5, old(153, firstHeader, 1) + old(143, 1, 1)}};
    // Only texts that exist have a stretch: the line above the footnotes up to 5, the footer of
    // the first section up to 10, the first header of the second up to 16, then a lone paragraph
    // mark.
    file.tables[Table::HeaderTexts] = plc({0, 5, 10, 16, 17});
    file.tables[Table::DocumentProperties] = QByteArray("\0\1", 2) + QByteArray(82, 0); // a line above the footnotes
    const QStringList lines = PropertyTranscript(parserOf(file.stream())).lines();
    const int footer = lines.indexOf(QStringLiteral("header %1").arg(HeaderData::FooterOdd));
    const int header = lines.indexOf(QStringLiteral("header %1").arg(HeaderData::HeaderFirst));
    QCOMPARE(lines.value(footer + 2), QStringLiteral("text \"foot\""));
    QCOMPARE(lines.value(header + 2), QStringLiteral("text \"first\""));
    QVERIFY2(footer < header && lines.count(QStringLiteral("text \"foot\"")) == 2, "the second section takes over the first one's footer");
}

void OlderFileTest::damagedFilesEnd()
{
    OlderFileWriter file;
    file.text = "a\x07\x07"
                "b\rline\r";
    file.partLengths = {{Body, 5}, {Headers, 5}};
    file.characters = {{1, char(68) + number(4, 1) + number(OlderFileWriter::picturePlace, 4)}, {2, old(93, 0, 2)}};
    file.paragraphs = {{2, plainStyle + old(24, 1, 1)}, {1, plainStyle + old(24, 1, 1) + old(25, 1, 1)}, {2, plainStyle + old(13, 10, 1) + char(12) + number(52, 1) + QByteArray(52, 1)}};
    // The size 70 includes its own four bytes: 4 + 2 + 2 + 62. The drawing appended below
    // therefore begins at `picturePlace + 70`, the place its table names.
    file.picture = number(70, 4) + number(58, 2) + number(8, 2) + QByteArray(62, 1);
    file.tables[Table::Fonts] = number(20, 2) + olderFont("Times", 204);
    file.tables[Table::HeaderTexts] = plc({0, 4, 5});
    const QByteArray groupOfOne = number(0, 2) + number(60, 2) + number(0, 8) + number(14, 2) + number(0, 10) + number(6, 2) + number(36, 2) + number(0, 30);
    file.picture += groupOfOne;
    file.tables[Table::OldBodyDrawings] = plc({1, 2}, {number(OlderFileWriter::picturePlace + 70, 4) + number(0, 2)});
    file.tables[Table::AssociatedStrings] = number(5, 2) + "\2ab";
    file.sections = {{5, old(153, 1, 1)}};
    const QByteArray good = file.stream();
    // The file must be readable before it is damaged, otherwise the parser could give up ahead of
    // the pictures, tables and lists set up above.
    QVERIFY(parserOf(good));
    QCOMPARE(endlessWhenDamaged(good, parserOf), -1);
}

QTEST_GUILESS_MAIN(OlderFileTest)
#include "OlderFileTest.moc"
