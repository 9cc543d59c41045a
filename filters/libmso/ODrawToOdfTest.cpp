// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PresetShapes.h"
#include "TestClient.h"
#include "TestRecords.h"

#include <QDomDocument>
#include <QtTest>

using namespace MSO;
using namespace TestRecords;

// Checks how drawing records of the Office binary format become ODF markup. Most tests build a
// shape from bytes with the helpers of TestRecords, pass it through convert(), which parses it and
// runs ODrawToOdf over it, and look at the element that comes back or at the styles collected
// beside it. A few call the placement or style code directly. Slots ending in _data fill a table
// whose rows the slot of the same name fetches one by one. Properties travel through those tables
// as lists, which QTest can only store once the list type is declared to the meta-type system.
Q_DECLARE_METATYPE(QList<Property>)

class ODrawToOdfTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void writesElements_data();
    void writesElements();
    void placesTurnedShapes_data();
    void placesTurnedShapes();
    void turnsBoxesWithTheirText_data();
    void turnsBoxesWithTheirText();
    void keepsTextsLevel_data();
    void keepsTextsLevel();
    void turnsGroups_data();
    void turnsGroups();
    void linesRunBetweenTheRightCorners_data();
    void linesRunBetweenTheRightCorners();
    void elbowsKeepTheirWay_data();
    void elbowsKeepTheirWay();
    void writesFreeforms_data();
    void writesFreeforms();
    void takesAdjustments_data();
    void takesAdjustments();
    void presetsAreComplete_data();
    void presetsAreComplete();
    void writesStyles_data();
    void writesStyles();
    void writesGradients_data();
    void writesGradients();
    void describesPictures();
    void wordArtKeepsItsFont();
    void hidesWhatIsHidden();
    void changesPictures_data();
    void changesPictures();
    void letsBoxesGrow();
    void keepsTheAlignmentOfTheText();
    void margins_data();
    void margins();

private:
    QDomElement convert(const QByteArray &records);
    QString style(const QDomElement &element, const char *property) const;

    // Shared by the tests of this class, so whatever a test sets on it has to be put back before
    // the next one runs.
    TestClient m_client;
    // The styles of the latest convert(). Each call replaces them, so a style pointer taken from
    // here is good only until the next call, and style() must come after convert().
    std::unique_ptr<VyGenStyles> m_styles;
};

// Wraps the records in a shape container, parses that, writes it below a root element and reads
// the XML back. The result is the first element below the root. If nothing was written it is a
// null element, whose tag and attributes read as empty strings, and tests rely on that to expect
// no output.
QDomElement ODrawToOdfTest::convert(const QByteArray &records)
{
    m_styles = std::make_unique<VyGenStyles>();
    QBuffer buffer;
    VyXmlWriter xml(&buffer);
    Writer out(xml, *m_styles, false);
    // A document needs a single root. Without this one, a shape that writes nothing would leave no
    // document to read.
    xml.startElement("shapes");
    ODrawToOdf(&m_client).processDrawingObject(parsed<OfficeArtSpContainer>(shape(records)), out);
    xml.endElement();
    xml.device();
    QDomDocument document;
    document.setContent(buffer.data());
    return document.documentElement().firstChildElement();
}

// Looks up a property in the graphic style that the element names. A style that can't be found
// gives an empty string, so a comparison fails instead of the test crashing.
QString ODrawToOdfTest::style(const QDomElement &element, const char *property) const
{
    const VyGenStyle *style = m_styles->style(element.attribute("draw:style-name"));
    return style ? style->property(property, VyGenStyle::GraphicType) : QString();
}

void ODrawToOdfTest::writesElements_data()
{
    QTest::addColumn<QByteArray>("records");
    QTest::addColumn<QString>("tag");
    QTest::addColumn<QString>("child");

    const QByteArray anchor = childAnchor(0, 0, 10, 10);
    const QByteArray picture = properties({{0x4104, 1}});
    // The text is UTF-16 in little-endian order with a closing zero. The length is given because
    // the bytes contain zeros, at which a plain C string would end.
    const QByteArray wordArt = properties({{0x00C0, 0, QByteArray("H\0i\0\0\0", 6)}});
    // The record has no content, so the text that writesElements() asks for can't come from it;
    // the record only says that the shape has a text.
    const QByteArray textBox = record(0, 0, 0xF00D, QByteArray());
    QTest::newRow("rectangle") << shapeRecord(1) + anchor << "draw:custom-shape" << "draw:enhanced-geometry";
    QTest::newRow("rectangle that shows a picture") << shapeRecord(1) + picture + anchor << "draw:frame" << "draw:image";
    QTest::newRow("ellipse") << shapeRecord(3) + anchor << "draw:ellipse" << "";
    QTest::newRow("ellipse around a text") << shapeRecord(3) + anchor + textBox << "draw:custom-shape" << "text:p";
    QTest::newRow("line") << shapeRecord(20) + anchor << "draw:line" << "";
    QTest::newRow("connector") << shapeRecord(32) + anchor << "draw:connector" << "";
    QTest::newRow("connector with corners") << shapeRecord(34) + anchor << "draw:polyline" << "";
    QTest::newRow("connector with curves") << shapeRecord(38) + anchor << "draw:path" << "";
    QTest::newRow("picture") << shapeRecord(75) + picture + anchor << "draw:frame" << "draw:image";
    // An empty tag means that no element is expected at all, whereas an empty child after a tag
    // means an element without children.
    QTest::newRow("picture without one") << shapeRecord(75) + anchor << "" << "";
    QTest::newRow("WordArt") << shapeRecord(136) + wordArt + anchor << "draw:custom-shape" << "text:p";
    QTest::newRow("caption of a control") << shapeRecord(201) + anchor + textBox << "draw:frame" << "draw:text-box";
    QTest::newRow("control without caption") << shapeRecord(201) + anchor << "" << "";
    QTest::newRow("text box") << shapeRecord(202) + anchor + textBox << "draw:frame" << "draw:text-box";
    QTest::newRow("unknown") << shapeRecord(17) + anchor << "" << "";
}

