// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocBinImport.h"

#include <OlderFileWriter.h>
#include <QRegularExpression>
#include <QtTest>
#include <VyFilterChain.h>
#include <VyStore.h>

// Builds small Word files in memory, sends them through the whole filter and searches the
// resulting ODF package for patterns. convertFile() is the way all of them take: it writes
// source.doc into the temporary folder and runs a new DocBinImport on it. Tests that look into the
// result open it as a store and read content.xml, styles.xml or settings.xml. The folder is shared
// and its names are used again and again, so a test that asks whether a target exists has to
// remove the old one first.
Q_DECLARE_METATYPE(WordBin::WordFileWriter)

/// Which files are converted, and what is said of the others.
class DocBinImportTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void convert_data();
    void convert();
    void texts_data();
    void texts();
    void spacing_data();
    void spacing();
    void clauses();
    void lineNumbers();
    void textInShapes();
    void olderPicture();
    void olderDrawings();
    void unwritableTarget();
    void cutFile();

private:
    VyFilter::ConversionStatus convertFile(const QByteArray &content, const QString &target, const QByteArray &type = "application/msword");

    QTemporaryDir m_folder;
};

namespace
{
QByteArray wordFile(quint16 version = 0xC1, quint16 flags = 0, const QString &text = QStringLiteral("Hello\r"))
{
    WordBin::WordFileWriter file;
    file.text = text;
    file.version = version;
    file.flags = flags;
    return file.write();
}
}

VyFilter::ConversionStatus DocBinImportTest::convertFile(const QByteArray &content, const QString &target, const QByteArray &type)
{
    QFile file(m_folder.filePath("source.doc"));
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
        return VyFilter::StatusNotHandled;
    file.close();
    VyFilterChain chain(file.fileName(), target);
    DocBinImport filter;
    filter.setChain(&chain);
    return filter.convert(type, "application/vnd.oasis.opendocument.text");
}

void DocBinImportTest::convert_data()
{
    constexpr quint16 encrypted = 0x100;
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QByteArray>("type");
    QTest::addColumn<int>("status");

    QTest::newRow("document") << wordFile() << QByteArray("application/msword") << int(VyFilter::StatusOk);
    QTest::newRow("encrypted") << wordFile(0xC1, encrypted) << QByteArray("application/msword") << int(VyFilter::StatusPasswordProtected);
    WordBin::OlderFileWriter older;
    older.text = "Hello\r";
    QTest::newRow("Word 6") << older.write() << QByteArray("application/msword") << int(VyFilter::StatusOk);
    QTest::newRow("an unknown version") << wordFile(0x65) << QByteArray("application/msword") << int(VyFilter::StatusWrongElement);
    // Without a single character there is no body, so this ends in failed().
    QTest::newRow("lost its text") << wordFile(0xC1, 0, QString()) << QByteArray("application/msword") << int(VyFilter::StatusWrongElement);
    QTest::newRow("plain text") << QByteArray("Hello") << QByteArray("application/msword") << int(VyFilter::StatusUnreadable);
    QTest::newRow("another type") << wordFile() << QByteArray("text/plain") << int(VyFilter::StatusNotHandled);
}

void DocBinImportTest::convert()
{
    QFETCH(QByteArray, content);
    QFETCH(QByteArray, type);
    QFETCH(int, status);
    const QString target = m_folder.filePath("target.odt");
    // What an earlier row left would otherwise pass for the result of this one.
    QFile::remove(target);
    QCOMPARE(int(convertFile(content, target, type)), status);
    QCOMPARE(QFile::exists(target), status == VyFilter::StatusOk);
    if (status != VyFilter::StatusOk)
        return;
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray text;
    QVERIFY(store->extractFile("content.xml", text));
    QVERIFY(text.contains(">Hello</text:p>"));
}

