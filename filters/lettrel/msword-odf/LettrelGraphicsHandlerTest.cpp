// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocBinImport.h"

#include <QtTest>
#include <TestRecords.h>
#include <VyFilterChain.h>
#include <VyStore.h>
#include <WordFileWriter.h>

using namespace TestRecords;
using WordBin::Table;

// Builds small Word files in memory, converts each with DocBinImport and looks for a piece of
// markup in one part of the resulting ODF package. fileWith() gives a complete file around a
// floating drawing, partOf() writes it to disk, converts it and returns the named part as text.
// Tests that need another file overwrite fields of the writer in between, and these fields must
// agree: part lengths, character runs and position tables count the same characters. The functions
// ending in _data supply rows to the test of the same name, mostly with a pattern for the markup
// expected.
Q_DECLARE_METATYPE(QList<Property>)

/// What becomes of drawings, read from whole files.
class LettrelGraphicsHandlerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void floating_data();
    void floating();
    void belowThePage();
    void membersOfGroup();
    void pictures_data();
    void pictures();
    void linkedPicture();
    void pages_data();
    void pages();
};

namespace
{
// The shape tables below anchor the drawing by this id, so the shape or group under test has to
// carry it, too.
constexpr int shapeId = 1025, ellipse = 3, textBox = 202;
const Property inLine{0x053F, 0x10001}, firstText{0x0080, 0x10000};

/// A floating drawing, the picture that would take its space in the line, and the text of a box.
WordBin::WordFileWriter fileWith(const QByteArray &shapes)
{
    constexpr int pictureHead = 68;
    const QByteArray space = shape(shapeRecord(75, 1) + properties({inLine}, 0xF122));

    WordBin::WordFileWriter file;
    file.text = QStringLiteral("\u0008\u0001a\rbox\r\r");
    file.partLengths = {{WordBin::Body, 4}, {WordBin::TextBoxes, 5}};
    // Each entry is a number of characters with their properties: the first run covers the
    // drawing's character, the second the picture's.
    file.characters = {{1, WordBin::modifier(0x0855, 1)}, {1, WordBin::modifier(0x6A03, 0)}};
    // The length counts the head itself. Its first fields take 4 + 2 + 2 = 8 bytes, and zeros fill
    // the remaining 60 of the 68.
    file.data = le(pictureHead + space.size()) + le(pictureHead, 2) + le(0x64, 2) + QByteArray(pictureHead - 8, 0) + space;
    // The byte before the drawing is 0 here for the body and 1 in belowThePage() for the headers.
    // The colour has red in its lowest byte: 0x0000FF must come out as #ff0000.
    file.tables[Table::Drawings] = drawingGroup({}, properties({{0x0181, 0x0000FF}})) + '\0' + drawing(group(shapes));
    // The drawing stands at character 0, and 4 is the end of the body. Its rectangle is 1440 by
    // 720 twips, thus 25.4 by 12.7 mm, the size that the canvas in the line is tested for.
    file.tables[Table::BodyShapes] = WordBin::plc({0, 4}, {le(shapeId) + le(0) + le(0) + le(1440) + le(720) + le(0, 2) + le(0)});
    // The first text goes from 0 to 4, which is "box" with its paragraph mark; the second holds
    // the last mark alone.
    file.tables[Table::TextBoxTexts] = WordBin::plc({0, 4, 5}, {QByteArray(22, 0), QByteArray(22, 0)});
    return file;
}

// Gives an empty string if the source can't be opened for writing, which then fails the caller's
// check. The part is read into memory before the folder and both files in it vanish at the end of
// the function.
QString partOf(const WordBin::WordFileWriter &source, const QString &name)
{
    QTemporaryDir folder;
    QFile file(folder.filePath("source.doc"));
    if (!file.open(QIODevice::WriteOnly))
        return QString();
    file.write(source.write());
    // Closing flushes the file; the filter opens it by name and would otherwise find it
    // incomplete.
    file.close();
    VyFilterChain chain(file.fileName(), folder.filePath("target.odt"));
    DocBinImport filter;
    filter.setChain(&chain);
    filter.convert("application/msword", "application/vnd.oasis.opendocument.text");
    const std::unique_ptr<VyStore> store(VyStore::createStore(chain.outputFile(), VyStore::Read));
    QByteArray content;
    store->extractFile(name, content);
    return QString::fromUtf8(content);
}
}

