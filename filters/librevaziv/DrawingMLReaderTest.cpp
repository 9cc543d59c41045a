// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDrawing.h"

#include <QBuffer>
#include <QImage>
#include <QtTest>

using namespace TestDrawing;

// Feeds small pieces of DrawingML, and two of VML, to the filter and checks the OpenDocument
// markup, pictures and status that come back. The helpers below build the markup as byte strings;
// a slot hands it to convert(), either with the name of a root element or in a Package that adds
// parts such as a theme or pictures, and then reads the Result by element and by style property.
// The slots share no members and don't depend on their order. Lengths go in as EMU, 360000 to a
// centimetre and 12700 to a point, angles as 60000ths of a degree and shares as 1000ths of a
// percent.
class DrawingMLReaderTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test calls a slot whose name ends in _data first, then the slot of the same name once for
    // each row it made. Slots without such a partner run once.
    void shapes_data();
    void shapes();
    void fillOfTheGroup();
    void geometry();
    void guides();
    void theme();
    void themeEffects();
    void dashes_data();
    void dashes();
    void patterns_data();
    void patterns();
    void letters_data();
    void letters();
    void columnsAndTabs();
    void alternativeText();
    void gradients();
    void transparency();
    void pictures();
    void picturesInShapes();
    void diagrams();
    void text();
    void fontsOfOtherScripts();
    void textThatRunsUp();
    void hollowLetters();
    void datesAndTimes();
    void lists();
    void refusesOrSurvives_data();
    void refusesOrSurvives();
    void fullDisk_data();
    void fullDisk();
};

namespace
{
// Takes off and ext as two numbers with a space between them. The attributes are for flips and
// rotation, the children for the chOff and chExt of groups. The space behind the tag name stays
// even when there are no attributes, and some tests need it: they search for the name with that
// space to add a flip or a rotation later.
QByteArray xfrm(const QByteArray &off, const QByteArray &ext, const QByteArray &attributes = "", const QByteArray &children = "")
{
    // The lambda closes the element itself, so the caller writes just its opening. If the second
    // number is missing, value(1) gives an empty array where both[1] would be out of range.
    const auto pair = [](const char *a, const char *b, const QByteArray &values) {
        const QList<QByteArray> both = values.split(' ');
        return QByteArray(a) + "=\"" + both[0] + "\" " + b + "=\"" + both.value(1) + "\"/>";
    };
    return "<a:xfrm " + attributes + "><a:off " + pair("x", "y", off) + "<a:ext " + pair("cx", "cy", ext) + children + "</a:xfrm>";
}

// The preset goes into the markup unescaped, which geometry() and the row with markup in an adjust
// value use to put children into a:prstGeom. What is in more follows the shape properties, where
// p:txBody has its place.
QByteArray shape(const QByteArray &preset, const QByteArray &transform, const QByteArray &more = "")
{
    return "<p:sp><p:nvSpPr><p:cNvPr id=\"2\" name=\"S\"/><p:cNvSpPr/></p:nvSpPr><p:spPr>" + transform + "<a:prstGeom prst=\"" + preset
        + "\"/></p:spPr>" + more + "</p:sp>";
}

// With an empty transform the group has no a:xfrm at all, which is a case of its own in
// shapes_data().
QByteArray group(const QByteArray &transform, const QByteArray &children)
{
    return "<p:grpSp><p:grpSpPr>" + transform + "</p:grpSpPr>" + children + "</p:grpSp>";
}

// The red of a pixel is its column and the green its row, so a test can read from a colour which
// place of the source it came from. This needs a lossless format, hence PNG as the default.
QByteArray picture(const char *format = "PNG")
{
    QImage image(100, 50, QImage::Format_RGB32);
    for (int x = 0; x < 100; ++x) {
        for (int y = 0; y < 50; ++y)
            image.setPixel(x, y, qRgb(x, y, 0));
    }
    // The buffer isn't opened here, as QImageWriter, which save() uses, opens a closed device for
    // writing.
    QBuffer buffer;
    image.save(&buffer, format);
    return buffer.data();
}

// A picture one centimetre wide and high, with D as its description. What is in more comes behind
// the blip but still inside p:blipFill, the place of a:srcRect.
QByteArray pic(const QByteArray &blip, const QByteArray &more = "")
{
    return "<p:pic><p:nvPicPr><p:cNvPr id=\"1\" name=\"N\" descr=\"D\"/><p:cNvPicPr/></p:nvPicPr><p:blipFill>" + blip + more
        + "</p:blipFill><p:spPr>" + xfrm("0 0", "360000 360000") + "</p:spPr></p:pic>";
}
}

