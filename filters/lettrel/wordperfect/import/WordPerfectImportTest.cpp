// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdgGenerator.h"
#include "OdtGenerator.h"
#include "PathGeometry.h"
#include "WPDReader.h"

#include <functional>
#include <testing/FullDisk.h>
#include <unistd.h>
#include <QtTest>
#include <VyFilterChain.h>
#include <VyStore.h>
#include <VyXmlDocument.h>

using librevenge::RVNGPropertyList;
using librevenge::RVNGPropertyListVector;
using Write = std::function<void(OdtGenerator &)>;
using Draw = std::function<void(OdgGenerator &)>;
// Checks the way from WordPerfect bytes to ODF at three depths: whole files through WPDReader and
// a filter chain, single calls to OdtGenerator and OdgGenerator, and the bounding box of an arc.
// Tests of whole files share one temporary folder, so those that expect no output remove the old
// one first. The table tests carry a function in each row that plays calls into a fresh generator;
// the test then compares a cut-out of the XML with the text in the row. These comparisons are
// literal, so even the order of the attributes counts.
Q_DECLARE_METATYPE(Write)
Q_DECLARE_METATYPE(Draw)

namespace
{
// Keeps the calls in the tests short: each pair becomes one property, with the value given as text
// and its unit inside, such as 2in.
RVNGPropertyList list(std::initializer_list<std::pair<const char *, const char *>> values)
{
    RVNGPropertyList result;
    for (const auto &value : values)
        result.insert(value.first, value.second);
    return result;
}

// Takes the list by value, so the caller's list stays as it was and the changed copy is returned.
// The children become one property that holds a vector of lists, the form in which table columns
// and the points of a polygon are handed over.
RVNGPropertyList with(RVNGPropertyList result, const char *name, std::initializer_list<RVNGPropertyList> children)
{
    RVNGPropertyListVector vector;
    for (const RVNGPropertyList &child : children)
        vector.append(child);
    result.insert(name, vector);
    return result;
}

void writeParagraph(OdtGenerator &odt, const char *text)
{
    odt.openParagraph(RVNGPropertyList());
    odt.insertText(text);
    odt.closeParagraph();
}

// Puts the text straight into the list element without opening a paragraph; the expected XML shows
// that the generator supplies the text:p itself.
void writeItem(OdtGenerator &odt, const char *text)
{
    odt.openListElement(RVNGPropertyList());
    odt.insertText(text);
    odt.closeListElement();
}

// Cuts out what stands behind the first start and before the next end after it. The search for the
// end begins at from, so an equal end tag further up does not matter.
QByteArray between(const QByteArray &xml, const QByteArray &start, const QByteArray &end)
{
    const int from = xml.indexOf(start) + start.size();
    return xml.mid(from, xml.indexOf(end, from) - from);
}

/// The names of automatic styles say nothing here.
QByteArray withoutParagraphStyles(const QByteArray &xml)
{
    // The lookbehind only requires the opening of a text:p and does not consume it, so the tag
    // stays and just its style attribute goes. Style names of spans, lists and tables are still
    // compared.
    return QString::fromUtf8(xml).remove(QRegularExpression("(?<=<text:p) text:style-name=\"S\\d+\"")).toUtf8();
}

// Builds the smallest file the tests need: a header of 16 bytes with the text right behind it.
// Bytes 4 to 7 hold 0x10, the place where the text begins, and encryption lands in byte 12. The
// tests that replace byte 4 or byte 13 rely on this layout.
QByteArray wordPerfectFile(const QByteArray &text, char encryption = 0)
{
    // The length 8 has to be given, since the literal contains zero bytes and would otherwise end
    // at the first of them.
    return "\xFFWPC" + QByteArray("\x10\0\0\0\1\x0A\0\1", 8) + encryption + QByteArray(3, '\0') + text;
}
}

class WordPerfectImportTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void package();
    void withoutOutputFile();
    void drawingInParts();
    void password();
    void badFiles_data();
    void badFiles();
    void fullDisk();
    void text_data();
    void text();
    void pageSpans();
    void namesThatHurt();
    void listsGoOn();
    void drawings_data();
    void drawings();
    void arcs_data();
    void arcs();