void DocBinImportTest::texts_data()
{
    using namespace WordBin;
    QTest::addColumn<WordFileWriter>("file");
    QTest::addColumn<QString>("part");
    QTest::addColumn<QString>("expected"); // a pattern
    // A paragraph's properties begin with the number of its style in two bytes, here 0 for Normal;
    // modifiers follow. Characters have modifiers only.
    const QByteArray normal = number(0, 2), bold = modifier(0x0835, 1), deleted = modifier(0x0800, 1);

    WordFileWriter file;
    file.text = QStringLiteral("a\rb\rc\r");
    // Runs are given by their length: after "a" and its mark come "b" and its mark, so a whole
    // paragraph is deleted.
    file.characters = {{2, {}}, {2, deleted + bold}};
    // The empty paragraph in the pattern stands for the deleted mark, as ODF keeps a deleted break
    // as the border between two paragraphs.
    QTest::newRow("a deleted paragraph keeps its look")
        << file << "content.xml" << "<text:deletion>.*</office:change-info><text:p [^>]*><text:span [^>]*>b</text:span></text:p><text:p/></text:deletion>";
    // One character less: the mark of the paragraph stays, so no empty paragraph follows.
    file.characters = {{2, {}}, {1, deleted + bold}};
    QTest::newRow("so does a deleted word") << file << "content.xml" << "</office:change-info><text:p><text:span [^>]*>b</text:span></text:p></text:deletion>";

    file = {};
    file.text = QStringLiteral("a\rb\r");
    // Levels are stored from 0, so 1 becomes outline level 2.
    file.paragraphs = {{2, normal + modifier(0x2640, 1)}};
    QTest::newRow("a heading in no heading's style") << file << "content.xml" << "<text:h [^>]*text:outline-level=\"2\">a</text:h><text:p ";
    // 9 stands for plain text and outweighs the heading's style, number 1.
    file.paragraphs = {{2, number(1, 2) + modifier(0x2640, 9)}};
    QTest::newRow("no heading in a heading's style") << file << "content.xml" << "<text:p [^>]*>a</text:p>";

    file = {};
    file.text = QStringLiteral("\u0013DATE\u00146 May\u0015\r");
    const QByteArray special = modifier(0x0855, 1);
    file.characters = {{1, special}, {4, {}}, {1, special}, {5, {}}, {1, special}};
    // The signs of the field are at 0, 5 and 11, and 13 is the end of the text. The second entry
    // holds a zero byte, so its length has to be given.
    file.tables[Table::BodyFields] = plc({0, 5, 11, 13}, {"\x13\x1F", QByteArray("\x14\0", 2), "\x15\x90"});
    QTest::newRow("a letter keeps its date where the field is locked") << file << "content.xml" << "<text:p [^>]*>6 May</text:p>";

    file = {};
    file.text = QStringLiteral("\fa\7\7b\r");
    const QByteArray inTable = normal + modifier(0x2416, 1);
    // The break, the letter and the mark of the cell are three characters; the second mark alone
    // ends the row.
    file.paragraphs = {{3, inTable}, {1, inTable + modifier(0x2417, 1)}};
    // Holds only if break-before occurs nowhere: the lookahead is tried at every character from
    // start to end.
    QTest::newRow("no cell begins a page") << file << "content.xml" << "^((?!fo:break-before).)*$";

    file = {};
    file.text = QStringLiteral("a\r\fb\r");
    // 15840 by 12240 twips are 11 by 8.5 inches. A page of another size can't begin in the middle
    // of one, whatever the section asks for.
    const QByteArray nextColumn = modifier(0x3009, 1), lying = modifier(0xB01F, 15840) + modifier(0xB020, 12240);
    // Sections are given by where they end, not by their length as runs are: 0 to 3 and 3 to 5.
    file.sections = {{3, {}}, {5, nextColumn + lying}};
    QTest::newRow("a page for a section that has no next column") << file << "content.xml" << "style:master-page-name=\"MP2\"";

    constexpr int footnoteNumbersAt = 492, signsInTurn = 9;
    file.tables[Table::DocumentProperties] = QByteArray(500, 0).replace(footnoteNumbersAt, 1, QByteArray(1, signsInTurn));
    QTest::newRow("notes counted in signs") << file << "styles.xml" << QStringLiteral("<text:notes-configuration [^>]*style:num-format=\"\\*, \u2020, ");
    // Stored is the number of columns less one.
    const QByteArray twoColumns = modifier(0x500B, 1), goesOn = modifier(0x3009, 0);
    // The first section ends at 0, where it begins.
    file.sections = {{0, twoColumns}, {5, twoColumns}};
    QTest::newRow("no page for a section that holds nothing") << file << "content.xml" << "<office:text><text:section [^>]*><text:p ";
    QTest::newRow("columns are filled one after the other") << file << "content.xml" << "text:dont-balance-text-columns=\"true\"";
    // Now text follows the columns without a new page, so they have to be balanced.
    file.sections = {{3, twoColumns}, {5, goesOn}};
    QTest::newRow("those with text below them are of one length") << file << "content.xml" << "^((?!text:dont-balance).)*<style:columns ";

    file = {};
    file.text = QStringLiteral("a\r");
    file.paragraphs = {{2, number(2, 2)}};
    const QByteArray large = modifier(0x4A43, 24);
    // The numbers of styles are their places here: Odd is 2 and rests on 1, Strong, a style for
    // characters. 4095 means no parent. The size of 24 half points must come from Normal instead.
    file.tables[Table::Styles] = styleSheet({{QStringLiteral("Normal"), 0, 1, 4095, {}, large}, {QStringLiteral("Strong"), 87, 2, 4095, {}, bold}, {QStringLiteral("Odd"), 4094, 1, 1, {}, {}}});
    QTest::newRow("a style that rests on one for characters is as large as others")
        << file << "styles.xml" << "<style:style (?=[^>]*style:name=\"Odd\")[^>]*style:parent-style-name=\"Normal\"[^>]*/>";
}