// Each row holds the markup, the element it should become and the attributes to compare, written
// as name=value.
void DrawingMLReaderTest::shapes_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<QString>("element");
    QTest::addColumn<QStringList>("attributes");

    // One centimetre from the left, two from the top, and two centimetres wide and high.
    const QByteArray square = xfrm("360000 720000", "720000 720000");
    QTest::newRow("rectangle is a frame") << shape("rect", square) << "draw:frame"
                                          << QStringList{"svg:x=1.000cm", "svg:y=2.000cm", "svg:width=2.000cm", "draw:name=S"};
    // The shape must still be written, with its state in an extension attribute, instead of being
    // dropped.
    QTest::newRow("hidden by the author") << shape("rect", square).replace("name=", "hidden=\"1\" name=") << "draw:frame" << QStringList{"drawooo:display=none"};
    // The name contains Connector, but a circle has an area and must stay a custom shape.
    QTest::newRow("circle of flow charts is no line") << shape("flowChartConnector", square) << "draw:custom-shape" << QStringList{"svg:x=1.000cm"};
    QTest::newRow("gear is no rectangle") << shape("gear6", square) << "draw:custom-shape" << QStringList{"svg:x=1.000cm"};
    // The box is 2 cm by 1 cm. Flipped, the line runs from the lower left (0, 1) to the upper
    // right (2, 0), so the flip is in the end points and needs no transform.
    QTest::newRow("flipped line") << shape("line", xfrm("0 0", "720000 360000", "flipV=\"1\"")) << "draw:line"
                                  << QStringList{"svg:x1=0.000cm", "svg:y1=1.000cm", "svg:x2=2.000cm", "svg:y2=0.000cm"};
    // The line is 2 cm long and has its middle at (1, 0). A quarter turn about the middle puts the
    // ends at (1, -1) and (1, 1); negative positions are allowed.
    QTest::newRow("turned line") << shape("line", xfrm("0 0", "720000 0", "rot=\"5400000\"")) << "draw:line"
                                 << QStringList{"svg:x1=1.000cm", "svg:y1=-1.000cm", "svg:x2=1.000cm", "svg:y2=1.000cm"};
    // The path is in hundredths of a millimetre. The box reaches from (1000, 2000) to (3000,
    // 4000), and the bend is half way across, at x = 2000.
    QTest::newRow("elbow") << shape("bentConnector3", square) << "draw:connector"
                           << QStringList{"draw:type=standard", "svg:x2=3.000cm", "svg:d=M1000 2000 L2000 2000 L2000 4000 L3000 4000"};
    // The flip comes before the rotation. The corner runs (1,2), (3,2), (3,4); mirrored it is
    // (3,2), (1,2), (1,4); a quarter turn clockwise about the middle (2,3) makes that (3,4),
    // (3,2), (1,2). The other order would end elsewhere.
    QTest::newRow("mirrored corner, turned") << shape("bentConnector2", xfrm("360000 720000", "720000 720000", "flipH=\"1\" rot=\"5400000\""))
                                             << "draw:connector" << QStringList{"svg:y2=2.000cm", "svg:d=M3000 4000 L3000 2000 L1000 2000"};
    // A vertical flip doesn't mirror the text but gives it half a turn. This takes the upper left
    // corner of the 2 cm by 1 cm frame to (2, 1), which is the translation.
    QTest::newRow("text of what is upside down stands on its head") << shape("rect", xfrm("0 0", "720000 360000", "flipV=\"1\"")) << "draw:frame"
                                                                    << QStringList{"draw:transform=rotate(-3.14159) translate(2.000000cm 1.000000cm)"};
    // The middle stays where it is.
    QTest::newRow("turned shape") << shape("ellipse", xfrm("0 0", "720000 360000", "rot=\"5400000\"")) << "draw:custom-shape"
                                  << QStringList{"draw:transform=rotate(-1.5708) translate(1.500000cm -0.500000cm)"};

    // The inner coordinates of the groups span 4 cm each way, so a group 2 cm wide halves its
    // children.
    const QByteArray half = "<a:chOff x=\"0\" y=\"0\"/><a:chExt cx=\"1440000\" cy=\"1440000\"/>";
    // Without a group around it the rectangle reaches from 2 to 4 cm across and from 0 to 2 cm
    // down.
    const QByteArray leaf = shape("rect", xfrm("720000 0", "720000 720000"));
    // The inner group halves x = 2 cm to 1 cm, the outer one to 0.5 cm and adds its own offset of
    // 1 cm. The width goes from 2 cm to 1 cm to 0.5 cm.
    QTest::newRow("groups scale from the inside out")
        << group(xfrm("360000 0", "720000 720000", "", half), group(xfrm("0 0", "720000 720000", "", half), leaf)) << "draw:frame"
        << QStringList{"svg:x=1.500cm", "svg:y=0.000cm", "svg:width=0.500cm"};
    // The group is 4 cm wide and keeps its scale, so the child at 2 to 4 cm is mirrored to 0 to 2
    // cm.
    QTest::newRow("mirrored group") << group(xfrm("0 0", "1440000 1440000", "flipH=\"1\"", half), leaf) << "draw:frame"
                                    << QStringList{"svg:x=0.000cm", "svg:y=0.000cm"};
    // Half a turn about the middle (2, 2) of the group takes the child's upper left corner from
    // (2, 0) to (2, 4), and the child turns along.
    QTest::newRow("turned group") << group(xfrm("0 0", "1440000 1440000", "rot=\"10800000\"", half), leaf) << "draw:frame"
                                  << QStringList{"draw:transform=rotate(-3.14159) translate(2.000000cm 4.000000cm)"};
    // The group halves heights and keeps widths. As the child stands on its side, its 2 cm width
    // runs down the page and becomes 1 cm, while its 1 cm height stays. The middle moves from (2,
    // 0.5) to (2, 0.25), so the turned corner is at (2.5, -0.25).
    QTest::newRow("turned child of a stretched group")
        << group(xfrm("0 0", "1440000 720000", "", half), shape("ellipse", xfrm("360000 0", "720000 360000", "rot=\"5400000\""))) << "draw:custom-shape"
        << QStringList{"svg:width=1.000cm", "svg:height=1.000cm", "draw:transform=rotate(-1.5708) translate(2.500000cm -0.250000cm)"};
    // An inner extent of zero would be a division by zero, so the children must keep their size
    // and place.
    QTest::newRow("group without extent inside")
        << group(xfrm("0 0", "360000 360000", "", "<a:chOff x=\"0\" y=\"0\"/><a:chExt cx=\"0\" cy=\"0\"/>"), leaf) << "draw:frame"
        << QStringList{"svg:x=2.000cm", "svg:width=2.000cm"};
    // Without a:xfrm the group must pass its children through unchanged.
    QTest::newRow("group without position") << group("", leaf) << "draw:frame" << QStringList{"svg:x=2.000cm"};
}

void DrawingMLReaderTest::shapes()
{
    QFETCH(QByteArray, markup);
    QFETCH(QString, element);
    QFETCH(QStringList, attributes);
    const Result result = convert(markup, "p:sld");
    // A failed comparison leaves the slot, so an error of the conversion is reported itself and
    // not as a missing attribute.
    QCOMPARE(result.error, QString());
    const QDomElement found = result.first(element);
    for (const QString &attribute : attributes)
        QCOMPARE(found.attribute(attribute.section('=', 0, 0)), attribute.section('=', 1));
    // A rectangle becomes a frame, and the frame must hold a text box even when the shape has no
    // text.
    QVERIFY(found.tagName() != "draw:frame" || !found.firstChildElement("draw:text-box").isNull());
    // None of the rows gives a fill or a style, and this must be found as none in the properties,
    // not as a missing value.
    QCOMPARE(result.property(found, "draw:fill"), QString("none"));
}

// The fill has to come down through two levels: the ellipse asks the inner group, which has no
// colour of its own and asks the outer one, which is red.
void DrawingMLReaderTest::fillOfTheGroup()
{
    const QByteArray red = "<a:solidFill><a:srgbClr val=\"FF0000\"/></a:solidFill>";
    const Result result = convert("<p:grpSp><p:grpSpPr>" + red + "</p:grpSpPr><p:grpSp><p:grpSpPr><a:grpFill/></p:grpSpPr><p:sp><p:spPr>" + xfrm("0 0", "9 9")
                                      + "<a:prstGeom prst=\"ellipse\"/><a:grpFill/></p:spPr></p:sp></p:grpSp></p:grpSp>",
                                  "p:sld");
    QCOMPARE(result.property(result.first("draw:custom-shape"), "draw:fill-color"), QString("#ff0000"));
}

void DrawingMLReaderTest::geometry()
{
    // The quotation mark after roundRect ends the attribute that shape() opened. At the end a:foo
    // takes up the quotation mark and the slash that shape() adds, so the markup stays
    // well-formed.
    const QByteArray adjusted = shape("roundRect\"><a:avLst><a:gd name=\"adj\" fmla=\"val 25000\"/></a:avLst></a:prstGeom><a:foo bar=\"",
                                      xfrm("0 0", "360000 360000"));
    const Result preset = convert(adjusted, "p:sld");
    // The adjust value keeps its name and loses the val in front of the number. A value that
    // differs from the default of the shape shows that it was read.
    const QDomElement equation = preset.first("draw:equation");
    QCOMPARE(equation.attribute("draw:name"), QString("adj"));
    QCOMPARE(equation.attribute("draw:formula"), QString("25000"));
    QVERIFY(!preset.first("draw:enhanced-geometry").attribute("draw:enhanced-path").isEmpty());

    // clang-format off
    const Result custom = convert("<p:sp><p:spPr>" + xfrm("0 0", "200 100") +
                                      "<a:custGeom><a:pathLst><a:path w=\"20\" h=\"10\"><a:moveTo><a:pt x=\"0\" y=\"0\"/></a:moveTo>"
                                      "<a:lnTo><a:pt x=\"20\" y=\"10\"/></a:lnTo></a:path></a:pathLst></a:custGeom></p:spPr></p:sp>",
                                  "p:sld");
    // clang-format on
    QCOMPARE(custom.first("draw:enhanced-geometry").attribute("svg:viewBox"), QString("0 0 200 100"));
    // The path counts in units of its own, 20 by 10, while the view box above has the 200 by 100
    // of the extent.
    QVERIFY(custom.first("draw:enhanced-geometry").attribute("draw:enhanced-path").contains('L'));

    // Only an extension of ODF knows lighter and darker faces.
    const QDomElement cube = convert(shape("cube", xfrm("0 0", "200 100")), "p:sld").first("draw:enhanced-geometry");
    QVERIFY(cube.attribute("drawooo:enhanced-path").contains(" Z K S N "));
    QCOMPARE(cube.attribute("drawooo:enhanced-path").remove(" I").remove(" K"), cube.attribute("draw:enhanced-path"));
}