void LettrelGraphicsHandlerTest::floating_data()
{
    QTest::addColumn<QByteArray>("shapes");
    QTest::addColumn<QString>("expected"); // a pattern

    // The box's text is the one that fileWith() stores, so "box" in the output shows that the link
    // from shape to text was followed.
    QTest::newRow("a box that names its text among its properties only")
        << shape(shapeRecord(textBox) + properties({firstText})) << "<draw:text-box><text:p [^>]*>box</text:p></draw:text-box></draw:frame>";
    QTest::newRow("so does any shape")
        << shape(shapeRecord(ellipse) + properties({firstText})) << "<draw:custom-shape [^>]*\"char\"[^>]*><text:p [^>]*>box</text:p>";
    QTest::newRow("a rectangle with text is a box")
        << shape(shapeRecord(1) + properties({firstText})) << "<draw:text-box><text:p [^>]*>box</text:p></draw:text-box></draw:frame>";
    // Angles are degrees in the upper 16 bits, hence the shift. The ".*" doesn't cross a line
    // break, so the style and the frame have to stand on the same line of the output.
    QTest::newRow("a box that is turned by a quarter stands upright, as frames with fields must")
        << shape(shapeRecord(1) + properties({{0x0004, 270 << 16}, firstText}))
        << "style:writing-mode=\"bt-lr\".*<draw:frame [^>]*svg:x=[^>]*><draw:text-box><text:p [^>]*>box</text:p>";
    // The frame's tag must end right behind svg:y; a height written after it would break the
    // match.
    QTest::newRow("a box that fits its text has no size of its own")
        << shape(shapeRecord(textBox) + properties({firstText, {0x0085, 2}, {0x00BF, 0x20002}}))
        << "<draw:frame [^>]*svg:y=\"[^\"]*\"><draw:text-box fo:min-height=\"0mm\" fo:min-width=\"0mm\">";
    QTest::newRow("a box has its shadow as frames say it")
        << shape(shapeRecord(textBox) + properties({firstText, {0x023F, 0x20002}})) << "style:shadow=\"#808080 2pt 2pt\"";
    // A line of 25400 is 2pt, at 12700 to the point.
    QTest::newRow("so has a picture, with its line as a border")
        << shape(shapeRecord(75) + properties({{0x4104, 1}, {0x01C0, 0xFF}, {0x01CB, 25400}, {0x01FF, 0x80008}, {0x023F, 0x20002}}))
        << "fo:border=\"2pt solid #ff0000\"[^>]* style:shadow=\"#808080 2pt 2pt\"";
    // 500 stands for half in thousandths. The half comes to 3 inches, so the column counts as 6
    // inches wide.
    QTest::newRow("a rule across half the column")
        << shape(shapeRecord(1) + properties({{0x0393, 500}, {0x0395, 30}, {0x03BF, 0x08000800}}, 0xF122)) << "<draw:custom-shape [^>]*svg:width=\"3.000000in\"";
    // The letter a follows the ellipse directly: the picture that kept the space in the line must
    // leave nothing behind.
    QTest::newRow("one that stands in the line takes the space itself")
        << shape(shapeRecord(ellipse) + properties({inLine}, 0xF122)) << "<office:text><text:p [^>]*><draw:ellipse [^>]*\"as-char\"[^>]*/>a</text:p>";
    QTest::newRow("in frames, readers hide what isn't in the foreground")
        << shape(shapeRecord(ellipse) + properties({inLine}, 0xF122)) << "style:run-through=\"foreground\"";
    // The style's tag closes right after its name, so an attribute for the parent behind it would
    // break the match.
    QTest::newRow("a turned picture has no parent, with which readers forget its place")
        << shape(shapeRecord(75) + properties({{0x0004, 30 << 16}, {0x4104, 1}})) << "style:name=\"gr1\"><style:graphic-properties";
    QTest::newRow("a shape that names no colour has the document's") << shape(shapeRecord(ellipse)) << "draw:fill-color=\"#ff0000\"";
    // The group gets the id of the anchor in place of 1024, and its member has 1026, so that the
    // anchor finds the group and not the ellipse.
    QTest::newRow("a group says itself what its place counts from")
        << group(shape(shapeRecord(ellipse, 1026) + childAnchor(0, 0, 9, 9)), properties({{0x0390, 1}}, 0xF122)).replace(le(1024), le(shapeId))
        << "style:horizontal-rel=\"page\"";
    // The member covers its own small area, so a rectangle as large as the anchor's, 1440 by 720
    // twips, has to keep the size of the canvas.
    QTest::newRow("a canvas in the line is as large as it was")
        << group(shape(shapeRecord(ellipse, 1026) + childAnchor(0, 0, 9, 9)), properties({inLine}, 0xF122)).replace(le(1024), le(shapeId))
        << "<draw:g [^>]*\"as-char\"[^>]*><draw:rect [^>]*svg:width=\"25.4mm\" svg:height=\"12.7mm\"/><draw:ellipse [^>]*/></draw:g>a</text:p>";
}

