// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDrawing.h"
#include "VmlValues.h"

#include <QBuffer>
#include <QImage>
#include <QtTest>

using namespace TestDrawing;
using namespace REVAZIV;

// Tests the reading of VML at two levels. Paths and formulas are given straight to the functions
// in Vml and compared as text; the other tests convert a small w:pict and look at elements, styles
// and files of the result. The _data functions supply rows for the test of the same name. The
// expected positions and sizes follow from a few fixed boxes, so a changed box means working out
// the rows that use it again.
class VmlReaderTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // QtTest runs the private slots as tests, and calls one that ends in _data for the rows of its
    // namesake. A new test has to be declared here to run.
    void path_data();
    void path();
    void formula_data();
    void formula();
    void shapes_data();
    void shapes();
    void textInShapeOfType();
    void croppedPicture();
    void arrows();
    void gradients_data();
    void gradients();
    void hostileTexts();
};

void VmlReaderTest::path_data()
{
    QTest::addColumn<QString>("vml");
    QTest::addColumn<QString>("odf");

    QTest::newRow("several points") << "m0,0l21600,0,21600,21600,0,21600xe" << " M 0 0 L 21600 0 21600 21600 0 21600 Z N";
    // Covers values missing before a comma, after one and altogether. The relative "r" starts from
    // 0 21600, so its 21600 and nothing make 21600 21600.
    QTest::newRow("left out is 0") << "m,l,21600r21600,l21600,xe" << " M 0 0 L 0 21600 L 21600 21600 L 21600 0 Z N";
    // A reference or a minus sign starts a new value without any separator.
    QTest::newRow("references") << "m@4@5l#0@11@9-5" << " M ?f4 ?f5 L $0 ?f11 ?f9 -5";
    // Across, a reference and a number need an equation; down, 5 and 5 are added at once to 10.
    QTest::newRow("relative to a reference") << "m@1,5r10,5" << " M ?f1 5 L ?extraFormula1 10";
    QTest::newRow("blanks separate") << "m 10 20 nf ns" << " M 10 20 F S";
    // A lone "q" matches no command and has to vanish without harming what came before.
    QTest::newRow("ends early") << "m0,0 q" << " M 0 0";
    QTest::newRow("arc") << "ar0,0,10,10,0,5,5,0" << " B 0 0 10 10 0 5 5 0";
    QTest::newRow("nothing") << "" << "";
}

void VmlReaderTest::path()
{
    QFETCH(QString, vml);
    QFETCH(QString, odf);
    QString equations;
    QCOMPARE(Vml::enhancedPath(vml, equations), odf);
    // The path must not name an equation that was not written, nor may one be written that the
    // path doesn't use.
    QCOMPARE(equations.count("<draw:equation "), odf.count("extraFormula"));
}

void VmlReaderTest::formula_data()
{
    QTest::addColumn<QString>("vml");
    QTest::addColumn<QString>("odf");

    QTest::newRow("sum") << "sum @0 0 10800" << "?f0+0-10800";
    QTest::newRow("adjust value") << "prod #0 2 1" << "$0*2/1";
    // A missing divisor has to count as 1, since 0 would make the formula a division by zero.
    QTest::newRow("divisor left out") << "prod #0 2" << "$0*2/1";
    QTest::newRow("names") << "val emuWidth2" << "(width/2)";
    // The two arguments change places on the way to ODF.
    QTest::newRow("order of arguments") << "atan2 @1 @2" << "3754936*atan2(?f2,?f1)";
    // An unknown function gives an empty formula instead of passing its text on.
    QTest::newRow("unknown") << "frobnicate 1 2" << "";
}

void VmlReaderTest::formula()
{
    QFETCH(QString, vml);
    QFETCH(QString, odf);
    QCOMPARE(Vml::formula(vml), odf);
}

