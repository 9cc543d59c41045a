// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDocument.h"

#include <QRegularExpression>
#include <QTest>
#include <VyOdf.h>

using namespace TestDocument;

/// Pictures, shapes and objects, and the texts in them.
class DocxDrawingsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // QTest runs each private slot as a test of its own. A slot ending in _data isn't a test: it
    // runs before the one it is named after and fills its rows.
    void picture();
    void pictureOfAnotherName();
    void framedPicture();
    void picturesOfOneName();
    void linkedDrawings();
    void groupAboveText();
    void embeddedObject();
    void textInShape();
    void pictureInGroup();
    void pageNumberInGroup();
    void rule();
    void belowThePage();
    void newerShapes_data();
    void newerShapes();
    void newerGroup();
    void floatingCanvas();
    void inTheMargin_data();
    void inTheMargin();
};

void DocxDrawingsTest::picture()
{
    Document document;
    // The bytes needn't be an image, as they are merely compared with the file in the result.
    document.parts["image1.png"] = "not really a picture";
    const QByteArray graphic = "<a:graphic><a:graphicData><pic:pic><pic:blipFill><a:blip r:embed=\"image1\"/></pic:blipFill>"
                               "<pic:spPr><a:xfrm flipH=\"1\"/></pic:spPr></pic:pic></a:graphicData></a:graphic>";
    // clang-format off
    document.body = "<w:p><w:r><w:drawing><wp:inline><wp:extent cx=\"914400\" cy=\"457200\"/><wp:docPr descr=\"a tree\"/>" + graphic + "</wp:inline></w:drawing></w:r></w:p>"
        "<w:p><w:r><w:drawing><wp:anchor distT=\"0\" distB=\"0\" distL=\"0\" distR=\"0\" allowOverlap=\"1\" behindDoc=\"1\"><wp:positionH relativeFrom=\"page\">"
        "<wp:posOffset>360000</wp:posOffset></wp:positionH><wp:positionV relativeFrom=\"margin\"><wp:align>bottom</wp:align></wp:positionV>"
        "<wp:extent cx=\"360000\" cy=\"360000\"/><wp:wrapNone/>" + graphic + "</wp:anchor></w:drawing></w:r></w:p>"
        "<w:p><w:r><w:drawing><wp:inline><wp:docPr descr=\"round\"/>" + QByteArray(graphic).replace("<a:xfrm flipH=\"1\"/>", "<a:prstGeom prst=\"ellipse\"/>")
            + "</wp:inline></w:drawing></w:r></w:p>";
    // clang-format on
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    const QList<QDomElement> frames = result.all("draw:frame");
    // Of the three drawings the third isn't a frame: its ellipse cuts the picture out, which makes
    // it a custom shape.
    QCOMPARE(frames.size(), 2);
    // 914400 EMU at 360000 to the centimetre are 2.54 cm, and 457200 are 1.27 cm.
    QCOMPARE(frames[0].attribute("svg:width") + ' ' + frames[0].attribute("svg:height"), "2.540cm 1.270cm");
    QCOMPARE(frames[0].attribute("text:anchor-type"), "as-char");
    QCOMPARE(frames[0].firstChildElement("svg:desc").text(), "a tree");
    QCOMPARE(result.property(frames[0], "style:mirror"), "horizontal");
    // The offset of 360000 EMU is one centimetre, counted from the page.
    QCOMPARE(frames[1].attribute("svg:x"), "1.000cm");
    QCOMPARE(result.property(frames[1], "style:horizontal-rel"), "page");
    QCOMPARE(result.property(frames[1], "style:vertical-pos"), "bottom");
    // Needs all three of behindDoc, allowOverlap and wp:wrapNone. Without allowOverlap the style
    // would get no run-through, and the text would not flow through the drawing.
    QCOMPARE(result.property(frames[1], "style:run-through"), "background");
    QCOMPARE(result.files.value(result.all("draw:image").first().attribute("xlink:href")), document.parts["image1.png"]);
    // value(0) gives a null element if there is none, so that the comparisons below fail instead
    // of the program crashing, as first() might on an empty list.
    const QDomElement cutOut = result.all("draw:custom-shape").value(0);
    // The picture is the filling of the shape, not a child element of it.
    QCOMPARE(result.property(cutOut, "draw:fill"), "bitmap");
    QCOMPARE(cutOut.firstChildElement("svg:desc").text(), "round");
}

