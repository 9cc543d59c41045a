// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestShapes.h"
#include "VyMarkupShape.h"

#include <QtTest>

using namespace TestShapes;

namespace
{
// Checks that drawings survive being read, moved, edited and saved as ODF. Most tests fill a
// Package with snippets of styles, drawings and files, have Shapes read it, change one of the
// shapes and look for fragments in what saved() returns. Package and Shapes are helpers from
// TestShapes; richPackage is the larger example that several tests share. Tests with a table get
// their rows from the slot of the same name that ends in `_data`. This comparison takes in styles,
// fonts and files besides the drawings, so that a second saving can be compared with the first as
// a whole.
bool operator==(const Package &a, const Package &b)
{
    return a.drawings == b.drawings && a.commonStyles == b.commonStyles && a.automaticStyles == b.automaticStyles
        && a.fonts == b.fonts && a.files == b.files;
}

// Fragments can be searched for more easily without the declarations that saving adds to elements:
// what remains of a rect with ` xmlns:draw="..."` is the plain rect that stands in the tests.
QByteArray withoutNamespaces(QByteArray markup)
{
    return QString(markup).remove(QRegularExpression(" xmlns:\\w+=\"[^\"]*\"")).toUtf8();
}

// The parts follow one another as the members of Package do. Some of them nobody needs, such as
// the style "unused", the file Pictures/unused.png and the following style "Other", which is not
// defined; nothingIsLost() looks whether they stay out. Others are reached only by a chain: the
// rect names gr1, that names Base, and Base names the gradient and the marker.
const Package richPackage{// common
                          // clang-format off
    "<style:default-style style:family=\"graphic\"><style:graphic-properties "
    "draw:shadow=\"hidden\"/><style:text-properties fo:color=\"#010203\"/></style:default-style>"
    "<style:style style:name=\"Base\" style:family=\"graphic\" "
    "style:next-style-name=\"Other\"><style:graphic-properties draw:fill-gradient-name=\"Blue\" "
    "draw:marker-end=\"Arrow\"/></style:style>"
    "<draw:gradient draw:name=\"Blue\" draw:style=\"linear\" draw:start-color=\"#0000ff\"/>"
    "<draw:marker draw:name=\"Arrow\" svg:viewBox=\"0 0 2 3\" svg:d=\"M1 0L0 3h2z\"/>"
    "<draw:fill-image draw:name=\"Wood\" xlink:href=\"Pictures/wood.png\"/>",
    // automatic
    "<style:style style:name=\"gr1\" style:family=\"graphic\" "
    "style:parent-style-name=\"Base\"><style:graphic-properties draw:fill-image-name=\"Wood\"/></style:style>"
    "<style:style style:name=\"P1\" style:family=\"paragraph\"><style:text-properties "
    "style:font-name=\"Deja\"/></style:style>"
    "<style:style style:name=\"unused\" style:family=\"paragraph\"/>",
    // fonts
    "<style:font-face style:name=\"Deja\" svg:font-family=\"'DejaVu Sans'\"/>",
    // drawings
    "<draw:frame draw:name=\"picture\" svg:x=\"1cm\" svg:y=\"2cm\" svg:width=\"3cm\" svg:height=\"4cm\" "
    "table:end-x=\"5pt\"><draw:image xlink:href=\"Pictures/a.png\"/></draw:frame>"
    "<draw:frame svg:x=\"1cm\" svg:y=\"2cm\"><draw:object xlink:href=\"./Object 1\"/><draw:image "
    "xlink:href=\"./ObjectReplacements/Object 1\"/></draw:frame>"
    "<draw:a xlink:href=\"https://example.org/\"><draw:rect draw:style-name=\"gr1\" draw:text-style-name=\"P1\" "
    "svg:x=\"0cm\" svg:y=\"0cm\" svg:width=\"1cm\" svg:height=\"1cm\"><text:p text:style-name=\"P1\"> a "
    "<text:s/>b</text:p></draw:rect></draw:a>"
    "<draw:g draw:style-name=\"gr1\"><draw:line svg:x1=\"1cm\" svg:y1=\"1cm\" svg:x2=\"3cm\" "
    "svg:y2=\"1cm\"/><draw:g><draw:ellipse svg:x=\"2cm\" svg:y=\"2cm\" svg:width=\"1cm\" "
    "svg:height=\"2cm\"/></draw:g></draw:g>",
    {{"Pictures/a.png", "picture"}, {"Pictures/wood.png", "wood"}, {"Pictures/unused.png", "unused"},
        {"Object 1/content.xml", "<chart/>"}, {"Object 1/Pictures/a.png", "picture"},
        {"ObjectReplacements/Object 1", "replacement"}}};
// clang-format on
}

/// What files say of drawings stays, whatever becomes of them.
class VyMarkupShapeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void nothingIsLost();
    void savingAgainChangesNothing();
    void stylesThatNameEachOther();
    void chartsWithoutBox();
    void defaultsOfTheDocument();
    void documentsInOneDocument();
    void reservedNames();
    void encodedLinks();
    // Qt Test calls this slot first and then runs geometry() once for each row that it has added.
    void geometry_data();
    void geometry();
    void connectorsFollow_data();
    void connectorsFollow();
    void connectorsInGroups();
    void boxOfTheShape_data();
    void boxOfTheShape();
    void clicks_data();
    void clicks();
    void textsAndDetoursStandOut();
    void onlyDrawingsBecomeShapes();
    void pagesKeepWhatIsNoShape_data();
    void pagesKeepWhatIsNoShape();
    void texts_data();
    void texts();
    void firstWordsLookAsTheShapeSays();
    void anyTyping();
    void pictureFiles();
    void boxesGrowWithTheirText();
};

