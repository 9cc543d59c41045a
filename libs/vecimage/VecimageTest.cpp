// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EmfParser.h"
#include "Metafile.h"
#include "SvgPicture.h"
#include "SvmParser.h"
#include "WmfPainterBackend.h"

#include <functional>
#include <KCompressionDevice>
#include <QBuffer>
#include <QPainter>
#include <QtTest>

using Play = std::function<bool(QPainter &, const QByteArray &)>;
// Lets QtTest keep the functions in a data column. The macro specialises a Qt template, so it must
// stand outside the anonymous namespace and before the first use of the column.
Q_DECLARE_METATYPE(Play)

namespace
{
// The sheets of 1000 units shrink to this many pixels, so one pixel is ten units: pixel (20, 20)
// shows what is at (200, 200).
constexpr int side = 100;

// Builds files number by number. The calls return the object itself, so a record can be written as
// one chain that ends in `data`.
class Bytes
{
public:
    Bytes &u8(int value) { return add(value, 1); }
    Bytes &u16(int value) { return add(value, 2); }
    Bytes &u32(qint64 value) { return add(value, 4); }
    Bytes &numbers16(std::initializer_list<int> values)
    {
        for (int value : values)
            u16(value);
        return *this;
    }
    Bytes &numbers32(std::initializer_list<qint64> values)
    {
        for (qint64 value : values)
            u32(value);
        return *this;
    }
    Bytes &raw(const QByteArray &bytes)
    {
        data += bytes;
        return *this;
    }
    QByteArray data;

private:
    // Lowest byte first: 0x1234 in two bytes becomes 34 12. Negative numbers come out in two's
    // complement, and the 64-bit parameter lets values such as 0x80000008 through unchanged.
    Bytes &add(qint64 value, int width)
    {
        for (int i = 0; i < width; ++i)
            data.append(char(value >> 8 * i));
        return *this;
    }
};

// Each picture: a red square in the top left quarter of a sheet of 1000 by 1000, a blue line along the lower edge.

QByteArray wmfRecord(int function, const Bytes &content)
{
    // WMF counts lengths in 16-bit words and includes the record's own length and function, which
    // make up the 3. Four bytes of content give 5, and content must have an even number of bytes.
    return Bytes().u32(3 + content.data.size() / 2).u16(function).raw(content.data).data;
}

// The flags choose where the sheet's size can be learned: from the placeable header, from window
// records, or from neither, which leaves the drawing itself.
QByteArray wmf(bool placeable, bool window)
{
    const auto record = wmfRecord;
    Bytes file;
    if (placeable)
        file.u32(0x9AC6CDD7).u16(0).numbers16({0, 0, 1000, 1000, 1440}).u32(0).u16(0);
    file.numbers16({1, 9, 0x300}).u32(0).u16(4).u32(0).u16(0);
    if (window)
        file.raw(record(0x020B, Bytes().numbers16({0, 0}))).raw(record(0x020C, Bytes().numbers16({1000, 1000})));
    // Objects are numbered as they are created: 0 is a pen that draws nothing, 1 the red brush, 2
    // the blue pen of width 60. WMF stores red in the lowest byte, and its points and rectangles
    // run backwards, y before x.
    return file.raw(record(0x02FA, Bytes().numbers16({5, 0, 0}).u32(0)))
        .raw(record(0x02FC, Bytes().u16(0).u32(0x0000FF).u16(0)))
        .raw(record(0x02FA, Bytes().numbers16({0, 60, 0}).u32(0xFF0000)))
        .raw(record(0x012D, Bytes().u16(0)))
        .raw(record(0x012D, Bytes().u16(1)))
        .raw(record(0x041B, Bytes().numbers16({500, 500, 0, 0})))
        .raw(record(0x012D, Bytes().u16(2)))
        .raw(record(0x0214, Bytes().numbers16({950, 0})))
        .raw(record(0x7777, Bytes().numbers16({1, 2, 3}))) // nobody knows this one
        .raw(record(0x0213, Bytes().numbers16({950, 1000})))
        .raw(record(0, Bytes()))
        .data;
}

QByteArray emfRecord(int type, const Bytes &content)
{
    // EMF counts in bytes, and the 8 covers the type and the length itself.
    return Bytes().u32(type).u32(8 + content.data.size()).raw(content.data).data;
}

// Takes 88 bytes, a number that recordsThatDoNotFit() relies on. The frame of 25000 hundredths of
// a millimetre equals the device's 250 millimetres on 1000 pixels, so the sheet is 1000 units wide
// and high.
QByteArray emfHeader()
{
    // clang-format off
    return emfRecord(1, Bytes()
                            .numbers32({0, 0, 999, 999, 0, 0, 25000, 25000})
                            .numbers32({0x464D4520, 0x10000, 0, 0, 0, 0, 0, 0})
                            .numbers32({1000, 1000, 250, 250}));
    // clang-format on
}

// Another `brush` record must create object 1 too, since the drawing selects that number.
// 0x80000008 is the stock pen that draws nothing, which keeps the square without an outline.
QByteArray emf(const QByteArray &brush = emfRecord(39, Bytes().numbers32({1, 0, 0x0000FF, 0})))
{
    const auto record = emfRecord;
    return Bytes()
        .raw(emfHeader())
        .raw(brush)
        .raw(record(38, Bytes().numbers32({2, 0, 60, 0, 0xFF0000})))
        .raw(record(37, Bytes().u32(1)))
        .raw(record(37, Bytes().u32(0x80000008)))
        .raw(record(86, Bytes().numbers32({0, 0, 500, 500, 4}).numbers16({0, 0, 500, 0, 500, 500, 0, 500})))
        .raw(record(37, Bytes().u32(2)))
        .raw(record(27, Bytes().numbers32({0, 950})))
        .raw(record(54, Bytes().numbers32({1000, 950})))
        .raw(record(14, Bytes().numbers32({0, 0, 0})))
        .data;
}

QByteArray svmVersioned(int version, const Bytes &content)
{
    // The counterpart of readHeader() in the parser: two bytes of version, four of length, and the
    // length doesn't include these six.
    return Bytes().u16(version).u32(content.data.size()).raw(content.data).data;
}

QByteArray svmAction(int type, int version, const Bytes &content)
{
    return Bytes().u16(type).raw(svmVersioned(version, content)).data;
}

QByteArray svmMapMode(int unit, int x = 0, int y = 0, int scaleDownBy = 1)
{
    // Both scales are written as the fraction 1 / scaleDownBy. The last byte is one that the
    // parser doesn't read but jumps over by means of the length.
    return svmVersioned(1, Bytes().u16(unit).numbers32({x, y, 1, scaleDownBy, 1, scaleDownBy}).u8(0));
}

QByteArray svmHeader(int actions)
{
    // `actions` must match what is appended: the parser stops at that number even if more follows.
    return "VCLMTF" + svmVersioned(1, Bytes().u32(0).raw(svmMapMode(0)).numbers32({1000, 1000, actions}));
}

/// `mapModes` change nothing when they are done.
QByteArray svm(std::initializer_list<QByteArray> mapModes = {})
{
    const auto versioned = svmVersioned;
    const auto action = svmAction;
    const Bytes lineInfo = Bytes().u16(1).u32(60);
    Bytes file;
    // Five actions are appended below, besides the map modes, which stand before them so that they
    // affect the drawing.
    file.raw(svmHeader(int(5 + mapModes.size())));
    for (const QByteArray &mode : mapModes)
        file.raw(action(137, 1, Bytes().raw(mode)));
    return file
        .raw(action(132, 1, Bytes().u32(0).u8(0)))
        .raw(action(133, 1, Bytes().u32(0xFF0000).u8(1)))
        .raw(action(103, 1, Bytes().numbers32({0, 0, 500, 500})))
        .raw(action(132, 1, Bytes().u32(0x0000FF).u8(1)))
        .raw(action(102, 2, Bytes().numbers32({0, 950, 1000, 950}).raw(versioned(1, lineInfo))))
        .data;
}

// Two pixels side by side, as large as the whole sheet: the left one isn't part of the picture, the right one is red.

const QByteArray bitmapInformation = Bytes().numbers32({40, 2, 1}).numbers16({1, 32}).numbers32({0, 0, 0, 0, 0, 0}).data;

QByteArray wmfOfMaskAndImage()
{
    // The first pass combines by AND: white leaves the left half of the page alone, black clears
    // the right half. The second combines by XOR: black changes nothing on the left, and red on
    // cleared ground gives red. left(22 + 18) keeps the two headers of wmf() without its drawing.
    const auto bitmap = [](qint64 operation, qint64 left, qint64 right) {
        return wmfRecord(0x0B41, Bytes().u32(operation).numbers16({1, 2, 0, 0, 1000, 1000, 0, 0}).raw(bitmapInformation).numbers32({left, right}));
    };
    return wmf(true, false).left(22 + 18) + bitmap(0x8800C6, 0xFFFFFF, 0) + bitmap(0x660046, 0, 0xFF0000) + wmfRecord(0, Bytes());
}

// The offsets count from the start of the record: 8 bytes of type and length, 76 and 24 of fields
// put the bitmap header at 108, and its 40 bytes put the pixels at 148. A field added before them
// moves both.
QByteArray emfOfBitmap(int type, qint64 blend, qint64 left, qint64 right)
{
    // clang-format off
    return emfHeader()
        + emfRecord(type, Bytes()
                              .numbers32({0, 0, 0, 0, 0, 0, 1000, 1000, blend, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0})
                              .numbers32({108, 40, 148, 8, 2, 1})
                              .raw(bitmapInformation)
                              .numbers32({left, right}))
        // clang-format on
        + emfRecord(14, Bytes().numbers32({0, 0, 0}));
}

// The name fills a fixed field of 64 bytes, so it may have 32 letters at most. The text's offset
// of 76 is made of 8 bytes of type and length and 17 numbers of 4 bytes; the zero after the letter
// keeps the record's size a multiple of four.
QByteArray emfOfLetter(const QString &font, int letter, int width = 0)
{
    Bytes name;
    for (const QChar c : font)
        name.u16(c.unicode());
    return emfHeader()
        + emfRecord(82, Bytes().numbers32({1, 800, width, 0, 0, 400, 0, 0}).raw(name.data).raw(QByteArray(64 - name.data.size(), 0)))
        + emfRecord(37, Bytes().u32(1))
        + emfRecord(84, Bytes().numbers32({0, 0, 0, 0, 2, 0, 0, 100, 100, 1, 76, 0, 0, 0, 0, 0, 0}).u16(letter).u16(0))
        + emfRecord(14, Bytes().numbers32({0, 0, 0}));
}

bool playWmf(QPainter &painter, const QByteArray &data)
{
    Libwmf::WmfPainterBackend player(&painter, QSizeF(side, side));
    return player.load(data) && player.play();
}

bool playEmf(QPainter &painter, const QByteArray &data)
{
    QSize size(side, side);
    Libemf::OutputPainterStrategy output(painter, size, true);
    Libemf::Parser parser;
    parser.setOutput(&output);
    return parser.load(data);
}

// The parser keeps a mere pointer to the backend, so the backend is declared first and outlives
// it.
bool playSvm(QPainter &painter, const QByteArray &data)
{
    Libsvm::SvmPainterBackend output(&painter, QSize(side, side));
    Libsvm::SvmParser parser;
    parser.setBackend(&output);
    return parser.parse(data);
}

// Starts from a white page at each call, since a new QImage has undefined pixels. The painter ends
// on return, before callers look at the image.
bool paint(const Play &play, const QByteArray &data, QImage &image)
{
    image = QImage(side, side, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    return play(painter, data);
}
}

class VecimageTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void pictures_data();
    void pictures();
    void unicodeText();
    void fonts();
    void shapedBitmaps_data();
    void shapedBitmaps();
    // Damages the same files that pictures() expects to work, so a new row there is covered here
    // too.
    void damaged_data() { pictures_data(); }
    void damaged();
    void recordsThatDoNotFit();
    void textureInSvg();
    void foreignSvg_data();
    void foreignSvg();
};