void ODrawToOdfTest::writesElements()
{
    QFETCH(QByteArray, records);
    QFETCH(QString, child);
    const QDomElement element = convert(records);
    QTEST(element.tagName(), "tag");
    QCOMPARE(element.firstChildElement().tagName(), child);
    // These two kinds of children exist to hold text, so finding the tag alone isn't enough.
    if (child == "draw:text-box" || child == "text:p")
        QVERIFY(!element.text().isEmpty());
}

void ODrawToOdfTest::placesTurnedShapes_data()
{
    QTest::addColumn<double>("degrees");
    QTest::addColumn<int>("flags");
    QTest::addColumn<QString>("transform");
    QTest::addColumn<QString>("width");

    QTest::newRow("upright") << 0.0 << 0 << "" << "200mm";
    QTest::newRow("a little") << 30.0 << 0 << "translate(-100mm -50mm) rotate(-0.523599) translate(100mm 50mm)" << "200mm";
    // The anchor is 200 by 100 around (100, 50), but for a quarter turn it describes the box as
    // seen after turning. The shape's own box is therefore 100 wide and 200 high: its centre (50,
    // 100) is moved to the origin, turned there, and moved to (100, 50).
    QTest::newRow("a quarter: stored lying") << 90.0 << 0 << "translate(-50mm -100mm) rotate(-1.5708) translate(100mm 50mm)" << "100mm";
    QTest::newRow("to the other side") << -90.0 << 0 << "translate(-50mm -100mm) rotate(1.5708) translate(100mm 50mm)" << "100mm";
    QTest::newRow("mirrored afterwards, as in ODF") << 30.0 << int(FlipH) << "translate(-100mm -50mm) rotate(-0.523599) translate(100mm 50mm)" << "200mm";
    // Two mirrorings equal half a turn, yet the angle is expected to stay as it is. Both flips are
    // left to the attributes of the geometry.
    QTest::newRow("mirrored twice") << 30.0 << int(FlipH | FlipV) << "translate(-100mm -50mm) rotate(-0.523599) translate(100mm 50mm)" << "200mm";
}

void ODrawToOdfTest::placesTurnedShapes()
{
    QFETCH(double, degrees);
    QFETCH(int, flags);
    // Angles are stored as fixed-point numbers with 16 bits of fraction: 30 degrees become 30 *
    // 65536 = 1966080. They count clockwise, so the transform has them in radians with the sign
    // reversed, -0.523599.
    const QDomElement element = convert(shapeRecord(1, 1, flags) + properties({{0x0004, qint64(degrees * 65536)}})
                                        + childAnchor(0, 0, 200, 100));
    QTEST(element.attribute("draw:transform"), "transform");
    QTEST(element.attribute("svg:width"), "width");
    const QDomElement geometry = element.firstChildElement("draw:enhanced-geometry");
    // Comparing with the flag checks both ways: the attribute has to be there for a flipped shape
    // and must not be true for another.
    QCOMPARE(geometry.attribute("draw:mirror-horizontal") == "true", bool(flags & FlipH));
    QCOMPARE(geometry.attribute("draw:mirror-vertical") == "true", bool(flags & FlipV));
}

void ODrawToOdfTest::turnsBoxesWithTheirText_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("flow");
    QTest::addColumn<QString>("transform");

    QTest::newRow("level") << 202 << 0 << "";
    // The shape itself isn't turned here. The direction of the text alone makes the box take a
    // quarter turn, with its sides swapped just as for a stored angle of 90 degrees.
    QTest::newRow("down") << 202 << 1 << "translate(-50mm -100mm) rotate(-1.5708) translate(100mm 50mm)";
    QTest::newRow("up") << 202 << 2 << "translate(-50mm -100mm) rotate(1.5708) translate(100mm 50mm)";
    QTest::newRow("up in a rectangle") << 1 << 2 << "translate(-50mm -100mm) rotate(1.5708) translate(100mm 50mm)";
    // For this type the text direction must leave the outline alone, as turning the shape would
    // show.
    QTest::newRow("not a star") << 12 << 2 << "";
}

void ODrawToOdfTest::turnsBoxesWithTheirText()
{
    QFETCH(int, type);
    QFETCH(int, flow);
    const QDomElement element = convert(shapeRecord(quint16(type)) + properties({{0x0088, flow}}) + childAnchor(0, 0, 200, 100)
                                        + record(0, 0, 0xF00D, QByteArray()));
    QTEST(element.attribute("draw:transform"), "transform");
}

void ODrawToOdfTest::keepsTextsLevel_data()
{
    QTest::addColumn<int>("degrees");
    QTest::addColumn<int>("textFlags");
    QTest::addColumn<QString>("angle");

    // Boolean properties keep many switches in one number. A bit in the upper half says that the
    // matching bit in the lower half is set on purpose; here that is bit 2 in both halves.
    constexpr int rotateText = 0x40004;
    QTest::newRow("shape upright") << 0 << 0 << "";
    // The text would turn with the shape, so it gets another 180 degrees to come out level: 180 +
    // 180 = 360.
    QTest::newRow("shape upside down") << 180 << 0 << "180";
    QTest::newRow("text turned with it") << 180 << rotateText << "";
}

