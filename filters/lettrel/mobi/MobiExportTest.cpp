// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MobiTextCompressor.h"
#include "MobiWriter.h"

#include <OdtFixture.h>
#include <QBuffer>
#include <QImage>
#include <QRegularExpression>
#include <QtEndian>
#include <QtTest>
#include <testing/FullDisk.h>

namespace
{
// Checks the books that MobiWriter makes, and the packing of their text, by taking the results
// apart with a small reader of its own. The conversion tests fill the fixture with parts of a
// document, let convert() write and reread the book, and compare its text, header fields or
// records; fullDisk() looks only at the status and at what stays on the disk. The reader goes by
// offsets and shares no code with the writer, so a mistake in the layout can't cancel itself out.
constexpr const char *mobi = "application/x-mobipocket-ebook";

// The format has its numbers in big-endian order. Beyond the end this gives 0, so an empty file
// becomes a book without records.
template<class T> T number(const QByteArray &data, int offset)
{
    return data.size() < offset + int(sizeof(T)) ? T(0) : qFromBigEndian<T>(data.constData() + offset);
}

// Undoes the packing of one record. Each call begins with an empty text, so a pair can point back
// only into its own record.
QByteArray unpacked(const QByteArray &packed)
{
    QByteArray text;
    for (int i = 0; i < packed.size(); ++i) {
        const int code = uchar(packed[i]);
        // That many bytes follow as they are. This is how bytes from 0x80 up get through, which
        // would otherwise be read as codes.
        if (code >= 1 && code <= 8) {
            text += packed.mid(i + 1, code);
            i += code;
        } else if (code < 0x80) {
            text += char(code);
        } else if (code >= 0xC0) {
            // A blank and the letter behind it in one byte: 0xE2 gives a blank and 0x62, a b.
            text += ' ';
            text += char(code ^ 0x80);
        } else {
            // Of 14 bits the upper 11 are the distance back and the lower 3 the length less 3:
            // 0x80 0x29 leaves 41, so 5 back and 4 letters. They are copied one by one, as a pair
            // may repeat letters that it has just written itself.
            const int pair = (code << 8 | uchar(packed[++i])) & 0x3FFF;
            for (int left = (pair & 7) + 3; left > 0; --left)
                text += text[text.size() - (pair >> 3)];
        }
    }
    return text;
}

/// A book as a reader takes it apart: by its record table and headers only.
struct Book {
    explicit Book(const QByteArray &file)
    {
        const int count = number<quint16>(file, 76);
        for (int i = 0; i < count; ++i) {
            const int start = int(number<quint32>(file, 78 + 8 * i));
            // The table has no lengths. A record ends where the next entry, 8 bytes on, says that
            // its neighbour starts, and the last one ends with the file.
            const int end = i + 1 < count ? int(number<quint32>(file, 86 + 8 * i)) : file.size();
            records.append(file.mid(start, end - start));
        }
        const QByteArray header = records.value(0);
        const int textRecords = number<quint16>(header, 8);
        const bool hasTrailingByte = number<quint32>(header, 240) & 1;
        for (int i = 1; i <= textRecords; ++i) {
            QByteArray record = records.value(i);
            // Behind the packed text stand the bytes that complete a character cut by the edge of
            // the record, their number in the low two bits of the last byte: 1 takes off two
            // bytes. They must go before unpacking, as they aren't packed and the next record has
            // them too.
            if (hasTrailingByte)
                record.chop((record.back() & 3) + 1);
            text += unpacked(record);
        }
        title = header.mid(int(number<quint32>(header, 84)), int(number<quint32>(header, 88)));
        firstPicture = int(number<quint32>(header, 108));
    }

    QVector<QByteArray> records;
    QByteArray text;
    QByteArray title;
    int firstPicture = 0;
};

QByteArray picture(QRgb color)
{
    QImage image(2, 2, QImage::Format_RGB32);
    image.fill(color);
    QBuffer png;
    image.save(&png, "PNG");
    return png.data();
}
}

class MobiExportTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Runs before each row of a test too, so no row sees the body, styles or files of another.
    void init() { m_odt = std::make_unique<OdtFixture>(); }

    void compress_data();
    void compress();
    void text_data();
    void text();
    void linksLandOnTheirTargets();
    void noLinkHoldsAnother();
    void picturesByNumber();
    void titles_data();
    void titles();
    void author_data();
    void author();
    void fullDisk();