private:
    // Writes the data to a.wpd and converts it to a.odt in the shared folder, replacing what an
    // earlier call left there. The message is fetched from the reader before it goes out of scope.
    VyFilter::ConversionStatus convert(const QByteArray &data, QString *message = nullptr)
    {
        QFile input(m_folder.filePath("a.wpd"));
        input.open(QIODevice::WriteOnly);
        input.write(data);
        // Closing writes out what QFile still buffers; the reader opens the file by its name and
        // would otherwise find it short.
        input.close();
        VyFilterChain chain(input.fileName(), m_folder.filePath("a.odt"));
        WPDReader reader;
        reader.setChain(&chain);
        const VyFilter::ConversionStatus status
            = reader.convert("application/wordperfect", "application/vnd.oasis.opendocument.text");
        if (message)
            *message = reader.errorMessage();
        return status;
    }
    QTemporaryDir m_folder;
};

// Reads the package twice: as raw bytes, for the place of the media type, and through VyStore, for
// its entries.
void WordPerfectImportTest::package()
{
    QCOMPARE(convert(wordPerfectFile("One \xC3\x0C\xC3two\xC4\x0C\xC4.\x0AThree")), VyFilter::StatusOk);
    QFile file(m_folder.filePath("a.odt"));
    QVERIFY(file.open(QIODevice::ReadOnly));
    // The media type has to be the first entry, uncompressed and without an extra field, so that
    // it is found at a fixed place: 30 bytes of local header plus 8 for the name mimetype make 38,
    // and the type itself has 39 characters.
    QCOMPARE(file.readAll().mid(38, 39), QByteArray("application/vnd.oasis.opendocument.text"));

    const std::unique_ptr<VyStore> store(VyStore::createStore(file.fileName(), VyStore::Read));
    for (const char *entry : {"META-INF/manifest.xml", "styles.xml", "content.xml", "meta.xml"}) {
        QByteArray data;
        QVERIFY2(store->extractFile(entry, data), entry);
        VyXmlDocument document;
        QVERIFY2(document.setContent(data), entry);
        // The control bytes leave no characters behind, and text() joins the pieces without a gap,
        // hence no space between the full stop and Three.
        if (qstrcmp(entry, "content.xml") == 0)
            QCOMPARE(document.documentElement().text().simplified(), QString("One two.Three"));
        if (qstrcmp(entry, "styles.xml") == 0)
            QVERIFY(data.contains("<style:master-page style:display-name=\"Page Style 1\""));
    }
}

// Lets the standard output point to a file during the conversion, then reads from that file the
// single XML document which takes the place of a package.
void WordPerfectImportTest::withoutOutputFile()
{
    QFile input(m_folder.filePath("a.wpd")), printed(m_folder.filePath("printed"));
    QVERIFY(input.open(QIODevice::WriteOnly) && printed.open(QIODevice::ReadWrite));
    input.write(wordPerfectFile("One \xC3\x0C\xC3two\xC4\x0C\xC4."));
    input.close();
    VyFilterChain chain(input.fileName(), QString());
    WPDReader reader;
    reader.setChain(&chain);

    // What stdio still holds from before would otherwise be written into the file, ahead of the
    // document.
    fflush(stdout);
    const int terminal = dup(STDOUT_FILENO);
    dup2(printed.handle(), STDOUT_FILENO);
    const VyFilter::ConversionStatus status = reader.convert("application/wordperfect", "application/vnd.oasis.opendocument.text");
    // Flushed while the descriptor still leads to the file; after the next line the rest of the
    // document would go to the terminal.
    fflush(stdout);
    dup2(terminal, STDOUT_FILENO);
    close(terminal);

    // Checked only now that the standard output is back: a failing check leaves the function at
    // once, and its report would have gone into the file.
    QVERIFY2(status == VyFilter::StatusOk, qPrintable(reader.errorMessage()));
    // The duplicated descriptor shares its position with this one, so after the conversion it
    // stands at the end of what was written.
    printed.seek(0);
    VyXmlDocument document;
    QVERIFY(document.setContent(printed.readAll()));
    QCOMPARE(document.documentElement().attribute("office:mimetype"), QString("application/vnd.oasis.opendocument.text"));
    QStringList parts;
    for (VyXmlElement part = document.documentElement().firstChildElement(); !part.isNull(); part = part.nextSiblingElement())
        parts << part.tagName();
    // The order is part of the check, because the schema of ODF prescribes the sequence of these
    // elements.
    QCOMPARE(parts.join(' '), QString("meta font-face-decls styles automatic-styles master-styles body"));
    QCOMPARE(document.documentElement().text().simplified(), QString("One two."));
}