void ODrawToOdfTest::keepsTextsLevel()
{
    QFETCH(int, degrees);
    QFETCH(int, textFlags);
    const QDomElement element = convert(shapeRecord(12) + properties({{0x0004, degrees * 65536}, {0x00BF, textFlags}})
                                        + record(0, 0, 0xF00D, QByteArray()));
    QTEST(element.firstChildElement("draw:enhanced-geometry").attribute("draw:text-rotate-angle"), "angle");
}

void ODrawToOdfTest::turnsGroups_data()
{
    QTest::addColumn<double>("degrees");
    QTest::addColumn<bool>("flipH");
    QTest::addColumn<double>("shapeDegrees");
    QTest::addColumn<QPointF>("center");
    QTest::addColumn<double>("rotation");

    // A group of 200 × 100 at the origin, in its own units of a tenth; the shape lies at its left edge.
    QTest::newRow("upright") << 0.0 << false << 0.0 << QPointF(20, 50) << 0.0;
    // The shape covers (0, 400) to (400, 600) in group units, which is (0, 40) to (40, 60) on the
    // page, with its centre at (20, 50). Half a turn around the group's centre (100, 50) takes
    // that to (180, 50), and the angles add up to 10 + 180 = 190.
    QTest::newRow("half a turn") << 180.0 << false << 10.0 << QPointF(180, 50) << 190.0;
    // A mirror image turns the other way, so the 10 degrees change their sign while the centre
    // moves from 20 to 200 - 20 = 180.
    QTest::newRow("mirrored") << 0.0 << true << 10.0 << QPointF(180, 50) << -10.0;
    // The turn gives 190 degrees and the mirror makes that -190. The comparison is between plain
    // numbers, so 170, though the same direction, would fail.
    QTest::newRow("mirrored and turned") << 180.0 << true << 10.0 << QPointF(20, 50) << -190.0;
}

void ODrawToOdfTest::turnsGroups()
{
    QFETCH(double, degrees);
    QFETCH(bool, flipH);
    QFETCH(double, shapeDegrees);
    QBuffer buffer;
    VyXmlWriter xml(&buffer);
    VyGenStyles styles;
    const Writer page(xml, styles, false);
    // Maps the group's inner coordinates onto its rectangle on the page: 2000 by 1000 units onto
    // 200 by 100, a factor of a tenth each way.
    const Writer inGroup = page.mappedInto(QRectF(0, 0, 200, 100), QRectF(0, 0, 2000, 1000), degrees, flipH, false);
    const Placement place = inGroup.place(QRectF(0, 400, 400, 200), shapeDegrees, false, false);
    QTEST(place.frame.center(), "center");
    QTEST(place.rotation, "rotation");
    QCOMPARE(place.flipH, flipH);
    // Turning by half a circle or mirroring must not change the size, which is only scaled: 400 by
    // 200 becomes 40 by 20.
    QCOMPARE(place.frame.size(), QSizeF(40, 20));

    // A group whose inner rectangle is empty gives no scale, as that would mean dividing by zero.
    // Lengths are then expected to pass unchanged.
    const Writer inEmptyGroup = page.mappedInto(QRectF(0, 0, 200, 100), QRectF(0, 0, 0, 0));
    QCOMPARE(inEmptyGroup.scaledWidth(5), 5.0);
}

void ODrawToOdfTest::linesRunBetweenTheRightCorners_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("flags");
    QTest::addColumn<int>("degrees");
    QTest::addColumn<QString>("line");

    QTest::newRow("line down") << 20 << 0 << 0 << "10mm 20mm 110mm 70mm";
    QTest::newRow("line up") << 20 << int(FlipV) << 0 << "10mm 70mm 110mm 20mm";
    QTest::newRow("connector up") << 32 << int(FlipV) << 0 << "10mm 70mm 110mm 20mm";
    // The order of the ends matters, not just the corners: a connector's start has to stay its
    // start, or arrowheads would change ends.
    QTest::newRow("connector to the left") << 32 << int(FlipH) << 0 << "110mm 20mm 10mm 70mm";
    // The quarter turn takes the line from top right to bottom left, (110, 20) to (10, 70), and
    // the mirror then makes it (10, 20) to (110, 70). Mirroring first would give the same corners
    // with start and end exchanged.
    QTest::newRow("line turned, then mirrored") << 20 << int(FlipH) << 90 << "10mm 20mm 110mm 70mm";
    QTest::newRow("connector turned round") << 32 << 0 << 180 << "110mm 70mm 10mm 20mm";
}

void ODrawToOdfTest::linesRunBetweenTheRightCorners()
{
    QFETCH(int, type);
    QFETCH(int, flags);
    QFETCH(int, degrees);
    const QDomElement line = convert(shapeRecord(type, 1, flags) + properties({{0x0004, degrees * 65536}})
                                     + childAnchor(10, 20, 110, 70));
    QStringList ends;
    for (const char *end : {"svg:x1", "svg:y1", "svg:x2", "svg:y2"})
        ends += line.attribute(end);
    QTEST(ends.join(' '), "line");
}