void LettrelGraphicsHandlerTest::floating()
{
    QFETCH(QByteArray, shapes);
    QFETCH(QString, expected);
    const QString content = partOf(fileWith(shapes), "content.xml");
    // The pattern may match anywhere, also among the styles; the message on failure starts at the
    // text to stay readable.
    QVERIFY2(content.contains(QRegularExpression(expected)), qPrintable(content.section("<office:text>", 1)));
}

/// A letterhead must not cover the letter.
void LettrelGraphicsHandlerTest::belowThePage()
{
    WordBin::WordFileWriter file = fileWith(shape(shapeRecord(ellipse)));
    // Two characters of body and three of headers; the final mark belongs to neither.
    file.text = QStringLiteral("a\r\u0008\r\r\r");
    file.partLengths = {{WordBin::Body, 2}, {WordBin::Headers, 3}};
    // The first two characters have no properties, which puts the second run on the drawing's
    // character at position 2.
    file.characters = {{2, {}}, {1, WordBin::modifier(0x0855, 1)}};
    // Of these 13 spans the eighth, 0 to 2, holds the drawing and its mark, and the last goes from
    // 2 to 3. The others are empty.
    file.tables[Table::HeaderTexts] = WordBin::plc({0, 0, 0, 0, 0, 0, 0, 0, 2, 2, 2, 2, 2, 3});
    const int beforeText = 3 << 5;
    // Otherwise the same shape would be anchored in the body as well.
    file.tables.remove(Table::BodyShapes);
    // Positions count from the start of the headers: the drawing is character 2 of the file, but 0
    // here.
    file.tables[Table::HeaderShapes] = WordBin::plc({0, 3}, {le(shapeId) + le(0) + le(0) + le(1440) + le(720) + le(beforeText, 2) + le(0)});
    file.tables[Table::Drawings] = drawingGroup({}, {}) + '\1' + drawing(group(shape(shapeRecord(ellipse))));
    const QString styles = partOf(file, "styles.xml");
    QVERIFY2(styles.contains("style:run-through=\"background\""), qPrintable(styles.section("<office:automatic-styles>", 1)));
}

/// The text would shine through them.
void LettrelGraphicsHandlerTest::membersOfGroup()
{
    WordBin::WordFileWriter file = fileWith(group(shape(shapeRecord(ellipse, 1026) + childAnchor(0, 0, 9, 9)), QByteArray()).replace(le(1024), le(shapeId)));
    const int noWrapping = 3 << 5;
    file.tables[Table::BodyShapes] = WordBin::plc({0, 4}, {le(shapeId) + le(0) + le(0) + le(1440) + le(720) + le(noWrapping, 2) + le(0)});
    const QString content = partOf(file, "content.xml");
    // One for the group and one for its only member.
    QVERIFY2(content.count("style:run-through=\"foreground\"") == 2, qPrintable(content));
}

void LettrelGraphicsHandlerTest::linkedPicture()
{
    constexpr int head = 68, linkAlone = 0x5E;
    const QByteArray name = "C:\\a b.png";
    WordBin::WordFileWriter file = fileWith(shape(shapeRecord(ellipse)));
    // The link's name follows the head with its length in one byte before it: 68 + 1 + 10 = 79
    // bytes in all.
    file.data = le(head + 1 + name.size()) + le(head, 2) + le(linkAlone, 2) + QByteArray(head - 8, 0) + char(name.size()) + name;
    const QString content = partOf(file, "content.xml");
    QVERIFY2(content.contains("<draw:image xlink:href=\"file:///C:/a%20b.png\""), qPrintable(content));
}