// Saves the rich package without touching a shape and looks for its pieces one by one, since names
// of styles change on the way and the whole cannot be compared as text.
void VyMarkupShapeTest::nothingIsLost()
{
    const Package saved = Shapes(richPackage).saved();
    const QByteArray drawings = withoutNamespaces(saved.drawings);

    // Among them are an attribute that belongs to tables, a link around a drawing, blanks at the
    // start of a text and a shape in a group within a group.
    for (const char *part :
         {"draw:name=\"picture\"", "svg:x=\"1cm\"", "table:end-x=\"5pt\"", "xlink:href=\"Pictures/a.png\"",
          "xlink:href=\"./Object 1\"", "xlink:href=\"./ObjectReplacements/Object 1\"",
          "<draw:a xlink:href=\"https://example.org/\">", "> a <text:s/>b<", "svg:x2=\"3cm\"", "<draw:ellipse"})
        QVERIFY2(drawings.contains(part), part);

    // Compares the whole map, so a file too many fails as well as one too few. The files of the
    // embedded object and its replacement picture have to be there, too.
    Files files = richPackage.files;
    files.remove("Pictures/unused.png");
    QCOMPARE(saved.files, files);

    const QByteArray common = withoutNamespaces(saved.commonStyles);
    // Saved styles get new names; what they were called before stays readable as the display name.
    for (const char *part : {"<draw:gradient", "<draw:marker", "<draw:fill-image", "draw:display-name=\"Blue\"",
                             "style:display-name=\"Base\"", "draw:shadow=\"hidden\""})
        QVERIFY2(common.contains(part), common);
    // It names a style that the package does not define, so it would lead nowhere.
    QVERIFY(!common.contains("next-style-name"));
    QVERIFY(saved.fonts.contains("DejaVu Sans"));
    QVERIFY(!saved.automaticStyles.contains("unused"));

    // Every name that is used is defined.
    const QString all = saved.drawings + saved.commonStyles + saved.automaticStyles + saved.fonts;
    // The new names are a K and twelve hexadecimal digits. They are gathered from definitions and
    // uses alike, and a use without a definition finds no match below.
    auto names = QRegularExpression("\"(K[0-9a-f]{12})\"").globalMatch(all);
    // Without this the loop could pass by finding no names at all.
    QVERIFY(names.hasNext());
    while (names.hasNext()) {
        const QString name = names.next().captured(1);
        QVERIFY2(
            all.contains("style:name=\"" + name + '"') || all.contains("draw:name=\"" + name + '"'), qPrintable(name));
    }
}

// New names and paths must depend on the content alone. Otherwise a document would change, or
// grow, with each round of opening and saving.
void VyMarkupShapeTest::savingAgainChangesNothing()
{
    const Package first = Shapes(richPackage).saved();
    // Reads what was saved and saves it again: names that were given once must come out the same
    // the second time.
    QVERIFY(Shapes(first).saved() == first);

    const Shapes shapes(richPackage);
    // Another set of shapes from the same package has to come to the same result.
    QVERIFY(shapes.saved() == first);
    QVERIFY(shapes.saved() == first); // into a second document
}

// The parent of "a" is "b" and the parent of "b" is "a". Whoever follows the parents must notice
// the circle and come to an end.
void VyMarkupShapeTest::stylesThatNameEachOther()
{
    Package package;
    package.automaticStyles = "<style:style style:name=\"a\" style:family=\"graphic\" style:parent-style-name=\"b\"/>"
                              "<style:style style:name=\"b\" style:family=\"graphic\" style:parent-style-name=\"a\"/>";
    package.drawings = "<draw:rect draw:style-name=\"a\"/><draw:rect draw:style-name=\"missing\"/>";
    const Package saved = Shapes(package).saved();
    // Both styles are kept, and each of them once.
    QCOMPARE(saved.automaticStyles.count("<style:style"), 2);
    // The second rect names a style that does not exist. Its attribute is dropped, so one of the
    // two remains.
    QCOMPARE(saved.drawings.count("draw:style-name"), 1);
}

// An embedded object without a border of its own must not get one by default, so its style is
// saved with the stroke turned off.
void VyMarkupShapeTest::chartsWithoutBox()
{
    Package package;
    package.automaticStyles = "<style:style style:name=\"a\" style:family=\"graphic\"><style:graphic-properties draw:ole-draw-aspect=\"1\"/></style:style>";
    package.drawings = "<draw:frame draw:style-name=\"a\"><draw:object xlink:href=\"./Object 1\"/></draw:frame>";
    QVERIFY(Shapes(package).saved().automaticStyles.contains("draw:stroke=\"none\""));
    package.drawings = "<draw:rect draw:style-name=\"a\"/>";
    // The same style on a rect stays as it is: what decides is the object in the frame, not the
    // style.
    QVERIFY(!Shapes(package).saved().automaticStyles.contains("draw:stroke"));
}

// Default styles hold for a whole document and cannot be taken along into another one. What they
// say has to be written into the style of the drawing itself.
void VyMarkupShapeTest::defaultsOfTheDocument()
{
    Package package;
    package.commonStyles = "<style:default-style style:family=\"graphic\"><style:text-properties fo:font-size=\"12pt\"/></style:default-style>";
    package.automaticStyles = "<style:style style:name=\"a\" style:family=\"graphic\"/>";
    package.drawings = "<draw:rect draw:style-name=\"a\"/>";
    QVERIFY(Shapes(package).saved().automaticStyles.contains("12pt"));
    package.drawings = "<draw:control draw:style-name=\"a\"/>"; // has the font of the desktop
    // The same style, now used by a control, must not get the size.
    QVERIFY(!Shapes(package).saved().automaticStyles.contains("12pt"));

    // Other programs may have a common style of the same name, and keep theirs.
    package.commonStyles += "<style:style style:name=\"Graphics\" style:family=\"graphic\"/><style:style style:name=\"Large\" style:family=\"graphic\">"
                            "<style:text-properties fo:font-size=\"40pt\"/></style:style>";
    package.automaticStyles = "<style:style style:name=\"a\" style:family=\"graphic\" style:parent-style-name=\"Graphics\"/>"
                              "<style:style style:name=\"b\" style:family=\"graphic\" style:parent-style-name=\"Large\"/>";
    package.drawings = "<draw:rect draw:style-name=\"a\"/>";
    // The parent is a common style that says nothing of the size, so the 12pt of the default still
    // have to be written down.
    QVERIFY(Shapes(package).saved().automaticStyles.contains("12pt"));
    package.drawings = "<draw:rect draw:style-name=\"b\"/>";
    // Here the parent has 40pt. Writing the default into the style below it would hide them.
    QVERIFY(!Shapes(package).saved().automaticStyles.contains("12pt"));
}

// Shapes of two packages are saved together. Both packages use the same names and paths, but the
// gradient "Blue" and the picture a.png differ between them, while the rest is equal.
void VyMarkupShapeTest::documentsInOneDocument()
{
    Package other = richPackage;
    other.commonStyles.replace("#0000ff", "#ff0000");
    other.files["Pictures/a.png"] = "another picture";
    Shapes shapes(richPackage);
    // The loop keeps the temporary alive, as it runs over a member of it. Afterwards that set is
    // gone, and the shapes have to do with what they hold themselves.
    for (auto &shape : Shapes(other).shapes)
        shapes.shapes.push_back(std::move(shape));

    const Package saved = shapes.saved();
    // Blue and red are two gradients although both were called "Blue". The marker is the same in
    // both packages and is written once.
    QCOMPARE(saved.commonStyles.count("<draw:gradient"), 2);
    QCOMPARE(saved.commonStyles.count("<draw:marker"), 1);
    QCOMPARE(saved.files.value("Pictures/a.png"), QByteArray("picture"));
    // The path was taken by other data, so the second picture gets a number, and the first keeps
    // its name.
    QCOMPARE(saved.files.value("Pictures/a-2.png"), QByteArray("another picture"));
    // The second object moves to a folder of its own, and one link in the drawings leads there.
    QVERIFY(saved.files.contains("Object 2/content.xml"));
    QCOMPARE(saved.drawings.count("./Object 2\""), 1);
    QVERIFY(!saved.files.contains("Pictures/wood-2.png")); // the same data
    // Each object needs a file of its own, or programs show only one of them.
    QCOMPARE(saved.drawings.count("\"./ObjectReplacements/Object 1\""), 1);
}