/// Guides may be called as they like and change their value on the way.
void DrawingMLReaderTest::guides()
{
    // clang-format off
    const Result result = convert("<p:sp><p:spPr>" + xfrm("0 0", "200 100") +
                                      "<a:custGeom><a:gdLst><a:gd name=\"a_1\" fmla=\"val 7\"/><a:gd name=\"A_1\" fmla=\"*/ a_1 w 1\"/>"
                                      "<a:gd name=\"a_1\" fmla=\"*/ a_1 h 1\"/></a:gdLst><a:pathLst><a:path><a:moveTo><a:pt x=\"a_1\" y=\"A_1\"/>"
                                      "</a:moveTo><a:close/><a:lnTo><a:pt x=\"0\" y=\"0\"/></a:lnTo></a:path></a:pathLst></a:custGeom></p:spPr></p:sp>",
                                  "p:sld");
    // clang-format on
    QStringList names, formulas;
    // Lower case makes names that differ just in case count as duplicates below. With a_1 and A_1
    // in the markup, such a pair would otherwise pass as two names.
    for (const QDomElement &equation : result.all("draw:equation")) {
        names << equation.attribute("draw:name").toLower();
        formulas << equation.attribute("draw:formula");
    }
    // Three guides must give three equations, also where one name is set twice. The indexes used
    // below depend on this size.
    QCOMPARE(names.size(), 3);
    QCOMPARE(names.removeDuplicates(), 0);
    // The underscore of the source must be gone, as names may hold just letters and digits.
    QVERIFY(!names.join("").contains(QRegularExpression("[^a-z0-9]")));
    // The second a_1 is calculated from the first one, not from itself. The h of the source
    // becomes height, and the division by 1 is left out.
    QCOMPARE(formulas[2].toLower(), "(?" + names[0] + "*height)");
    // The path takes a_1 with its last value, names[2], and A_1 as names[1]. The close right
    // behind the move leaves no z.
    QCOMPARE(result.first("draw:enhanced-geometry").attribute("draw:enhanced-path").toLower(), QString("m ?%1 ?%2 l 0 0 n").arg(names[2], names[1]));
}

// The theme has one colour, one fill and two lines, and the shapes refer to them by index. What a
// shape says of itself comes before the theme.
void DrawingMLReaderTest::theme()
{
    // clang-format off
    const QByteArray theme =
        "<a:theme xmlns:a=\"a\"><a:themeElements><a:clrScheme><a:dk2><a:srgbClr val=\"204060\"/></a:dk2></a:clrScheme><a:fmtScheme>"
        "<a:fillStyleLst><a:solidFill><a:schemeClr val=\"phClr\"/></a:solidFill></a:fillStyleLst><a:lnStyleLst>"
        "<a:ln w=\"12700\"/><a:ln w=\"25400\"/></a:lnStyleLst></a:fmtScheme></a:themeElements></a:theme>";
    // clang-format on
    const auto styled = [&](const QByteArray &own, const QByteArray &line) {
        // The colour inside a reference takes the place of phClr in the style it points at. Here
        // that is green for the line and tx1 for the fill.
        const QByteArray body = "<p:sp><p:spPr>" + own + "</p:spPr><p:style><a:lnRef idx=\"" + line
            + "\"><a:srgbClr val=\"00FF00\"/></a:lnRef><a:fillRef idx=\"1\"><a:schemeClr val=\"tx1\"/></a:fillRef></p:style></p:sp>";
        return convert(Package{body, "p:sld", {{"theme.xml", theme}}});
    };
    // References count from 1, so index 2 is the line of 25400 EMU, or 2pt. The fill's tx1 must
    // end at dk2, the colour 204060.
    const Result themed = styled("", "2");
    const QDomElement frame = themed.first("draw:frame");
    QCOMPARE(themed.property(frame, "draw:fill-color"), QString("#204060"));
    QCOMPARE(themed.property(frame, "svg:stroke-color"), QString("#00ff00"));
    QCOMPARE(themed.property(frame, "svg:stroke-width"), QString("2pt"));

    // Index 0 means no line at all, so the stroke is none in spite of the green colour in the
    // reference. The shape's own red replaces the fill of the theme, and its alpha of 40000
    // becomes 40%.
    const Result own = styled("<a:solidFill><a:srgbClr val=\"FF0000\"><a:alpha val=\"40000\"/></a:srgbClr></a:solidFill>", "0");
    const QDomElement ownFrame = own.first("draw:frame");
    QCOMPARE(own.property(ownFrame, "draw:fill-color"), QString("#ff0000"));
    QCOMPARE(own.property(ownFrame, "draw:opacity"), QString("40%"));
    QCOMPARE(own.property(ownFrame, "draw:stroke"), QString("none"));
}

// The theme in dashes() has a dotted line of 3pt. The rows differ in what they replace of it: the
// width, the dash or both.
void DrawingMLReaderTest::dashes_data()
{
    QTest::addColumn<QByteArray>("line");
    QTest::addColumn<QString>("lengths"); // of dash, gap and arrow

    // Dashes are measured in line widths: at 1pt the dash is 4pt and the gap 2pt. The space at the
    // end stands before the width of an arrow, which is missing here.
    QTest::newRow("of its own width") << QByteArray("<a:ln w=\"12700\"><a:prstDash val=\"dash\"/></a:ln>") << "4pt 2pt ";
    // The width comes from the theme and the dash from the shape, so the 3pt give 12pt and 6pt.
    // The arrow is three line widths, 9pt.
    QTest::newRow("of the theme's width") << QByteArray("<a:ln><a:prstDash val=\"dash\"/><a:tailEnd type=\"triangle\"/></a:ln>") << "12pt 6pt 9pt";
    // The reverse: the dots come from the theme, but they are measured by the shape's own 1pt.
    QTest::newRow("the theme's") << QByteArray("<a:ln w=\"12700\"/>") << "1pt 3pt ";
    // A solid line must undo the dots of the theme. What remains are the two spaces that dashes()
    // puts between three empty values.
    QTest::newRow("solid again") << QByteArray("<a:ln><a:prstDash val=\"solid\"/></a:ln>") << "  ";
    // The typed lengths are shares of the width as well: 500000 is 500%, so 5pt at a width of 1pt,
    // and 200000 makes a gap of 2pt.
    QTest::newRow("typed lengths") << QByteArray("<a:ln w=\"12700\"><a:custDash><a:ds d=\"500000\" sp=\"200000\"/></a:custDash></a:ln>") << "5pt 2pt ";
}

void DrawingMLReaderTest::dashes()
{
    QFETCH(QByteArray, line);
    const QByteArray theme = "<a:theme xmlns:a=\"a\"><a:themeElements><a:fmtScheme><a:lnStyleLst><a:ln w=\"38100\"><a:prstDash val=\"dot\"/></a:ln></a:lnStyleLst>"
                             "</a:fmtScheme></a:themeElements></a:theme>";
    const QByteArray body = "<p:sp><p:spPr>" + line + "</p:spPr><p:style><a:lnRef idx=\"1\"><a:srgbClr val=\"00FF00\"/></a:lnRef></p:style></p:sp>";
    const Result result = convert(Package{body, "p:sld", {{"theme.xml", theme}}});
    const QDomElement frame = result.first("draw:frame");
    QDomDocument styles;
    styles.setContent(result.files.value("styles.xml"));
    // This stays as it is if the stroke isn't dashed, and then stands for an empty dash and an
    // empty gap.
    QString dash = " ";
    // The frame's properties hold just the name of a dash. Its lengths are in a definition in
    // styles.xml, which has to be found by that name.
    const QDomNodeList all = styles.elementsByTagName("draw:stroke-dash");
    for (int i = 0; i < all.size(); ++i) {
        const QDomElement style = all.at(i).toElement();
        if (result.property(frame, "draw:stroke") == "dash" && style.attribute("draw:name") == result.property(frame, "draw:stroke-dash"))
            dash = style.attribute("draw:dots1-length") + ' ' + style.attribute("draw:distance");
    }
    QTEST(dash + ' ' + result.property(frame, "draw:marker-end-width"), "lengths");
}