void VecimageTest::pictures_data()
{
    QTest::addColumn<Play>("play");
    QTest::addColumn<QByteArray>("file");

    QTest::newRow("WMF with a frame") << Play(playWmf) << wmf(true, false);
    QTest::newRow("WMF with a window") << Play(playWmf) << wmf(false, true);
    QTest::newRow("WMF with neither: what it draws") << Play(playWmf) << wmf(false, false);
    QTest::newRow("EMF") << Play(playEmf) << emf();
    QTest::newRow("SVM") << Play(playSvm) << svm();
    constexpr int tenthsOfMillimetres = 1, relative = 13;
    // The moves add up to nothing. If the second replaced the first instead of joining it, the
    // square would end up elsewhere.
    QTest::newRow("SVM that moves its origin to and fro")
        << Play(playSvm) << svm({svmMapMode(relative, -700, 300), svmMapMode(relative, 700, -300)});
    // Unit 1 is ten times as large as the header's unit 0, and the scale of 1/10 makes up for it,
    // so the drawing must not change.
    QTest::newRow("SVM with another unit") << Play(playSvm) << svm({svmMapMode(tenthsOfMillimetres, 0, 0, 10)});
}

void VecimageTest::pictures()
{
    QFETCH(Play, play);
    QFETCH(QByteArray, file);
    QImage image;
    QVERIFY(paint(play, file, image));
    QCOMPARE(image.pixelColor(20, 20), QColor(Qt::red));
    QCOMPARE(image.pixelColor(70, 20), QColor(Qt::white));
    // The line's middle is at 950 and its width is 60, so it covers 920 to 980, which is pixels 92
    // to 98. Pixel 96 is inside.
    QCOMPARE(image.pixelColor(50, side - 4), QColor(Qt::blue));
}