void ODrawToOdfTest::elbowsKeepTheirWay_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("flags");
    QTest::addColumn<int>("degrees");
    QTest::addColumn<QList<Property>>("bends");
    QTest::addColumn<QString>("points"); // in a box of 100 by 50 millimetres

    QTest::newRow("one bend") << 33 << 0 << 0 << QList<Property>() << "0,0 10000,0 10000,5000";
    // Points are in hundredths of a millimetre, so 10000 by 5000 is the whole box. Without an
    // adjustment the bend is halfway, at 5000.
    QTest::newRow("two bends") << 34 << 0 << 0 << QList<Property>() << "0,0 5000,0 5000,5000 10000,5000";
    // Adjustments count in a grid of 21600 units across the shape: 5400 / 21600 is a quarter, and
    // a quarter of 10000 is 2500.
    QTest::newRow("a bend near the start") << 34 << 0 << 0 << QList<Property>{{0x0147, 5400}} << "0,0 2500,0 2500,5000 10000,5000";
    QTest::newRow("mirrored") << 33 << int(FlipH) << 0 << QList<Property>() << "10000,0 0,0 0,5000";
    // The curve replaces the corner of the single elbow. Its control points are the middles of the
    // two legs, (5000, 0) and (10000, 2500).
    QTest::newRow("one curve") << 37 << 0 << 0 << QList<Property>() << "M0,0 C5000,0 10000,2500 10000,5000";
    // Two curves that meet in the middle of the box, (5000, 2500).
    QTest::newRow("two curves, mirrored") << 38 << int(FlipH) << 0 << QList<Property>() << "M10000,0 C5000,0 5000,2500 5000,2500 C5000,2500 5000,5000 0,5000";
    // The shape's own box is 50 by 100 millimetres, with the bend at half its width. A quarter
    // turn clockwise around the centre makes its level legs upright and puts the start at the top
    // right, so the long middle leg runs across at 2500.
    QTest::newRow("down, across, down") << 34 << 0 << 90 << QList<Property>() << "10000,0 10000,2500 0,2500 0,5000";
}

void ODrawToOdfTest::elbowsKeepTheirWay()
{
    QFETCH(int, type);
    QFETCH(int, flags);
    QFETCH(int, degrees);
    QFETCH(QList<Property>, bends);
    const QDomElement line = convert(shapeRecord(type, 1, flags) + properties(QList<Property>{{0x0004, degrees * 65536}} + bends) + childAnchor(10, 20, 110, 70));
    QCOMPARE(line.attribute("svg:width") + line.attribute("svg:height"), QString("100mm50mm"));
    // A polyline has points and a path has d. The one that is missing reads as empty, so joining
    // the two serves both kinds of rows.
    QTEST(line.attribute("draw:points") + line.attribute("svg:d"), "points");
}

// Builds an array property: the number of elements twice, the size of an element, then the numbers
// in little-endian order, each numberSize bytes long.
static QByteArray array(const QList<int> &numbers, int elementSize, int numberSize)
{
    QByteArray data;
    for (int number : numbers)
        data += le(number, numberSize);
    // An element size of 0xFFF0 is a marker that stands for 4 bytes, two short coordinates. Eight
    // numbers of 4 bytes with elements of 8 make 32 / 8 = 4 points. qMax() keeps a size of 0 from
    // dividing by zero.
    const int elements = data.size() / qMax(1, elementSize == 0xFFF0 ? 4 : elementSize);
    return le(elements, 2) + le(elements, 2) + le(elementSize, 2) + data;
}

void ODrawToOdfTest::writesFreeforms_data()
{
    QTest::addColumn<QByteArray>("vertices");
    QTest::addColumn<QByteArray>("segments");
    QTest::addColumn<QString>("path");

    const QByteArray corners = array({0, 0, 100, 0, 100, 50, 0, 50}, 8, 4);
    // The upper bits of a segment select the command and the lower ones say how often it repeats:
    // 0x4000 moves, 1 draws one line, 0x6001 closes and 0x8000 ends the path.
    QTest::newRow("lines") << corners << array({0x4000, 1, 1, 1, 0x6001, 0x8000}, 2, 2)
                           << "M 0 0 L 100 0 L 100 50 L 0 50 Z N ";
    QTest::newRow("three lines in one segment") << corners << array({0x4000, 3, 0x6001, 0x8000}, 2, 2)
                                                << "M 0 0 L 100 0 L 100 50 L 0 50 Z N ";
    // One curve uses up three points, two for control and one for its end, so the count in 0x2001
    // is 1, not 3.
    QTest::newRow("curve") << corners << array({0x4000, 0x2001}, 2, 2) << "M 0 0 C 100 0 100 50 0 50 ";
    // Short coordinates are read without a sign: 65535 must not become -1.
    QTest::newRow("short coordinates") << array({1, 2, 65535, 4}, 0xFFF0, 2) << array({0x4000, 1}, 2, 2)
                                       << "M 1 2 L 65535 4 ";
    QTest::newRow("quarter of an ellipse, without fill") << corners << array({0x4000, 0xA701, 0xAA00}, 2, 2)
                                                         << "M 0 0 X 100 0 F ";
    // The top bit marks a coordinate as the number of a guide, here guide 1. Guide 0 is (40 + 100)
    // / 2 = 70, and guide 1 is 70 + 5 - 10 = 65, which becomes the x of the second point.
    QTest::newRow("points that guides place") << array({0, 0, qint32(0x80000001), 30}, 8, 4) << array({0x4000, 1}, 2, 2)
                                              << "M 0 0 L 65 30 ";
    // Nine lines are announced but only three points are left after the move, so the path has to
    // stop with the last one.
    QTest::newRow("more segments than points") << corners << array({0x4000, 9}, 2, 2)
                                               << "M 0 0 L 100 0 L 100 50 L 0 50 ";
    QTest::newRow("absurd size of points") << array({0, 0, 0, 0}, 100, 4) << array({0x4000, 1}, 2, 2) << "";
}