void VmlReaderTest::shapes_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<QString>("element");
    QTest::addColumn<QStringList>("attributes");

    // Most rows place their shape in this box, 100pt by 50pt with its corner at 20pt, 10pt. Its
    // absolute position leads to the anchor type char; the mirrored line has none and becomes
    // as-char.
    const QByteArray box = "position:absolute;margin-left:20pt;margin-top:10pt;width:100pt;height:50pt";
    QTest::newRow("rectangle") << "<v:rect style=\"" + box + "\"/>" << "draw:rect" << QStringList{"svg:x=20pt", "svg:width=100pt", "text:anchor-type=char"};
    QTest::newRow("ends of lines are decimals") << QByteArray("<v:line style=\"position:absolute\" from=\"-5.4pt,14.7pt\" to=\"460.8pt,14.7pt\"/>") << "draw:line"
                                                << QStringList{"svg:x1=-5.4pt", "svg:y1=14.7pt", "svg:x2=460.8pt", "svg:y2=14.7pt"};
    // Mirroring swaps the x of the two ends, 0 and 10pt, and leaves the y alone.
    QTest::newRow("mirrored line") << QByteArray("<v:line style=\"flip:x\" from=\"0,0\" to=\"10pt,20pt\"/>") << "draw:line"
                                   << QStringList{"svg:x1=10pt", "svg:y1=0pt", "svg:x2=0pt", "text:anchor-type=as-char"};
    // The group's 1000 units span 100pt across: 500 lies 50pt from its left edge, at 70pt, and 250
    // units are 25pt wide. Down the page 1000 units are 50pt.
    QTest::newRow("inside a group") << "<v:group coordsize=\"1000,1000\" style=\"" + box + "\"><v:oval style=\"left:500;top:0;width:250;height:1000\"/></v:group>"
                                    << "draw:ellipse" << QStringList{"svg:x=70pt", "svg:y=10pt", "svg:width=25pt", "svg:height=50pt"};
    // These groups name no coordsize, so 1000 units apply each way and the member is 20pt by 10pt,
    // in the upper left corner.
    const QByteArray corner = "\"><v:rect style=\"left:0;top:0;width:200;height:200\"/></v:group>";
    // The member moves from the left end to the right one: 20pt + 100pt - 20pt is 100pt.
    QTest::newRow("inside a mirrored group") << "<v:group style=\"" + box + ";flip:x" + corner << "draw:rect" << QStringList{"svg:x=100pt", "svg:y=10pt"};
    // Half a turn about the group's centre, 70pt, 35pt, takes the member's corner from 20pt, 10pt
    // to 120pt, 60pt.
    QTest::newRow("inside a turned group") << "<v:group style=\"" + box + ";rotation:180" + corner << "draw:rect"
                                           << QStringList{"draw:transform=rotate(-3.14159) translate(120pt 60pt)"};
    // Zero extents count as 1000 and are not divided by: 500 units are 50pt, so the member starts
    // at 70pt.
    QTest::newRow("group without size inside") << "<v:group coordsize=\"0,0\" style=\"" + box + "\"><v:rect style=\"left:500;width:1000\"/></v:group>"
                                               << "draw:rect" << QStringList{"svg:x=70pt", "svg:width=100pt"};
    // The text area runs from 100 to 300 of 400 units. That is 25pt and 12.5pt in from the box's
    // corner, and 50pt wide.
    QTest::newRow("text inside a diamond") << "<v:shape coordsize=\"400,400\" path=\"m200,l,200,200,400,400,200xe\" style=\"" + box
            + "\"><v:path textboxrect=\"100,100,300,300\"/><v:textbox><w:txbxContent>yes?</w:txbxContent></v:textbox></v:shape>"
                                           << "draw:frame" << QStringList{"svg:x=45pt", "svg:y=22.5pt", "svg:width=50pt"};
    // Here the area depends on formulas: @0 is 100 and @1 is 100 + 200 - 0 = 300. The top is
    // therefore 10pt + 12.5pt, and the width 200 of 400 units, or 50pt.
    QTest::newRow("text inside an arrow, which formulas describe") << "<v:shape coordsize=\"400,400\" path=\"m0,0l400,200,0,400xe\" style=\"" + box
            + "\"><v:formulas><v:f eqn=\"val 100\"/><v:f eqn=\"sum @0 200 0\"/></v:formulas><v:path textboxrect=\"0,@0,200,@1\"/><v:textbox>"
              "<w:txbxContent>yes?</w:txbxContent></v:textbox></v:shape>"
                                                                   << "draw:frame" << QStringList{"svg:x=20pt", "svg:y=22.5pt", "svg:width=50pt"};
    QTest::newRow("dashes") << "<v:rect style=\"" + box + "\"><v:stroke weight=\"2pt\" dashstyle=\"1 1\"/></v:rect>" << "draw:rect" << QStringList{"style draw:stroke=dash"};
    // A weight without a unit is in EMU, 12700 to a point, so 25400 makes 2pt.
    QTest::newRow("line without unit") << "<v:rect style=\"" + box + "\"><v:stroke weight=\"25400\"/></v:rect>" << "draw:rect" << QStringList{"style svg:stroke-width=2pt"};
    // The share applies to the shorter side: .1 of 50pt is 5pt.
    QTest::newRow("rounded") << "<v:roundrect arcsize=\".1\" style=\"" + box + "\"/>" << "draw:rect" << QStringList{"draw:corner-radius=5pt"};
    QTest::newRow("shadow") << "<v:rect style=\"" + box + "\"><v:shadow on=\"t\"/></v:rect>" << "draw:rect" << QStringList{"style draw:shadow=visible"};
    // A colour alone must not switch the shadow on; the row before shows that on="t" does.
    QTest::newRow("colour of a shadow") << "<v:rect style=\"" + box + "\"><v:shadow color=\"gray\"/></v:rect>" << "draw:rect" << QStringList{"style draw:shadow=hidden"};
    // The shape refers to its type as "t" where "#t" is usual, and must still get the type's path.
    QTest::newRow("type without a sign") << QByteArray("<v:shapetype id=\"t\" path=\"m0,0l9,9e\"/><v:shape type=\"t\"/>") << "draw:enhanced-geometry"
                                         << QStringList{"draw:enhanced-path=M 0 0 L 9 9 N"};
    // A quarter turn about the centre, 70pt, 35pt, takes the corner from 20pt, 10pt to 95pt,
    // -15pt. The empty "svg:x=" demands that there is no such attribute, as the transform already
    // holds the position.
    QTest::newRow("turned") << "<v:rect style=\"" + box + ";rotation:90\"/>" << "draw:rect"
                            << QStringList{"draw:transform=rotate(-1.5708) translate(95pt -15pt)", "svg:x="};
}

