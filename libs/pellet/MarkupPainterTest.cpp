// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestShapes.h"
#include "VyMarkupShape.h"
#include "VyShapePaintingContext.h"
#include "VyViewConverter.h"

#include <QPainter>
#include <QtTest>

using namespace TestShapes;

/// A window of 20 × 20, filled with green up to its middle.
static QByteArray halfGreenMetafile()
{
    QByteArray data;
    const auto words = [&](std::initializer_list<int> values) {
        // Metafiles are made of 16-bit words, low byte first: 0x300 becomes 00 03.
        for (int value : values)
            data.append(char(value)).append(char(value >> 8));
    };
    // The header, itself 9 words long. The 8 is the length of the longest record below and has to
    // follow it.
    words({1, 9, 0x300, 0, 0, 1, 8, 0, 0});
    // Each record starts with its length in words, counting itself, in two words, and then its
    // function. A record that gets more values needs a new length.
    words({5, 0, 0x20B, 0, 0}); // the window's origin
    words({5, 0, 0x20C, 20, 20}); // and size
    words({7, 0, 0x2FC, 0, 0xFF00, 0, 0}); // a green brush
    // Objects are numbered in the order in which they are made, so 0 is the brush and 1 the pen.
    words({4, 0, 0x12D, 0});
    // A pen would draw an outline over the edge of the green.
    words({8, 0, 0x2FA, 5, 0, 0, 0, 0}); // no pen
    words({4, 0, 0x12D, 1});
    // The sides come in reverse: bottom 20, right 10, top 0, left 0.
    words({7, 0, 0x41B, 20, 10, 0, 0}); // the rectangle
    words({3, 0, 0});
    return data;
}

static QMap<QRgb, QRect> placesOfColours(const QImage &image)
{
    // An empty QRect joined with a dot gives that dot, so each colour starts from nothing and
    // grows to the box round all its dots. Smoothed edges have mixed colours with entries of their
    // own, and asking for pure red finds the inside of red things.
    QMap<QRgb, QRect> places;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x)
            places[image.pixel(x, y)] |= QRect(x, y, 1, 1);
    }
    return places;
}

// Each test builds a small document in memory, paints its first shape into an image and looks at
// the dots. What the painter does is thus tested through the shape, together with the reading of
// styles and files.
class MarkupPainterTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void painting_data();
    void painting();
    void buttonsStayOffPaper();
    void textsHaveAllTheirLooks();
    void dimensionsStandBesideTheirEdge();
    void linesThatRunDown();
    void lettersCanBeRead_data();
    void lettersCanBeRead();
    void picturesStaySharp();
};