void DrawingMLReaderTest::patterns_data()
{
    QTest::addColumn<QByteArray>("pattern");
    QTest::addColumn<QString>("filling");
    // Lines become a hatch, with the background as the colour below them.
    QTest::newRow("lines over a colour") << QByteArray("dkUpDiag") << "hatch #ffffff";
    // A pattern of dots becomes one mixed colour. A quarter of red over white leaves three
    // quarters of 255 in green and blue, 191 or bf.
    QTest::newRow("a quarter red") << QByteArray("pct25") << "solid #ffbfbf";
}

void DrawingMLReaderTest::patterns()
{
    QFETCH(QByteArray, pattern);
    const Result result = convert("<p:sp><p:spPr><a:pattFill prst=\"" + pattern + "\"><a:fgClr><a:srgbClr val=\"FF0000\"/></a:fgClr><a:bgClr><a:srgbClr val=\"FFFFFF\"/></a:bgClr>"
                                                                                  "</a:pattFill></p:spPr></p:sp>",
                                  "p:sld");
    const QDomElement frame = result.first("draw:frame");
    QTEST(result.property(frame, "draw:fill") + ' ' + result.property(frame, "draw:fill-color"), "filling");
}

// The rows set the attributes of one run, against the louder defaults that letters() gives the
// paragraph.
void DrawingMLReaderTest::letters_data()
{
    QTest::addColumn<QByteArray>("attributes");
    QTest::addColumn<QString>("property");
    QTest::addColumn<QString>("value");

    const QString strike = "style:text-line-through-style";
    QTest::newRow("capitals") << QByteArray("cap=\"all\"") << "fo:text-transform" << "uppercase";
    // The values that switch something off must be written out. A missing property would let the
    // paragraph's setting show through.
    QTest::newRow("no capitals") << QByteArray("cap=\"none\"") << "fo:text-transform" << "none";
    QTest::newRow("not struck through") << QByteArray("strike=\"noStrike\"") << strike << "none";
    // The first number is how far the letters are raised, the second their size, so this is plain
    // text on the line.
    QTest::newRow("not raised") << QByteArray("baseline=\"0\"") << "style:text-position" << "0% 100%";
    QTest::newRow("German") << QByteArray("lang=\"de-DE\"") << "fo:language" << "de";
    // One run has two languages: lang is an Asian one and goes to the Asian property, while
    // altLang is for the Latin letters beside it.
    QTest::newRow("Japanese") << QByteArray("lang=\"ja-JP\" altLang=\"en-US\"") << "style:language-asian" << "ja";
    QTest::newRow("Latin letters in Japanese") << QByteArray("lang=\"ja-JP\" altLang=\"en-US\"") << "fo:country" << "US";
}

void DrawingMLReaderTest::letters()
{
    QFETCH(QByteArray, attributes);
    QFETCH(QString, property);
    // Small capitals, a line through the text and a raise of 30%, which are what some of the rows
    // take back.
    const QByteArray loud = "<a:pPr><a:defRPr cap=\"small\" strike=\"sngStrike\" baseline=\"30000\"/></a:pPr>";
    const Result result = convert(shape("rect", "", "<p:txBody><a:bodyPr/><a:p>" + loud + "<a:r><a:rPr " + attributes + "/><a:t>x</a:t></a:r></a:p></p:txBody>"), "p:sld");
    QTEST(result.property(result.first("text:span"), property), "value");
}

void DrawingMLReaderTest::columnsAndTabs()
{
    // The gap of 180000 EMU is 0.5 cm, and the tab at 1828800 EMU is at 144pt.
    const Result result = convert(shape("rect", "", "<p:txBody><a:bodyPr numCol=\"2\" spcCol=\"180000\"/><a:p><a:pPr><a:tabLst><a:tab pos=\"1828800\" algn=\"r\"/></a:tabLst></a:pPr>"
                                                    "<a:r><a:t>x</a:t></a:r></a:p></p:txBody>"),
                                  "p:sld");
    const QDomElement columns = result.first("style:columns"), stop = result.first("style:tab-stop");
    // The values are joined to compare them at once: the parent's name, then 2 columns, then the
    // gap. The parent matters, as columns of a text box belong to its graphic properties.
    QCOMPARE(columns.parentNode().nodeName() + columns.attribute("fo:column-count") + columns.attribute("fo:column-gap"), QString("style:graphic-properties20.500cm"));
    QCOMPARE(stop.attribute("style:position") + stop.attribute("style:type"), QString("144ptright"));
}

void DrawingMLReaderTest::alternativeText()
{
    const QByteArray described = "name=\"S\" title=\"T\" descr=\"D\"";
    // These three become a frame, a custom shape and a line, so that title and description are
    // checked on three kinds of element.
    for (const char *preset : {"rect", "ellipse", "line"}) {
        const Result result = convert(shape(preset, xfrm("0 0", "9 9")).replace("name=\"S\"", described), "p:sld");
        QCOMPARE(result.first("svg:title").text() + result.first("svg:desc").text(), QString("TD"));
    }
}

// A fill and effects from the theme. The picture of the fill is found through the relationships of
// the theme, not through those of the slide.
void DrawingMLReaderTest::themeEffects()
{
    // clang-format off
    const QByteArray theme =
        "<a:theme xmlns:a=\"a\" xmlns:r=\"r\"><a:themeElements><a:fmtScheme><a:fillStyleLst><a:blipFill><a:blip r:embed=\"rId1\"><a:duotone>"
        "<a:schemeClr val=\"phClr\"/><a:srgbClr val=\"FF0000\"/></a:duotone></a:blip></a:blipFill></a:fillStyleLst>"
        "<a:effectStyleLst><a:effectStyle><a:effectLst/></a:effectStyle><a:effectStyle><a:effectLst><a:outerShdw dist=\"720000\" blurRad=\"180000\">"
        "<a:srgbClr val=\"203040\"/></a:outerShdw></a:effectLst></a:effectStyle></a:effectStyleLst></a:fmtScheme></a:themeElements></a:theme>";
    // clang-format on
    const auto shape = [](const QByteArray &own, const QByteArray &effect) {
        // The fill reference gives the blue that replaces phClr in the duotone. The effect index
        // counts from 1, so 1 is the empty style and 2 the one with the shadow.
        return "<p:sp><p:spPr>" + own + "</p:spPr><p:style><a:fillRef idx=\"1\"><a:srgbClr val=\"0000FF\"/></a:fillRef><a:effectRef idx=\"" + effect
            + "\"/></p:style></p:sp>";
    };
    // clang-format off
    const Result result = convert(Package{shape("", "2") + shape("", "1") + shape("<a:effectLst/>", "2"), "p:sld",
                                          {{"theme.xml", theme}, {"media/image1.png", picture()},
                                           {"_rels/theme.xml.rels", "<Relationships><Relationship Id=\"rId1\" Type=\"t\" Target=\"media/image1.png\"/></Relationships>"}}});
    // clang-format on
    QStringList shadows;
    for (const QDomElement &frame : result.all("draw:frame"))
        shadows << result.property(frame, "draw:shadow") + result.property(frame, "draw:shadow-color") + result.property(frame, "draw:shadow-offset-x")
                + result.property(frame, "loext:shadow-blur");
    // The first shape has the theme's shadow: 720000 EMU without a direction is 2 cm to the right,
    // and the blur is 0.5 cm. The second says nothing about shadows. The third has an empty list
    // of its own, which must hide the shadow of the theme.
    QCOMPARE(shadows, QStringList({"visible#2030402.000000cm0.500000cm", "", "hidden"}));
    // The file name carries both colours, with phClr already replaced by blue. Black becomes the
    // first colour, and the source is black at (0, 0).
    const QImage painted = QImage::fromData(result.files.value("Pictures/image1_duotoned_0000ff_ff0000.png"));
    QCOMPARE(painted.pixel(0, 0), qRgb(0, 0, 255));
    // The picture must also be named in the styles, or the fill would point at nothing.
    QVERIFY(result.files.value("styles.xml").contains("image1_duotoned_0000ff_ff0000.png"));
}