// Asks one generator for its parts one after the other. Each part must have its own root element
// and must not carry what belongs to another: shapes in the content, page sizes in the styles, the
// visible area in the settings.
void WordPerfectImportTest::drawingInParts()
{
    OdgGenerator odg;
    odg.startPage(list({{"svg:width", "2in"}, {"svg:height", "1in"}}));
    odg.drawRectangle(list({{"svg:x", "0in"}, {"svg:y", "0in"}, {"svg:width", "1in"}, {"svg:height", "1in"}}));
    odg.endPage();
    const QByteArray content = odg.document(OdgGenerator::Content), styles = odg.document(OdgGenerator::Styles);
    QVERIFY(content.startsWith("<office:document-content ") && content.contains("<draw:rect ") && content.contains("style:name=\"gr1\""));
    QVERIFY(!content.contains("page-layout-properties") && !content.contains("config-item"));
    QVERIFY(styles.startsWith("<office:document-styles ") && styles.contains("fo:page-width=\"2.0000in\"") && !styles.contains("draw:rect"));
    // The visible area is counted in hundredths of a millimetre: 2 inches times 2540 are 5080.
    QVERIFY(odg.document(OdgGenerator::Settings).contains("5080</config:config-item>"));
    QVERIFY(odg.document(OdgGenerator::Meta).startsWith("<office:document-meta "));
}

// Encrypts a text, answers the questions for the password in turn and expects the result to be
// locked with the same password.
void WordPerfectImportTest::password()
{
    const QByteArray letters = "GEHEIM"; // small ones count as large ones
    QByteArray text = "Nobody may read this";
    // Each byte is combined with a letter of the password, which repeats, and with a counter that
    // starts at the length plus one. The first byte is N (0x4E) ^ G (0x47) ^ 7 = 0x0E; the seventh
    // uses G again, but with 13. Doing the same once more restores the text.
    for (int i = 0; i < text.size(); ++i)
        text[i] = char(text[i] ^ letters[i % letters.size()] ^ (i + letters.size() + 1));
    QFile input(m_folder.filePath("closed.wpd"));
    QVERIFY(input.open(QIODevice::WriteOnly));
    // Only the text is encrypted, the header stays readable. The checksum fills bytes 12 and 13,
    // and wordPerfectFile() sets just the first of them.
    input.write(wordPerfectFile(text, '\x77').replace(13, 1, "\xA8")); // a checksum of the password
    input.close();

    // A wrong and an empty answer must each lead to another question. The handler takes one answer
    // per question, so an empty list at the end proves that there were exactly three.
    QStringList answers{"wrong", "", "geheim"};
    VyAsk::setHandler([&](const VyAsk::Question &) { return VyAsk::Answer{VyAsk::Ok, answers.takeFirst()}; });
    VyFilterChain chain(input.fileName(), m_folder.filePath("closed.odt"));
    chain.setAttended(true);
    WPDReader reader;
    reader.setChain(&chain);
    QCOMPARE(reader.convert("application/wordperfect", "application/vnd.oasis.opendocument.text"), VyFilter::StatusOk);
    // The handler refers to the local answers, so it must not outlive this function.
    VyAsk::setHandler({});
    QVERIFY(answers.isEmpty());

    const std::unique_ptr<VyStore> store(VyStore::createStore(chain.outputFile(), VyStore::Read));
    QByteArray content;
    // The order matters: the store must first say that it is locked, then accept the password, and
    // only then is the content read.
    QVERIFY(store->needsPassword() && store->unlock("geheim") && store->extractFile("content.xml", content));
    QVERIFY2(content.contains("Nobody may read this"), content);
}