void DocxDrawingsTest::framedPicture()
{
    Document document;
    document.parts["image1.png"] = "a screenshot";
    document.body = "<w:p><w:r><w:drawing><wp:inline><wp:extent cx=\"914400\" cy=\"457200\"/><a:graphic><a:graphicData><pic:pic><pic:blipFill><a:blip r:embed=\"image1\"/></pic:blipFill>"
                    "<pic:spPr><a:ln><a:solidFill><a:srgbClr val=\"FF0000\"/></a:solidFill></a:ln><a:effectLst><a:outerShdw dist=\"360000\" dir=\"0\"><a:srgbClr val=\"808080\"/>"
                    "</a:outerShdw></a:effectLst></pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>";
    const Result result = convert(document);
    const QDomElement frame = result.all("draw:frame").value(0);
    // The line has no width of its own, for which 0.75pt is expected, that is 9525 EMU. Neither
    // the drawing nor the run sets fo:border, so this one comes from the line of the picture.
    QCOMPARE(result.property(frame, "fo:border"), "0.75pt solid #ff0000");
    // A distance of 360000 EMU in direction 0, to the right, is a horizontal offset of one
    // centimetre. Comparing just the beginning leaves open how the numbers are rounded and how the
    // vertical offset is written.
    QVERIFY(result.property(frame, "style:shadow").startsWith("#808080 1.0"));
}

/// Readers would take the second for a repetition of the first.
void DocxDrawingsTest::picturesOfOneName()
{
    Document document;
    document.parts["image1.png"] = "one";
    const QByteArray picture = "<w:r><w:drawing><wp:inline><wp:extent cx=\"914400\" cy=\"457200\"/><wp:docPr name=\"Picture 1\"/><a:graphic><a:graphicData>"
                               "<pic:pic><pic:blipFill><a:blip r:embed=\"image1\"/></pic:blipFill><pic:spPr/></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>";
    document.body = "<w:p>" + picture + picture + "</w:p>";
    const Result result = convert(document);
    // A set, because the order doesn't matter. Two frames with the same name would leave a single
    // entry and fail the comparison.
    QSet<QString> names;
    for (const QDomElement &frame : result.all("draw:frame"))
        names << frame.attribute("draw:name");
    // The first picture keeps its name, the second gets a number after it.
    QCOMPARE(names, QSet<QString>({"Picture 1", "Picture 1 2"}));
}

/// Readers heed only links that stand right around the drawing.
void DocxDrawingsTest::linkedDrawings()
{
    // Builds a picture whose wp:docPr holds the given link, or nothing, so that the same picture
    // can be linked from within or from around it.
    const auto picture = [](const QByteArray &link) {
        return "<w:r><w:drawing><wp:inline><wp:docPr>" + link + "</wp:docPr><a:graphic><a:graphicData><pic:pic><pic:blipFill><a:blip r:embed=\"image1\"/></pic:blipFill>"
            + "<pic:spPr/></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>";
    };
    Document document;
    document.parts["image1.png"] = "one";
    // Three ways to link: a:hlinkClick in the drawing itself, w:hyperlink around the run, and href
    // on a VML shape.
    document.body = "<w:p>" + picture("<a:hlinkClick r:id=\"web\"/>") + "<w:hyperlink r:id=\"web\">" + picture("") + "</w:hyperlink>"
        + "<w:r><w:pict><v:rect href=\"http://example.org/a%20b\" style=\"width:9pt;height:9pt\"/></w:pict></w:r></w:p>";
    const Result result = convert(document);
    const QList<QDomElement> links = result.all("draw:a");
    QCOMPARE(links.size(), 3);
    for (const QDomElement &link : links) {
        // The space must arrive encoded exactly once: neither as a plain space nor as %2520.
        QCOMPARE(link.attribute("xlink:href"), "http://example.org/a%20b");
        // The drawing has to be the first child of the link, with no span or other element between
        // them.
        QVERIFY(QStringList({"draw:frame", "draw:rect"}).contains(link.firstChildElement().tagName()));
    }
}