// Links can name what is no picture of the drawing: the main file of a package, the package itself
// or something outside it.
void VyMarkupShapeTest::reservedNames()
{
    Package package;
    package.drawings = "<draw:frame><draw:image xlink:href=\"content.xml\"/></draw:frame><draw:frame><draw:object "
                       "xlink:href=\"./\"/></draw:frame>"
                       "<draw:frame><draw:image xlink:href=\"../outside.png\"/></draw:frame>";
    const Package saved = Shapes(package).saved();
    // Nothing else is saved. The picture gets another name, because content.xml is where the
    // document that is written has its own content.
    QCOMPARE(saved.files.keys(), QStringList("content-2.xml"));
    // A link that leads out of the package is left as it was.
    QVERIFY(saved.drawings.contains("\"../outside.png\""));
}

// Links may write a blank as %20 while the package has the file under its plain name. Both the
// picture and the object must be found all the same.
void VyMarkupShapeTest::encodedLinks()
{
    const Package package{{}, {}, {}, "<draw:frame><draw:image xlink:href=\"Pictures/a%20b.png\"/></draw:frame>"
                                      "<draw:frame><draw:object xlink:href=\"./Object%201\"/></draw:frame>",
                          {{"Pictures/a b.png", "picture"}, {"Object 1/content.xml", "<chart/>"}}};
    const Package saved = Shapes(package).saved();
    // The names may change, so the data are compared; values() gives them in the order of the
    // keys.
    QCOMPARE(saved.files.values(), package.files.values());
    // The name of each saved file must stand in the drawings. For the object that is the folder,
    // so "Object 1/content.xml" is cut to "Object 1".
    for (const QString &name : saved.files.keys())
        QVERIFY2(saved.drawings.contains(name.section("/content.xml", 0, 0).toUtf8()), saved.drawings);
}

// The box is where the shape ends up in the saved document, in points. Expected are numbers with
// three decimals where something was changed, and the text that was read where it was not.
void VyMarkupShapeTest::geometry_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<QRectF>("box");
    QTest::addColumn<QByteArray>("expected");

    // 1in is 72pt. The left edge is off by 0.05, which is within the tolerance of 0.1, so the
    // inches stay as they were written.
    QTest::newRow("not moved") << QByteArray(
        "<draw:rect svg:x=\"1in\" svg:y=\"0in\" svg:width=\"1in\" svg:height=\"1in\"/>")
                               << QRectF(72.05, 0, 72, 72) << QByteArray("svg:x=\"1in\"");
    // Place and size are handled apart: the new corner is written in points, the size is the old
    // one and keeps its inches.
    QTest::newRow("moved") << QByteArray(
        "<draw:rect svg:x=\"10pt\" svg:y=\"20pt\" svg:width=\"1in\" svg:height=\"1in\"/>")
                           << QRectF(15, 30, 72, 72)
                           << QByteArray("svg:height=\"1in\" svg:width=\"1in\" svg:x=\"15.000pt\" svg:y=\"30.000pt\"");
    // The group was 20 by 20 and becomes 40 by 20, so widths double and heights stay. The second
    // rect began 10 to the right of the corner and now begins at 100 + 2 * 10 = 120.
    QTest::newRow("group stretched")
        << QByteArray(
               "<draw:g><draw:rect svg:x=\"0pt\" svg:y=\"0pt\" svg:width=\"10pt\" svg:height=\"10pt\"/><draw:rect "
               "svg:x=\"10pt\" svg:y=\"10pt\" svg:width=\"10pt\" svg:height=\"10pt\"/></draw:g>")
        << QRectF(100, 0, 40, 20)
        << QByteArray("svg:height=\"10pt\" svg:width=\"20.000pt\" svg:x=\"120.000pt\" svg:y=\"10.000pt\"");
    // The line has no height that could be scaled to 50. Both ends go to the new top at 7, while
    // the width doubles.
    QTest::newRow("level line is not stretched upwards")
        << QByteArray("<draw:line svg:x1=\"0pt\" svg:y1=\"5pt\" svg:x2=\"10pt\" svg:y2=\"5pt\"/>")
        << QRectF(0, 7, 20, 50)
        << QByteArray("svg:x1=\"0.000pt\" svg:x2=\"20.000pt\" svg:y1=\"7.000pt\" svg:y2=\"7.000pt\"");
    // The path counts in hundredths of a millimetre, so 72pt are 2540. The width doubles: the path
    // starts at 2540 and ends at 2540 + 2 * 2540 = 7620, and the bend stays at a height of 1270.
    QTest::newRow("connector keeps its bends")
        << QByteArray("<draw:connector svg:x1=\"0pt\" svg:y1=\"0pt\" svg:x2=\"72pt\" svg:y2=\"36pt\" svg:d=\"M0 0v1270h2540\"/>")
        << QRectF(72, 0, 144, 36) << QByteArray("svg:d=\"M 2540 0 L 2540 1270 L 7620 1270\"");
    // There is nothing to scale from, so place and size are written as they are.
    QTest::newRow("frame without size gets one")
        << QByteArray("<draw:frame/>") << QRectF(1, 2, 30, 40)
        << QByteArray("svg:height=\"40.000pt\" svg:width=\"30.000pt\" svg:x=\"1.000pt\" svg:y=\"2.000pt\"");
}

void VyMarkupShapeTest::geometry()
{
    QFETCH(QByteArray, markup);
    QFETCH(QRectF, box);
    QFETCH(QByteArray, expected);
    Package package;
    package.drawings = markup;
    const Shapes shapes(package);
    VyShape &shape = *shapes.shapes.front();
    // The shape is put 3 to the left and 4 above the box, and the offset given to saved() makes up
    // for it. So the rows also check that place and offset are added before anything is compared
    // with the markup.
    shape.setPosition(box.topLeft() - QPointF(3, 4));
    shape.setSize(box.size());
    const QByteArray saved = shapes.saved(QTransform::fromTranslate(3, 4)).drawings;
    QVERIFY2(saved.contains(expected), saved);
}