/// What becomes of them, read from whole files.
void DocBinImportTest::texts()
{
    QFETCH(WordBin::WordFileWriter, file);
    QFETCH(QString, part);
    QFETCH(QString, expected);
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray content;
    QVERIFY(store->extractFile(part, content));
    // Without line breaks a dot matches everything, so patterns may span the whole file.
    QVERIFY2(QString::fromUtf8(content).remove('\n').contains(QRegularExpression(expected)), content.mid(content.indexOf("<office:automatic-styles>")));
}

void DocBinImportTest::spacing_data()
{
    QTest::addColumn<QByteArray>("documentProperties");
    QTest::addColumn<QByteArray>("setting");
    const auto with = [](int size, int at, int bits) { return QByteArray(size, 0).replace(at, 1, QByteArray(1, char(bits))); };

    QTest::newRow("spaces add up in Word 97") << with(500, 0, 0) << QByteArray("\"AddParaTableSpacing\" config:type=\"boolean\">true");
    // The same zeros as above in a longer block: the size alone tells the later version.
    QTest::newRow("later the larger one counts") << with(544, 0, 0) << QByteArray("\"AddParaTableSpacing\" config:type=\"boolean\">false");
    QTest::newRow("unless the document says otherwise") << with(544, 512, 4) << QByteArray("\"AddParaTableSpacing\" config:type=\"boolean\">true");
    QTest::newRow("lines ended by hand") << with(500, 85, 0x20) << QByteArray("\"DoNotJustifyLinesWithManualBreak\" config:type=\"boolean\">false");
    QTest::newRow("letters as wide as on paper") << with(500, 87, 0x80) << QByteArray("\"PrinterIndependentLayout\" config:type=\"string\">disabled");
    QTest::newRow("narrow lines") << with(500, 86, 8) << QByteArray("\"AddExternalLeading\" config:type=\"boolean\">false");
}

void DocBinImportTest::spacing()
{
    QFETCH(QByteArray, documentProperties);
    QFETCH(QByteArray, setting);
    WordBin::WordFileWriter file;
    file.text = QStringLiteral("a\r");
    file.tables[WordBin::Table::DocumentProperties] = documentProperties;
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray settings;
    QVERIFY(store->extractFile("settings.xml", settings));
    QVERIFY2(settings.contains(setting), settings);
}

/// The third level of this contract counts on through all of it, and the second has figures only.
void DocBinImportTest::clauses()
{
    using namespace WordBin;
    constexpr quint32 figures = 0, romanNumbers = 1, isLegal = 4, restartsNever = 8;
    // Start number, format, flags, 22 zeros, then the length of the text and the text in two bytes
    // a character. Characters 0, 1 and 2 in it stand for the numbers of the first three levels.
    const auto level = [](quint32 format, quint32 flags, const QString &text) {
        QByteArray stored = number(1, 4) + number(format, 1) + number(flags, 1) + QByteArray(22, 0) + number(quint32(text.size()), 2);
        for (const QChar character : text)
            stored += number(character.unicode(), 2);
        return stored;
    };
    WordFileWriter file;
    file.tables[Table::Lists] = number(1, 2) + number(7, 4) + QByteArray(24, 0);
    // Nine levels are stored for a list, so six more follow the three in use.
    file.behindLists = level(romanNumbers, 0, QChar(0)) + level(figures, isLegal, QChar(0) + QStringLiteral(".\u0001")) + level(figures, restartsNever, QStringLiteral("(\u0002)"))
        + level(figures, 0, {}).repeated(6);
    // The override points to the list by its identity, 7; paragraphs name the override, counting
    // from 1.
    file.tables[Table::ListOverrides] = number(1, 4) + number(7, 4) + QByteArray(12, 0) + number(0xFFFFFFFF, 4);
    for (const quint32 depth : {0, 1, 2, 2, 0, 1, 2, 2}) {
        file.text += "x\r";
        file.paragraphs += {2, number(0, 2) + modifier(0x260A, depth) + modifier(0x460B, 1)};
    }
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray content;
    QVERIFY(store->extractFile("content.xml", content));
    QStringList starts;
    // Each piece ends where a paragraph begins, so its last tag is the list item that holds it;
    // the ninth piece, which begins with the last paragraph, is left out.
    const QStringList paragraphs = QString::fromUtf8(content).split("<text:p ").mid(0, 8);
    for (const QString &before : paragraphs)
        starts << (before.endsWith("\">") ? before.section("text:start-value=\"", -1).section('"', 0, 0) : "-");
    // The third level has counted to 2 in the first clause and goes on with 3 in the second, while
    // the second level begins at 1 again. A dash is an item that simply follows the one before.
    QCOMPARE(starts.join(' '), "1 1 1 - - 1 3 -");
    // The first level is Roman, but isLegal makes it a figure within the second; the prefix is
    // plain text, so each clause has its own.
    QVERIFY2(content.contains("style:num-prefix=\"1.\"") && content.contains("style:num-prefix=\"2.\""), content);
}