/// Each member says where it lies, or the text shines through it.
void DocxDrawingsTest::groupAboveText()
{
    const Result result = convert("<w:p><w:r><w:pict><v:group style=\"position:absolute;width:100pt;height:100pt\" coordsize=\"1000,1000\">"
                                  "<v:oval style=\"width:500;height:500\"><v:textbox><w:txbxContent>"
                                  + paragraph("a") + "</w:txbxContent></v:textbox></v:oval>"
                                                     "<v:rect style=\"width:500;height:500\"/></v:group></w:pict></w:r></w:p>");
    const QDomElement oval = result.all("draw:custom-shape").value(0); // one with room for text inside the outline
    // The text area is the largest square inside the circle. In a square of 21600 units the radius
    // is 10800, so it begins at 10800 - 10800/√2 = 3163 and ends at 21600 - 3163 = 18437.
    QCOMPARE(oval.firstChildElement("draw:enhanced-geometry").attribute("draw:text-areas"), "3163 3163 18437 18437");
    // Both members are checked, the one with text and the one without, because they become
    // different elements.
    for (const QDomElement &member : {oval, result.all("draw:rect").value(0)})
        QCOMPARE(result.property(member, "style:run-through"), "foreground");
}

void DocxDrawingsTest::pictureOfAnotherName()
{
    Document document;
    document.parts["My picture.png"] = "found all the same";
    // The id differs from the name of the part, unlike image1 in the other tests, and that name
    // has a space in it.
    document.body = "<w:p><w:r><w:pict><v:shape style=\"width:30pt;height:20pt\"><v:imagedata r:id=\"encoded\"/></v:shape></w:pict></w:r></w:p>";
    const Result result = convert(document);
    QCOMPARE(result.files.value(result.all("draw:image").value(0).attribute("xlink:href")), document.parts["My picture.png"]);
}

void DocxDrawingsTest::embeddedObject()
{
    Document document;
    document.parts["content.xml"] = "data of another program"; // which must not become the text of this document
    document.body = "<w:p><w:r><w:object w:dxaOrig=\"1440\" w:dyaOrig=\"720\"><o:OLEObject r:id=\"content\"/></w:object></w:r></w:p>";
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    const QDomElement object = result.all("draw:object-ole").value(0);
    // The object is stored under a name of its own in the result, with its bytes unchanged,
    // although content.xml is also the name of the document's text.
    QCOMPARE(result.files.value(object.attribute("xlink:href")), document.parts["content.xml"]);
    // 1440 twips are one inch, 2.54 cm. The size belongs to the frame around the object.
    QCOMPARE(object.parentNode().toElement().attribute("svg:width"), "2.54cm");
    const QByteArray manifest = result.files.value("META-INF/manifest.xml");
    QVERIFY2(manifest.contains(VyOdf::objectMimeType), "otherwise readers show its picture, but don't open it");
}

/// Shapes can't show the fields of a document: those stand in a box above.
void DocxDrawingsTest::textInShape()
{
    // The percentages are in tenths: 400 stands for 40% of the page's width and 500 for 50% of the
    // height of the text. Both go before the plain margin-left and height given beside them.
    const QByteArray style = "position:absolute;margin-left:0;width:50pt;height:50pt;mso-left-percent:400;mso-position-horizontal-relative:page;"
                             "mso-height-percent:500;mso-height-relative:margin";
    const Result result = convert("<w:p><w:r><w:pict><v:oval style=\"" + style + "\"><v:textbox><w:txbxContent><w:p><w:fldSimple w:instr=\"PAGE\"/></w:p>"
                                                                                 "</w:txbxContent></v:textbox></v:oval></w:pict></w:r></w:p>"
                                  + section("10000"));
    // In this notation an element stands in braces with its name before the colon, and a bar ends
    // a paragraph. The ellipse is empty, and the field is in the frame after it.
    QCOMPARE(result.text(), "{ellipse:}{frame:{text-box:{page-number:}|}}|");
    // The page is 10000 twips wide, 500pt, and 40% of that are 200pt.
    QCOMPARE(result.all("draw:ellipse").first().attribute("svg:x"), "200pt");
    // The box starts where the largest rectangle inside the ellipse does: with a width of 50pt
    // that is 25 - 25/√2 = 7.322pt further to the right.
    QCOMPARE(result.all("draw:frame").first().attribute("svg:x"), "207.322pt"); // inside the outline
    // The text is 606pt high, a page of 750pt less two margins of 72pt. The height of 50pt in the
    // style doesn't count.
    QCOMPARE(result.all("draw:ellipse").first().attribute("svg:height"), "303pt"); // half of the text's
    // The box must be transparent, or it would cover the ellipse below it.
    QCOMPARE(result.property(result.all("draw:frame").first(), "draw:opacity"), "0%");
}