// The connector starts at (72, 0), which is 2540 in the path, on a box that moves 36 to the right,
// so its start comes to 108pt or 3810. A row gives the other end and the path, and expects the
// path that leads from the new start to the old end.
void VyMarkupShapeTest::connectorsFollow_data()
{
    QTest::addColumn<QByteArray>("way");
    QTest::addColumn<QByteArray>("expected");

    // The first piece moves along with the start, and the second becomes shorter.
    QTest::newRow("down, then right") << QByteArray("svg:x2=\"144pt\" svg:y2=\"72pt\" svg:d=\"M2540 0v2540h2540\"") << QByteArray("M 3810 0 L 3810 2540 L 5080 2540");
    // One straight piece can no longer reach the end. It gets two bends halfway down, at 2540 / 2
    // = 1270.
    QTest::newRow("straight down") << QByteArray("svg:x2=\"72pt\" svg:y2=\"72pt\" svg:d=\"M2540 0v2540\"")
                                   << QByteArray("M 3810 0 L 3810 1270 L 2540 1270 L 2540 2540");
    // The corner at 1000 lies on a straight line and bends nothing, so it must not count when the
    // new way is found.
    QTest::newRow("straight down, with a corner that was needed once") << QByteArray("svg:x2=\"72pt\" svg:y2=\"72pt\" svg:d=\"M2540 0v1000v1540\"")
                                                                       << QByteArray("M 3810 0 L 3810 1270 L 2540 1270 L 2540 2540");
    // The control points lie halfway down, below the start and above the end, so the curve leaves
    // and arrives upright.
    QTest::newRow("curve") << QByteArray("draw:type=\"curve\" svg:x2=\"72pt\" svg:y2=\"72pt\" svg:d=\"M2540 0v2540\"")
                           << QByteArray("M 3810 0 C 3810 1270 2540 1270 2540 2540");
    QTest::newRow("curve that was short") << QByteArray("draw:type=\"curve\" svg:x2=\"72pt\" svg:y2=\"72pt\" svg:d=\"M2540 0C2540 100 2540 2440 2540 2540\"")
                                          << QByteArray("M 3810 0 C 3810 1270 2540 1270 2540 2540");
    // This type has no bends, whatever the path was before.
    QTest::newRow("as the crow flies") << QByteArray("draw:type=\"line\" svg:x2=\"72pt\" svg:y2=\"72pt\" svg:d=\"M2540 0v2540\"")
                                       << QByteArray("M 3810 0 L 2540 2540");
    // The upright piece was at 3810, in the middle between 2540 and 5080. It stays in the middle:
    // (3810 + 5080) / 2 = 4445.
    QTest::newRow("two bends") << QByteArray("svg:x2=\"144pt\" svg:y2=\"72pt\" svg:d=\"M2540 0h1270v2540h1270\"")
                               << QByteArray("M 3810 0 L 4445 0 L 4445 2540 L 5080 2540");
    // Here the upright piece was at 4540, which is 730 to the right of the middle. It keeps this
    // distance from the new middle: 4445 + 730 = 5175.
    QTest::newRow("two bends that somebody has moved") << QByteArray("svg:x2=\"144pt\" svg:y2=\"72pt\" svg:d=\"M2540 0h2000v2540h540\"")
                                                       << QByteArray("M 3810 0 L 5175 0 L 5175 2540 L 5080 2540");
    // The way runs 500 past the start and back to an end on the left of it. It keeps these 500:
    // 3810 + 500 = 4310.
    QTest::newRow("round the outside") << QByteArray("svg:x2=\"54pt\" svg:y2=\"72pt\" svg:d=\"M2540 0h500v2540h-1135\"")
                                       << QByteArray("M 3810 0 L 4310 0 L 4310 2540 L 1905 2540");
    // It starts at "b", not at the box that moves, so the path must stay as it was written.
    QTest::newRow("another shape's") << QByteArray("draw:start-shape=\"b\" svg:x2=\"72pt\" svg:y2=\"72pt\" svg:d=\"M2540 0v2540\"") << QByteArray("M2540 0v2540");
}

void VyMarkupShapeTest::connectorsFollow()
{
    QFETCH(QByteArray, way);
    QFETCH(QByteArray, expected);
    // Rows that name no shape of their own are tied to the box.
    if (!way.contains("start-shape"))
        way += " draw:start-shape=\"a\"";
    Package package;
    package.drawings = "<draw:rect draw:id=\"a\" svg:x=\"36pt\" svg:y=\"0pt\" svg:width=\"72pt\" svg:height=\"0pt\"/>"
                       "<draw:connector svg:x1=\"72pt\" svg:y1=\"0pt\" "
        + way + "/>";
    const Shapes shapes(package);
    VyShape &box = *shapes.shapes[0];
    // The box has to move before the call, as follow() takes the new place from it and gets the
    // old one as a rectangle. The box has no height, so this also goes through the case in which
    // there is nothing to divide by.
    box.setPosition({72, 0});
    static_cast<VyMarkupShape &>(*shapes.shapes[1]).follow(&box, QRectF(36, 0, 72, 0));
    const QByteArray saved = shapes.saved().drawings;
    QVERIFY2(saved.contains("svg:d=\"" + expected + '"'), saved);
}

/// Whether the box at one end is in a group, or the connector, or both.
void VyMarkupShapeTest::connectorsInGroups()
{
    const QByteArray box = "<draw:rect xml:id=\"a\" svg:x=\"0pt\" svg:y=\"0pt\" svg:width=\"36pt\" svg:height=\"36pt\"/>";
    const QByteArray line = "<draw:connector draw:type=\"line\" draw:start-shape=\"a\" svg:x1=\"36pt\" svg:y1=\"18pt\" svg:x2=\"144pt\" svg:y2=\"18pt\"/>";
    const QByteArray other = "<draw:rect svg:x=\"0pt\" svg:y=\"72pt\" svg:width=\"36pt\" svg:height=\"36pt\"/>";
    // In the first pair the connector names a rect inside the group that moves; in the second the
    // connector itself lies in a group. The position of the group around the rect has to count for
    // the end in the one case, and the connector within has to be found in the other.
    for (const auto &[moved, following] : {qMakePair("<draw:g>" + other + box + "</draw:g>", line), qMakePair(box, "<draw:g>" + line + other + "</draw:g>")}) {
        Package package;
        package.drawings = moved + following;
        const Shapes shapes(package);
        VyShape &shape = *shapes.shapes[0];
        // Must be read before the shape moves.
        const QRectF before(shape.position(), shape.size());
        shape.setPosition({72, 0});
        auto &connector = static_cast<VyMarkupShape &>(*shapes.shapes[1]);
        QVERIFY(connector.endsAt(&shape));
        connector.follow(&shape, before);
        const QByteArray saved = shapes.saved().drawings;
        // The start was at the right edge of the box, 36, and goes to 72 + 36 = 108. The other end
        // is tied to nothing and stays at 144.
        QVERIFY2(saved.contains("svg:x1=\"108.000pt\" svg:x2=\"144.000pt\""), saved);
    }
}