/// On each page they begin anew, and only the second section has any.
void DocBinImportTest::lineNumbers()
{
    using namespace WordBin;
    constexpr quint16 everyLine = 0x5015, uncounted = 0x240C;
    WordFileWriter file;
    file.text = QStringLiteral("a\r\fb\rc\r");
    file.sections = {{3, {}}, {7, modifier(everyLine, 1)}};
    // The second paragraph is taken out of the count; the third has no entry and keeps the
    // default.
    file.paragraphs = {{3, number(0, 2)}, {2, number(0, 2) + modifier(uncounted, 1)}};
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray content, styles;
    QVERIFY(store->extractFile("content.xml", content) && store->extractFile("styles.xml", styles));
    QVERIFY(styles.contains("text:restart-on-page=\"true\""));
    const QString text = QString::fromUtf8(content);
    QString counted;
    for (const QChar letter : QStringLiteral("abc")) {
        // The last quoted value before the letter is the name of its paragraph style.
        const QString style = text.section('>' + QString(letter) + "</text:p>", 0, 0).section('"', -2, -2);
        const QString look = text.section("style:name=\"" + style + '"', 1, 1).section("</style:style>", 0, 0);
        counted += look.contains("text:number-lines=\"false\"") ? QChar('-') : letter;
    }
    // "a" lies in the section without numbers, and "b" is excluded itself.
    QCOMPARE(counted, QString("--c"));
}

/// It looks like that of the document, though readers don't find its styles.
void DocBinImportTest::textInShapes()
{
    WordBin::WordFileWriter file;
    file.text = QStringLiteral("a\r");
    constexpr quint16 halfPoints = 0x4A43;
    // 34 half points are 17pt.
    file.tables[WordBin::Table::Styles] = WordBin::styleSheet({{QStringLiteral("Normal"), 0, 1, 4095, {}, WordBin::modifier(halfPoints, 34)}});
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray styles;
    QVERIFY(store->extractFile("styles.xml", styles));
    const int shapes = styles.indexOf("<style:default-style style:family=\"graphic\"");
    QVERIFY(shapes > 0);
    // Only within this element, as the size may well occur in other styles.
    QVERIFY(styles.mid(shapes, styles.indexOf("</style:default-style>", shapes) - shapes).contains("fo:font-size=\"17pt\""));
}

void DocBinImportTest::olderPicture()
{
    const auto number = WordBin::number;
    // A metafile that draws nothing: a header of 18 bytes and the closing record of 6, together
    // the 12 words that the header states.
    const QByteArray metafile = number(1, 2) + number(9, 2) + number(0x300, 2) + number(12, 4) + number(0, 2) + number(3, 4) + number(0, 2) + number(3, 4) + number(0, 2);
    QByteArray head = number(quint32(58 + metafile.size()), 4) + number(58, 2) + number(8, 2) + QByteArray(20, 0);
    // The size is 1440 by 720 twips, scaled by 1000 and 500 thousandths: 1 inch, 25.4mm, by a
    // quarter of one, 6.35mm.
    head += number(1440, 2) + number(720, 2) + number(1000, 2) + number(500, 2) + QByteArray(22, 0);
    WordBin::OlderFileWriter file;
    file.text = "\1\r";
    file.picture = head + metafile;
    file.characters = {{1, "\x75\1\x44\4" + number(WordBin::OlderFileWriter::picturePlace, 4)}};
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray text, picture;
    QVERIFY(store->extractFile("content.xml", text));
    const int frame = text.indexOf("<draw:frame");
    QVERIFY2(text.indexOf("svg:width=\"25.4mm\"", frame) > 0 && text.indexOf("svg:height=\"6.35mm\"", frame) > 0, text.mid(frame, 400));
    const int name = text.indexOf("Pictures/", frame);
    QVERIFY(store->extractFile(text.mid(name, text.indexOf('"', name) - name), picture));
    QCOMPARE(picture, metafile);
}