void LettrelGraphicsHandlerTest::pictures_data()
{
    QTest::addColumn<int>("place"); // in the picture's head
    QTest::addColumn<QByteArray>("fields");
    QTest::addColumn<QString>("expected"); // a pattern
    // The size is passed because the bytes end in a zero, at which a plain string would stop. The
    // margin must follow the top border at once, so no other side may have one.
    QTest::newRow("border on one side") << 46 << QByteArray("\x08\x01\x06\0", 4) << "fo:border-top=\"1.000000pt solid #FF0000\" fo:margin";
    // 1800 twips less 900 cut off leave 900, and 900 * 1.333 = 1199.7 twips, or 21.16 mm.
    QTest::newRow("half is cut off, the rest enlarged") << 28 << le(1800, 2) + le(720, 2) + le(1333, 2) + le(1000, 2) + le(900, 2) + le(0, 2) << "svg:width=\"21.1\\d*mm\"";
    // Cutting 9000 from 1440 would give a negative width. The cut must then be ignored, which
    // leaves the full 1440 twips, 25.4 mm.
    QTest::newRow("nothing would be left") << 28 << le(1440, 2) + le(720, 2) + le(1000, 2) + le(1000, 2) + le(9000, 2) + le(0, 2) << "svg:width=\"25.4mm\"";
}

void LettrelGraphicsHandlerTest::pictures()
{
    QFETCH(int, place);
    QFETCH(QByteArray, fields);
    QFETCH(QString, expected);
    constexpr int pictureHead = 68;
    const QByteArray picture = shape(shapeRecord(75) + properties({{0x4104, 1}}) + record(0, 0, 0xF010, le(0))) + storeEntry(blip(0xF01E, 0x6E0, "picture"));
    WordBin::WordFileWriter file;
    file.text = QStringLiteral("\u0001\r");
    file.characters = {{1, WordBin::modifier(0x6A03, 0)}};
    file.data = le(pictureHead + picture.size()) + le(pictureHead, 2) + le(0x64, 2) + QByteArray(pictureHead - 8, 0) + picture;
    // Overwrites as many bytes as it puts in, so the picture behind the head keeps its place and
    // the stored length stays right.
    file.data.replace(place, fields.size(), fields);
    const QString content = partOf(file, "content.xml");
    QVERIFY2(content.contains(QRegularExpression(expected)), qPrintable(content.section("<draw:frame", 1)));
}

void LettrelGraphicsHandlerTest::pages_data()
{
    QTest::addColumn<QList<Property>>("background");
    QTest::addColumn<QString>("part");
    QTest::addColumn<QString>("expected"); // a pattern
    // Blue is in the third byte, so 0x400000 must come out as #000040.
    const Property filled{0x01BF, 0x100010}, blue{0x0181, 0x400000};

    QTest::newRow("coloured") << QList<Property>{blue, filled} << "styles.xml" << "fo:background-color=\"#000040\"";
    QTest::newRow("text on dark pages is light") << QList<Property>{blue, filled} << "content.xml" << "fo:color=\"#ffffff\"";
    // The colour is there, but bit 0x10 is off, unlike in "filled". The lookahead rejects a
    // background within the tag of the page layout.
    QTest::newRow("a colour that isn't shown") << QList<Property>{blue, {0x01BF, 0x100000}} << "styles.xml" << "<style:page-layout-properties (?![^>]*background)";
    // The picture is named by its number; 1 is the single entry that pages() puts into the store.
    QTest::newRow("a picture") << QList<Property>{{0x0180, 2}, {0x4186, 1}, filled} << "styles.xml" << "<style:background-image xlink:href=\"Pictures/[^\"]+\"";
}

void LettrelGraphicsHandlerTest::pages()
{
    QFETCH(QList<Property>, background);
    QFETCH(QString, part);
    QFETCH(QString, expected);
    WordBin::WordFileWriter file;
    file.text = QStringLiteral("a\r");
    // The shape for the background stands behind the group, which is empty, and not in it like the
    // drawings of the other tests.
    file.tables[Table::Drawings] = drawingGroup(storeEntry(blip(0xF01E, 0x6E0, "picture"))) + '\0'
        + drawing(group(QByteArray()) + shape(shapeRecord(1) + properties(background)));
    const QString content = partOf(file, part);
    QVERIFY2(content.contains(QRegularExpression(expected)), qPrintable(content.section("<office:automatic-styles>", 1)));
}

QTEST_GUILESS_MAIN(LettrelGraphicsHandlerTest)
#include "LettrelGraphicsHandlerTest.moc"