// The box has to enclose what is seen, whatever way the markup describes it.
void VyMarkupShapeTest::boxOfTheShape_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<QRectF>("box");

    // From (10, 5) to (0, 25): the smaller numbers make the corner, and the size must not turn
    // negative.
    QTest::newRow("line drawn backwards")
        << QByteArray("<draw:line svg:x1=\"10pt\" svg:y1=\"5pt\" svg:x2=\"0pt\" svg:y2=\"25pt\"/>")
        << QRectF(0, 5, 10, 20);
    // The angle is a quarter turn against the clock, so 10 by 20 becomes 20 by 10. It lies above
    // the point (100, 50), from 40 to 50.
    QTest::newRow("turned by a quarter") << QByteArray(
        "<draw:rect svg:width=\"10pt\" svg:height=\"20pt\" draw:transform=\"rotate(1.5707963267949) translate(100pt "
        "50pt)\"/>") << QRectF(100, 40, 20, 10);
    // The title is no drawing. If it counted as one without a place, the box would reach to the
    // origin.
    QTest::newRow("group with a title") << QByteArray("<draw:g><svg:title>x</svg:title><draw:rect svg:x=\"5pt\" "
                                                      "svg:y=\"5pt\" svg:width=\"1pt\" svg:height=\"1pt\"/></draw:g>")
                                        << QRectF(5, 5, 1, 1);
}

void VyMarkupShapeTest::boxOfTheShape()
{
    QFETCH(QByteArray, markup);
    QFETCH(QRectF, box);
    Package package;
    package.drawings = markup;
    const Shapes shapes(package);
    const QRectF actual = shapes.shapes.front()->boundingRect();
    // Compares edge by edge with some room, as turning brings in rounding errors.
    for (const auto &edge : {qMakePair(actual.left(), box.left()), qMakePair(actual.top(), box.top()),
                             qMakePair(actual.right(), box.right()), qMakePair(actual.bottom(), box.bottom())})
        QVERIFY2(qAbs(edge.first - edge.second) < 0.001,
                 qPrintable(
                     QString("%1 %2 %3 %4").arg(actual.x()).arg(actual.y()).arg(actual.width()).arg(actual.height())));
}

// The drawings are 20 by 20 at (50, 60), and clicks() stretches them to 40 by 40. `corner` and
// `middle` tell whether the points near the top right corner and in the middle hit them there.
void VyMarkupShapeTest::clicks_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<bool>("corner"); // at the top right
    QTest::addColumn<bool>("middle");

    const QByteArray size = " svg:x=\"50pt\" svg:y=\"60pt\" svg:width=\"20pt\" svg:height=\"20pt\"";
    QTest::newRow("box") << "<draw:rect" + size + "/>" << true << true;
    // The corner of the box lies outside the ellipse.
    QTest::newRow("circle") << "<draw:ellipse" + size + "/>" << false << true;
    // What is left is the piece between the arc at the top right and the straight line that cuts
    // it off. The corner lies beyond the arc and the middle lies on the other side of the line.
    QTest::newRow("slice off a circle") << "<draw:circle draw:kind=\"cut\" draw:start-angle=\"0\" draw:end-angle=\"90\"" + size + "/>" << false << false;
    // It runs along the top, the right and the bottom, so the corner is near a line. It is not
    // closed, and the middle does not count as inside.
    QTest::newRow("open curve") << "<draw:path svg:viewBox=\"0 0 20 20\" svg:d=\"M0 0h20v20h-20\"" + size + "/>" << true << false;
    // From the top left to the bottom right it passes through the middle and stays far from the
    // other corner.
    QTest::newRow("falling line") << QByteArray("<draw:line svg:x1=\"50pt\" svg:y1=\"60pt\" svg:x2=\"70pt\" svg:y2=\"80pt\"/>") << false << true;
    QTest::newRow("picture") << "<draw:frame" + size + "><draw:image/></draw:frame>" << true << true;
    // The two bars become 10 wide each, from 0 to 10 and from 30 to 40. The point at 39 is on the
    // second, and the one at 20 falls between them.
    QTest::newRow("gap in a group") << QByteArray("<draw:g><draw:rect svg:x=\"50pt\" svg:y=\"60pt\" svg:width=\"5pt\" svg:height=\"20pt\"/>"
                                                  "<draw:rect svg:x=\"65pt\" svg:y=\"60pt\" svg:width=\"5pt\" svg:height=\"20pt\"/></draw:g>")
                                    << true << false;
}

void VyMarkupShapeTest::clicks()
{
    QFETCH(QByteArray, markup);
    QFETCH(bool, corner);
    QFETCH(bool, middle);
    Package package;
    package.drawings = markup;
    const Shapes shapes(package);
    VyShape &shape = *shapes.shapes.front();
    // Far from where the markup says, since covers() takes points relative to the shape, wherever
    // it stands.
    shape.setPosition({1000, 1000});
    shape.setSize({40, 40});
    QCOMPARE(shape.covers({39, 1}, 1), corner);
    QCOMPARE(shape.covers({20, 20}, 1), middle);
    // The right edge is at 40, so this point is 3 away, with a reach of 1.
    QVERIFY(!shape.covers({43, 20}, 1));
}

/// Or pieces of them stay on the screen when the shape moves.
void VyMarkupShapeTest::textsAndDetoursStandOut()
{
    Package package;
    package.automaticStyles = "<style:style style:name=\"wide\" style:family=\"graphic\"><style:graphic-properties fo:wrap-option=\"no-wrap\"/></style:style>";
    package.drawings = "<draw:line svg:x1=\"50pt\" svg:y1=\"0pt\" svg:x2=\"50pt\" svg:y2=\"100pt\"><text:p>perhaps</text:p></draw:line>"
                       "<draw:frame draw:style-name=\"wide\" svg:width=\"60pt\" svg:height=\"200pt\"><draw:text-box><text:p>as many short words as it takes</text:p>"
                       "</draw:text-box></draw:frame>"
                       "<draw:connector svg:x1=\"0pt\" svg:y1=\"0pt\" svg:x2=\"72pt\" svg:y2=\"0pt\" svg:d=\"M0 0v-2540h2540v2540\"/>";
    const Shapes shapes(package);
    auto &line = static_cast<VyMarkupShape &>(*shapes.shapes.front());
    // The line has no width of its own, so its text stands out on both sides.
    QVERIFY(line.overhang() > 20);
    line.setText("or");
    // Another text must make the shape measure again rather than return what it had worked out.
    QVERIFY(line.overhang() < 20);
    QCOMPARE(shapes.shapes[1]->overhang(), 0.0); // text boxes have several lines, whatever the style says
    // The connector goes 2540 above both of its ends, which is 72pt, while its box has no height.
    QCOMPARE(qRound(shapes.shapes[2]->overhang()), 72);
}