void DocBinImportTest::olderDrawings()
{
    const auto number = WordBin::number;
    const QByteArray red = number(0xFF, 4), line = red + number(20, 2) + number(0, 2), filling = number(0, 4) + red + number(1, 2);
    const auto primitive = [&](int kind, int x, const QByteArray &content) {
        // Six numbers of two bytes come before the content, hence the 12.
        return number(quint32(kind), 2) + number(quint32(content.size() + 12), 2) + number(quint32(x), 2) + number(0, 2) + number(1440, 2) + number(720, 2) + content;
    };
    const auto drawing = [&](const QByteArray &primitives) {
        constexpr int inColumn = 2, inFront = 0x2000;
        return number(0, 2) + number(quint32(primitives.size() + 10), 2) + char(inColumn) + char(inColumn) + number(inFront, 2) + number(0, 2) + primitives;
    };
    const QByteArray box = drawing(primitive(2, 100, line + filling + number(0, 10)));
    // Each corner takes four bytes, y in the upper half: 720 << 16 is (0, 720).
    const QByteArray triangle = number(7, 2) + number(0, 4) + number(1440, 4) + number(720 << 16, 4);
    // The group only states that two shapes follow; its own length doesn't include them.
    const QByteArray group = drawing(primitive(0, 200, number(2, 2)) + primitive(4, 0, line + filling + number(0, 6)) + primitive(6, 1440, line + filling + number(0, 10) + triangle));

    WordBin::OlderFileWriter file;
    // Split in two, as \x would take the a for another digit.
    file.text = "\x08\x08"
                "a\rin the box\r\r";
    // Two signs for the drawings, a letter and a mark make 4; ten characters and two marks make
    // 12.
    file.partLengths = {{WordBin::Body, 4}, {WordBin::TextBoxes, 12}};
    file.characters = {{2, "\x75\1"}};
    file.picture = box + group;
    constexpr quint32 place = WordBin::OlderFileWriter::picturePlace;
    // The last number of an entry is the text box whose text belongs to it, 0 for none. The group
    // lies right behind the box.
    file.tables[WordBin::Table::OldBodyDrawings] = WordBin::plc({0, 1, 2}, {number(place, 4) + number(1, 2), number(place + quint32(box.size()), 4) + number(0, 2)});
    file.tables[WordBin::Table::TextBoxTexts] = WordBin::plc({0, 11, 12});
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray content;
    QVERIFY(store->extractFile("content.xml", content));
    const QString text = QString::fromUtf8(content);
    QVERIFY2(text.contains(QRegularExpression("<draw:text-box[^>]*><text:p [^>]*>in the box</text:p></draw:text-box>")), content);
    QVERIFY2(text.contains(QRegularExpression("<draw:g .*<draw:ellipse .*<draw:custom-shape .*M 0 0 L 1440 0 L 0 720 Z N.*</draw:g>")), qPrintable(text.section("<office:text>", 1)));
    QVERIFY2(text.contains("draw:fill-color=\"#ff0000\""), content);
}

void DocBinImportTest::unwritableTarget()
{
    // The folder doesn't exist, so the store can't be created.
    QCOMPARE(convertFile(wordFile(), m_folder.filePath("missing/target.odt")), VyFilter::StatusFileNotFound);
}

void DocBinImportTest::cutFile()
{
    const QByteArray whole = wordFile();
    // Cut at the borders of OLE sectors, from nothing up to just short of the whole. Either answer
    // will do, as long as a target exists exactly when the answer is success.
    for (int size = 0; size < whole.size(); size += 512) {
        const QString target = m_folder.filePath("cut.odt");
        QFile::remove(target);
        const bool isConverted = convertFile(whole.left(size), target) == VyFilter::StatusOk;
        QCOMPARE(QFile::exists(target), isConverted);
    }
}

QTEST_GUILESS_MAIN(DocBinImportTest)
#include "DocBinImportTest.moc"