// `left` and `right` are the colours that painting() expects a quarter and three quarters across
// the drawing, halfway down.
void MarkupPainterTest::painting_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<QColor>("left");
    QTest::addColumn<QColor>("right");

    // The place is far outside the image of painting(), and yet the drawing shows there: a shape
    // paints from its own upper left corner.
    const QByteArray size = " svg:x=\"100pt\" svg:y=\"100pt\" svg:width=\"20pt\" svg:height=\"20pt\"";
    QTest::newRow("second picture, as the first cannot be read")
        << "<draw:frame" + size
            + "><draw:image xlink:href=\"Pictures/broken.png\"/><draw:image "
              "xlink:href=\"Pictures/red.svg\"/></draw:frame>"
        << QColor(Qt::red) << QColor(Qt::red);
    // The line of 12pt lies half inside the frame, so it covers 6pt. The dots looked at are 5pt
    // from the edge and show the line, not the picture.
    QTest::newRow("picture in a broad frame")
        << "<draw:frame draw:style-name=\"framed\"" + size + "><draw:image xlink:href=\"Pictures/red.svg\"/></draw:frame>" << QColor(Qt::blue) << QColor(Qt::blue);
    // The same style as above, but the table keeps its frame from being drawn.
    QTest::newRow("table, whose frame has no line") << "<draw:frame draw:style-name=\"framed\"" + size + "><table:table/><draw:image xlink:href=\"Pictures/red.svg\"/></draw:frame>"
                                                    << QColor(Qt::red) << QColor(Qt::red);
    const auto halves = [&](const char *look) { return QByteArray("<draw:frame draw:style-name=\"") + look + "\"" + size + "><draw:image xlink:href=\"Pictures/halves.svg\"/></draw:frame>"; };
    // The clip of 15pt equals 20 pixels, the width of the green half. The red half is left and
    // takes up the whole frame.
    QTest::newRow("cut off on the left") << halves("cut") << QColor(Qt::red) << QColor(Qt::red);
    QTest::newRow("mirrored") << halves("mirrored") << QColor(Qt::red) << QColor(Qt::green);
    // These are the weights of qGray(): green gives 255 × 16 / 32 = 127 and red 255 × 11 / 32 =
    // 87.
    QTest::newRow("grey") << halves("grey") << QColor(127, 127, 127) << QColor(87, 87, 87);
    // The view box is 2 wide for 20pt, so the path ends at 10pt, in the middle.
    QTest::newRow("filled half by its path")
        << "<draw:custom-shape draw:style-name=\"green\"" + size
            + "><draw:enhanced-geometry svg:viewBox=\"0 0 2 2\" draw:enhanced-path=\"M 0 0 L 1 0 1 2 0 2 Z "
              "N\"/></draw:custom-shape>"
        << QColor(Qt::green) << QColor(Qt::white);
    // The second part covers the right half again, which must not turn it into a hole. The third
    // is marked as not filled, and without a stroke it leaves no trace.
    QTest::newRow("part on top of another") << "<draw:custom-shape draw:style-name=\"green\"" + size
            + "><draw:enhanced-geometry svg:viewBox=\"0 0 2 2\" draw:enhanced-path=\"M 0 0 L 2 0 2 2 0 2 Z N M 1 0 L 2 0 2 2 1 2 Z N M 0 0 L 2 0 2 2 Z F N\"/>"
              "</draw:custom-shape>"
                                            << QColor(Qt::green) << QColor(Qt::green);
    // Ends the element as well, so that polygon and polyline can share it.
    const QByteArray half = " svg:viewBox=\"0 0 2 2\" draw:points=\"0,0 1,0 1,2 0,2\"/>";
    QTest::newRow("polygon") << "<draw:polygon draw:style-name=\"green\"" + size + half << QColor(Qt::green) << QColor(Qt::white);
    // The same points as the polygon, but an open line isn't filled, whatever its style says.
    QTest::newRow("polyline") << "<draw:polyline draw:style-name=\"green\"" + size + half << QColor(Qt::white) << QColor(Qt::white);
    // Mixes relative and absolute commands, a smooth curve and numbers without spaces. The control
    // points lie at x = 10 like the ends, so the curve is a straight edge down the middle.
    QTest::newRow("curve") << "<draw:path draw:style-name=\"green\"" + size
            + " svg:viewBox=\"0 0 20 20\" svg:d=\"m0 0h10c0 5 0 5 0 10S10 20 10 20H0z\"/>"
                           << QColor(Qt::green) << QColor(Qt::white);
    // The last flag of the arc is 0, which leads it against the clock from the top to the bottom,
    // by way of the left.
    QTest::newRow("half a circle") << "<draw:path draw:style-name=\"green\"" + size
            + " svg:viewBox=\"0 0 2 2\" svg:d=\"M1 0A1 1 0 0 0 1 2Z\"/>"
                                   << QColor(Qt::green) << QColor(Qt::white);
    QTest::newRow("metafile") << "<draw:frame" + size + "><draw:image xlink:href=\"Pictures/green.wmf\"/></draw:frame>"
                              << QColor(Qt::green) << QColor(Qt::white);
    QTest::newRow("invisible") << "<draw:rect draw:display=\"none\" draw:style-name=\"green\"" + size + "/>" << QColor(Qt::white) << QColor(Qt::white);
    // A hyphen shows best that letters are stretched: at its usual size it would miss both dots,
    // but here it fills the box.
    QTest::newRow("letters that fill their shape") << "<draw:custom-shape draw:style-name=\"green\"" + size
            + "><text:p>-</text:p><draw:enhanced-geometry svg:viewBox=\"0 0 2 2\" draw:text-path=\"true\" draw:enhanced-path=\"M 0 0 L 2 0 N M 0 2 L 2 2 N\"/></draw:custom-shape>"
                                                   << QColor(Qt::green) << QColor(Qt::green);
    // Both ends are the same green, so what is tested is the opacity: half of white's 255 remains
    // in red and blue.
    QTest::newRow("gradient that lets half of it through") << "<draw:rect draw:style-name=\"veiled\"" + size + "/>" << QColor(127, 255, 127) << QColor(127, 255, 127);
    // At 90 degrees the opaque end is on the left. The middle of dot 10 lies at 10.5 / 40 = 0.26
    // of the way, where 0.26 of the white shows through, about 67. At dot 30 it is 30.5 / 40 =
    // 0.76, about 194.
    QTest::newRow("fades away") << "<draw:rect draw:style-name=\"fading\"" + size + "/>" << QColor(67, 255, 67) << QColor(194, 255, 194);
    QTest::newRow("part of a group") << "<draw:g><draw:rect draw:style-name=\"green\"" + size + "/></draw:g>"
                                     << QColor(Qt::green) << QColor(Qt::green);
}