private:
    // Converts what the fixture holds by now. If that fails, the book is empty, and the
    // comparisons in the test fail for want of text or records.
    Book convert()
    {
        if (m_odt->convert<MobiWriter>(mobi, "book.mobi") != VyFilter::StatusOk)
            return Book(QByteArray());
        QFile file(m_odt->path("book.mobi"));
        file.open(QIODevice::ReadOnly);
        return Book(file.readAll());
    }
    std::unique_ptr<OdtFixture> m_odt;
};

void MobiExportTest::compress_data()
{
    QTest::addColumn<QByteArray>("text");
    QTest::addColumn<QVector<QByteArray>>("records");
    const auto row = [](const char *name, const QByteArray &text, const QVector<QByteArray> &records) {
        QTest::newRow(name) << text << records;
    };
    row("a blank joins its letter", "a b", {"a\xE2"});
    row("nine bytes that need an escape", QByteArray(9, '\xC3'), {"\x08" + QByteArray(8, '\xC3') + "\x01\xC3"});
    row("a repeated word", "abcd-abcd", {QByteArray("abcd-\x80\x29", 7)});
    // The word returns after 2050 bytes, but 11 bits reach back 2047 at most. Without expected
    // records, only their number and the unpacked text are checked.
    row("too far to repeat", "wxyz" + QByteArray(2046, '.') + "wxyz", {});
    // 4099 bytes make two records. The three in the second can't become a pair that reaches back
    // into the first, as unpacked() has nothing there to copy from.
    row("nothing reaches into the record before", QByteArray(4096, 'x') + "xxx", {});
    row("a full record", QByteArray(4096, 'x'), {});
}

void MobiExportTest::compress()
{
    QFETCH(QByteArray, text);
    QFETCH(QVector<QByteArray>, records);
    const QVector<QByteArray> packed = MobiTextCompressor::compress(text);
    if (!records.isEmpty())
        QCOMPARE(packed, records);
    QCOMPARE(packed.size(), (text.size() + 4095) / 4096);
    QByteArray result;
    for (const QByteArray &record : packed)
        result += unpacked(record);
    QCOMPARE(result, text);
}