/// The text of a shape can't hold it: it stands beside the shape.
void DocxDrawingsTest::pictureInGroup()
{
    Document document;
    document.parts["image1.png"] = "not really a picture";
    const QByteArray picture = "<w:r><w:pict><v:shape style=\"width:30pt;height:20pt\"><v:imagedata r:id=\"image1\"/></v:shape></w:pict></w:r>";
    document.body = "<w:p><w:r><w:pict><v:group style=\"position:absolute;width:100pt;height:100pt\" coordsize=\"1000,1000\">"
                    "<v:rect style=\"left:500;top:0;width:500;height:500\"><v:textbox inset=\"1pt,2pt\"><w:txbxContent><w:p>"
        + picture + run("a")
        + "</w:p></w:txbxContent></v:textbox></v:rect></v:group></w:pict></w:r></w:p>";
    const Result result = convert(document);
    // The text stays in the custom shape, while the picture becomes its neighbour within the same
    // group.
    QCOMPARE(result.text(), "{g:{custom-shape:a|{enhanced-geometry:}}{frame:{image:}}}|");
    const QDomElement frame = result.all("draw:frame").first();
    // The group maps 1000 units to 100pt, so the rectangle begins at 50pt, and the inset adds 1pt
    // across and 2pt down. The picture's width is already in points and isn't scaled.
    QCOMPARE(frame.attribute("svg:x") + ' ' + frame.attribute("svg:y") + ' ' + frame.attribute("svg:width"), "51pt 2pt 30pt");
    // Just the group is anchored, so a member must not have an anchor of its own.
    QVERIFY(!frame.hasAttribute("text:anchor-type"));
}

/// Readers leave it out of the text of shapes, and a group can't hold a box.
void DocxDrawingsTest::pageNumberInGroup()
{
    // The 7 is the result stored with the field. It must not turn up as plain text in the shape.
    const QByteArray field = "<w:fldSimple w:instr=\"PAGE\">" + run("7") + "</w:fldSimple>";
    const Result result = convert("<w:p><w:r><w:pict><v:group style=\"position:absolute;margin-left:10pt;width:100pt;height:100pt\" coordsize=\"1000,1000\">"
                                  "<v:rect style=\"left:500;top:0;width:500;height:500\"><v:textbox><w:txbxContent><w:p>"
                                  + field + "</w:p></w:txbxContent></v:textbox></v:rect></v:group></w:pict></w:r></w:p>");
    QCOMPARE(result.all("draw:custom-shape").first().text(), "");
    const QDomElement frame = result.all("draw:frame").first();
    // Searches below the frame, so a field left in the shape wouldn't be counted.
    QCOMPARE(frame.elementsByTagName("text:page-number").size(), 1);
    // The frame stands outside the group and needs the whole distance: 10pt for the group and 500
    // of 1000 units, 50pt, for the rectangle.
    QCOMPARE(frame.attribute("svg:x") + ' ' + frame.attribute("svg:width"), "60pt 50pt");
}

/// It is as wide as the text, whatever its width says.
void DocxDrawingsTest::rule()
{
    const Result result = convert("<w:p><w:r><w:pict><v:rect style=\"width:0;height:1.5pt\" o:hr=\"t\"/></w:pict></w:r></w:p>");
    QVERIFY(result.all("draw:rect").isEmpty());
    // The line is drawn as the lower border of its paragraph, which has the width of the text by
    // itself.
    QVERIFY(result.property(result.all("text:p").first(), "fo:border-bottom").contains("solid"));
}