// The reader must take a drawing it cannot understand, but no element that is not a drawing. For
// that the list has a null entry.
void VyMarkupShapeTest::onlyDrawingsBecomeShapes()
{
    Package package;
    package.drawings = "<dr3d:scene/><table:table/>";
    const Shapes shapes(package);
    QVERIFY(shapes.shapes[0]);
    QVERIFY(!shapes.shapes[1]);
}

// Two boxes that differ in one property of their style get the same long text.
void VyMarkupShapeTest::boxesGrowWithTheirText()
{
    Package package;
    package.automaticStyles = "<style:style style:name=\"grows\" style:family=\"graphic\"><style:graphic-properties draw:auto-grow-height=\"true\"/></style:style>"
                              "<style:style style:name=\"stays\" style:family=\"graphic\"/>";
    for (const char *name : {"grows", "stays"})
        package.drawings += QByteArray("<draw:frame svg:width=\"100pt\" svg:height=\"20pt\" draw:style-name=\"") + name + "\"><draw:text-box/></draw:frame>";
    const Shapes shapes(package);
    for (const auto &shape : shapes.shapes)
        static_cast<VyMarkupShape &>(*shape).setText("several words that need more than one line");
    // More than one line of text needs more than the 20 that the box had. It grows downwards and
    // keeps its width.
    QVERIFY(shapes.shapes[0]->size().height() > 30);
    QCOMPARE(shapes.shapes[0]->size().width(), 100.0);
    // The text fits into the box after growing, so nothing stands out.
    QCOMPARE(shapes.shapes[0]->overhang(), 0.0);
    // Without the property the box keeps its size.
    QCOMPARE(shapes.shapes[1]->size().height(), 20.0);
}

// `page` is what lies in the page that is read, and `saved` is what the page must hold after an
// ellipse was given as its only shape.
void VyMarkupShapeTest::pagesKeepWhatIsNoShape_data()
{
    QTest::addColumn<QByteArray>("page");
    QTest::addColumn<QByteArray>("saved");

    // The rect and the group are shapes of the page and go; the ellipse takes the place of the
    // first. The rect within the notes is not on the page itself and stays.
    QTest::newRow("where the first stood") << QByteArray("<office:forms/><draw:rect/><draw:g><draw:line/></draw:g><presentation:notes><draw:rect/></presentation:notes>")
                                           << QByteArray("<office:forms/><draw:ellipse/><presentation:notes><draw:rect/></presentation:notes>");
    // No shape stood here that could mark the place, so the ellipse comes behind the layers and
    // before the notes.
    QTest::newRow("before the notes") << QByteArray("<draw:layer-set/><presentation:notes/>")
                                      << QByteArray("<draw:layer-set/><draw:ellipse/><presentation:notes/>");
    QTest::newRow("on an empty page") << QByteArray() << QByteArray("<draw:ellipse/>");
}

// The page and a drawing style are both called "a" but belong to different families. The page must
// take along the one for pages and leave the other behind.
void VyMarkupShapeTest::pagesKeepWhatIsNoShape()
{
    QFETCH(QByteArray, page);
    QFETCH(QByteArray, saved);
    Package package;
    package.automaticStyles = "<style:style style:name=\"a\" style:family=\"drawing-page\"/><style:style style:name=\"a\" style:family=\"graphic\"/>";
    package.commonStyles = "<style:page-layout style:name=\"wide\"/>";
    package.drawings = "<draw:page draw:style-name=\"a\" style:page-layout-name=\"wide\">" + page + "</draw:page><draw:ellipse/>";
    const Shapes shapes(package);

    QBuffer body;
    VyXmlWriter writer(&body);
    VyGenStyles styles;
    VyEmbeddedDocumentSaver saver;
    // Built by hand, because the way of saving a page with its shapes belongs to VyMarkupShape
    // alone and is not the one that VyShape offers.
    VyShapeSavingContext context(writer, styles, saver);
    static_cast<VyMarkupShape *>(shapes.shapes[0].get())->saveOdf(context, {shapes.shapes[1].get()});
    const QByteArray markup = withoutNamespaces((writer.device(), body.data()));
    // With the end of the opening tag before it and the closing tag behind it, the fragment is the
    // whole content of the page, so anything left over would show.
    QVERIFY2(markup.contains('>' + saved + "</draw:page>"), markup);
    QVERIFY2(markup.contains("style:page-layout-name=\"K"), markup);

    QBuffer automatic;
    VyXmlWriter styleWriter(&automatic);
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, &styleWriter);
    QVERIFY((styleWriter.device(), automatic.data()).contains("drawing-page"));
    // The ellipse names no style, so a graphic style in the result could come only from mixing up
    // the two.
    QVERIFY(!automatic.data().contains("\"graphic\""));
}