void VecimageTest::unicodeText()
{
    const auto font = [](int angle) {
        // Follows the order in which the parser reads a font: two empty names, width and height,
        // the Unicode character set, two skipped fields, a weight of 5 that isn't bold, the
        // styles, two more skipped fields and the angle in tenths of a degree.
        return Bytes().raw(svmVersioned(1, Bytes())).numbers16({0, 0}).numbers32({0, 400}).numbers16({0xFFFF, 0, 0, 5, 0, 0, 0, 0, 0, angle});
    };
    // The character set 0xFFFF calls for a 32-bit count before the first string. Index 0 and
    // length 1 follow, then the string of version 2 with its 16-bit count.
    const Bytes letter = Bytes().numbers32({500, 500, 1}).u16('H').numbers16({0, 1, 1, 'H'});
    QImage image, blank;
    QVERIFY(paint(playSvm, svmHeader(0), blank));
    const auto paintTurned = [&](int angle) {
        return paint(playSvm, svmHeader(2) + svmAction(138, 1, font(angle)) + svmAction(112, 2, letter), image);
    };
    QVERIFY(paintTurned(0));
    QVERIFY(image != blank);
    QVERIFY(paintTurned(2700));
    const QImage downwards = image;
    // 270 degrees and -90 are the same direction, so both paintings must match to the pixel.
    QVERIFY(paintTurned(-900));
    QCOMPARE(image, downwards);
}