/// A letterhead must not cover the letter.
void DocxDrawingsTest::belowThePage()
{
    const QByteArray rect = "<w:p><w:r><w:pict><v:rect style=\"position:absolute;width:9pt;height:9pt\">", end = "</v:rect></w:pict></w:r></w:p>";
    Document document;
    // The header has the rectangle twice, without and with a w10:wrap, as both must end up behind
    // the text. The body has the first kind, which must stay in front.
    document.parts["header.xml"] = element("w:hdr", rect + end + rect + "<w10:wrap type=\"none\"/>" + end);
    document.body = rect + end + section("10000", "<w:headerReference w:type=\"default\" r:id=\"header\"/>");
    const Result result = convert(document);
    const auto layers = [&](const char *part) {
        QStringList layers;
        // Matches the attribute run-through, not the value of the same name in style:wrap, because
        // the equals sign has to follow.
        QRegularExpressionMatchIterator matches = QRegularExpression("run-through=\"(\\w+)\"").globalMatch(QString::fromUtf8(result.files.value(part)));
        while (matches.hasNext())
            layers << matches.next().captured(1);
        // One word is left if all drawings of the part agree. A single one in the wrong layer
        // would add a second word and fail the comparison.
        layers.removeDuplicates();
        return layers.join(' ');
    };
    // Headers are written to styles.xml with the page they belong to, the body to content.xml.
    QCOMPARE(layers("styles.xml"), "background");
    QCOMPARE(layers("content.xml"), "foreground");
}

/// In the newer words, three by two centimetres.
static QByteArray newShape(const QByteArray &geometry, const QByteArray &text, const QByteArray &place = "x=\"0\" y=\"0\"")
{
    // The numbers are chosen to be easy to recognise in the result: 1080000 by 720000 EMU are 3 by
    // 2 cm, a line of 12700 is 1pt, an inset of 36000 is 0.1 cm. The text comes before wps:bodyPr,
    // so the insets are known only after it has been read.
    return "<wps:wsp><wps:cNvPr id=\"1\" name=\"s\"/><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off " + place
        + "/><a:ext cx=\"1080000\" cy=\"720000\"/></a:xfrm><a:prstGeom prst=\"" + geometry
        + "\"/><a:solidFill><a:srgbClr val=\"FF0000\"/></a:solidFill><a:ln w=\"12700\"><a:solidFill><a:srgbClr val=\"0000FF\"/></a:solidFill></a:ln>"
          "</wps:spPr><wps:style><a:fontRef idx=\"minor\"><a:srgbClr val=\"FFFF00\"/></a:fontRef></wps:style><wps:txbx><w:txbxContent>"
        + text + "</w:txbxContent></wps:txbx><wps:bodyPr lIns=\"36000\"/></wps:wsp>";
}

static QByteArray newDrawing(const QByteArray &graphic)
{
    // The anchor declares the prefixes wps and wpg itself. Its offset of 360000 EMU puts the
    // drawing 1 cm from the column, and it has no wrap element.
    return "<w:drawing><wp:anchor xmlns:wps=\"wps\" xmlns:wpg=\"wpg\" distT=\"0\" distB=\"0\" distL=\"0\" distR=\"0\" relativeHeight=\"1\"><wp:positionH "
           "relativeFrom=\"column\"><wp:posOffset>360000</wp:posOffset></wp:positionH><wp:extent cx=\"1080000\" cy=\"720000\"/><a:graphic><a:graphicData>"
        + graphic + "</a:graphicData></a:graphic></wp:anchor></w:drawing>";
}