void MobiExportTest::text_data()
{
    QTest::addColumn<QByteArray>("odt");
    QTest::addColumn<QByteArray>("html");
    const QByteArray space = " height=\"0pt\" width=\"0pt\"", paragraph = "<p" + space;

    // Seven blanks for the tab agree with textColumns(): a, the blank and b take 6 + 3 + 6 = 15
    // points, the next stop is at 35.4, and 20.4 / 3 rounds to 7. The literal is split before b,
    // which would otherwise be read as another digit of the escape.
    QTest::newRow("blanks, tabs and soft page breaks")
        << QByteArray("<text:p>a<text:s/>b<text:tab/>c<text:soft-page-break/>d</text:p>")
        << paragraph + ">a\xC2\xA0"
                       "b"
            + QByteArray("\xC2\xA0").repeated(7) + "cd</p>";
    // The 6pt below the second paragraph turn up as the height of the third, since height is the
    // space above a paragraph.
    QTest::newRow("headings of all levels, and the space that their style has")
        << QByteArray("<text:h text:outline-level=\"2\">a</text:h><text:p text:style-name=\"Spaced\">b</text:p><text:p>c</text:p>")
        << "<h2" + space + ">a</h2><p height=\"12pt\" width=\"20pt\" align=\"left\">b</p><p height=\"6pt\" width=\"0pt\">c</p>";
    // Letters and numbers of several levels are written out as text, such as b.1 for the first
    // item below b, and no ol may number them again.
    QTest::newRow("numbers that these readers don't know")
        << QByteArray("<text:list text:style-name=\"Letters\"><text:list-item text:start-value=\"2\"><text:p>x</text:p><text:list><text:list-item><text:p>y</text:p>"
                      "</text:list-item></text:list></text:list-item></text:list>")
        << "<blockquote><div>" + paragraph + ">b) x</p><blockquote><div>" + paragraph + ">b.1 y</p></div></blockquote></div></blockquote>";
    // No style sets a colour for the letters; the white comes from the dark cell. The covered cell
    // gives no td, as colspan already counts it.
    QTest::newRow("white letters on a dark cell, which covers another")
        << QByteArray("<table:table><table:table-row><table:table-cell table:style-name=\"Dark\" table:number-columns-spanned=\"2\"><text:p>a</text:p>"
                      "</table:table-cell><table:covered-table-cell/></table:table-row></table:table>")
        << "<table border=\"1\" width=\"100%\"><tr><td colspan=\"2\" bgcolor=\"#000080\">" + paragraph + "><font color=\"#ffffff\">a</font></p></td></tr></table>";
    QTest::newRow("a span, note or bookmark ends only its own look")
        << QByteArray("<text:p text:style-name=\"B\">a<text:span text:style-name=\"I\">b</text:span><text:bookmark text:name=\"x\"/>c</text:p>")
        << paragraph + " align=\"left\"><b>a<i>b</i>c</b></p>";
    QTest::newRow("bold text whose parts aren't")
        << QByteArray("<text:p text:style-name=\"B\"><text:span text:style-name=\"L\">a</text:span></text:p>")
        << paragraph + " align=\"left\">a</p>";
    QTest::newRow("text on a colour")
        << QByteArray("<text:p><text:span text:style-name=\"M\">a</text:span></text:p>")
        << paragraph + "><span bgcolor=\"#ffff00\"><font color=\"#000\">a</font></span></p>";
    QTest::newRow("raised letters on no colour")
        << QByteArray("<text:p>10<text:span text:style-name=\"R\">2</text:span></text:p>")
        << paragraph + ">10<sup>2</sup></p>";
    QTest::newRow("struck text doesn't count")
        << QByteArray("<text:p><text:span text:style-name=\"S\">a</text:span></text:p>") << paragraph + "><strike>a</strike></p>";
    QTest::newRow("a list that starts at another number")
        << QByteArray("<text:list text:style-name=\"N\"><text:list-item text:start-value=\"3\"><text:p>a</text:p></text:list-item></text:list>")
        << "<ol start=\"3\"><li>" + paragraph + ">a</p></li></ol>";
    QTest::newRow("repeated rows and cells")
        << QByteArray("<table:table><table:table-row table:number-rows-repeated=\"2\"><table:table-cell table:number-columns-repeated=\"2\"/><table:table-cell/></table:table-row></table:table>")
        << QByteArray("<table border=\"1\" width=\"100%\"><tr><td></td><td></td><td></td></tr><tr><td></td><td></td><td></td></tr></table>");
    QTest::newRow("each row of a table")
        << QByteArray("<table:table><table:table-header-rows><table:table-row><table:table-cell/></table:table-row>"
                      "</table:table-header-rows><table:table-row><table:table-cell/><table:table-cell/></table:table-row></table:table>")
        << QByteArray("<table border=\"1\" width=\"100%\"><tr><td></td></tr><tr><td></td><td></td></tr></table>");
    QTest::newRow("a quotation")
        << QByteArray("<text:p text:style-name=\"Quotation\">a</text:p>")
        << QByteArray("<blockquote><p height=\"0pt\" width=\"0pt\" align=\"left\">a</p></blockquote>");
    QTest::newRow("an upright word among slanted ones")
        << QByteArray("<text:p text:style-name=\"Slanted\">x <text:span text:style-name=\"Upright\">T</text:span> y</text:p>")
        << QByteArray("<p height=\"0pt\" width=\"0pt\" align=\"left\"><i>x </i>T<i> y</i></p>");
}