void WordPerfectImportTest::badFiles_data()
{
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<QString>("message");
    const QString noConfidence = "We have no confidence that you are giving us a valid WordPerfect document.";
    QTest::newRow("empty") << QByteArray() << noConfidence;
    QTest::newRow("plain text") << QByteArray("Dear Madam,\nplease find enclosed") << noConfidence;
    // The header now says that the text begins at byte 127, but the file ends after 16. The
    // signature is intact, so the message differs from that for files which are no WordPerfect at
    // all.
    QTest::newRow("cut before its text") << wordPerfectFile(QByteArray()).replace(4, 1, "\x7F") << "The WordPerfect document is damaged.";
    // A value other than zero in byte 12 marks the file as encrypted; convert() sets up nobody who
    // could answer a question for the password.
    QTest::newRow("encrypted") << wordPerfectFile("abc", 1)
                               << "The WordPerfect document is encrypted and you did not give us a password.";
}

void WordPerfectImportTest::badFiles()
{
    QFETCH(QByteArray, data);
    // The folder is shared with the other tests and rows, and a file left by one of them would
    // spoil the last check.
    QFile::remove(m_folder.filePath("a.odt"));
    QString message;
    QCOMPARE(convert(data, &message), VyFilter::StatusMalformed);
    QTEST(message, "message");
    QVERIFY(!QFile::exists(m_folder.filePath("a.odt")));
}

void WordPerfectImportTest::fullDisk()
{
    // Removed before the disk is full, so that a file found afterwards could only come from this
    // conversion. The document itself is good; the failure has to come from writing.
    QFile::remove(m_folder.filePath("a.odt"));
    const FullDisk disk;
    QCOMPARE(convert(wordPerfectFile("a")), VyFilter::StatusMalformed);
    QVERIFY(!QFile::exists(m_folder.filePath("a.odt")));
}