void DocxDrawingsTest::newerShapes_data()
{
    QTest::addColumn<QByteArray>("run");
    QTest::addColumn<QString>("text");
    // A drawing within the text of another one, for the row in which state of the inner drawing
    // could spill over into the outer one.
    const QByteArray inner = "<w:p><w:r><mc:AlternateContent><mc:Choice Requires=\"wps\">" + newDrawing(newShape("ellipse", paragraph("in")))
        + "</mc:Choice></mc:AlternateContent></w:r></w:p>";
    const QByteArray table = "<w:tbl><w:tr><w:tc>" + paragraph("cell") + "</w:tc></w:tr></w:tbl>";
    const QByteArray box = newDrawing(newShape("rect", table + paragraph("a"))), oval = newDrawing(newShape("ellipse", table + paragraph("a")));
    const auto choice = [](const QByteArray &content) {
        return "<mc:AlternateContent><mc:Choice Requires=\"wps\">" + content + "</mc:Choice></mc:AlternateContent>";
    };
    // A rectangle becomes a single text box, which can hold a table. An oval needs two elements:
    // its outline in a group, and a frame above it for the text.
    const QString boxText = "{frame:{text-box:{table:{table-row:{table-cell:cell|}}}a|}}", ovalText = "{g:{custom-shape:{enhanced-geometry:}}}{frame:{text-box:{table:{table-row:{table-cell:cell|}}}a|}}";
    QTest::newRow("box") << box << boxText;
    QTest::newRow("box as a choice") << choice(box) << boxText;
    QTest::newRow("oval") << choice(oval) << ovalText;
    QTest::newRow("in another one") << choice(newDrawing(newShape("rect", inner)))
                                    << "{frame:{text-box:{g:{custom-shape:{enhanced-geometry:}}}{frame:{text-box:in|}}|}}";
    // Both choices could be read, but just the first may be taken, or the box would appear twice.
    QTest::newRow("second choice") << "<mc:AlternateContent><mc:Choice Requires=\"wps\">" + box + "</mc:Choice><mc:Choice Requires=\"wps\">" + box
            + "</mc:Choice></mc:AlternateContent>"
                                   << boxText;
    const QByteArray fallback = "</mc:Choice><mc:Fallback><w:t>b</w:t></mc:Fallback></mc:AlternateContent>";
    QTest::newRow("with a fallback") << "<mc:AlternateContent><mc:Choice Requires=\"wps\">" + box + fallback << boxText;
    // cx1 isn't understood, unlike wps, so the text of the fallback stands in for the box.
    QTest::newRow("fallback of something else") << "<mc:AlternateContent><mc:Choice Requires=\"cx1\">" + box + fallback << "b";
}

void DocxDrawingsTest::newerShapes()
{
    QFETCH(QByteArray, run);
    QFETCH(QString, text);
    // Turns the text in every row without repeating the attribute in the data. The rows with a
    // frame check it at the end.
    run.replace("<wps:bodyPr ", "<wps:bodyPr vert=\"vert270\" ");
    // Each of these letters takes two bytes in UTF-8, 18000 in all, so the drawing lies far into
    // the document and is reached only after further reading.
    const QString before = QString(9000, QChar(0xE9)); // more than is read at once
    const Result result = convert(paragraph(before.toUtf8()) + "<w:p><w:r>" + run + "</w:r></w:p>");
    QCOMPARE(result.error, QString());
    // The equations of the geometry are left out, as they depend on the shape. The first bar ends
    // the paragraph of long text, the last one that of the drawing.
    QCOMPARE(result.text().remove("{equation:}").mid(before.size()), '|' + text + '|');
    // The oval and the plain fallback don't begin with a frame, so the properties below don't
    // apply to them.
    if (!text.startsWith("{frame"))
        return;
    const QDomElement frame = result.all("draw:frame").first();
    // 360000 EMU are 1 cm and 1080000 are 3 cm. A position relative to the column is anchored to
    // the paragraph.
    QCOMPARE(frame.attribute("svg:x") + ' ' + frame.attribute("svg:width") + ' ' + frame.attribute("text:anchor-type"), "1.000cm 3.000cm paragraph");
    QCOMPARE(result.property(frame, "draw:fill-color"), "#ff0000");
    QCOMPARE(result.property(frame, "fo:border"), "1pt solid #0000ff");
    QCOMPARE(result.property(frame, "fo:padding-left"), "0.100cm");
    QCOMPARE(result.property(frame, "loext:writing-mode"), "bt-lr");
}