void ODrawToOdfTest::writesFreeforms()
{
    QFETCH(QByteArray, vertices);
    QFETCH(QByteArray, segments);
    // The middle between the first adjustment and 100, then that less the left edge and 5 more.
    const QByteArray guides = le(2, 2) + le(2, 2) + le(8, 2) + le(0x2002, 2) + le(0x0147, 2) + le(100, 2) + le(0, 2)
        + le(0xA000, 2) + le(0x0400, 2) + le(5, 2) + le(0x0140, 2);
    // clang-format off
    const QDomElement geometry = convert(shapeRecord(0) + properties({{0x0140, 10},
                                                                      {0x0142, 110},
                                                                      {0x0143, 50},
                                                                      {0x0145, 0, vertices},
                                                                      {0x0146, 0, segments},
                                                                      {0x0147, 40},
                                                                      {0x0156, 0, guides}}))
                                 // clang-format on
                                 .firstChildElement();
    QTEST(geometry.attribute("draw:enhanced-path"), "path");
    // A row that expects no path has no view box to check. Otherwise the box runs from 10 to 110,
    // which gives a width of 100, and its top, which isn't set, counts as 0.
    if (geometry.hasAttribute("draw:enhanced-path"))
        QCOMPARE(geometry.attribute("svg:viewBox"), QString("10 0 100 50"));
}

void ODrawToOdfTest::takesAdjustments_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QList<Property>>("adjustments");
    QTest::addColumn<QString>("modifiers");

    QTest::newRow("none: those of the preset") << 13 << QList<Property>() << "16200 5400";
    // The first value is missing, so the preset's own 16200 has to fill its place; the second
    // would otherwise move forward and be taken for the first.
    QTest::newRow("only the second") << 13 << QList<Property>{{0x0148, 3000}} << "16200 3000";
    QTest::newRow("more than the preset has") << 13 << QList<Property>{{0x0149, 7}} << "16200 5400 7";
    // This preset has one value, so nothing can fill the second place. The third is dropped, since
    // writing it straight after the first would give it the wrong meaning.
    QTest::newRow("a gap ends them") << 7 << QList<Property>{{0x0149, 7}} << "5400";
    // Angles among the adjustments are fixed-point numbers and are written in degrees: -5898240 /
    // 65536 = -90.
    QTest::newRow("arc") << 19 << QList<Property>{{0x0147, -5898240}} << "-90 0";
    // -5931008 / 65536 is -90.5, which has to come out as the whole number -91.
    QTest::newRow("arc with a half degree") << 100 << QList<Property>{{0x0147, -5931008}} << "-91 0";
    // Only the first value of this shape is an angle, 11796480 / 65536 = 180. The second is a
    // length and keeps its units.
    QTest::newRow("block arc") << 95 << QList<Property>{{0x0147, 11796480}} << "180 5400";
    QTest::newRow("circular arrow") << 99 << QList<Property>{{0x0149, 4000}} << "180 0 4000";
}

void ODrawToOdfTest::takesAdjustments()
{
    QFETCH(int, type);
    QFETCH(QList<Property>, adjustments);
    const QDomElement geometry = convert(shapeRecord(type) + properties(adjustments)).firstChildElement();
    QTEST(geometry.attribute("draw:modifiers"), "modifiers");
}

void ODrawToOdfTest::presetsAreComplete_data()
{
    QTest::addColumn<int>("type");
    for (int type = 0; type <= 202; ++type) {
        // Types without a preset get no row, and the rows carry the preset's name so that a
        // failure tells which one is wrong.
        if (presetShape(type))
            QTest::newRow(presetShape(type)->name) << type;
    }
}