// Each row holds calls to the generator and the exact XML expected between the office:text tags.
// Many call sequences are incomplete or unusual on purpose, as the generator has to cope with what
// it is handed.
void WordPerfectImportTest::text_data()
{
    QTest::addColumn<Write>("write");
    QTest::addColumn<QByteArray>("xml");
    const auto row = [](const char *name, const Write &write, const char *xml) { QTest::newRow(name) << write << QByteArray(xml); };

    // Rows and cells are numbered from 0 throughout the table, columns from 1. A covered cell gets
    // no style and no number. The group of header rows must be closed before the first ordinary
    // row begins.
    row("a table with a head", [](OdtGenerator &odt) {
        odt.openTable(with(list({{"style:width", "2in"}}), "librevenge:table-columns", {list({{"style:column-width", "2in"}})}));
        for (const char *isHeader : {"true", "false"}) {
            odt.openTableRow(list({{"librevenge:is-header-row", isHeader}}));
            odt.openTableCell(RVNGPropertyList());
            odt.closeTableCell();
            odt.insertCoveredTableCell(RVNGPropertyList());
            odt.closeTableRow();
        }
        // clang-format off
        odt.closeTable();
    }, "<table:table table:name=\"Table0\" table:style-name=\"Table0\"><table:table-column table:style-name=\"Table0.Column1\"/>"
       "<table:table-header-rows><table:table-row table:style-name=\"Table0.Row0\"><table:table-cell table:style-name=\"Table0.Cell0\"/>"
       "<table:covered-table-cell/></table:table-row></table:table-header-rows>"
       "<table:table-row table:style-name=\"Table0.Row1\"><table:table-cell table:style-name=\"Table0.Cell1\"/>"
       "<table:covered-table-cell/></table:table-row></table:table>");
    // clang-format on
    row("a table in the head of another", [](OdtGenerator &odt) {
        const RVNGPropertyList header = list({{"librevenge:is-header-row", "true"}});
        // Opens the outer table with a header row and, inside its cell, a second table with an
        // ordinary row. The loop below closes both from the inside out.
        for (const RVNGPropertyList &row : {header, RVNGPropertyList()}) {
            odt.openTable(RVNGPropertyList());
            odt.openTableRow(row);
            odt.openTableCell(RVNGPropertyList());
        }
        // Closing the inner row must not end the header of the outer one: whether a row belongs to
        // a header has to be remembered for each table, not once for the document.
        for (int i = 0; i < 2; ++i) {
            odt.closeTableCell();
            odt.closeTableRow();
            odt.closeTable();
        }
        // clang-format off
        writeParagraph(odt, "a");
    }, "<table:table table:name=\"Table0\" table:style-name=\"Table0\"><table:table-header-rows><table:table-row table:style-name=\"Table0.Row0\">"
       "<table:table-cell table:style-name=\"Table0.Cell0\"><table:table table:name=\"Table1\" table:style-name=\"Table1\">"
       "<table:table-row table:style-name=\"Table1.Row0\"><table:table-cell table:style-name=\"Table1.Cell0\"/></table:table-row></table:table>"
       "</table:table-cell></table:table-row></table:table-header-rows></table:table><text:p>a</text:p>");
    // clang-format on
    row("a note holds the text of its table", [](OdtGenerator &odt) {
        odt.openParagraph(RVNGPropertyList());
        odt.openFootnote(list({{"librevenge:number", "3"}}));
        // The table in the note leaves no tags, only its paragraph. After the note is closed, text
        // has to flow into the paragraph around it again.
        odt.openTable(RVNGPropertyList());
        odt.openTableRow(RVNGPropertyList());
        odt.openTableCell(RVNGPropertyList());
        writeParagraph(odt, "n");
        odt.closeTableCell();
        odt.closeTableRow();
        odt.closeTable();
        odt.closeFootnote();
        odt.insertText("a");
        odt.closeParagraph(); }, "<text:p><text:note text:id=\"ftn3\" text:note-class=\"footnote\"><text:note-citation>3</text:note-citation>"
                                                                         "<text:note-body><text:p>n</text:p></text:note-body></text:note>a</text:p>");
    // The inner list is opened after item a was closed, yet ODF wants it inside that item. So the
    // end tag of an item has to wait until the next item or the end of the list. The inner list
    // names no style, since it belongs to the same list as the outer one.
    row("a list in a list stands in its item", [](OdtGenerator &odt) {
        odt.openOrderedListLevel(list({{"librevenge:list-id", "1"}, {"librevenge:level", "1"}}));
        writeItem(odt, "a");
        odt.openOrderedListLevel(list({{"librevenge:list-id", "1"}, {"librevenge:level", "2"}}));
        writeItem(odt, "b");
        odt.closeOrderedListLevel();
        writeItem(odt, "c");
        // clang-format off
        odt.closeOrderedListLevel();
    }, "<text:list text:style-name=\"OL0\"><text:list-item><text:p>a</text:p><text:list><text:list-item>"
       "<text:p>b</text:p></text:list-item></text:list></text:list-item><text:list-item><text:p>c</text:p></text:list-item></text:list>");
    // clang-format on
    row("a picture stands in a frame only", [](OdtGenerator &odt) {
        const RVNGPropertyList picture = list({{"librevenge:mime-type", "image/png"}, {"office:binary-data", "AAAA"}});
        // Without a frame around it the picture leaves no trace; the same picture counts once a
        // frame is open.
        odt.insertBinaryObject(picture);
        odt.openFrame(list({{"svg:width", "1in"}}));
        odt.insertBinaryObject(picture);
        // clang-format off
        odt.closeFrame();
    }, "<draw:frame draw:name=\"Object0\" draw:style-name=\"fr0\" svg:width=\"1.0000in\" text:anchor-type=\"paragraph\">"
       "<draw:image><office:binary-data>AAAA</office:binary-data></draw:image></draw:frame>");
    // clang-format on
    row("a section without columns or margins is none", [](OdtGenerator &odt) {
        // A margin of zero gives the section nothing to say, so it is left out and takes no
        // number: the second one is Section0. Its closing call still comes, and must not write an
        // end tag of its own.
        odt.openSection(list({{"fo:margin-left", "0.0000in"}}));
        odt.openSection(list({{"fo:margin-left", "1.0000in"}}));
        odt.closeSection();
        odt.closeSection(); }, "<text:section text:name=\"Section0\" text:style-name=\"Section0\"/>");
    // Nothing is closed here; the generator has to supply the missing end tags, from the inside
    // out.
    row("a document that breaks off", [](OdtGenerator &odt) {
        odt.openParagraph(RVNGPropertyList());
        odt.openSpan(RVNGPropertyList());
        odt.insertText("a"); }, "<text:p><text:span text:style-name=\"Span0\">a</text:span></text:p>");
}