void DocxDrawingsTest::newerGroup()
{
    Document document;
    document.parts["image1.png"] = "not really a picture";
    const QByteArray picture = "<w:r><w:pict><v:shape style=\"width:30pt;height:20pt\"><v:imagedata r:id=\"image1\"/></v:shape></w:pict></w:r>";
    // The space of the members is twice as large as the group, 2160000 to 1080000 EMU, so their
    // positions and sizes are halved.
    const QByteArray size = "<a:off x=\"0\" y=\"0\"/><a:ext cx=\"1080000\" cy=\"720000\"/><a:chOff x=\"0\" y=\"0\"/><a:chExt cx=\"2160000\" cy=\"1440000\"/>";
    document.body = "<w:p><w:r>"
        + newDrawing("<wpg:wgp><wpg:cNvGrpSpPr/><wpg:grpSpPr><a:xfrm>" + size + "</a:xfrm></wpg:grpSpPr>"
                     + newShape("rect", "<w:p>" + picture + run("a") + "</w:p>", "x=\"720000\" y=\"0\"") + "<wpg:grpSp><wpg:grpSpPr/>"
                     + newShape("ellipse", paragraph("b")) + "</wpg:grpSp></wpg:wgp>")
        + "</w:r></w:p>";
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    // The picture moves out of the text to stand beside its shape, as in pictureInGroup. The inner
    // group stays a group within the outer one.
    QCOMPARE(result.text().remove("{equation:}"), "{g:{custom-shape:a|{enhanced-geometry:}}{frame:{image:}}{g:{custom-shape:b|{enhanced-geometry:}}}}|");
    const QDomElement shape = result.all("draw:custom-shape").first();
    // The drawing lies at 1 cm, and half of the member's 720000 EMU adds another. Its width of 3
    // cm is halved as well.
    QCOMPARE(shape.attribute("svg:x") + ' ' + shape.attribute("svg:width"), "2.000cm 1.500cm");
    QCOMPARE(result.property(shape, "draw:auto-grow-height"), "false"); // else it shrinks to its text
    // The run has no colour itself: it takes that of a:fontRef in the style of the shape.
    QCOMPARE(result.property(result.all("text:span").value(0), "fo:color"), "#ffff00");
    QCOMPARE(result.all("draw:g").first().attribute("text:anchor-type"), "paragraph");
}

/// A group has no position: its members have that of the drawing in theirs.
void DocxDrawingsTest::floatingCanvas()
{
    const QByteArray shape = "<a:sp><a:spPr><a:xfrm><a:off x=\"360000\" y=\"0\"/><a:ext cx=\"360000\" cy=\"360000\"/></a:xfrm></a:spPr></a:sp>";
    const Result result = convert("<w:p><w:r>" + newDrawing("<lc:lockedCanvas xmlns:lc=\"lc\">" + shape + "</lc:lockedCanvas>") + "</w:r></w:p>");
    QCOMPARE(result.text(), "{g:{frame:{text-box:}}}|");
    // The offset of the drawing, 1 cm, plus that of the shape in the canvas, also 1 cm.
    QCOMPARE(result.all("draw:frame").first().attribute("svg:x"), "2.000cm");
}

void DocxDrawingsTest::inTheMargin_data()
{
    QTest::addColumn<QByteArray>("place");
    QTest::addColumn<double>("top");
    // The page is 750pt high with margins of 72pt, so the lower one begins at 678pt. A shape of
    // 20pt in its middle has (72 - 20) / 2 = 26pt above it and stands at 704pt.
    QTest::newRow("in the middle below the text") << QByteArray("mso-position-vertical:center;mso-position-vertical-relative:bottom-margin-area") << 750 - 72 + 26.0;
    // With an offset of 0 the shape begins right where the margin does, at 678pt.
    QTest::newRow("just below the text") << QByteArray("margin-top:0;mso-position-vertical-relative:bottom-margin-area") << 750 - 72.0;
    QTest::newRow("in the middle above the text") << QByteArray("mso-position-vertical:center;mso-position-vertical-relative:top-margin-area") << 26.0;
}

void DocxDrawingsTest::inTheMargin()
{
    QFETCH(QByteArray, place);
    const Result result = convert("<w:p><w:r><w:pict><v:rect style=\"position:absolute;width:20pt;height:20pt;" + place + "\"/></w:pict></w:r></w:p>" + section("10000"));
    const QDomElement shape = result.all("draw:rect").value(0);
    // Compared as a number, so the way it is written doesn't matter, once the unit is cut off.
    QTEST(shape.attribute("svg:y").remove("pt").toDouble(), "top");
    // In every row the place has become a plain distance from the top of the page, with nothing
    // left of the alignment or the margin.
    QCOMPARE(result.property(shape, "style:vertical-pos") + ' ' + result.property(shape, "style:vertical-rel"), "from-top page");
}

// The guiless main needs no display, so the tests also run where there is none. The moc file is
// included because a class with Q_OBJECT is defined in this source and not in a header.
QTEST_GUILESS_MAIN(DocxDrawingsTest)
#include "DocxDrawingsTest.moc"