void VecimageTest::fonts()
{
    // The summation sign has place 0xE5 in the Symbol font's own encoding and U+2211 in Unicode.
    // The two paintings agree only if the place is translated and another font is used.
    constexpr int sum = 0x2211, placeOfSum = 0xE5;
    QImage image, expected, narrow;
    QVERIFY(paint(playEmf, emfOfLetter("Symbol", placeOfSum), image));
    QVERIFY(paint(playEmf, emfOfLetter("Times New Roman", sum), expected));
    QCOMPARE(image, expected); // books are read where nobody has the font
    QVERIFY(paint(playEmf, emfOfLetter("Times New Roman", sum, 200), narrow));
    QVERIFY(narrow != expected);
}

void VecimageTest::shapedBitmaps_data()
{
    QTest::addColumn<Play>("play");
    QTest::addColumn<QByteArray>("file");

    QTest::newRow("a mask and what fills it") << Play(playWmf) << wmfOfMaskAndImage();
    // The blend value asks for the pixels' own alpha at full overall strength. The left pixel has
    // alpha 0 and the right one is opaque red.
    QTest::newRow("translucent pixels") << Play(playEmf) << emfOfBitmap(114, 0x01FF0000, 0, 0xFFFF0000);
    // The left pixel has exactly the colour named as not shown. Green reads the same in either
    // byte order of red and blue.
    QTest::newRow("a colour that isn't shown") << Play(playEmf) << emfOfBitmap(116, 0x00FF00, 0x00FF00, 0xFF0000);
}