// `text` is what the shape must read as, `typed` is what it is set to, and `saved` is a fragment
// of the markup after that. The rows show that a change touches as little of the markup as it can.
void VyMarkupShapeTest::texts_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("typed");
    QTest::addColumn<QByteArray>("saved");

    const auto box = [](const QByteArray &content) { return "<draw:frame><draw:text-box>" + content + "</draw:text-box></draw:frame>"; };
    // Two paragraphs that look different, so that a row shows from which of them a new line or
    // letter has its look.
    const QByteArray two = "<text:p text:class-names=\"a\"><text:span text:class-names=\"b\">one</text:span></text:p><text:p>two <text:span>bold</text:span></text:p>";
    // The new letter stands in the same span as the old word, and the second paragraph is not
    // touched.
    QTest::newRow("only the changed line") << box(two) << "one\ntwo bold" << "1\ntwo bold" << QByteArray(two).replace("one", "1");
    // The new line takes the looks of the line above it, both of the paragraph and of the span.
    QTest::newRow("one line more") << box(two) << "one\ntwo bold" << "one\nnew\ntwo bold"
                                   << QByteArray(two).replace("</text:p><text:p>", "</text:p><text:p text:class-names=\"a\"><text:span text:class-names=\"b\">new</text:span></text:p><text:p>");
    // There is no line above, so the new one looks like the one that was first.
    QTest::newRow("one before all") << box("<text:p>a</text:p>") << "a" << "b\na" << QByteArray("<text:p>b</text:p><text:p>a</text:p>");
    QTest::newRow("one less") << box(two) << "one\ntwo bold" << "two bold" << two.mid(two.indexOf("<text:p>"));
    // A blank at the start of a paragraph would be skipped by readers, so it is written as an
    // element, and so is the tab. The two blanks between the letters are gone.
    QTest::newRow("blanks and tabs") << box("<text:p>a<text:s text:c=\"2\"/>b</text:p>") << "a  b" << " a\tb" << QByteArray("<text:p><text:s/>a<text:tab/>b</text:p>");
    // A new line in a list becomes an item of its own, not a second paragraph in the same item.
    QTest::newRow("list") << box("<text:list><text:list-item><text:p>a</text:p></text:list-item></text:list>") << "a" << "a\nb"
                          << QByteArray("<text:list-item><text:p>a</text:p></text:list-item><text:list-item><text:p>b</text:p></text:list-item>");
    const QByteArray step = "<text:p>Step <text:span text:class-names=\"b\">4</text:span></text:p>";
    // Letters added behind a text take the look of the letter before them, here the span around
    // the 4.
    QTest::newRow("a letter behind others") << box(step) << "Step 4" << "Step 4 or" << QByteArray(step).replace("4<", "4 or<");
    QTest::newRow("a letter in place of another") << box(step) << "Step 4" << "Step 5" << QByteArray(step).replace("4<", "5<");
    // At the start of a line there is no letter before, so the look comes from the one that
    // follows.
    QTest::newRow("a letter before others") << box(step) << "Step 4" << "My Step 4" << QByteArray(step).replace("Step", "My Step");
    const QByteArray link = "<text:p><text:a text:class-names=\"l\">Web</text:a> site</text:p>";
    QTest::newRow("beside a link") << box(link) << "Web site" << "Web sites" << QByteArray(link).replace("site", "sites");
    const QByteArray page = "<text:p>Page <text:page-number>9</text:page-number></text:p>";
    // The new letter goes behind the field. Inside it would be lost as soon as the field is worked
    // out again.
    QTest::newRow("beside a field") << box(page) << "Page 9" << "Page 9!" << QByteArray(page).replace("</text:p>", "!</text:p>");
    // The 1 is typed directly before the 9. The field is kept whole and the 1 joins the text in
    // front of it.
    QTest::newRow("within a field") << box(page) << "Page 9" << "Page 19" << QByteArray(page).replace("<text:p>Page <text:page-number>9</text:page-number></text:p>", "<text:p>Page 1<text:page-number>9</text:page-number></text:p>");
    const QByteArray broken = "<text:p>a<text:line-break/>b</text:p>";
    // A break within a paragraph reads as a line separator, so that it can be told from the end of
    // the paragraph, which reads as a newline.
    QTest::newRow("around a line break") << box(broken) << QString("a") + QChar(QChar::LineSeparator) + 'b' << QString("a") + QChar(QChar::LineSeparator) + "bc" << QByteArray(broken).replace("b<", "bc<");
    // The second paragraph runs on in the first, which keeps its own look. The span of each piece
    // remains.
    QTest::newRow("two lines become one") << box(two) << "one\ntwo bold" << "onetwo bold" << QByteArray(two).replace("</text:p><text:p>", "");
    // The span goes along to the second line. Its blank now stands at the start of a paragraph and
    // becomes an element.
    QTest::newRow("one line becomes two") << box(step) << "Step 4" << "Step\n 4" << QByteArray("<text:p>Step</text:p><text:p><text:s/><text:span text:class-names=\"b\">4</text:span></text:p>");
    const QByteArray rich = "<text:p>Plain <text:span text:class-names=\"b\">bold</text:span> and <text:page-number>2</text:page-number></text:p>"
                            "<text:list><text:list-item><text:p>first</text:p></text:list-item></text:list>";
    // Two changes far apart: the bold word and the field between them must stay as they are.
    QTest::newRow("at both ends") << box(rich) << "Plain bold and 2\nfirst" << "A Plain bold and 2\nfirst one"
                                  << QByteArray(rich).replace("Plain", "A Plain").replace("first", "first one");
    // A changed word in the first line and a new line at the end, which becomes an item of the
    // list.
    QTest::newRow("a line more and another word") << box(rich) << "Plain bold and 2\nfirst" << "Simple bold and 2\nfirst\nsecond"
                                                  << QByteArray(rich).replace("Plain", "Simple").replace("</text:list-item>", "</text:list-item><text:list-item><text:p>second</text:p></text:list-item>");
    const QByteArray item = "<text:list><text:list-item><text:p/></text:list-item><text:list-item><text:p>first</text:p></text:list-item></text:list>";
    // The empty first item gets the word, and the second item loses its own.
    QTest::newRow("another word, and the empty line below it") << box(item) << "\nfirst" << "second\n"
                                                               << QByteArray("<text:list><text:list-item><text:p>second</text:p></text:list-item>");
    // An empty text, unlike a null one, says that the shape can have words. The paragraph has to
    // come before the geometry.
    QTest::newRow("first words of a shape") << QByteArray("<draw:custom-shape><draw:enhanced-geometry/></draw:custom-shape>") << "" << "a"
                                            << QByteArray("<draw:custom-shape><text:p>a</text:p><draw:enhanced-geometry/>");
    // Without words the list goes as well, or an empty item would be left in the box.
    QTest::newRow("no words left") << box("<text:list><text:list-item><text:p>a</text:p></text:list-item></text:list>") << "a" << "" << QByteArray("<draw:text-box/>");
    // A null text stands for a drawing that cannot have words; setting one must change nothing.
    QTest::newRow("a picture") << QByteArray("<draw:frame><draw:image/></draw:frame>") << QString() << QString() << QByteArray("<draw:image/>");
    QTest::newRow("a group") << QByteArray("<draw:g><draw:rect/></draw:g>") << QString() << QString() << QByteArray("<draw:rect/>");
}

void VyMarkupShapeTest::texts()
{
    QFETCH(QByteArray, markup);
    QFETCH(QString, text);
    QFETCH(QString, typed);
    QFETCH(QByteArray, saved);
    Package package;
    package.drawings = markup;
    const Shapes shapes(package);
    auto *shape = static_cast<VyMarkupShape *>(shapes.shapes.front().get());
    // Null and empty differ here: null marks the rows in which no text is possible.
    QCOMPARE(shape->canHaveText(), !text.isNull());
    QCOMPARE(shape->text(), text);

    const QByteArray before = shapes.saved().drawings;
    // This copy shares its nodes with the shape. If setText() changed them in place, putting it
    // back below would not bring back the old text.
    const QDomDocument old = shape->markup();
    shape->setText(typed);
    QCOMPARE(shape->text(), typed);
    const QByteArray after = withoutNamespaces(shapes.saved().drawings);
    QVERIFY2(after.contains(saved), after);
    shape->setMarkup(old);
    // This is how an undo works: with the old markup the result must be the same to the last byte.
    QCOMPARE(shapes.saved().drawings, before);
}