void MobiExportTest::text()
{
    QFETCH(QByteArray, odt);
    m_odt->body = odt;
    m_odt->automaticStyles
        = "<style:style style:name=\"B\" style:family=\"paragraph\"><style:text-properties fo:font-weight=\"bold\"/></style:style>"
          "<style:style style:name=\"Spaced\" style:family=\"paragraph\"><style:paragraph-properties fo:margin-top=\"12pt\" fo:margin-bottom=\"6pt\" fo:text-indent=\"20pt\"/></style:style>"
          "<style:style style:name=\"Dark\" style:family=\"table-cell\"><style:table-cell-properties fo:background-color=\"#000080\"/></style:style>"
          "<style:style style:name=\"Quotation\" style:family=\"paragraph\"><style:paragraph-properties fo:margin-left=\"1cm\"/></style:style>"
          "<style:style style:name=\"Slanted\" style:family=\"paragraph\"><style:text-properties fo:font-style=\"italic\"/></style:style>"
          "<style:style style:name=\"Upright\" style:family=\"text\"><style:text-properties fo:font-style=\"normal\"/></style:style>"
          "<text:list-style style:name=\"Letters\"><text:list-level-style-number text:level=\"1\" style:num-format=\"a\" style:num-suffix=\")\"/>"
          "<text:list-level-style-number text:level=\"2\" style:num-format=\"1\" text:display-levels=\"2\"/></text:list-style>"
          "<style:style style:name=\"I\" style:family=\"text\"><style:text-properties fo:font-style=\"italic\"/></style:style>"
          "<style:style style:name=\"M\" style:family=\"text\"><style:text-properties fo:background-color=\"#ffff00\"/></style:style>"
          "<style:style style:name=\"L\" style:family=\"text\"><style:text-properties fo:font-weight=\"normal\"/></style:style>"
          "<style:style style:name=\"S\" style:family=\"text\"><style:text-properties style:text-line-through-style=\"solid\"/></style:style>"
          "<style:style style:name=\"R\" style:family=\"text\"><style:text-properties fo:background-color=\"transparent\" "
          "style:text-position=\"super 58%\"/></style:style>"
          "<text:list-style style:name=\"N\"><text:list-level-style-number text:level=\"1\" style:num-format=\"1\"/></text:list-style>";
    // Takes off what surrounds the text in these books. If that changes, it isn't found and stays
    // in, so the rows fail.
    QByteArray html = convert().text;
    html.replace("<html><head><guide></guide></head><body>", "").replace("<mbp:pagebreak/><mbp:pagebreak/></body></html>", "");
    QTEST(html, "html");
}

void MobiExportTest::noLinkHoldsAnother()
{
    // HTML allows no link inside another. The outer one stays, while the inner link, the reference
    // and the note keep only their text, although the bookmark gives the reference a target.
    m_odt->body = "<text:p><text:bookmark text:name=\"b\"/><text:a xlink:href=\"http://x.org/\">one <text:a xlink:href=\"http://y.org/\">two</text:a>"
                  "<text:bookmark-ref text:ref-name=\"b\">three</text:bookmark-ref><text:note text:note-class=\"footnote\"><text:note-citation>4</text:note-citation>"
                  "<text:note-body><text:p>Note</text:p></text:note-body></text:note> five</text:a></text:p>";
    QVERIFY2(convert().text.contains("<a href=\"http://x.org/\">one twothree<sup>4</sup> five</a>"), convert().text);
}

void MobiExportTest::linksLandOnTheirTargets()
{
    // So many that the numbers grow by a digit while they are inserted, with letters of two bytes at the edges of records.
    for (int i = 0; i < 300; ++i) {
        const QByteArray name = QByteArray::number(i);
        // Links run both ways: paragraph 0 points forward to 299, and paragraph 299 back to 0.
        const QByteArray target = QByteArray::number(299 - i);
        // clang-format off
        m_odt->body += "<text:p><text:a xlink:href=\"#" + target + "\">to-" + target + "</text:a> \xC3\xA9\xC3\xA9\xC3\xA9"
            "<text:bookmark text:name=\"" + name + "\"/>at-" + name + ";"
            "<text:note text:note-class=\"footnote\"><text:note-citation>n</text:note-citation><text:note-body><text:p>note-"
            + name + ";</text:p></text:note-body></text:note></text:p>";
        // clang-format on
    }
    // filepos counts bytes of the unpacked text. In decoded text, where two bytes become one
    // letter, the same positions would lie too far on.
    const QString text = QString::fromLatin1(convert().text); // one character a byte
    QRegularExpression link("<a filepos=\"(\\d+)\">(to-(\\d+)|n)</a>");
    int notes = 0;
    int links = 0;
    for (auto match = link.globalMatch(text); match.hasNext(); ++links) {
        const QRegularExpressionMatch found = match.next();
        // Only links between paragraphs have the third group; the others are marks of notes. Notes
        // are expected in the order of their marks, so a counter tells which text is next.
        const QString expected = found.captured(3).isNull()
            ? QString("<p height=\"0pt\" width=\"0pt\">n note-%1;").arg(notes)
            : "at-" + found.captured(3) + ';';
        notes += found.captured(3).isNull();
        QCOMPARE(text.mid(found.captured(1).toInt(), expected.size()), expected);
    }
    // 300 links between paragraphs and 300 to notes. Without this count, a book that has no links
    // would pass the loop.
    QCOMPARE(links, 600);
    // Turned back into bytes and decoded, a character that lost a byte at the edge of a record
    // shows up as a replacement character.
    QVERIFY(!QString::fromUtf8(text.toLatin1()).contains(QChar::ReplacementCharacter));
}