void VecimageTest::shapedBitmaps()
{
    QFETCH(Play, play);
    QFETCH(QByteArray, file);
    QImage image;
    QVERIFY(paint(play, file, image));
    // Each of the two source pixels covers 50 columns, so 20 and 80 lie well inside the halves,
    // away from the blending at their border.
    QCOMPARE(image.pixelColor(20, 50), QColor(Qt::white));
    QCOMPARE(image.pixelColor(80, 50), QColor(Qt::red));
}

void VecimageTest::damaged()
{
    QFETCH(Play, play);
    QFETCH(QByteArray, file);
    QImage image;
    // Tries each shorter beginning of the file, and each byte replaced by three values. The
    // results aren't compared, because some damaged files can still be painted; what counts is
    // that the call returns.
    for (int i = 0; i < file.size(); ++i) {
        paint(play, file.left(i), image);
        // As the highest byte of a number these make it small, very large or negative, which tries
        // out counts, lengths and offsets.
        for (char wrong : {'\0', '\x7F', '\xFF'}) {
            QByteArray changed = file;
            changed[i] = wrong;
            paint(play, changed, image);
        }
    }
    QVERIFY(!paint(play, QByteArray(), image));
    QVERIFY(!paint(play, "no picture at all", image));
}

void VecimageTest::recordsThatDoNotFit()
{
    QImage image;
    QByteArray endless = emf();
    // The first record after the 88 bytes of header is the brush, and its length stands 4 bytes
    // into it. A length of 0 would not lead on to a next record, and the one below reaches far
    // past the file.
    endless.replace(88 + 4, 4, QByteArray(4, 0)); // the first record's length
    QVERIFY(!paint(playEmf, endless, image));
    endless.replace(88 + 4, 4, QByteArray(4, char(0xFF)));
    QVERIFY(!paint(playEmf, endless, image));
    // The 30 bytes are the closing record of 20 and 10 of the 16 that draw the line. The square
    // comes earlier and must still be there.
    QVERIFY(paint(playEmf, emf().chopped(30), image)); // only the end is missing
    QCOMPARE(image.pixelColor(20, 20), QColor(Qt::red));

    // Both are the largest signed 32-bit numbers, so doubling the count for two-byte letters or
    // adding the place overflows 32 bits.
    const qint64 letters = 0x7FFFFFFF, place = 0x7FFFFFFF;
    QVERIFY(!paint(playEmf, emfHeader() + emfRecord(84, Bytes().numbers32({0, 0, 0, 0, 2, 0, 0, 100, 100, letters, place, 0, 0, 0, 0, 0, 0})), image));
}

void VecimageTest::textureInSvg()
{
    // Creates object 1 in place of the plain brush. The bitmap header starts at 32 and the pixels
    // at 72, counted from the record's start. Both pixels are red, so the texture can be expressed
    // as a single fill colour.
    const Bytes texture = Bytes().numbers32({1, 0, 32, 40, 72, 8}).raw(bitmapInformation).numbers32({0xFF0000, 0xFF0000});
    const QByteArray svg = Metafile::toSvg(emf(emfRecord(94, texture)), QSize(side, side));
    QVERIFY2(svg.contains("fill=\"#ff0000\""), svg.constData());
}