// ODF gradients are given here by two colours and a style, so three stops have to be reduced to
// that. The transparency is a second gradient beside the one of the colours.
void DrawingMLReaderTest::gradients()
{
    const QByteArray red = "<a:srgbClr val=\"FF0000\"/>", blue = "<a:srgbClr val=\"0000FF\"><a:alpha val=\"40000\"/></a:srgbClr>";
    // The stops are at the start, half way and at the end.
    const auto gradient = [](const QByteArray &first, const QByteArray &middle, const QByteArray &last) {
        return "<a:gradFill><a:gsLst><a:gs pos=\"0\">" + first + "</a:gs><a:gs pos=\"50000\">" + middle + "</a:gs><a:gs pos=\"100000\">" + last
            + "</a:gs></a:gsLst></a:gradFill>";
    };
    const auto shape = [](const QByteArray &properties) { return "<p:sp><p:spPr>" + properties + "</p:spPr></p:sp>"; };
    const QByteArray line = "<a:ln w=\"12700\">" + gradient(blue, red, blue) + "</a:ln>";
    // The order of the shapes is the order of the frames below: linear, axial, and a line with a
    // gradient.
    const Result result = convert(shape(gradient(red, red, blue)) + shape(gradient(red, blue, red)) + shape(line), "p:sld");

    QDomDocument styles;
    styles.setContent(result.files.value("styles.xml"));
    const auto attributes = [&](const QDomElement &shape, const char *property, const QStringList &names) {
        // Colours and opacities are defined in different elements. The property of the shape holds
        // the name of the definition, and the asked attributes of that one are joined with spaces.
        const QDomNodeList all = styles.elementsByTagName(QString(property).contains("opacity") ? "draw:opacity" : "draw:gradient");
        QStringList values;
        for (int i = 0; i < all.size(); ++i) {
            const QDomElement style = all.at(i).toElement();
            for (const QString &name : names) {
                if (style.attribute("draw:name") == result.property(shape, property))
                    values << style.attribute(name);
            }
        }
        return values.join(' ');
    };
    const QList<QDomElement> frames = result.all("draw:frame");
    const QStringList colors{"draw:style", "draw:start-color", "draw:end-color"}, opacities{"draw:style", "draw:start", "draw:end"};
    QCOMPARE(attributes(frames[0], "draw:fill-gradient-name", colors), QString("linear #ff0000 #0000ff"));
    // Blue has an alpha of 40% and red has none, so the opacity runs from 100% to 40% in step with
    // the colours.
    QCOMPARE(attributes(frames[0], "draw:opacity-name", opacities), QString("linear 100% 40%"));
    QCOMPARE(attributes(frames[1], "draw:fill-gradient-name", colors), QString("axial #0000ff #ff0000")); // from the middle to the edges
    QCOMPARE(attributes(frames[1], "draw:opacity-name", opacities), QString("axial 40% 100%"));
    // A stroke has a single colour in ODF. Of blue, red and blue it must be red, the stop in the
    // middle.
    QCOMPARE(result.property(frames[2], "svg:stroke-color"), QString("#ff0000"));
}

// The same 46% must go to different properties: a picture has an opacity of its own, while a shape
// filled with the picture has that of its fill. The alpha of the line, 40%, must not be mixed up
// with it.
void DrawingMLReaderTest::transparency()
{
    const QByteArray faint = "<a:blip r:embed=\"rId1\"><a:alphaModFix amt=\"46000\"/></a:blip>";
    const QByteArray line = "<a:ln><a:solidFill><a:srgbClr val=\"0000FF\"><a:alpha val=\"40000\"/></a:srgbClr></a:solidFill></a:ln>";
    // clang-format off
    const Result result = convert(Package{pic(faint) + "<p:sp><p:spPr><a:blipFill>" + faint + "</a:blipFill>" + line + "</p:spPr></p:sp>", "p:sld",
                                          {{"media/image1.png", picture()}}});
    // clang-format on
    const QList<QDomElement> frames = result.all("draw:frame");
    QCOMPARE(result.property(frames[0], "draw:image-opacity"), QString("46%"));
    QCOMPARE(result.property(frames[1], "draw:opacity"), QString("46%"));
    QCOMPARE(result.property(frames[1], "svg:stroke-opacity"), QString("40%"));
}

void DrawingMLReaderTest::pictures()
{
    const QByteArray blip = "<a:blip r:embed=\"rId1\"/>", crop = "<a:srcRect l=\"10000\" r=\"10000\"/>";
    // The rId9 leads to an address outside the package, rId2 to a part that isn't a picture, and
    // rId7 to nothing.
    const QByteArray linked = "<a:blip r:link=\"rId9\"/>", broken = "<a:blip r:embed=\"rId2\"/>", missing = "<a:blip r:embed=\"rId7\"/>";
    const Result result = convert(Package{pic(blip, crop) + pic(blip, crop) + pic(linked, crop) + pic(broken, crop) + pic(missing),
                                          "p:sld",
                                          {{"media/image1.png", picture()}, {"media/image2.png", "no picture"}}});
    QCOMPARE(result.error, QString());
    QStringList shown;
    for (const QDomElement &image : result.all("draw:image"))
        shown << image.attribute("xlink:href");
    const QString cropped = "Pictures/image1_cropped_80_50.png";
    // Five pictures give four images. Equal crops share one file, the link stays a link with its
    // %20, the unreadable part is passed on uncropped, and the one without a part is left out.
    QCOMPARE(shown, QStringList({cropped, cropped, "http://example.org/a%20b", "Pictures/image2.png"}));
    const QImage image = QImage::fromData(result.files.value(cropped));
    // Ten percent off the left and the right leave 80 of the 100 columns.
    QCOMPARE(image.size(), QSize(80, 50));
    // The first column that is left was column 10, and row 7 is still row 7.
    QCOMPARE(image.pixel(0, 7), qRgb(10, 7, 0));
    QCOMPARE(result.first("svg:desc").text(), QString("D"));
    // A file of the package must be listed in the manifest too, also when the filter made it.
    QVERIFY(result.files.value("META-INF/manifest.xml").contains(cropped.toLatin1()));

    // clang-format off
    const Result damaged = convert(Package{pic(blip) + pic("<a:blip r:embed=\"rId2\"/>"), "p:sld",
                                           {{"media/image1.png", picture()}, {"media/image2.png", picture()}}, "media/image1.png"});
    // clang-format on
    QCOMPARE(damaged.error, QString());
    // The part named last in the Package can't be read. This costs one picture and not the whole
    // document.
    QCOMPARE(damaged.all("draw:image").size(), 1);
    // Two dots in the file name must not get in the way when the name of the cropped file is made
    // from it.
    QCOMPARE(convert(Package{pic(blip, crop), "p:sld", {{"media/image1..png", picture()}}}).all("draw:image").size(), 1);

    const Result upsideDown = convert(Package{pic(blip).replace("<a:xfrm ", "<a:xfrm flipV=\"1\" "), "p:sld", {{"media/image1.png", picture()}}});
    // ODF has no vertical flip together with an upright frame here: the frame gets half a turn,
    // and the picture is mirrored horizontally. Together (x, y) becomes (-x, -y) and then (x, -y).
    QCOMPARE(upsideDown.property(upsideDown.first("draw:frame"), "style:mirror"), QString("horizontal"));
    QVERIFY(upsideDown.first("draw:frame").attribute("draw:transform").startsWith("rotate(-3.14"));

    const Result toned = convert(Package{pic("<a:blip r:embed=\"rId1\"><a:duotone><a:prstClr val=\"black\"/><a:srgbClr val=\"FF0000\"/></a:duotone></a:blip>"),
                                         "p:sld",
                                         {{"media/image1.png", picture()}}});
    const QImage red = QImage::fromData(toned.files.value(toned.first("draw:image").attribute("xlink:href")));
    // Neither black nor red has any green, so the 49 of the source must be gone. The lighter pixel
    // must still have more red than the black one at (0, 0).
    QCOMPARE(qGreen(red.pixel(99, 49)), 0);
    QVERIFY(qRed(red.pixel(99, 49)) > qRed(red.pixel(0, 0)));
}