void WordPerfectImportTest::text()
{
    QFETCH(Write, write);
    OdtGenerator odt;
    write(odt);
    // A cut-out that stops at office:text keeps the automatic styles, which stand before it in the
    // same document, out of the comparison.
    QTEST(withoutParagraphStyles(between(odt.contentXml(), "<office:text>", "</office:text>")), "xml");
}

// Two spans of pages, the first with three pages and a header for even ones. It checks which
// paragraphs switch to a new master page and where the header ends up.
void WordPerfectImportTest::pageSpans()
{
    OdtGenerator odt;
    odt.openPageSpan(list({{"librevenge:num-pages", "3"}, {"style:print-orientation", "portrait"}}));
    odt.openHeader(list({{"librevenge:occurrence", "even"}}));
    writeParagraph(odt, "left");
    odt.closeHeader();
    writeParagraph(odt, "a");
    odt.openPageSpan(list({{"librevenge:num-pages", "1"}, {"style:print-orientation", "landscape"}}));
    // The second span begins with a list, so the switch to its master page has to hang on the
    // paragraph in the first item. Paragraph c comes later in the same span and gets none, which
    // makes two in all.
    odt.openUnorderedListLevel(RVNGPropertyList());
    writeItem(odt, "b");
    odt.closeUnorderedListLevel();
    writeParagraph(odt, "c");

    const QByteArray content = odt.contentXml();
    // The text of a header belongs to the styles. The search is limited to the body, since the
    // word left is also common in the names of attributes.
    QVERIFY(!between(content, "<office:text>", "</office:text>").contains("left"));
    QCOMPARE(content.count("style:master-page-name"), 2);
    QCOMPARE(content.count("style:master-page-name=\"Page_Style_1\""), 1);
    QCOMPARE(content.count("style:master-page-name=\"Page_Style_4\""), 1); // behind the three of the first span

    const QByteArray styles = odt.stylesXml();
    QVERIFY(between(styles, "style:name=\"PM3\"", "</style:page-layout>").contains("landscape"));
    QVERIFY(styles.contains("style:name=\"Page_Style_4\" style:page-layout-name=\"PM3\""));
    // Only a header for even pages was given, and ODF allows header-left only next to an ordinary
    // header, so an empty one goes first. It counts 3, once for each page of the first span; the
    // second span has no header.
    QCOMPARE(styles.count("<style:header/><style:header-left>"), 3);
}

// Names with characters that are special in XML must survive writing and parsing.
void WordPerfectImportTest::namesThatHurt()
{
    OdtGenerator odt;
    odt.setDocumentMetaData(list({{"librevenge:descriptive-name", "R&D"}, {"librevenge:abstract", "x"}}));
    odt.openParagraph(RVNGPropertyList());
    odt.openSpan(list({{"style:font-name", "A&B \"C\"  (TT)"}}));
    odt.closeSpan();
    odt.closeParagraph();

    VyXmlDocument meta;
    QVERIFY(meta.setContent(odt.metaXml()));
    // The text of the whole part is just the title, so the abstract must not have been written.
    QCOMPARE(meta.documentElement().text(), QString("R&D"));
    VyXmlDocument content;
    QVERIFY(content.setContent(odt.contentXml()));
    const VyXmlElement font = content.documentElement().firstChildElement().firstChildElement();
    // The suffix (TT) and the spaces before it are dropped, while the quotes and the ampersand
    // stay. The element is the first font in the first child of the root, the font declarations.
    QCOMPARE(font.attribute("svg:font-family"), QString("A&B \"C\""));
}