void VecimageTest::foreignSvg_data()
{
    QTest::addColumn<QString>("svg"); // %1 is a red picture, or a style sheet that paints red, of whoever looks at it
    QTest::addColumn<bool>("isPacked");
    QTest::addColumn<QColor>("expected");

    const QString svg = "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='10' height='10'>%1</svg>";
    // arg() doesn't look again at the text it inserts, so the %1 inside `image` survives in the
    // rows until foreignSvg() puts in the path.
    const QString image = "<image width='10' height='10' xlink:href='%1'/>", rect = "<rect width='10' height='10' fill='blue'/>";
    const QColor nothing(Qt::white), blue(Qt::blue);
    QTest::newRow("a file") << svg.arg(image) << false << nothing;
    QTest::newRow("packed") << svg.arg(image) << true << nothing;
    // The path stands in the entity's definition and not in the address itself, so a check of the
    // raw text would miss it.
    QTest::newRow("an entity") << "<!DOCTYPE svg [<!ENTITY e '%1'>]>" + svg.arg(image.arg("&e;")) << false << nothing;
    QTest::newRow("a style sheet") << "<?xml-stylesheet type='text/css' href='%1.css'?>" + svg.arg(rect) << false << blue;
    // The square brackets mark what foreignSvg() will encode as base64. That can't be done here,
    // because the path inside isn't known yet.
    QTest::newRow("within a picture within") << svg.arg(image.arg("data:image/svg+xml;base64,[" + svg.arg(image) + "]")) << false << nothing;
    QTest::newRow("after a byte order mark") << "\ufeff" + svg.arg(image) << false << nothing;
    QTest::newRow("after many blanks") << QString(70, ' ') + svg.arg(image) << false << nothing;
    QTest::newRow("its own parts") << svg.arg("<defs><rect id='r' width='10' height='10' fill='blue'/></defs><use xlink:href='#r'/>") << false << blue;
    QTest::newRow("its own picture") << svg.arg(image.arg("data:image/png;base64,%2")) << false << blue;
}

/// Pictures of documents show nothing of the files that their reader has.
void VecimageTest::foreignSvg()
{
    QFETCH(QString, svg);
    QFETCH(bool, isPacked);
    const QTemporaryDir folder;
    const QString file = folder.filePath("scan.png");
    QImage picture(10, 10, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QVERIFY(picture.save(file));
    // The name is the picture's path with .css behind it, as the style sheet row expects. It would
    // turn that row's blue rectangle red if it were applied.
    QFile style(file + ".css");
    QVERIFY(style.open(QIODevice::WriteOnly));
    style.write("rect { fill: red }");
    style.close();
    // The file on disk stays red while the embedded copy becomes blue, so the colour tells which
    // of them was shown.
    picture.fill(Qt::blue);
    QBuffer own;
    picture.save(&own, "PNG");

    // The placeholders are filled in before the encoding below, which would hide them, and before
    // the brackets are looked up, as the path shifts their positions.
    svg.replace("%1", file).replace("%2", own.data().toBase64());
    const int start = svg.indexOf('['), end = svg.lastIndexOf(']');
    // The entity row has square brackets as well, in its document type, so the brackets alone
    // don't suffice as a sign.
    if (svg.contains("base64,["))
        svg.replace(start, end - start + 1, svg.mid(start + 1, end - start - 1).toUtf8().toBase64());
    QByteArray data = svg.toUtf8();
    if (isPacked) {
        KCompressionDevice device(folder.filePath("picture.svgz"), KCompressionDevice::GZip);
        QVERIFY(device.open(QIODevice::WriteOnly) && device.write(data) == data.size());
        // Closing writes out the rest of the packed data, so the file is complete before it is
        // read back.
        device.close();
        QFile packed(folder.filePath("picture.svgz"));
        QVERIFY(packed.open(QIODevice::ReadOnly));
        data = packed.readAll();
    }

    const QImage shown = QImage::fromData(selfContained(data));
    // Without this a picture that failed to load would pass as one that shows nothing, since the
    // page stays white either way.
    QCOMPARE(shown.size(), QSize(10, 10));
    QImage page(10, 10, QImage::Format_RGB32);
    page.fill(Qt::white);
    // The temporary painter ends with this statement, so the page is finished when its pixel is
    // read.
    QPainter(&page).drawImage(0, 0, shown);
    QTEST(page.pixelColor(5, 5), "expected");
    // A PNG isn't markup, so it must come back byte for byte.
    QCOMPARE(selfContained(own.data()), own.data());
}

QTEST_MAIN(VecimageTest)
#include "VecimageTest.moc"