// A picture cut to an ellipse can't be a plain frame, so it becomes a shape with the picture as
// its fill.
void DrawingMLReaderTest::picturesInShapes()
{
    const QByteArray round = pic("<a:blip r:embed=\"rId1\"><a:alphaModFix amt=\"46000\"/></a:blip>").replace("</p:spPr>", "<a:prstGeom prst=\"ellipse\"/></p:spPr>");
    const Result result = convert(Package{round, "p:sld", {{"media/image1.png", picture()}}});
    const QDomElement shape = result.first("draw:custom-shape");
    QCOMPARE(result.property(shape, "draw:fill") + result.property(shape, "draw:opacity"), QString("bitmap46%"));
    // The description of the picture must survive as the first child of the shape.
    QCOMPARE(shape.firstChildElement().text(), QString("D"));
    QVERIFY(result.files.contains("Pictures/image1.png"));

    // What reaches over the edges isn't seen.
    const QByteArray large = "<a:blipFill><a:blip r:embed=\"rId1\"/><a:stretch><a:fillRect l=\"-50000\" r=\"-50000\" t=\"50000\"/></a:stretch></a:blipFill></p:spPr>";
    // The local variable called shape hides the helper, hence the leading colons.
    const Result filled = convert(Package{::shape("ellipse", xfrm("0 0", "9 9")).replace("</p:spPr>", large), "p:sld", {{"media/image1.png", picture()}}});
    const QImage seen = QImage::fromData(filled.files.value("Pictures/image1_cropped_50_100.png"));
    // Half of the 100 columns are seen. The 50 rows fill the lower half, so as many empty ones are
    // added above, which makes 100.
    QCOMPARE(seen.size(), QSize(50, 100));
    QCOMPARE(qAlpha(seen.pixel(0, 49)), 0);
    // Row 50 is the first with the picture in it, and its first column was column 25 of the
    // source.
    QCOMPARE(seen.pixel(0, 50), qRgb(25, 0, 0));

    // The 1800000 are 30 degrees. The constant is copied first, as replace() changes the array it
    // is called on.
    const Result turned = convert(Package{QByteArray(round).replace("<a:xfrm ", "<a:xfrm rot=\"1800000\" "), "p:sld", {{"media/image1.png", picture()}}});
    QVERIFY2(turned.first("draw:frame").hasAttribute("draw:transform"), "what fills a shape would stay upright");
}

/// The drawing stands beside the data, and has all that shapes can have.
void DrawingMLReaderTest::diagrams()
{
    // The string closes the start tag as well, so it has to come last in it.
    const QByteArray namespaces = " xmlns:dgm=\"dgm\" xmlns:dsp=\"dsp\" xmlns:a=\"a\" xmlns:r=\"r\">";
    // The data names its drawing by rId2, which is a relationship of the document and leads to
    // drawing2.xml.
    const QByteArray data = "<dgm:dataModel" + namespaces + "<dgm:pt><dgm:t><a:p><a:r><a:t>one</a:t></a:r></a:p></dgm:t></dgm:pt>"
                                                            "<dsp:dataModelExt relId=\"rId2\"/></dgm:dataModel>";
    // The text has a box and a rotation of its own, apart from those of the shape.
    const QByteArray text = "<dsp:txBody><a:bodyPr/><a:p><a:r><a:t>one</a:t></a:r></a:p></dsp:txBody><dsp:txXfrm rot=\"-5400000\">"
                            "<a:off x=\"100\" y=\"200\"/><a:ext cx=\"50\" cy=\"60\"/></dsp:txXfrm>";
    const auto shape = [](const QByteArray &fill, const QByteArray &more) {
        return "<dsp:sp><dsp:spPr>" + xfrm("90 180", "360000 360000") + "<a:prstGeom prst=\"rect\"/>" + fill + "</dsp:spPr>" + more + "</dsp:sp>";
    };
    const QByteArray drawing = "<dsp:drawing" + namespaces + "<dsp:spTree>"
        + shape("<a:gradFill><a:gsLst><a:gs pos=\"0\"><a:srgbClr val=\"FF0000\"/></a:gs></a:gsLst></a:gradFill>", text)
        + shape("<a:blipFill><a:blip r:embed=\"rId1\"/></a:blipFill>", "") + "</dsp:spTree></dsp:drawing>";
    // In the drawing rId1 is the picture, while the same id in the document means the data. Each
    // part must be read with its own relationships.
    const QByteArray pictures = "<Relationships><Relationship Id=\"rId1\" Type=\"t\" Target=\"media/image3.png\"/></Relationships>";
    const QByteArray body = "<a:graphic><a:graphicData><dgm:relIds xmlns:dgm=\"dgm\" r:dm=\"rId1\"/></a:graphicData></a:graphic>";
    Package package{body, "w:document", {{"data1.xml", data}, {"drawing2.xml", drawing}, {"_rels/drawing2.xml.rels", pictures}, {"media/image3.png", picture()}}};
    const Result drawn = convert(package);
    QCOMPARE(drawn.error, QString());
    const QList<QDomElement> shapes = drawn.all("draw:custom-shape"); // the first is as large as the frame
    QCOMPARE(shapes.size(), 3);
    QCOMPARE(drawn.property(shapes[1], "draw:fill"), QString("gradient"));
    QCOMPARE(drawn.property(shapes[2], "draw:fill"), QString("bitmap"));
    const QDomElement geometry = shapes[1].firstChildElement("draw:enhanced-geometry");
    // The text box is given relative to the shape: 100 - 90 and 200 - 180 give 10 and 20, and with
    // a size of 50 by 60 it ends at 60 and 80.
    QCOMPARE(geometry.attribute("draw:text-areas"), QString("10 20 60 80"));
    // The sign changes, as DrawingML counts clockwise and ODF the other way round.
    QCOMPARE(geometry.attribute("draw:text-rotate-angle"), QString("90"));

    package.parts["drawing2.xml"] = "<damaged>";
    const Result listed = convert(package);
    QCOMPARE(listed.error, QString());
    // If the drawing can't be read, the text is taken from the data, so that the words at least
    // are not lost.
    QCOMPARE(listed.first("text:p").text(), QString("one"));
}