void MarkupPainterTest::painting()
{
    QFETCH(QByteArray, markup);
    QFETCH(QColor, left);
    QFETCH(QColor, right);
    Package package;
    package.drawings = markup;
    package.automaticStyles = "<style:style style:name=\"green\" style:family=\"graphic\"><style:graphic-properties "
                              "draw:stroke=\"none\" draw:fill=\"solid\" draw:fill-color=\"#00ff00\"/></style:style>"
                              "<style:style style:name=\"fading\" style:family=\"graphic\"><style:graphic-properties "
                              "draw:stroke=\"none\" draw:fill=\"solid\" draw:fill-color=\"#00ff00\" draw:opacity-name=\"fade\"/></style:style>";
    package.automaticStyles += "<style:style style:name=\"framed\" style:family=\"graphic\"><style:graphic-properties "
                               "draw:stroke=\"solid\" svg:stroke-color=\"#0000ff\" svg:stroke-width=\"12pt\"/></style:style>";
    package.automaticStyles += "<style:style style:name=\"veiled\" style:family=\"graphic\"><style:graphic-properties "
                               "draw:stroke=\"none\" draw:fill=\"gradient\" draw:fill-gradient-name=\"plain\" draw:opacity=\"50%\"/></style:style>";
    package.commonStyles = "<draw:gradient draw:name=\"plain\" draw:style=\"linear\" draw:start-color=\"#00ff00\" draw:end-color=\"#00ff00\"/>"
                           "<draw:opacity draw:name=\"fade\" draw:style=\"linear\" draw:start=\"100%\" draw:end=\"0%\" draw:angle=\"90deg\"/>";
    package.files["Pictures/broken.png"] = "no picture";
    package.files["Pictures/red.svg"] = "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"2\" height=\"2\"><rect "
                                        "width=\"2\" height=\"2\" fill=\"#ff0000\"/></svg>";
    package.files["Pictures/halves.svg"] = "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"40\" height=\"40\"><rect width=\"20\" height=\"40\" fill=\"#00ff00\"/>"
                                           "<rect x=\"20\" width=\"20\" height=\"40\" fill=\"#ff0000\"/></svg>";
    // The clip names top, right, bottom and left in this order, so its 15pt are taken from the
    // left.
    for (const auto &[name, look] : {std::pair("cut", "fo:clip=\"rect(0pt, 0pt, 0pt, 15pt)\""), std::pair("mirrored", "style:mirror=\"horizontal\""), std::pair("grey", "draw:color-mode=\"greyscale\"")})
        package.automaticStyles += QByteArray("<style:style style:name=\"") + name + "\" style:family=\"graphic\"><style:graphic-properties " + look + "/></style:style>";
    package.files["Pictures/green.wmf"] = halfGreenMetafile();
    // Styles and files have to be in the package by now, as the shapes are made from it here.
    const Shapes shapes(package);

    QImage image(40, 40, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    VyShapePaintingContext context;
    // At a zoom of 2 the 20pt fill the 40 dots. The dots at 10 and 30 then stand for 5pt and 15pt.
    shapes.shapes.front()->paint(painter, VyViewConverter(2, 2), context);
    QCOMPARE(image.pixelColor(10, 20), left);
    QCOMPARE(image.pixelColor(30, 20), right);
}

void MarkupPainterTest::buttonsStayOffPaper()
{
    Package package;
    package.drawings = "<draw:rect draw:style-name=\"button\" svg:x=\"0pt\" svg:y=\"0pt\" svg:width=\"20pt\" svg:height=\"20pt\"/>";
    package.automaticStyles = "<style:style style:name=\"button\" style:family=\"graphic\"><style:graphic-properties "
                              "draw:fill=\"solid\" draw:fill-color=\"#00ff00\" style:print-content=\"false\"/></style:style>";
    const Shapes shapes(package);
    // The same shape is painted both ways, so the choice has to be made while painting and not
    // while loading.
    for (const bool isOnPaper : {false, true}) {
        QImage image(20, 20, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        VyShapePaintingContext context;
        context.forPrinting = isOnPaper;
        shapes.shapes.front()->paint(painter, VyViewConverter(), context);
        QCOMPARE(image.pixelColor(10, 10), QColor(isOnPaper ? Qt::white : Qt::green));
    }
}

void MarkupPainterTest::textsHaveAllTheirLooks()
{
    Package package;
    package.automaticStyles = "<style:style style:name=\"bare\" style:family=\"graphic\"><style:graphic-properties draw:stroke=\"none\"/></style:style>";
    package.drawings = "<draw:frame draw:style-name=\"bare\" svg:width=\"40pt\" svg:height=\"40pt\"><draw:text-box><text:p><text:span text:style-name=\"red\">M</text:span></text:p>"
                       "<text:p>M<text:span text:style-name=\"blue\">M</text:span></text:p></draw:text-box></draw:frame>";
    for (const char *colour : {"red", "blue"})
        package.automaticStyles += QByteArray("<style:style style:name=\"") + colour + "\" style:family=\"text\"><style:text-properties fo:color=\""
            + QColor(colour).name().toLatin1() + "\" fo:font-weight=\"bold\" fo:font-size=\"16pt\"/></style:style>";
    // The frame's style has no stroke on purpose: an unmentioned one would be drawn in black and
    // be taken for the black letter.
    const Shapes shapes(package);

    QImage image(160, 160, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    VyShapePaintingContext context;
    shapes.shapes.front()->paint(painter, VyViewConverter(4, 4), context);
    const QMap<QRgb, QRect> places = placesOfColours(image);
    const QRect red = places.value(qRgb(255, 0, 0));
    const QRect black = places.value(qRgb(0, 0, 0));
    const QRect blue = places.value(qRgb(0, 0, 255));
    QVERIFY(!red.isEmpty() && !black.isEmpty() && !blue.isEmpty());
    // The first paragraph is above the second, and within the second the coloured letter follows
    // the plain one.
    QVERIFY(red.bottom() < blue.top() && black.right() < blue.left());
    // The size of 16pt belongs to the coloured letters alone; the plain one keeps the smaller
    // default.
    QVERIFY(blue.height() > black.height());
}

void MarkupPainterTest::dimensionsStandBesideTheirEdge()
{
    Package package;
    package.automaticStyles = "<style:style style:name=\"blue\" style:family=\"graphic\"><style:graphic-properties svg:stroke-color=\"#0000ff\" "
                              "svg:stroke-width=\"2pt\" draw:line-distance=\"20pt\" draw:guide-distance=\"5pt\" draw:guide-overhang=\"5pt\"/></style:style>";
    package.drawings = "<draw:measure draw:style-name=\"blue\" svg:x1=\"100pt\" svg:y1=\"100pt\" svg:x2=\"140pt\" svg:y2=\"100pt\"/>";
    const Shapes shapes(package);

    QImage image(60, 60, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    // Makes room above, where the line will stand. The measured edge now runs from (10, 50) to
    // (50, 50).
    painter.translate(10, 50);
    VyShapePaintingContext context;
    shapes.shapes.front()->paint(painter, VyViewConverter(1, 1), context);
    const QColor blue(Qt::blue), white(Qt::white);
    // With a distance of 20 the line stands at 50 - 20 = 30.
    QCOMPARE(image.pixelColor(30, 30), blue); // the line
    QCOMPARE(image.pixelColor(30, 50), white); // the edge
    // The guides begin 5 above the edge, at 45, and go 5 beyond the line, up to 25. So 40 and 27
    // are on them, and 48 is in the gap.
    QCOMPARE(image.pixelColor(10, 40), blue); // the guides
    QCOMPARE(image.pixelColor(50, 27), blue);
    QCOMPARE(image.pixelColor(10, 48), white);
    // The distance of 20 and the 5 by which the guides go on. Less would cut them off when the
    // shape is repainted.
    QVERIFY(shapes.shapes.front()->overhang() >= 25);
    // A click on the middle of the line counts, though it is outside the box of the two end
    // points.
    QVERIFY(shapes.shapes.front()->covers({20, -20}, 1));
}

void MarkupPainterTest::linesThatRunDown()
{
    Package package;
    package.automaticStyles = "<style:style style:name=\"down\" style:family=\"graphic\"><style:graphic-properties draw:stroke=\"none\"/>"
                              "<style:paragraph-properties style:writing-mode=\"tb-rl\"/></style:style>";
    for (const char *colour : {"red", "blue"})
        package.automaticStyles += QByteArray("<style:style style:name=\"") + colour + "\" style:family=\"text\"><style:text-properties fo:color=\"" + QColor(colour).name().toLatin1() + "\"/></style:style>";
    package.drawings = "<draw:rect draw:style-name=\"down\" svg:width=\"60pt\" svg:height=\"40pt\"><text:p><text:span text:style-name=\"red\">MM</text:span></text:p>"
                       "<text:p><text:span text:style-name=\"blue\">\xE6\x97\xA5</text:span></text:p></draw:rect>";
    // The style's writing mode makes lines run down and follow one another from right to left. It
    // has no stroke, whose outline would be of no use here.
    const Shapes shapes(package);
    QImage image(240, 160, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    VyShapePaintingContext context;
    shapes.shapes.front()->paint(painter, VyViewConverter(4, 4), context);
    const QMap<QRgb, QRect> places = placesOfColours(image);
    const QRect first = places.value(qRgb(255, 0, 0)), second = places.value(qRgb(0, 0, 255));
    // Two letters side by side would be broader than high; one below the other, or turned, they
    // are higher.
    QVERIFY(first.height() > first.width());
    // The first line starts at the upper right: 180 of 240 dots is where the last quarter begins.
    QVERIFY(first.left() > 180 && first.top() < 20);
    // The second paragraph is to the left of the first and starts near the top again, instead of
    // following below it.
    QVERIFY(!second.isEmpty() && second.right() < first.left() && second.top() < 30);
}

void MarkupPainterTest::lettersCanBeRead_data()
{
    QTest::addColumn<QByteArray>("filling");
    QTest::addColumn<QByteArray>("parentsLetters");
    QTest::addColumn<QByteArray>("letters");
    QTest::addColumn<QColor>("colour");
    QTest::addColumn<QColor>("paper");

    const QByteArray automatic = "style:use-window-font-color=\"true\"", red = "fo:color=\"#ff0000\"", black = "fo:color=\"#000000\"";
    // The colour of the letters isn't given and has to be chosen: white on dark, black on light.
    QTest::newRow("dark") << QByteArray("#000080") << QByteArray() << automatic << QColor(Qt::white) << QColor(Qt::white);
    QTest::newRow("dark, and nothing is said") << QByteArray("#000080") << QByteArray() << QByteArray() << QColor(Qt::white) << QColor(Qt::white);
    QTest::newRow("light") << QByteArray("#ffffc0") << QByteArray() << automatic << QColor(Qt::black) << QColor(Qt::white);
    // This row and the next two are about who decides. What the box's own style says wins, whether
    // a colour or the automatic choice, and otherwise the parent's word counts.
    QTest::newRow("own colour, though the parent has none") << QByteArray("#000080") << automatic << red << QColor(Qt::red) << QColor(Qt::white);
    QTest::newRow("none, though the parent has one") << QByteArray("#000080") << red << automatic << QColor(Qt::white) << QColor(Qt::white);
    QTest::newRow("that of the parent") << QByteArray("#000080") << red << QByteArray() << QColor(Qt::red) << QColor(Qt::white);
    const QColor darkSheet(27, 30, 32);
    // Without a fill colour the box has no filling, and the paper is what lies behind the letters.
    QTest::newRow("on a dark sheet") << QByteArray() << QByteArray() << automatic << QColor(Qt::white) << darkSheet;
    // Even a black that is asked for turns white where it would vanish in the sheet. In the light
    // box of the next row it stays black.
    QTest::newRow("black, on a dark sheet") << QByteArray() << QByteArray() << black << QColor(Qt::white) << darkSheet;
    QTest::newRow("black, in a light box on a dark sheet") << QByteArray("#ffffc0") << QByteArray() << black << QColor(Qt::black) << darkSheet;
}

void MarkupPainterTest::lettersCanBeRead()
{
    QFETCH(QByteArray, filling);
    QFETCH(QByteArray, parentsLetters);
    QFETCH(QByteArray, letters);
    QFETCH(QColor, colour);
    QFETCH(QColor, paper);
    // Makes both the parent and the box, which differ in their names and in what they say of the
    // letters.
    const auto style = [](const QByteArray &attributes, const QByteArray &filling, const QByteArray &letters) {
        return "<style:style style:family=\"graphic\" " + attributes + "><style:graphic-properties draw:stroke=\"none\" draw:fill=\"solid\" draw:fill-color=\""
            + filling + "\"/><style:text-properties fo:font-size=\"30pt\" " + letters + "/></style:style>";
    };
    Package package;
    package.commonStyles = "<style:default-style style:family=\"graphic\"><style:text-properties style:use-window-font-color=\"true\"/></style:default-style>"
        + style("style:name=\"parent\"", filling, parentsLetters);
    package.automaticStyles = style("style:name=\"box\" style:parent-style-name=\"parent\"", filling, letters);
    package.drawings = "<draw:rect draw:style-name=\"box\" svg:width=\"40pt\" svg:height=\"40pt\"><text:p>M</text:p></draw:rect>";

    const Shapes shapes(package);
    // The same shapes once more after saving and loading, which must not lose who said what about
    // the colour.
    const Shapes travelled(shapes.saved());
    for (const Shapes *each : {&shapes, &travelled}) {
        QImage image(160, 160, QImage::Format_RGB32);
        image.fill(paper);
        QPainter painter(&image);
        VyShapePaintingContext context{false, paper};
        // The box fills the image, 40pt × 4 = 160. Where it has a filling, no white paper is left
        // over that could be counted as white letters.
        each->shapes.front()->paint(painter, VyViewConverter(4, 4), context);
        int pixels = 0;
        // Smoothed edges don't match the colour exactly, so this counts the inside of the letter.
        // 100 of 25600 dots is little for an M of 30pt, and leaves room for different fonts.
        for (int i = 0; i < 160 * 160; ++i)
            pixels += image.pixelColor(i % 160, i / 160) == colour;
        QVERIFY2(pixels > 100, qPrintable(QString::number(pixels)));
    }
}

void MarkupPainterTest::picturesStaySharp()
{
    QImage picture(400, 400, QImage::Format_RGB32);
    picture.fill(Qt::white);
    // A single black column, one pixel wide, is what careless scaling loses or smears first.
    for (int y = 0; y < 400; ++y)
        picture.setPixelColor(200, y, Qt::black);
    QBuffer file;
    picture.save(&file, "PNG");
    Package package;
    package.files["Pictures/a.png"] = file.data();
    package.drawings = "<draw:frame svg:width=\"400pt\" svg:height=\"400pt\"><draw:image xlink:href=\"Pictures/a.png\"/></draw:frame>";
    const Shapes shapes(package);

    const auto painted = [&](qreal zoom) {
        QImage image(400, 400, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        VyShapePaintingContext context;
        shapes.shapes.front()->paint(painter, VyViewConverter(zoom, zoom), context);
        return image;
    };
    // At a tenth of the size, dot 20 stands for the columns 200 to 209, of which one is black.
    // Taking the mean gives a light grey; picking one column of the ten could miss the line.
    QVERIFY(painted(0.1).pixelColor(20, 20) != QColor(Qt::white)); // the line counts as much as it covers
    // At full size the dots match the pixels, so the line must be pure black and its neighbour
    // pure white.
    QCOMPARE(painted(1).pixelColor(200, 200), QColor(Qt::black));
    QCOMPARE(painted(1).pixelColor(201, 200), QColor(Qt::white));
}

// Provides the application object, without which no text can be painted. The class is declared in
// this source file, hence the include that follows.
QTEST_MAIN(MarkupPainterTest)
#include "MarkupPainterTest.moc"