void VmlReaderTest::shapes()
{
    QFETCH(QByteArray, markup);
    QFETCH(QString, element);
    QFETCH(QStringList, attributes);
    const Result result = convert("<w:pict>" + markup + "</w:pict>");
    QCOMPARE(result.error, QString());
    const QDomElement found = result.first(element);
    for (const QString &attribute : attributes) {
        const QString name = attribute.section('=', 0, 0);
        // A name that starts with "style " is looked up in the element's style, others on the
        // element itself. A missing attribute reads as empty.
        const QString value = name.startsWith("style ") ? result.property(found, name.mid(6)) : found.attribute(name);
        // Everything behind the first "=" is the value, so a value may contain that sign too.
        QCOMPARE(value, attribute.section('=', 1));
    }
}

void VmlReaderTest::textInShapeOfType()
{
    // The type gives three adjust values with the middle one left out, the shape only the first.
    // The formula hands that first value on to the path as ?f0.
    const Result result = convert("<w:pict><v:shapetype id=\"t1\" coordsize=\"21600,21600\" adj=\"5400,,10800\" path=\"m,l@0,21600xe\"><v:formulas>"
                                  "<v:f eqn=\"val #0\"/></v:formulas></v:shapetype><v:shape type=\"#t1\" adj=\"2700\" fillcolor=\"red\" stroked=\"f\" "
                                  "style=\"width:1in;height:36pt\"><v:fill type=\"gradient\" color2=\"fill darken(128)\"/>"
                                  "<v:textbox><w:txbxContent>inside</w:txbxContent></v:textbox></v:shape></w:pict>");
    QCOMPARE(result.error, QString());
    const QDomElement shape = result.first("draw:custom-shape"), geometry = shape.firstChildElement("draw:enhanced-geometry");
    QCOMPARE(shape.text(), QString("inside"));
    QCOMPARE(shape.attribute("svg:width"), QString("72pt"));
    QCOMPARE(geometry.attribute("draw:modifiers"), QString("2700 0 10800")); // the others are the type's
    QCOMPARE(geometry.attribute("draw:enhanced-path"), QString("M 0 0 L ?f0 21600 Z N"));
    QCOMPARE(result.first("draw:equation").attribute("draw:formula"), QString("$0"));
    QCOMPARE(result.property(shape, "draw:fill"), QString("gradient"));
    QCOMPARE(result.property(shape, "draw:auto-grow-height"), QString("false"));
    QCOMPARE(result.property(shape, "draw:stroke"), QString("none"));
    // darken(128) of the red fill: 128 * 255 / 255 is 128, or 80 in hexadecimal. This also shows
    // that "fill" meant the shape's colour and not a default.
    QVERIFY(result.files.value("styles.xml").contains("draw:end-color=\"#800000\""));
}