// Checks that a preset's geometry hangs together: references in its formulas, text areas, glue
// points, handles or path must lead to an equation or a modifier that exists, and path commands
// must have the right number of parameters.
void ODrawToOdfTest::presetsAreComplete()
{
    QFETCH(int, type);
    const QByteArray textBox = record(0, 0, 0xF00D, QByteArray());
    const QDomElement geometry = convert(shapeRecord(type) + childAnchor(0, 0, 10, 10) + textBox).firstChildElement("draw:enhanced-geometry");
    QSet<QString> known;
    QString texts;
    for (QDomElement child = geometry.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        // Equations are defined by their bare name but referred to with a question mark, so the
        // mark is added before the name is stored.
        if (child.tagName() == "draw:equation")
            known << '?' + child.attribute("draw:name");
        const QDomNamedNodeMap attributes = child.attributes();
        for (int i = 0; i < attributes.size(); ++i)
            texts += ' ' + attributes.item(i).nodeValue();
    }
    const int modifiers = geometry.attribute("draw:modifiers").split(' ', Qt::SkipEmptyParts).size();
    for (int i = 0; i < 8; ++i)
        known << '$' + QString::number(i); // callouts name all eight; those that are missing count as 0
    // Only $0 to $7 count as known, so a preset with more modifiers would need the loop above
    // widened.
    QVERIFY(modifiers <= 8);

    const QString path = geometry.attribute("draw:enhanced-path");
    for (const char *attribute : {"draw:enhanced-path", "draw:text-areas", "draw:glue-points"})
        texts += ' ' + geometry.attribute(attribute);
    // Finds references such as ?f12 and $3. It takes as many digits as there are, so ?f12 isn't
    // mistaken for ?f1.
    QRegularExpressionMatchIterator references = QRegularExpression(R"([?$]f?\d+)").globalMatch(texts);
    while (references.hasNext()) {
        const QString reference = references.next().captured();
        QVERIFY2(known.contains(reference), qPrintable(reference));
    }

    // Each command gets as many numbers as it takes.
    // clang-format off
    const QMap<QString, int> numbers{{"M", 2}, {"L", 2}, {"C", 6}, {"Q", 4}, {"X", 2}, {"Y", 2}, {"U", 6}, {"A", 8},
                                     {"B", 8}, {"W", 8}, {"V", 8}, {"Z", 0}, {"N", 0}, {"F", 0}, {"S", 0}};
    // clang-format on
    const QRegularExpression command(R"(([A-Z])((?: [^A-Z ]+)*))");
    QRegularExpressionMatchIterator commands = command.globalMatch(path);
    // This also fails for a preset that was written without a geometry, as its path is then empty.
    QVERIFY(path.startsWith('M') || path.startsWith('U') || path.startsWith('W') || path.startsWith('B'));
    while (commands.hasNext()) {
        const QRegularExpressionMatch match = commands.next();
        const int count = match.captured(2).split(' ', Qt::SkipEmptyParts).size();
        const int needed = numbers.value(match.captured(1), -1);
        // A command may repeat its parameters, so multiples pass: L with four numbers is two
        // lines. A letter that isn't in the table gives -1 and fails.
        QVERIFY2(needed == 0 ? count == 0 : needed > 0 && count > 0 && count % needed == 0, qPrintable(match.captured()));
    }
}

void ODrawToOdfTest::writesStyles_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QList<Property>>("properties");
    QTest::addColumn<QByteArray>("name");
    QTest::addColumn<QString>("value");

    const QList<Property> none;
    const QList<Property> fitsText{{0x00BF, 0x20002}}, doesNotWrap{{0x0085, 2}};
    QTest::newRow("text wraps") << 1 << none << QByteArray("fo:wrap-option") << "wrap";
    QTest::newRow("text does not wrap") << 1 << doesNotWrap << QByteArray("fo:wrap-option") << "no-wrap";
    QTest::newRow("as high as the text") << 1 << fitsText << QByteArray("draw:auto-grow-height") << "true";
    // The width may follow the text only if the text doesn't wrap, because wrapping needs a fixed
    // width. The next row adds that condition.
    QTest::newRow("not as wide as the text when that wraps") << 1 << fitsText << QByteArray("draw:auto-grow-width") << "false";
    QTest::newRow("as wide as the text") << 1 << fitsText + doesNotWrap << QByteArray("draw:auto-grow-width") << "true";
    QTest::newRow("filled unless told otherwise") << 1 << none << QByteArray("draw:fill") << "solid";
    QTest::newRow("brackets aren't") << 85 << none << QByteArray("draw:fill") << "none";
    QTest::newRow("pictures have no line") << 75 << QList<Property>{{0x4104, 1}} << QByteArray("draw:stroke") << "none";
    QTest::newRow("hairline") << 1 << QList<Property>{{0x01CB, 0}} << QByteArray("draw:stroke") << "none";
    // Style names can't contain spaces, so a space is written as _20_.
    QTest::newRow("dashed") << 1 << QList<Property>{{0x01CE, 6}} << QByteArray("draw:stroke-dash") << "Dash_20_6";
    QTest::newRow("arrow") << 20 << QList<Property>{{0x01D1, 1}} << QByteArray("draw:marker-end") << "msArrowEnd_20_5";
    QTest::newRow("arrow on a thin line") << 20 << QList<Property>{{0x01D1, 1}} << QByteArray("draw:marker-end-width") << "6pt";
    QTest::newRow("colour of the system") << 1 << QList<Property>{{0x0181, 0x10000018}} << QByteArray("draw:fill-color") << "#ffffc0";
    // Colours have red in their lowest byte, so the line is 200 red. The fill refers to the line's
    // colour and darkens it by 128 of 255: 200 * 128 / 255 is about 100, or 0x64.
    QTest::newRow("half as dark as the line") << 1 << QList<Property>{{0x0181, 0x108001F2}, {0x01C0, 0x0000C8}}
                                              << QByteArray("draw:fill-color") << "#640000";
    // Here the reference makes the line's colour paler. Blue stays at 255, while red and green
    // rise from 0 to 255 - 128 = 127, or 0x7f.
    QTest::newRow("half as pale as blue") << 1 << QList<Property>{{0x0181, 0x108002F2}, {0x01C0, 0xFF0000}}
                                          << QByteArray("draw:fill-color") << "#7f7fff";
    QTest::newRow("fades out") << 1 << QList<Property>{{0x0180, 7}, {0x0184, 0x8000}} << QByteArray("draw:opacity-name") << "opacity1";
    QTest::newRow("picture fill") << 1 << QList<Property>{{0x0180, 3}, {0x4186, 1}} << QByteArray("draw:fill-image-name") << "fillImage1";
    // Contrast is a factor with 16 bits of fraction. Below 1 the percentage is the factor less 1:
    // 0x4000 is 0.25, hence -75%.
    QTest::newRow("paler picture") << 75 << QList<Property>{{0x0108, 0x4000}, {0x4104, 1}} << QByteArray("draw:contrast") << "-75%";
    // Above 1 another formula applies, so that the result stays below 100%: 0x20000 is 2, and 1 -
    // 1 / 2 is 50%.
    QTest::newRow("picture with more contrast") << 75 << QList<Property>{{0x0108, 0x20000}, {0x4104, 1}} << QByteArray("draw:contrast") << "50%";
    // Brightness has its full range at 0x8000: 0xFFFFC000 is -16384 as a signed number, and -16384
    // / 32768 is -50%.
    QTest::newRow("darker picture") << 75 << QList<Property>{{0x0109, qint32(0xFFFFC000)}, {0x4104, 1}} << QByteArray("draw:luminance") << "-50%";
    // The crop is a fraction of the picture, here a quarter from the left. The sides come in the
    // order top, right, bottom, left, so it appears last; 50pt is a quarter of 200pt.
    QTest::newRow("cropped picture") << 75 << QList<Property>{{0x0102, 0x4000}, {0x4104, 1}} << QByteArray("fo:clip")
                                     << "rect(0pt, 0pt, 0pt, 50pt)";
}