void MobiExportTest::picturesByNumber()
{
    const QByteArray red = picture(0xFF0000);
    const QByteArray blue = picture(0x0000FF);
    m_odt->files = {{"Pictures/a.png", red}, {"Pictures/b.png", blue}};
    // b comes first in the text but second among the files, so the numbers must go by the text.
    for (const char *name : {"b", "missing", "a", "b"})
        m_odt->body += QByteArray("<text:p><draw:frame svg:width=\"2in\" svg:height=\"25.4mm\"><draw:image xlink:href=\"Pictures/") + name
            + ".png\"/></draw:frame></text:p>";
    const Book book = convert();
    // At 96 pixels an inch, 2in make 192 and 25.4mm make 96. Both uses of b share number 1, and
    // the missing picture gets no img, which leaves three.
    QCOMPARE(book.text.count("<img recindex=\"1\" align=\"baseline\" height=\"96\" width=\"192\"/>"), 2);
    QCOMPARE(book.text.count("<img "), 3);
    // recindex counts from 1, so picture n is in record firstPicture + n - 1, with the very bytes
    // of its file.
    QCOMPARE(book.records.value(book.firstPicture), blue);
    QCOMPARE(book.records.value(book.firstPicture + 1), red);
    QCOMPARE(book.records.value(book.firstPicture + 2).left(4), QByteArray("FLIS"));
}

void MobiExportTest::titles_data()
{
    QTest::addColumn<QByteArray>("title");
    QTest::addColumn<QByteArray>("shown");
    QTest::newRow("none") << QByteArray() << QByteArray("book");
    QTest::newRow("a multiple of four") << QByteArray("Book") << QByteArray("Book");
    // The name at the start of a Palm database has room for 31 characters, so the whole title has
    // to come from the header.
    QTest::newRow("longer than the name of a file") << QByteArray(50, 'x') << QByteArray(50, 'x');
}

void MobiExportTest::titles()
{
    QFETCH(QByteArray, title);
    m_odt->metadata = "<dc:title>" + title + "</dc:title>";
    m_odt->body = "<text:p>a</text:p>";
    const Book book = convert();
    QTEST(book.title, "shown");
    QCOMPARE(book.records.value(book.firstPicture).left(4), QByteArray("FLIS"));
    QCOMPARE(book.records.last(), QByteArray("\xE9\x8E\x0D\x0A"));
}

void MobiExportTest::author_data()
{
    QTest::addColumn<QByteArray>("metadata");
    QTest::addColumn<QByteArray>("author");
    const QByteArray anna = "<meta:initial-creator>Anna</meta:initial-creator>", bob = "<dc:creator>Bob</dc:creator>";
    QTest::newRow("who began it, not who changed it last") << anna + bob << QByteArray("Anna");
    QTest::newRow("nobody changed it") << anna << QByteArray("Anna");
    QTest::newRow("nobody knows who began it") << bob << QByteArray("Bob");
}

void MobiExportTest::author()
{
    QFETCH(QByteArray, author);
    QFETCH(QByteArray, metadata);
    m_odt->metadata = metadata;
    const QByteArray header = convert().records.value(0);
    // Behind EXTH stand its length and the number of its fields, 4 bytes each.
    const int field = header.indexOf("EXTH") + 12; // the first one
    QCOMPARE(number<quint32>(header, field), 100u);
    // A field's length includes the 8 bytes of its type and length: 12 for a name of four letters.
    QCOMPARE(header.mid(field + 8, int(number<quint32>(header, field + 4)) - 8), author);
}

void MobiExportTest::fullDisk()
{
    convert(); // writes the document
    VyFilterChain chain(m_odt->path("book.odt"), m_odt->path("full.mobi"));
    MobiWriter writer;
    writer.setChain(&chain);
    // Made only now, since the document has to be written before; what meets the full disk is the
    // book.
    const FullDisk disk;
    QCOMPARE(writer.convert("application/vnd.oasis.opendocument.text", mobi), VyFilter::StatusWriteFailed);
    QVERIFY(!QFile::exists(m_odt->path("full.mobi")));
}

// The class with Q_OBJECT stands in a source file, so its meta-object code has to be included
// below, or linking fails.
QTEST_MAIN(MobiExportTest)
#include "MobiExportTest.moc"