void DrawingMLReaderTest::text()
{
    // Holds what must be stepped over as well: an extension list inside the run and an empty
    // alternative between two runs. The negative inset is there to be limited.
    const QByteArray body = "<p:txBody><a:bodyPr anchor=\"ctr\" lIns=\"0\" tIns=\"-9525\"><a:normAutofit fontScale=\"50000\"/></a:bodyPr><a:p>"
                            "<a:pPr algn=\"ctr\"><a:spcBef><a:spcPct val=\"50000\"/></a:spcBef></a:pPr>"
                            "<a:r><a:rPr sz=\"2000\" b=\"1\"><a:solidFill><a:srgbClr val=\"FF0000\"/></a:solidFill><a:hlinkClick r:id=\"rId9\"/></a:rPr>"
                            "<a:t> one </a:t><a:extLst/></a:r><mc:AlternateContent/><a:r><a:t>two</a:t></a:r><a:br/>"
                            "<a:fld type=\"slidenum\"><a:t>3</a:t></a:fld></a:p></p:txBody>";
    const Result result = convert(shape("rect", xfrm("0 0", "360000 360000"), body), "p:sld");
    QCOMPARE(result.error, QString());
    const QDomElement paragraph = result.first("text:p");
    // The line break has no text of its own, and the spaces around the first word must be kept.
    QCOMPARE(paragraph.text(), QString(" one two3"));
    QCOMPARE(result.property(paragraph, "fo:text-align"), QString("center"));
    QCOMPARE(result.property(paragraph, "fo:margin-top"), QString("5pt")); // half of what is left of 20
    const QDomElement link = result.first("text:a");
    QCOMPARE(link.text(), QString(" one "));
    QCOMPARE(link.attribute("xlink:href"), QString("http://example.org/a%20b"));
    // The link stands inside the span, so the style of the run is looked up at its parent.
    const QDomElement span = link.parentNode().toElement();
    // The 20pt of the run are scaled by the 50% of the autofit.
    QCOMPARE(result.property(span, "fo:font-size"), QString("10pt"));
    QCOMPARE(result.property(span, "fo:color"), QString("#ff0000"));
    QCOMPARE(result.all("text:page-number").size(), 1);
    const QDomElement frame = result.first("draw:frame");
    QCOMPARE(result.property(frame, "draw:textarea-vertical-align"), QString("middle"));
    QCOMPARE(result.property(frame, "fo:padding-left"), QString("0.000cm"));
    // Padding can't be negative, so -9525 becomes 0. The right inset isn't given and has its
    // default of 0.254 cm.
    QCOMPARE(result.property(frame, "fo:padding-top"), QString("0.000cm"));
    QCOMPARE(result.property(frame, "fo:padding-right"), QString("0.254cm"));
}

/// Of them only the line is seen.
void DrawingMLReaderTest::fontsOfOtherScripts()
{
    // One run names three fonts. Each must land in the property for its script, or Latin letters
    // would get the Asian font.
    const QByteArray body = "<p:txBody><a:p><a:r><a:rPr><a:latin typeface=\"A\"/><a:ea typeface=\"B\"/><a:cs typeface=\"C\"/></a:rPr><a:t>x</a:t></a:r></a:p></p:txBody>";
    const Result result = convert(shape("rect", xfrm("0 0", "9 9"), body), "p:sld");
    const QDomElement span = result.first("text:span");
    QCOMPARE(result.property(span, "fo:font-family"), QString("A"));
    QCOMPARE(result.property(span, "style:font-family-asian"), QString("B"));
    QCOMPARE(result.property(span, "style:font-family-complex"), QString("C"));
}

/// Only with its frame can text be turned; a shape may turn its text alone.
void DrawingMLReaderTest::textThatRunsUp()
{
    // The left inset is 1 cm, which differs from the default and can be followed when the frame is
    // turned.
    const auto text = [](const char *direction) { return QByteArray("<p:txBody><a:bodyPr lIns=\"360000\" vert=\"") + direction + "\"/><a:p><a:r><a:t>x</a:t></a:r></a:p></p:txBody>"; };
    const QByteArray place = xfrm("0 0", "720000 360000");
    const Result up = convert(shape("rect", place, text("vert270")), "p:sld"), level = convert(shape("rect", place, text("horz")), "p:sld");
    const QDomElement turned = up.first("draw:frame"), usual = level.first("draw:frame");
    // A rotation of 270 degrees is 4.71 in radians.
    QVERIFY(turned.attribute("draw:transform").startsWith("rotate(-4.71"));
    // The turned frame must cover the same place, so its width and height are swapped before it is
    // turned.
    QCOMPARE(turned.attribute("svg:width") + turned.attribute("svg:height"), usual.attribute("svg:height") + usual.attribute("svg:width"));
    // The top edge of the frame ends on the left of the page, so the left inset becomes the
    // padding at the top.
    QCOMPARE(up.property(turned, "fo:padding-top"), level.property(usual, "fo:padding-left"));
    // Here the shape stays upright and the text alone gets the angle. A quarter turn clockwise is
    // -90 in ODF.
    QCOMPARE(convert(shape("ellipse", "", text("vert")), "p:sld").first("draw:enhanced-geometry").attribute("draw:text-rotate-angle"), QString("-90"));
}

// Letters without a fill show just their outline, which takes the colour of the line. As soon as
// there is a fill, the letters have its colour and no outline.
void DrawingMLReaderTest::hollowLetters()
{
    const QByteArray line = "<a:ln><a:solidFill><a:srgbClr val=\"00FF00\"/></a:solidFill></a:ln>", red = "<a:solidFill><a:srgbClr val=\"FF0000\"/></a:solidFill>";
    const auto run = [&](const QByteArray &fill) { return "<a:r><a:rPr>" + line + fill + "</a:rPr><a:t>x</a:t></a:r>"; };
    const Result result = convert(shape("rect", "", "<p:txBody><a:bodyPr/><a:p>" + run("<a:noFill/>") + run(red) + "</a:p></p:txBody>"), "p:sld");
    QStringList looks;
    for (const QDomElement &span : result.all("text:span"))
        looks << result.property(span, "style:text-outline") + result.property(span, "fo:color");
    QCOMPARE(looks, QStringList({"true#00ff00", "#ff0000"}));
}

void DrawingMLReaderTest::datesAndTimes()
{
    QByteArray fields;
    for (const char *kind : {"datetime1", "datetime9", "datetime12"})
        fields += QByteArray("<a:fld type=\"") + kind + "\"><a:t>1/2/2020 3:04:05 PM</a:t></a:fld>";
    // The three kinds of field share one stored text, so the kind must decide which part of it is
    // used.
    const Result result = convert(shape("rect", "", "<p:txBody><a:bodyPr/><a:p>" + fields + "</a:p></p:txBody>"), "p:sld");
    QStringList names;
    for (const QDomElement &span : result.all("text:span"))
        names << span.firstChildElement().tagName();
    // The first field is a date. The second is a date, a space and a time, in three spans. The
    // third is a time.
    QCOMPARE(names, QStringList({"text:date", "text:date", "text:s", "text:time", "text:time"}));
    // The time must leave out the date in front of it in the stored text.
    QCOMPARE(result.first("text:time").text(), QString("3:04:05 PM"));
    const QDomElement format = result.first("number:date-style");
    QCOMPARE(result.first("text:date").attribute("style:data-style-name"), format.attribute("style:name"));
    // Day, month and year are empty elements, so the text of the style is just what stands between
    // them. The dots aren't taken from the stored text, which has slashes.
    QCOMPARE(format.text(), QString(".."));
}