void ODrawToOdfTest::writesStyles()
{
    QFETCH(int, type);
    QFETCH(QList<Property>, properties);
    QFETCH(QByteArray, name);
    // The function needs its namespace here because the fetched variable of the same name hides
    // it.
    const QDomElement element = convert(shapeRecord(type) + TestRecords::properties(properties) + childAnchor(0, 0, 10, 10));
    const QString value = style(element, name);
    QTEST(value, "value");
    // These properties only hold the name of another style. A name without a style behind it would
    // draw nothing, so the style has to exist as well.
    if (name.endsWith("-dash") || name.endsWith("-end") || name.endsWith("-name"))
        QVERIFY2(m_styles->style(value), "the style that it names");
}

void ODrawToOdfTest::describesPictures()
{
    // Four letters of two bytes and a closing zero of two make the 10 bytes.
    const QByteArray tree = properties({{0x4104, 1}, {0x0381, 0, QByteArray("t\0r\0e\0e\0\0\0", 10)}});
    QCOMPARE(convert(shapeRecord(75) + tree + childAnchor(0, 0, 10, 10)).firstChildElement("svg:desc").text(), "tree");
}

void ODrawToOdfTest::wordArtKeepsItsFont()
{
    // Makes a UTF-16 string with its closing zero, which the extra 2 bytes cover. It counts the
    // bytes of the source, so it works for ASCII text only, where one byte is one character.
    const auto wide = [](const char *text) { return QByteArray(reinterpret_cast<const char *>(QString(text).utf16()), 2 * int(qstrlen(text)) + 2); };
    const QDomElement element = convert(shapeRecord(136) + properties({{0x00C0, 0, wide("Sale")}, {0x00C5, 0, wide("Impact")}}) + childAnchor(0, 0, 10, 10));
    const QDomElement letters = element.firstChildElement("text:p").firstChildElement("text:span");
    QCOMPARE(letters.text(), QString("Sale"));
    QCOMPARE(m_styles->style(letters.attribute("text:style-name"))->property("fo:font-family"), QString("Impact"));
}

void ODrawToOdfTest::hidesWhatIsHidden()
{
    for (const int flags : {0, 0x20002})
        QCOMPARE(convert(shapeRecord(1) + properties({{0x03BF, flags}}) + childAnchor(0, 0, 10, 10)).attribute("draw:display"), QString(flags ? "none" : ""));
}

void ODrawToOdfTest::changesPictures_data()
{
    QTest::addColumn<QByteArray>("shape");
    QTest::addColumn<QColor>("black"); // what becomes of it
    QTest::addColumn<QColor>("white");

    // The pattern has just two colours: its white takes the first colour of the shape, 0x0000FF,
    // which is red as the lowest byte is red, and its black takes the second, blue.
    QTest::newRow("pattern in the colours of the shape")
        << shapeRecord(1) + properties({{0x0180, 1}, {0x0181, 0x0000FF}, {0x0183, 0xFF0000}, {0x4186, 1}}) << QColor(Qt::blue) << QColor(Qt::red);
    QTest::newRow("colour that is not to be seen") << shapeRecord(75) + properties({{0x4104, 1}, {0x0107, 0xFFFFFF}}) << QColor(Qt::black) << QColor(0, 0, 0, 0);
}

void ODrawToOdfTest::changesPictures()
{
    QFETCH(QByteArray, shape);
    // One pixel of each colour: in a monochrome image index 0 is black and index 1 is white unless
    // another colour table is set.
    QImage picture(2, 1, QImage::Format_Mono);
    picture.setPixel(0, 0, 0);
    picture.setPixel(1, 0, 1);
    QBuffer file;
    picture.save(&file, "PNG");
    const auto drawingGroup = parsed<OfficeArtDggContainer>(TestRecords::drawingGroup(storeEntry(blip(0xF01E, 0x6E0, file.data()))));
    m_client.drawingGroup = &drawingGroup;
    // The returned element doesn't matter here; the changed picture is looked up in the client
    // afterwards.
    convert(shape + childAnchor(0, 0, 10, 10));
    // The client outlives this function but the drawing group doesn't. The pointer is cleared
    // before the checks because a failing QTEST returns at once and would leave it dangling for
    // the next test.
    m_client.drawingGroup = nullptr;
    QTEST(m_client.storedPicture.pixelColor(0, 0), "black");
    QTEST(m_client.storedPicture.pixelColor(1, 0), "white");
}