// Opens the list with the same id three times. With the start value unchanged it goes on under the
// same style; a start value of 5 instead of 1 makes a new list with a style of its own.
void WordPerfectImportTest::listsGoOn()
{
    OdtGenerator odt;
    for (const char *start : {"1", "1", "5"}) {
        // clang-format off
        odt.openOrderedListLevel(list({{"librevenge:list-id", "7"}, {"librevenge:level", "1"}, {"text:start-value", start},
                                       {"style:num-format", "1"}}));
        // clang-format on
        writeItem(odt, "a");
        odt.closeOrderedListLevel();
    }
    const QByteArray content = odt.contentXml();
    QCOMPARE(content.count("<text:list text:style-name=\"OL0\">"), 1);
    QCOMPARE(content.count("<text:list text:continue-numbering=\"true\" text:style-name=\"OL0\">"), 1);
    QCOMPARE(content.count("<text:list text:style-name=\"OL1\">"), 1);
    QVERIFY(between(content, "style:name=\"OL1\"", "</text:list-style>").contains("text:start-value=\"5\""));
}

void WordPerfectImportTest::drawings_data()
{
    QTest::addColumn<Draw>("draw");
    QTest::addColumn<QByteArray>("xml");
    const auto row = [](const char *name, const Draw &draw, const char *xml) { QTest::newRow(name) << draw << QByteArray(xml); };
    // Captured by value in the rows below, because their functions run later, when this one has
    // already returned.
    const auto point = [](const char *x, const char *y) { return list({{"svg:x", x}, {"svg:y", y}}); };

    // clang-format off
    row("an ellipse", [](OdgGenerator &odg) {
        // Middle and radii become a corner and a size: x = 2 - 1 = 1, y = 2 - 0.5 = 1.5, width 2 *
        // 1 and height 2 * 0.5.
        odg.drawEllipse(list({{"svg:cx", "2in"}, {"svg:cy", "2in"}, {"svg:rx", "1in"}, {"svg:ry", "0.5in"}, {"librevenge:rotate", "0"}}));
    }, "<draw:ellipse draw:style-name=\"gr1\" svg:height=\"1.0000in\" svg:width=\"2.0000in\" svg:x=\"1.0000in\" svg:y=\"1.5000in\"/>");
    row("an ellipse turned around its middle", [](OdgGenerator &odg) {
        // 270 degrees are written as -90, in radians -1.5708. The turn goes around the origin, not
        // around the middle: it takes the middle (1, 0.5) of the unplaced box to (-0.5, 1), and
        // the shift by (2.5, 1) brings it back to (2, 2).
        odg.drawEllipse(list({{"svg:cx", "2in"}, {"svg:cy", "2in"}, {"svg:rx", "1in"}, {"svg:ry", "0.5in"}, {"librevenge:rotate", "270"}}));
    }, "<draw:ellipse draw:style-name=\"gr1\" draw:transform=\"rotate(-1.5708) translate(2.5000in, 1.0000in)\" "
       "svg:height=\"1.0000in\" svg:width=\"2.0000in\"/>");
    row("a line", [point](OdgGenerator &odg) {
        // Two points have no area, so the polygon becomes a line with its ends as given.
        odg.drawPolygon(with({}, "svg:points", {point("0in", "1in"), point("2in", "3in")}));
    }, "<draw:line draw:layer=\"layout\" draw:style-name=\"gr1\" svg:x1=\"0.0000in\" svg:x2=\"2.0000in\" svg:y1=\"1.0000in\" svg:y2=\"3.0000in\"/>");
    row("a triangle away from the corner", [point](OdgGenerator &odg) {
        // The path counts from the corner of its own bounding box, in hundredths of a millimetre:
        // (2in, 1in) minus the corner (1in, 1in) gives 2540 0. The corner itself goes to svg:x and
        // svg:y.
        odg.drawPolygon(with({}, "svg:points", {point("1in", "1in"), point("2in", "1in"), point("2in", "2in")}));
    }, "<draw:path draw:layer=\"layout\" draw:style-name=\"gr1\" svg:d=\"M0 0L2540 0L2540 2540 Z\" svg:height=\"1.0000in\" "
       "svg:viewBox=\"0 0 2540 2540\" svg:width=\"1.0000in\" svg:x=\"1.0000in\" svg:y=\"1.0000in\"/>");
    row("one point is nothing", [point](OdgGenerator &odg) {
        // The expected text ends the page element right at its last attribute, which means that
        // the page has no children.
        odg.drawPolygon(with({}, "svg:points", {point("1in", "1in")}));
    }, "draw:style-name=\"dp1\"/>");
    // clang-format on
    row("a text without a size", [](OdgGenerator &odg) {
        // Without a size the frame falls back to a width of 10in and the box to a least width of
        // 1in. The text object is ended twice, and the second call must write nothing.
        odg.startTextObject(RVNGPropertyList());
        odg.insertText("a");
        odg.endTextObject();
        // clang-format off
        odg.endTextObject();
    }, "<draw:frame draw:layer=\"layout\" draw:style-name=\"gr1\" svg:width=\"10in\"><draw:text-box fo:min-width=\"1in\">a</draw:text-box></draw:frame>");
    // clang-format on
}