void DrawingMLReaderTest::lists()
{
    // The properties start with attributes and also hold the end of the start tag and the
    // children, so a bullet can be passed along with its level.
    const auto paragraph = [](const char *properties, const char *text) {
        return QByteArray("<a:p><a:pPr ") + properties + "</a:pPr><a:r><a:t>" + text + "</a:t></a:r></a:p>";
    };
    const QByteArray number = "lvl=\"0\"><a:buAutoNum type=\"arabicPeriod\"/>", bullet = "lvl=\"1\"><a:buChar char=\"-\"/>";
    const QByteArray body = "<p:txBody><a:bodyPr/>" + paragraph(number, "1") + paragraph(number, "2") + paragraph(bullet, "a") + "<a:p/>"
        + paragraph(number, "3") + "<a:p><a:pPr lvl=\"0\"><a:buAutoNum type=\"alphaUcParenR\"/></a:pPr><a:r><a:rPr><a:solidFill><a:srgbClr val=\"FF0000\"/>"
                                   "</a:solidFill></a:rPr><a:t>A</a:t></a:r></a:p></p:txBody>";
    const Result result = convert(shape("rect", "", body), "p:sld");
    QCOMPARE(result.error, QString());

    // One list for the first two, a nested one, one for the empty line, one that goes on counting, and one of letters.
    QList<QDomElement> outer;
    for (QDomElement list = result.first("draw:text-box").firstChildElement(); !list.isNull(); list = list.nextSiblingElement())
        outer << list;
    // The indexes below depend on this size, and a failure here leaves the slot before they are
    // used.
    QCOMPARE(outer.size(), 5);
    QCOMPARE(outer[0].elementsByTagName("text:p").size(), 2);
    // A bullet on the second level needs a list within the outer one, even without a paragraph on
    // the first level.
    QCOMPARE(outer[1].elementsByTagName("text:list").size(), 1);
    // The numbers go on after the bullet and the empty line, by a reference to the first list.
    QCOMPARE(outer[3].attribute("text:continue-list"), outer[0].attribute("xml:id"));
    QVERIFY(!outer[3].firstChildElement().hasAttribute("text:start-value")); // some readers add it to that of the style
    // Letters after numbers are a new list and must start again.
    QVERIFY(!outer[4].hasAttribute("text:continue-list"));
    QVERIFY(!outer[4].firstChildElement().hasAttribute("text:start-value"));
    // The styles are found by the names the lists use. The count of 3 is in the style, for readers
    // that don't follow the reference.
    for (const QDomElement &style : result.all("text:list-style")) {
        if (style.attribute("style:name") == outer[3].attribute("text:style-name"))
            QCOMPARE(style.firstChildElement().attribute("text:start-value"), QString("3"));
        if (style.attribute("style:name") == outer[4].attribute("text:style-name")) // labels look like the text behind them
            QCOMPARE(style.firstChildElement().firstChildElement("style:text-properties").attribute("fo:color"), QString("#ff0000"));
    }
    // A missing attribute reads as an empty string. Without this check the comparison with
    // text:continue-list would also hold if both were missing.
    QVERIFY(!outer[0].attribute("xml:id").isEmpty());
    QVERIFY(!outer[0].attribute("text:style-name").isEmpty());
}

// The rows hold extreme or broken values, with the status to expect: odd values in readable markup
// are put up with, while broken markup is refused.
void DrawingMLReaderTest::refusesOrSurvives_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<int>("status");

    const auto leveled = [](const char *level) {
        return shape("rect", "", QByteArray("<p:txBody><a:bodyPr/><a:p><a:pPr lvl=\"") + level + "\"/><a:r><a:t>x</a:t></a:r></a:p></p:txBody>");
    };
    // A level is the depth of nested lists, so this number must be limited before lists are opened
    // for it. refusesOrSurvives() checks how many come out.
    QTest::newRow("endless level") << leveled("2000000000") << int(VyFilter::StatusOk);
    QTest::newRow("negative level") << leveled("-5") << int(VyFilter::StatusOk);
    // The groups are 100000 deep and not closed. A reader that followed them without a limit would
    // use up its stack before it could refuse them.
    QTest::newRow("nested groups") << QByteArray("<p:grpSp>").repeated(100000) << int(VyFilter::StatusWrongElement);
    // The negative crop adds 10000 widths on the left. An image of that size would be over a
    // million pixels wide.
    QTest::newRow("huge crop") << pic("<a:blip r:embed=\"rId1\"/>", "<a:srcRect l=\"-1000000000\"/>") << int(VyFilter::StatusOk);
    // The entities become a quotation mark, brackets and an element x once they are read, so they
    // must be escaped again when written. The %1 would be taken for a placeholder if the value
    // went through arg().
    QTest::newRow("markup in an adjust value")
        << shape("roundRect\"><a:avLst><a:gd name=\"adj\" fmla=\"&quot;/&gt;&lt;x&gt;%1\"/></a:avLst></a:prstGeom><a:foo bar=\"", "")
        << int(VyFilter::StatusOk);
    // The offset is the largest number of 64 bits, so adding a width to it would overflow, and the
    // height doesn't fit into 32 bits.
    QTest::newRow("far away") << shape("ellipse", xfrm("9223372036854775807 0", "2147483647 99999999999", "rot=\"7\"")) << int(VyFilter::StatusOk);
    // Positions are whole numbers, and a fraction is refused instead of being rounded.
    QTest::newRow("no number") << shape("rect", xfrm("1.5 0", "1 1")) << int(VyFilter::StatusWrongElement);
    QTest::newRow("cut off") << QByteArray("<p:sp><p:spPr>") << int(VyFilter::StatusWrongElement);
    // An empty list has no first or last stop to take a colour from.
    QTest::newRow("gradient without stops")
        << QByteArray("<p:sp><p:spPr><a:gradFill><a:gsLst/></a:gradFill></p:spPr></p:sp>") << int(VyFilter::StatusOk);
}

void DrawingMLReaderTest::refusesOrSurvives()
{
    QFETCH(QByteArray, markup);
    QFETCH(int, status);
    // The picture is there for the huge crop; the other rows don't refer to it.
    const Result result = convert(Package{markup, "p:sld", {{"media/image1.png", picture()}}});
    QCOMPARE(result.status, status);
    QCOMPARE(result.error.isEmpty(), status == VyFilter::StatusOk); // also when the document is not well-formed
    // An element x could come just from the adjust value, if its text were written as markup.
    QVERIFY(result.all("x").isEmpty());
    QVERIFY(result.all("text:list").size() < 100);
}

// The rows reach the writing of a picture on different ways: as a picture, inside a group, as a
// filling, as a bullet, and twice from VML. The failure has to be passed up on each of them.
void DrawingMLReaderTest::fullDisk_data()
{
    QTest::addColumn<QByteArray>("root");
    QTest::addColumn<QByteArray>("markup");

    const QByteArray blip = "<a:blip r:embed=\"rId1\"/>";
    QTest::newRow("picture") << QByteArray("p:sld") << pic(blip);
    QTest::newRow("picture in a group") << QByteArray("p:sld") << group("", pic(blip));
    QTest::newRow("filling") << QByteArray("p:sld") << QByteArray("<p:sp><p:spPr><a:blipFill>" + blip + "</a:blipFill></p:spPr></p:sp>");
    QTest::newRow("bullet") << QByteArray("p:sld")
                            << shape("rect", "", "<p:txBody><a:p><a:pPr><a:buBlip>" + blip + "</a:buBlip></a:pPr></a:p></p:txBody>");
    QTest::newRow("older picture") << QByteArray("w:document") << QByteArray("<w:pict><v:shape><v:imagedata r:id=\"rId1\"/></v:shape></w:pict>");
    QTest::newRow("older filling") << QByteArray("w:document") << QByteArray("<w:pict><v:rect><v:fill r:id=\"rId1\"/></v:rect></w:pict>");
}

/// The document isn't to blame for it.
void DrawingMLReaderTest::fullDisk()
{
    QFETCH(QByteArray, root);
    QFETCH(QByteArray, markup);
    Package package{markup, root.constData(), {{"media/image1.png", picture()}}};
    // The markup must first work with room on the disk, so that the failure below can come just
    // from the full disk.
    QCOMPARE(convert(package).status, int(VyFilter::StatusOk));
    package.isDiskFull = true;
    const Result result = convert(package);
    // A picture that can't be read is skipped, but one that can't be written must stop the
    // conversion with a status of its own.
    QCOMPARE(result.status, int(VyFilter::StatusWriteFailed));
    QCOMPARE(result.error, QString());
}

// Makes the main() that runs the slots. The generated file has to be included behind the class, as
// Q_OBJECT stands in a source file and not in a header.
QTEST_MAIN(DrawingMLReaderTest)
#include "DrawingMLReaderTest.moc"