/// The shares are fractions or 65536ths.
void VmlReaderTest::croppedPicture()
{
    // Of 100 columns the left half goes, which leaves 50. Of 50 rows 6554 / 65536, about a tenth,
    // goes, which leaves 45.
    QImage picture(100, 50, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QBuffer data;
    picture.save(&data, "PNG");
    Package package;
    package.body = "<w:pict><v:shape style=\"width:30pt;height:20pt\"><v:imagedata r:id=\"rId1\" cropleft=\".5\" cropbottom=\"6554f\"/></v:shape></w:pict>";
    package.parts["image1"] = data.data();
    const Result result = convert(package);
    QCOMPARE(QImage::fromData(result.files.value(result.first("draw:image").attribute("xlink:href"))).size(), QSize(50, 45));
}

void VmlReaderTest::arrows()
{
    const Result result = convert("<w:pict><v:line from=\"0,0\" to=\"10pt,20pt\"><v:stroke startarrow=\"none\" endarrow=\"block\"/></v:line></w:pict>");
    const QDomElement line = result.first("draw:line");
    // "none" is no arrow the reader knows, so there must be no marker at all rather than one of
    // that name.
    QCOMPARE(result.property(line, "draw:marker-start"), QString());
    // The style only names the marker; its definition has to be in styles.xml as well.
    QVERIFY(result.files.value("styles.xml").contains("<draw:marker draw:name=\"" + result.property(line, "draw:marker-end").toLatin1()));
}

void VmlReaderTest::gradients_data()
{
    QTest::addColumn<QByteArray>("attributes");
    QTest::addColumn<QByteArray>("gradient");

    // The expected text is compared byte by byte, so it has the attributes in the order in which
    // they are written, by name.
    const auto row = [](const char *name, const char *attributes, const char *style, const char *first, const char *last, const char *angle) {
        QTest::newRow(name) << QByteArray(attributes)
                            << QByteArray("draw:angle=\"") + angle + "deg\" draw:end-color=\"" + last + "\" draw:name=\"gradient1\" draw:start-color=\"" + first
                + "\" draw:style=\"" + style + '"';
    };
    constexpr char red[] = "#ff0000", blue[] = "#0000ff";
    // VML's angle 0 is 180 degrees in ODF, and -90 in the next row is 90.
    row("upwards", "", "linear", red, blue, "180");
    row("to the right", "angle=\"-90\"", "linear", red, blue, "90");
    // Focus 100% swaps the two colours and leaves the angle and the linear style as they are.
    row("reversed", "focus=\"100%\"", "linear", blue, red, "180");
    // With no angle given, 50% swaps the colours and -50% below keeps them; both are axial.
    row("first colour at both edges", "focus=\"50%\"", "axial", blue, red, "180");
    row("first colour in the middle", "focus=\"-50%\"", "axial", red, blue, "180");
}

void VmlReaderTest::gradients()
{
    QFETCH(QByteArray, attributes);
    QFETCH(QByteArray, gradient);
    const Result result = convert("<w:pict><v:rect fillcolor=\"red\"><v:fill type=\"gradient\" color2=\"blue\" " + attributes + "/></v:rect></w:pict>");
    const QByteArray styles = result.files.value("styles.xml");
    // On failure the message shows the start of the gradient that was really written.
    QVERIFY2(styles.contains("<draw:gradient " + gradient), styles.mid(styles.indexOf("<draw:gradient"), 200));
}

void VmlReaderTest::hostileTexts()
{
    // Parsed, this holds a quote, the end of a tag, an element and an ampersand: written unescaped
    // it would close its attribute and add an element. The %1 and %2 would be filled in if the
    // text got into a pattern for QString::arg.
    const QByteArray evil = "&quot;/&gt;&lt;evil/&gt;&amp;%1%2";
    const Result result = convert("<w:pict><v:shape adj=\"" + evil + "\" path=\"m" + evil + "\" coordsize=\"" + evil + "\" fillcolor=\"" + evil
                                  + "\" style=\"width:" + evil + ";v-text-anchor:" + evil + "\"><v:formulas><v:f eqn=\"val " + evil
                                  + "\"/></v:formulas><v:stroke joinstyle=\"" + evil + "\"/></v:shape></w:pict>");
    QCOMPARE(result.error, QString());
    // Exactly one shape has to come out, so such values neither drop it nor break it in two.
    QCOMPARE(result.all("draw:custom-shape").size(), 1);
    QVERIFY(result.all("evil").isEmpty());
}

// The class with Q_OBJECT stands in this source file, so its moc output has to be included behind
// it for the test to link.
QTEST_MAIN(VmlReaderTest)
#include "VmlReaderTest.moc"