/// Other programs look for it at the paragraph only.
void VyMarkupShapeTest::firstWordsLookAsTheShapeSays()
{
    Package package;
    package.automaticStyles = "<style:style style:name=\"P1\" style:family=\"paragraph\"/>";
    package.drawings = "<draw:frame draw:text-style-name=\"P1\"><draw:text-box/></draw:frame>";
    const Shapes shapes(package);
    auto *const shape = static_cast<VyMarkupShape *>(shapes.shapes.front().get());
    // Two lines, so that the second paragraph is checked as well as the first.
    shape->setText("a\nb");
    const QDomElement frame = shape->markup().documentElement();
    const QDomNodeList paragraphs = frame.elementsByTagNameNS(VyXmlNS::text, "p");
    QCOMPARE(paragraphs.count(), 2);
    // The frame says how its text looks, and new paragraphs repeat that. With "none" as the
    // fallback, a paragraph without the attribute cannot pass.
    for (int i = 0; i < 2; ++i)
        QCOMPARE(paragraphs.at(i).toElement().attributeNS(VyXmlNS::text, "style-name", "none"), frame.attributeNS(VyXmlNS::draw, "text-style-name"));
}

/// As other programs do: of several blanks the first one counts, and none at the start of a paragraph.
static QString readElsewhere(const QDomElement &drawing)
{
    QStringList lines;
    // Shared by the nodes of a paragraph, so a blank that ends one span and a blank that begins
    // the next count as one.
    bool ignoresBlanks = true;
    const std::function<void(const QDomNode &)> read = [&](const QDomNode &parent) {
        for (QDomNode node = parent.firstChild(); !node.isNull(); node = node.nextSibling()) {
            const QString name = node.localName();
            if (name == "p") {
                lines.append(QString());
                ignoresBlanks = true;
            }
            for (const QChar letter : node.isText() ? node.nodeValue() : QString()) {
                // For "a", two blanks and "b" this adds the first blank, skips the second and
                // gives "a b".
                if (letter != ' ' || !ignoresBlanks)
                    lines.last() += letter;
                ignoresBlanks = letter == ' ';
            }
            if (name == "s" || name == "tab" || name == "line-break") {
                // Without a number toInt() gives 0, which stands for one blank.
                lines.last() += name == "s" ? QString(qMax(1, node.toElement().attributeNS(VyXmlNS::text, "c").toInt()), ' ') : QString(name == "tab" ? '\t' : '\n');
                // A blank right behind such an element is not a repeated one and counts.
                ignoresBlanks = false;
            }
            read(node);
        }
    };
    read(drawing);
    return lines.join('\n');
}

/// Whatever somebody makes of a text with looks, links and fields stands there then, and in the file.
void VyMarkupShapeTest::anyTyping()
{
    // Bold text, a link, a field, a list, a break, a tab, several blanks, an empty item and two
    // spans side by side, so that changes at random places cross their borders.
    Package package;
    package.drawings = "<draw:frame><draw:text-box><text:p>Plain <text:span text:class-names=\"b\">bold <text:a>link</text:a></text:span>, page <text:page-number>12</text:page-number></text:p>"
                       "<text:list><text:list-item><text:p>one<text:line-break/>two<text:tab/>x<text:s text:c=\"3\"/>y</text:p></text:list-item><text:list-item><text:p/></text:list-item>"
                       "</text:list><text:p><text:span>a </text:span><text:span>b</text:span></text:p></draw:text-box></draw:frame>";
    // Blanks and line ends come up often, as these are what the markup has to write in a special
    // way.
    const QStringList parts{" ", "  ", "\n", "\n\n", "\t", "a", "two", "bold link", "é", "12", "y\n b"};
    for (int seed = 0; seed < 200; ++seed) {
        // The number of the run is the seed, so a text that fails can be made again from the
        // number in the message.
        QRandomGenerator random(seed);
        Shapes shapes(package);
        auto *shape = static_cast<VyMarkupShape *>(shapes.shapes.front().get());
        // The four steps work on the same shape, so later ones meet the markup that the earlier
        // ones left behind.
        for (int step = 0; step < 4; ++step) {
            // readElsewhere() gives the same sign for breaks and for ends of paragraphs, so the
            // two are made equal before comparing.
            const QString before = shape->text().replace(QChar::LineSeparator, '\n');
            QString typed = before;
            // One to three changes before the text is set, so that setText() also meets changes in
            // several places at once.
            for (int change = random.bounded(1, 4); change > 0; --change) {
                // One more than the length, so that letters can also be added at the very end.
                const int place = random.bounded(typed.size() + 1);
                // In half of the cases nothing is taken out, else up to 11 letters; in a third of
                // them nothing is put in. A length that reaches past the end of the text is cut
                // off by replace().
                typed.replace(place, random.bounded(2) ? 0 : random.bounded(12), random.bounded(3) ? parts[random.bounded(parts.size())] : QString());
            }
            shape->setText(typed);
            // Reads the markup in its own way instead of through text(), as a mistake made in both
            // directions by the shape would not show.
            const QString now = readElsewhere(shape->markup().documentElement());
            const QByteArray which = "seed " + QByteArray::number(seed) + " step " + QByteArray::number(step) + "\n" + before.toUtf8() + "\n----\n" + typed.toUtf8() + "\n----\n" + now.toUtf8();
            QVERIFY2(now == typed, which + "\n" + withoutNamespaces(shapes.saved().drawings));
        }
    }
}

// The image has 200 by 100 pixels at 1000 to the metre, that is 20 by 10 cm. This is more than the
// 500 points allowed, so it comes in at 500 by 250.
void VyMarkupShapeTest::pictureFiles()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("a picture.png");
    QImage image(200, 100, QImage::Format_RGB32);
    image.fill(Qt::red);
    image.setDotsPerMeterX(1000);
    image.setDotsPerMeterY(1000);
    QVERIFY(image.save(file));

    Shapes shapes({});
    // The list takes over the shape, which fromPicture() hands to its caller.
    shapes.shapes.emplace_back(VyMarkupShape::fromPicture(file));
    QVERIFY(shapes.shapes.front());
    QVERIFY(qAbs(shapes.shapes.front()->size().width() - 500) < 0.01); // 20 cm would be 567
    QVERIFY(qAbs(shapes.shapes.front()->size().height() - 250) < 0.01);
    const Package saved = shapes.saved();
    QCOMPARE(saved.files.size(), 1);
    // The shape is smaller, but the picture in the file keeps its pixels.
    QCOMPARE(QImage::fromData(saved.files.first()).size(), image.size());
    // The drawing must link to the path under which the picture was saved.
    QVERIFY(saved.drawings.contains(saved.files.firstKey().toUtf8()));

    // Cut to ten bytes the file is no picture any more. This and a file that does not exist both
    // give null.
    QFile(file).resize(10);
    QVERIFY(!VyMarkupShape::fromPicture(file));
    QVERIFY(!VyMarkupShape::fromPicture(folder.filePath("nothing.png")));
}

// Makes the main() that runs the slots. The .moc file has to follow, because a class with Q_OBJECT
// stands in this source and not in a header.
QTEST_MAIN(VyMarkupShapeTest)
#include "VyMarkupShapeTest.moc"