void ODrawToOdfTest::letsBoxesGrow()
{
    constexpr int fitsItsText = 0x20002;
    for (const int flags : {0, fitsItsText}) {
        const QDomElement box = convert(shapeRecord(202) + properties({{0x00BF, flags}}) + childAnchor(0, 0, 10, 10) + record(0, 0, 0xF00D, QByteArray()));
        // A minimum height of 0 lets the box grow with its text. Without the flag the attribute
        // has to be absent.
        QCOMPARE(box.firstChildElement("draw:text-box").attribute("fo:min-height"), QString(flags ? "0mm" : ""));
    }
}

void ODrawToOdfTest::writesGradients_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("degrees");
    QTest::addColumn<int>("focus");
    QTest::addColumn<QString>("gradient");

    QTest::newRow("upwards") << 7 << 0 << 0 << "linear #ff0000 180deg";
    // A focus of 100 puts the first colour at the far end, so the gradient starts with the second
    // one, blue, while its direction stays.
    QTest::newRow("reversed") << 7 << 0 << 100 << "linear #0000ff 180deg";
    QTest::newRow("to the left") << 7 << 90 << 0 << "linear #ff0000 270deg";
    // At a focus of 0, a negative angle gives the same result as the positive one above.
    QTest::newRow("negative angle") << 7 << -90 << 0 << "linear #ff0000 270deg";
    QTest::newRow("first colour at both edges") << 7 << 0 << 50 << "axial #0000ff 180deg";
    QTest::newRow("first colour in the middle") << 7 << 0 << -50 << "axial #ff0000 180deg";
    // Here the sign of the angle does matter: the same focus of -50 starts with red when the angle
    // is 0 but with blue at -90.
    QTest::newRow("negative angle and focus") << 7 << -90 << -50 << "axial #0000ff 270deg";
    QTest::newRow("to a corner of the box") << 5 << 90 << 0 << "linear #0000ff 45deg"; // others would leave most of it plain
    // The gradient runs inwards from all sides, so the stored 90 degrees are not used.
    QTest::newRow("to the middle of the shape") << 6 << 90 << 0 << "rectangular #ff0000 0deg";
}

void ODrawToOdfTest::writesGradients()
{
    QFETCH(int, type);
    QFETCH(int, degrees);
    QFETCH(int, focus);
    // clang-format off
    const QDomElement element = convert(shapeRecord(1) + properties({{0x0180, type},
                                                                     {0x0181, 0x0000FF},
                                                                     {0x0183, 0xFF0000},
                                                                     {0x018B, degrees * 65536},
                                                                     {0x018C, focus}}));
    // clang-format on
    const VyGenStyle *gradient = m_styles->style(style(element, "draw:fill-gradient-name"));
    // Stops the test before the pointer is used if the style names no gradient.
    QVERIFY(gradient);
    const QStringList parts{gradient->attribute("draw:style"), gradient->attribute("draw:start-color"),
                            gradient->attribute("draw:angle")};
    QTEST(parts.join(' '), "gradient");
}

void ODrawToOdfTest::keepsTheAlignmentOfTheText()
{
    VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic");
    style.addProperty("draw:textarea-horizontal-align", "right", VyGenStyle::GraphicType);
    VyGenStyles styles;
    // Without a drawing group, master or shape there are only defaults to go by. They may fill in
    // the vertical alignment, which is still missing, but must not replace the horizontal one that
    // is already set.
    ODrawToOdf(&m_client).fillGraphicProperties(style, ShapeStyle(nullptr, nullptr, nullptr), styles);
    QCOMPARE(style.property("draw:textarea-horizontal-align", VyGenStyle::GraphicType), QString("right"));
    QCOMPARE(style.property("draw:textarea-vertical-align", VyGenStyle::GraphicType), QString("top"));
}

void ODrawToOdfTest::margins_data()
{
    QTest::addColumn<QList<Property>>("properties");
    QTest::addColumn<QString>("left");

    // Bit 3 in both halves: the switch is given, and it is on.
    constexpr qint64 automatic = 0x80008;
    QTest::newRow("automatic for all shapes") << QList<Property>() << "7.2pt";
    // The group asks for automatic margins, but a margin set on the shape itself goes first: 12700
    // units are one point.
    QTest::newRow("the shape's own") << QList<Property>{{0x0081, 12700}} << "1pt";
    // If the shape itself asks for automatic margins, that beats even its own number, and the
    // default of 7.2pt returns.
    QTest::newRow("automatic for this one") << QList<Property>{{0x0081, 12700}, {0x00BF, automatic}} << "7.2pt";
}

void ODrawToOdfTest::margins()
{
    QFETCH(QList<Property>, properties);
    // The switch is set among the defaults of the whole drawing group, so the first row gets it
    // without a property of its own.
    const auto group = parsed<OfficeArtDggContainer>(drawingGroup(QByteArray(), TestRecords::properties({{0x00BF, 0x80008}})));
    const auto box = parsed<OfficeArtSpContainer>(shape(shapeRecord(202) + TestRecords::properties(properties)));
    VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic");
    VyGenStyles styles;
    ODrawToOdf(&m_client).fillGraphicProperties(style, ShapeStyle(&group, nullptr, &box), styles);
    QTEST(style.property("fo:padding-left", VyGenStyle::GraphicType), "left");
}

// Runs the tests without a GUI application; QImage and QColor work without one.
QTEST_GUILESS_MAIN(ODrawToOdfTest)
#include "ODrawToOdfTest.moc"