// Wraps each drawing in one page. The whole document has to parse, but only the page is searched
// for the expected shape, as the element of the page stands around it.
void WordPerfectImportTest::drawings()
{
    QFETCH(Draw, draw);
    OdgGenerator odg;
    odg.startPage(list({{"svg:width", "8.5in"}, {"svg:height", "11in"}}));
    draw(odg);
    odg.endPage();
    const QByteArray document = odg.document();
    VyXmlDocument parsed;
    QVERIFY(parsed.setContent(document));
    // The width of the page in hundredths of a millimetre: 8.5 * 2540 = 21590.
    QVERIFY(document.contains("\"VisibleAreaWidth\" config:type=\"int\">21590<"));
    QFETCH(QByteArray, xml);
    const QByteArray page = between(document, "<office:drawing>", "</office:drawing>");
    QVERIFY2(page.contains(xml), page);
}

void WordPerfectImportTest::arcs_data()
{
    QTest::addColumn<bool>("isLarge");
    QTest::addColumn<bool>("isSweep");
    QTest::addColumn<double>("rotation");
    QTest::addColumn<QRectF>("box");
    // From (1, 0) to (0, 1) with radius 1: around (0, 0) or around (1, 1).
    QTest::newRow("a quarter") << false << true << 0.0 << QRectF(0, 0, 1, 1);
    // Around (1, 1) the short arc bulges towards the origin but stays within the same square, so
    // its box equals that of the first row.
    QTest::newRow("a quarter of the other circle") << false << false << 0.0 << QRectF(0, 0, 1, 1);
    // The long way around (0, 0) passes (0, -1) and (-1, 0), so the box is that of the full
    // circle.
    QTest::newRow("three quarters") << true << false << 0.0 << QRectF(-1, -1, 2, 2);
    // Around (1, 1) the long arc passes (2, 1) and (1, 2). The turn of 30 degrees has no effect
    // while both radii are equal.
    QTest::newRow("a turned circle is the same") << true << true << 30.0 << QRectF(0, 0, 2, 2);
}

void WordPerfectImportTest::arcs()
{
    QFETCH(bool, isLarge);
    QFETCH(bool, isSweep);
    QFETCH(double, rotation);
    QFETCH(QRectF, box);
    const QRectF found = PathGeometry::arcBoundingBox({{1, 0}, {0, 1}, 1, 1, rotation, isLarge, isSweep});
    // An absolute tolerance, since several expected edges are 0, where a comparison relative to
    // the size of the numbers would accept no rounding error.
    const auto isNear = [](double one, double other) { return qAbs(one - other) < 1e-9; };
    QVERIFY(isNear(found.left(), box.left()) && isNear(found.top(), box.top()));
    QVERIFY(isNear(found.right(), box.right()) && isNear(found.bottom(), box.bottom()));
}

// Runs with a QCoreApplication, so the tests need no display.
QTEST_GUILESS_MAIN(WordPerfectImportTest)
#include "WordPerfectImportTest.moc"
