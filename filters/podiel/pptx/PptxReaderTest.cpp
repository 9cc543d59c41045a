// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxReader.h"

#include <optional>
#include <QDomDocument>
#include <QTemporaryDir>
#include <QtTest>
#include <testing/FullDisk.h>
#include <VyFilterChain.h>
#include <VyStore.h>

namespace
{
// Builds small PPTX packages in memory, converts them and checks the ODP that comes out. A test
// takes its parts from presentation() or presentationWithObjects(), usually edits their XML by
// replacing text, and hands them to convert(), which writes a package to a temporary folder, runs
// PptxReader on it and unpacks the output into a Result. The queries of Result then find elements
// by tag or name and follow style names to properties. A replacement that finds nothing changes
// nothing, so the texts searched for must go on matching what the helpers write, down to spaces
// and the order of attributes.
const QByteArray odp = "application/vnd.oasis.opendocument.presentation";
const QByteArray pptx = "application/vnd.openxmlformats-officedocument.presentationml.presentation";
// Stands in [Content_Types].xml, where sourceTypes() and refuses() search for exactly this text to
// exchange it.
const QByteArray mainType = "application/vnd.openxmlformats-officedocument.presentationml.presentation.main+xml";

using Parts = QMap<QString, QByteArray>;

// Wraps the content in a root element that declares the common namespaces. The root may bring
// further declarations: of "p:sld xmlns:c=..." the start tag takes everything, and the end tag
// just "p:sld", the part before the first space. A row of refuses() relies on xmlns:a coming
// directly after xmlns:p.
QByteArray element(const QByteArray &root, const QByteArray &content)
{
    // clang-format off
    return '<' + root + " xmlns:p=\"http://schemas.openxmlformats.org/presentationml/2006/main\""
        " xmlns:a=\"http://schemas.openxmlformats.org/drawingml/2006/main\" xmlns:mc=\"http://schemas.openxmlformats.org/markup-compatibility/2006\""
        " xmlns:r=\"http://schemas.openxmlformats.org/officeDocument/2006/relationships\">" + content + "</" + root.split(' ')[0] + '>';
    // clang-format on
}

/// "slideLayout=../slideLayouts/slideLayout1.xml"; the ids are r1, r2 and so on.
QByteArray relations(const QList<QByteArray> &targets)
{
    QByteArray all = "<Relationships>";
    // Ids follow the position in the list, so putting a target in the middle shifts the ids after
    // it, and the r:id attributes in the part's XML have to move along.
    int number = 0;
    for (const QByteArray &target : targets) {
        // The first equals sign divides type and target. Both go into the XML as they are, so an
        // ampersand in a target must already be written as an entity, as clicks() does.
        const int equals = target.indexOf('=');
        all += "<Relationship Id=\"r" + QByteArray::number(++number) + "\" Type=\"http://schemas.openxmlformats.org/officeDocument/2006/relationships/"
            + target.left(equals) + "\" Target=\"" + target.mid(equals + 1) + "\"/>";
    }
    return all + "</Relationships>";
}

// Tests add shapes by replacing the end tag of the tree with the shape and that same end tag,
// which puts the new shape last and thus in front of the others.
QByteArray tree(const QByteArray &shapes)
{
    return "<p:cSld><p:spTree>" + shapes + "</p:spTree></p:cSld>";
}

// Takes centimetres, at 360000 EMU each: place(1, 5) gives x="360000" and y="1800000". The size is
// fixed at 10 by 2 cm, which connectorsHoldOnToShapes() counts on.
QByteArray place(int x, int y)
{
    return "<a:xfrm><a:off x=\"" + QByteArray::number(x * 360000) + "\" y=\"" + QByteArray::number(y * 360000)
        + "\"/><a:ext cx=\"3600000\" cy=\"720000\"/></a:xfrm>";
}

// The text is also the name of the shape, so that Result::named() can find it in the output by
// what it says. An empty placeholder gives an ordinary shape, and empty properties leave the place
// to be inherited.
QByteArray shape(const QByteArray &placeholder, const QByteArray &properties, const QByteArray &text, const QByteArray &listStyle = "")
{
    // Goes on counting through the whole run, so that shapes never share an id, but the number a
    // shape gets depends on what was built before. A test that needs an id has to read it from the
    // XML.
    static int id = 0;
    return "<p:sp><p:nvSpPr><p:cNvPr id=\"" + QByteArray::number(++id) + "\" name=\"" + text + "\"/><p:cNvSpPr/><p:nvPr>" + placeholder
        + "</p:nvPr></p:nvSpPr><p:spPr>" + properties + "</p:spPr><p:txBody><a:bodyPr/><a:lstStyle>" + listStyle
        + "</a:lstStyle><a:p><a:r><a:t>" + text + "</a:t></a:r></a:p></p:txBody></p:sp>";
}

// The themes of a test differ in their accent alone. Dark is black and light is white in both, so
// a mapping that swaps the two is easy to see in the result.
QByteArray theme(const QByteArray &accent)
{
    const auto color = [](const QByteArray &name, const QByteArray &value) {
        return "<a:" + name + "><a:srgbClr val=\"" + value + "\"/></a:" + name + '>';
    };
    // clang-format off
    return element("a:theme", "<a:themeElements><a:clrScheme>" + color("dk1", "000000") + color("lt1", "FFFFFF") + color("accent1", accent)
                                  + "</a:clrScheme></a:themeElements>");
    // clang-format on
}

// With this map tx1 leads to dk1, which is black, and bg1 to lt1, which is white. An override with
// bg1="dk1" and tx1="lt1" turns that round.
const QByteArray colorMap = "<p:clrMap bg1=\"lt1\" tx1=\"dk1\" accent1=\"accent1\"/>";

/// Two masters, listed the other way round than they are called, each with a layout and a slide.
Parts presentation()
{
    Parts parts;
    // The main part alone is given a content type, since that is how the reader finds it; the
    // others are reached through relationships.
    parts["[Content_Types].xml"] = "<Types><Override PartName=\"/ppt/presentation.xml\" ContentType=\"" + mainType + "\"/></Types>";
    // The ids are those of the relations below: r1 and r2 are the masters, r3 and r4 the slides.
    // Listing r2 first makes sure that masters are not told apart by their position.
    parts["ppt/presentation.xml"] = element("p:presentation",
                                            "<p:sldMasterIdLst><p:sldMasterId r:id=\"r2\"/><p:sldMasterId r:id=\"r1\"/></p:sldMasterIdLst>"
                                            "<p:sldIdLst><p:sldId r:id=\"r3\"/><p:sldId r:id=\"r4\"/></p:sldIdLst>"
                                            "<p:sldSz cx=\"9144000\" cy=\"6858000\"/>");
    // The last two targets have no part in this package. A conversion must cope with that, and
    // presentationWithObjects() and others add the parts under just these names.
    parts["ppt/_rels/presentation.xml.rels"]
        = relations({"slideMaster=slideMasters/slideMaster1.xml", "slideMaster=slideMasters/slideMaster2.xml", "slide=slides/slide1.xml",
                     "slide=slides/slide2.xml", "commentAuthors=commentAuthors.xml", "tableStyles=tableStyles.xml"});
    for (const QByteArray &n : {QByteArray("1"), QByteArray("2")}) {
        // In hundredths of a point, so the title has 40pt on the first master and 20pt on the
        // second. The first is also red and 1 cm from the top, the second blue and 2 cm from it,
        // so a slide that follows the wrong master shows it in three ways.
        const QByteArray size = n == "1" ? "4000" : "2000";
        parts["ppt/theme/theme" + n + ".xml"] = theme(n == "1" ? "FF0000" : "0000FF");
        // clang-format off
        parts["ppt/slideMasters/slideMaster" + n + ".xml"]
            = element("p:sldMaster", tree(shape("<p:ph type=\"title\"/>", place(1, n.toInt()), "Prompt")) + colorMap
                          + "<p:txStyles><p:titleStyle><a:lvl1pPr><a:defRPr sz=\"" + size
                          + "\"><a:solidFill><a:schemeClr val=\"accent1\"/></a:solidFill></a:defRPr></a:lvl1pPr></p:titleStyle></p:txStyles>");
        // clang-format on
        parts["ppt/slideMasters/_rels/slideMaster" + n + ".xml.rels"] = relations({"theme=../theme/theme" + n + ".xml"});
        // The title leaves out its place and must get it from the master. The logo is no
        // placeholder, so it belongs to the layout itself and has to turn up on the slides that
        // use it.
        parts["ppt/slideLayouts/slideLayout" + n + ".xml"]
            = element("p:sldLayout", tree(shape("<p:ph type=\"title\"/>", "", "Prompt") + shape("", place(5, 5), "Logo")));
        parts["ppt/slideLayouts/_rels/slideLayout" + n + ".xml.rels"] = relations({"slideMaster=../slideMasters/slideMaster" + n + ".xml"});
        // Nothing but the text is given here: place, size and colour have to come through layout,
        // master and theme.
        parts["ppt/slides/slide" + n + ".xml"] = element("p:sld", tree(shape("<p:ph type=\"title\"/>", "", "Title" + n)));
        parts["ppt/slides/_rels/slide" + n + ".xml.rels"] = relations({"slideLayout=../slideLayouts/slideLayout" + n + ".xml"});
    }
    return parts;
}

/// The first slide has whatever lies in parts of its own.
Parts presentationWithObjects()
{
    const auto frame = [](const QByteArray &content) {
        return "<p:graphicFrame><p:xfrm><a:off x=\"0\" y=\"0\"/><a:ext cx=\"360000\" cy=\"360000\"/></p:xfrm><a:graphic><a:graphicData>" + content
            + "</a:graphicData></a:graphic></p:graphicFrame>";
    };
    // element() doesn't declare these prefixes, and a parser that knows namespaces rejects a part
    // that uses undeclared ones. Slide, chart and diagram therefore all get them.
    const QByteArray prefixes = " xmlns:c=\"c\" xmlns:dgm=\"dgm\" xmlns:dsp=\"dsp\"";
    // The first slide and its relations are replaced as a whole, so its title is gone and the ids
    // are new: r2 is the chart, r3 the diagram's data and r4 its drawing.
    Parts parts = presentation();
    // clang-format off
    parts["ppt/slides/slide1.xml"]
        = element("p:sld" + prefixes, tree(frame("<c:chart r:id=\"r2\"/>") + frame("<dgm:relIds r:dm=\"r3\"/>")
                                           + frame("<a:tbl><a:tblPr/></a:tbl>") + frame("<p:oleObj spid=\"1\"/>")));
    // clang-format on
    parts["ppt/slides/_rels/slide1.xml.rels"]
        = relations({"slideLayout=../slideLayouts/slideLayout1.xml", "chart=../charts/chart1.xml", "diagramData=../diagrams/data1.xml",
                     "diagramDrawing=../diagrams/drawing1.xml", "notesSlide=../notesSlides/notesSlide1.xml", "comments=../comments/comment1.xml",
                     "vmlDrawing=../drawings/vmlDrawing1.vml"});
    parts["ppt/notesSlides/notesSlide1.xml"] = element("p:notes", tree(shape("", place(1, 1), "Note")));
    parts["ppt/charts/chart1.xml"] = element("c:chartSpace" + prefixes, "<c:chart><c:plotArea><c:barChart/></c:plotArea></c:chart>");
    // The relId counts among the relations of the slide, not of this part: r4 there is the
    // diagram's drawing.
    parts["ppt/diagrams/data1.xml"] = element("dgm:dataModel" + prefixes, "<dgm:pt><a:t>Point</a:t></dgm:pt><dsp:dataModelExt relId=\"r4\"/>");
    parts["ppt/diagrams/drawing1.xml"] = element("dsp:drawing" + prefixes, "<dsp:spTree><dsp:sp/></dsp:spTree>");
    // The authorId leads to the author with id 1 in the part below.
    parts["ppt/comments/comment1.xml"] = element("p:cmLst", "<p:cm authorId=\"1\"><p:text>Comment</p:text></p:cm>");
    parts["ppt/commentAuthors.xml"] = element("p:cmAuthorLst", "<p:cmAuthor id=\"1\" name=\"Author\"/>");
    parts["ppt/tableStyles.xml"] = element("a:tblStyleLst", "<a:tblStyle styleId=\"1\"/>");
    // The id of this shape is the spid that the slide's oleObj names; that is the link between the
    // two.
    parts["ppt/drawings/vmlDrawing1.vml"] = "<xml xmlns:v=\"v\"><v:shape id=\"1\"><v:imagedata/></v:shape></xml>";
    return parts;
}

// The outcome of one conversion. If no output file was left, files is empty and both documents
// have no root element, so status and error are all there is to look at.
struct Result {
    int status;
    QString error;
    QMap<QString, QByteArray> files;
    QDomDocument content, styles;

    // Elements in the order of the document, without the one searched in. A null element for
    // `within` means the whole of content.xml; styles.xml is not covered and has to be searched
    // directly, as inheritance() does for the master pages.
    QList<QDomElement> all(const QString &tag, const QDomElement &within = QDomElement()) const
    {
        const QDomNodeList nodes = (within.isNull() ? content.documentElement() : within).elementsByTagName(tag);
        QList<QDomElement> elements;
        for (int i = 0; i < nodes.size(); ++i)
            elements << nodes.at(i).toElement();
        return elements;
    }
    // The first element with this tag whose draw:name or style:name fits, or a null element. This
    // one query thus serves for shapes and pages as well as for the styles they refer to.
    QDomElement named(const QString &tag, const QString &name) const
    {
        for (const QDomElement &candidate : all(tag)) {
            if (candidate.attribute("draw:name") == name || candidate.attribute("style:name") == name)
                return candidate;
        }
        return QDomElement();
    }
    /// A property of the first span's style.
    QString textProperty(const QDomElement &within, const QString &property) const
    {
        // Goes from the first span to the name of its style and from there to the style in
        // content.xml. What the style inherits from a parent isn't followed, so the property must
        // stand in the span's own style.
        const QDomElement style = named("style:style", all("text:span", within).value(0).attribute("text:style-name"));
        return style.firstChildElement("style:text-properties").attribute(property);
    }
};

// Input and output lie in a folder that is deleted on return, so whatever a test needs is copied
// into the Result.
Result convert(const Parts &parts, const QByteArray &from = pptx, bool isDiskFull = false)
{
    QTemporaryDir folder;
    const QString input = folder.filePath("in.pptx"), output = folder.filePath("out.odp");
    {
        // The block ends the life of the store before the reader opens the same file.
        const std::unique_ptr<VyStore> store(VyStore::createStore(input, VyStore::Write));
        for (auto part = parts.begin(); part != parts.end(); ++part)
            store->addDataToFile(part.value(), part.key());
        store->finalize();
    }
    // The reader gets no more than a pointer to the chain. Declared first, the chain is destroyed
    // after the reader.
    VyFilterChain chain(input, output);
    PptxReader reader(nullptr);
    reader.setChain(&chain);
    Result result;
    // Exists just while the reader converts: it comes after the input has been written and goes
    // before the output is read, so neither of these steps meets the full disk.
    std::optional<FullDisk> disk;
    if (isDiskFull)
        disk.emplace();
    result.status = reader.convert(from, odp);
    disk.reset();
    result.error = reader.errorMessage();
    // A refused conversion leaves no file; status and message are already in the result by then.
    if (!QFile::exists(output))
        return result;
    const std::unique_ptr<VyStore> store(VyStore::createStore(output, VyStore::Read));
    for (const QString &name : store->fileNames())
        store->extractFile(name, result.files[name]);
    // Read without namespace processing, so tags and attributes have to be asked for with their
    // prefixes, such as "draw:frame".
    result.content.setContent(result.files["content.xml"]);
    result.styles.setContent(result.files["styles.xml"]);
    return result;
}
}

// QtTest runs these slots in the order of their declaration. One whose name ends in _data doesn't
// test anything itself but fills the table for its namesake, which then runs once for each row.
class PptxReaderTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void inheritance();
    void titleWithoutPlace();
    void layoutWithOtherColors();
    void slideWithOtherColors_data();
    void slideWithOtherColors();
    void pictureInPlaceholder();
    void objectWithoutOldDrawing();
    void ownTextSettings();
    void bulletsWithoutIndents();
    void colorsOfBullets();
    void content();
    void clicks_data();
    void clicks();
    void connectorsHoldOnToShapes();
    void unwrappedText();
    void tables();
    void fontOfTableStyle();
    void tableStyleThatAllKnow();
    void sourceTypes_data();
    void sourceTypes();
    void refuses_data();
    void refuses();
    void damagedParts_data();
    void damagedParts();
    void fullDisk();
};

// Follows both slides through layout, master and theme at once, so that values which leak from one
// family into the other are noticed.
void PptxReaderTest::inheritance()
{
    const Result result = convert(presentation());
    QCOMPARE(result.error, QString());
    const QDomNodeList masters = result.styles.elementsByTagName("style:master-page");
    QCOMPARE(masters.size(), 2);
    // This is all the text of the master page: the layout's logo must not be there, because the
    // other layouts of a master would show it too.
    QCOMPARE(masters.at(0).toElement().text().simplified(), QString("Prompt"));

    // The expected values are those that presentation() gives to the parts with the same number. A
    // reader that went by the order in which the masters are listed would mix the two rows up.
    const struct {
        const char *slide, *master, *y, *size, *color;
    } slides[] = {{"Slide 1", "slideMaster1", "1.000cm", "40pt", "#ff0000"}, {"Slide 2", "slideMaster2", "2.000cm", "20pt", "#0000ff"}};
    for (const auto &expected : slides) {
        const QDomElement slide = result.named("draw:page", expected.slide);
        QCOMPARE(slide.attribute("draw:master-page-name"), QString(expected.master));
        const QList<QDomElement> frames = result.all("draw:frame", slide);
        QCOMPARE(frames.size(), 2);
        QCOMPARE(frames[0].attribute("draw:name"), QString("Logo")); // of the layout, behind the slide's own
        QCOMPARE(frames[1].attribute("svg:y"), QString(expected.y));
        QCOMPARE(frames[1].attribute("presentation:class"), QString("title"));
        QCOMPARE(result.textProperty(frames[1], "fo:font-size"), QString(expected.size));
        QCOMPARE(result.textProperty(frames[1], "fo:color"), QString(expected.color));
    }
}

void PptxReaderTest::titleWithoutPlace()
{
    Parts parts = presentation();
    // Slide and layout give the title no place either, so after this there is none to inherit and
    // the reader has to find one. It takes nine tenths of the slide's width: 9144000 EMU are 25.4
    // cm, and 0.9 of that is 22.86 cm.
    parts["ppt/slideMasters/slideMaster1.xml"].replace(place(1, 1), "");
    const QDomElement title = convert(parts).all("draw:frame").value(1); // behind the logo of its layout
    QCOMPARE(title.text(), QString("Title1"));
    QCOMPARE(title.attribute("svg:width"), QString("22.860cm")); // of 25.4
    QVERIFY(title.hasAttribute("svg:y"));
}

void PptxReaderTest::layoutWithOtherColors()
{
    Parts parts = presentation();
    // The default style is the weakest source of a colour. It is there to show that tx1 from here
    // doesn't get past the accent that the master's title style sets.
    parts["ppt/presentation.xml"].replace("</p:presentation>",
                                          "<p:defaultTextStyle><a:lvl1pPr><a:defRPr><a:solidFill><a:schemeClr val=\"tx1\"/></a:solidFill>"
                                          "</a:defRPr></a:lvl1pPr></p:defaultTextStyle></p:presentation>");
    // The override leaves accent1 out, and the title must still find its red.
    parts["ppt/slideLayouts/slideLayout1.xml"].replace(
        "</p:sldLayout>", "<p:clrMapOvr><a:overrideClrMapping bg1=\"dk1\" tx1=\"lt1\"/></p:clrMapOvr></p:sldLayout>");
    const Result result = convert(parts);
    QCOMPARE(result.textProperty(result.named("draw:frame", "Title1"), "fo:color"), QString("#ff0000")); // this name means the same in both
    QCOMPARE(result.textProperty(result.named("draw:frame", "Title2"), "fo:color"), QString("#0000ff"));
    // Now the master's own style uses a name that the layout maps differently: tx1 is lt1 there,
    // so the title turns white although neither slide nor master asks for that.
    parts["ppt/slideMasters/slideMaster1.xml"].replace("<a:schemeClr val=\"accent1\"/>", "<a:schemeClr val=\"tx1\"/>");
    QCOMPARE(convert(parts).textProperty(convert(parts).named("draw:frame", "Title1"), "fo:color"), QString("#ffffff"));
}

// The rows differ in who paints bg1, the slide or its master. The expected black is the same,
// because the mapping of the slide counts in both cases.
void PptxReaderTest::slideWithOtherColors_data()
{
    QTest::addColumn<QByteArray>("background");
    QTest::newRow("its own background") << QByteArray("<p:bg><p:bgPr><a:solidFill><a:schemeClr val=\"bg1\"/></a:solidFill></p:bgPr></p:bg>");
    QTest::newRow("the master's") << QByteArray();
}

/// A dark slide among light ones.
void PptxReaderTest::slideWithOtherColors()
{
    QFETCH(QByteArray, background);
    Parts parts = presentation();
    parts["ppt/slideMasters/slideMaster1.xml"].replace("<a:schemeClr val=\"accent1\"/>", "<a:schemeClr val=\"tx1\"/>");
    // On its own map the master's background would be white and its text black, so a page or title
    // resolved once for the master and then reused gives the wrong colour.
    parts["ppt/slideMasters/slideMaster1.xml"].replace("<p:cSld>", "<p:cSld><p:bg><p:bgPr><a:solidFill><a:schemeClr val=\"bg1\"/></a:solidFill></p:bgPr></p:bg>");
    // In the second row this inserts nothing, which leaves the master's background in force.
    parts["ppt/slides/slide1.xml"].replace("<p:cSld>", "<p:cSld>" + background);
    // Swaps dark and light for this slide alone; from here on tx1 is white and bg1 is black.
    parts["ppt/slides/slide1.xml"].replace("</p:sld>", "<p:clrMapOvr><a:overrideClrMapping bg1=\"dk1\" tx1=\"lt1\"/></p:clrMapOvr></p:sld>");
    // The bullet gets its colour through tx1 too, because it ends up in a list style and not in
    // the style of the text, and both have to follow the slide.
    parts["ppt/slideMasters/slideMaster1.xml"].replace("<a:lvl1pPr><a:defRPr", "<a:lvl1pPr><a:buClr><a:schemeClr val=\"tx1\"/></a:buClr><a:buChar char=\"-\"/><a:defRPr");
    const Result result = convert(parts);
    // From the title's first list to the list style with that name; the bullet's colour is in the
    // text properties of its level.
    const QString list = result.all("text:list", result.named("draw:frame", "Title1")).value(0).attribute("text:style-name");
    QCOMPARE(result.all("style:text-properties", result.named("text:list-style", list)).value(0).attribute("fo:color"), QString("#ffffff"));
    const QDomElement page = result.named("style:style", result.named("draw:page", "Slide 1").attribute("draw:style-name"));
    QCOMPARE(page.firstChildElement().attribute("draw:fill-color"), QString("#000000"));
    QCOMPARE(result.textProperty(result.named("draw:frame", "Title1"), "fo:color"), QString("#ffffff"));
}

// The layout's placeholder is an ellipse, and the picture on the slide has no geometry of its own.
// It must take over the ellipse, which a plain frame can't show, so a custom shape is expected.
void PptxReaderTest::pictureInPlaceholder()
{
    // Written into layout and slide alike, as type and idx are what connects a picture with its
    // placeholder.
    const QByteArray placeholder = "<p:ph type=\"pic\" idx=\"13\"/>";
    Parts parts = presentation();
    parts["ppt/slideLayouts/slideLayout1.xml"].replace("</p:spTree>", shape(placeholder, place(1, 1) + "<a:prstGeom prst=\"ellipse\"/>", "Photo") + "</p:spTree>");
    parts["ppt/slides/slide1.xml"].replace("</p:spTree>", "<p:pic><p:nvPicPr><p:cNvPr id=\"50\" name=\"Face\"/><p:nvPr>" + placeholder + "</p:nvPr></p:nvPicPr><p:blipFill><a:blip r:embed=\"r2\"/></p:blipFill><p:spPr/></p:pic></p:spTree>");
    parts["ppt/slides/_rels/slide1.xml.rels"] = relations({"slideLayout=../slideLayouts/slideLayout1.xml", "image=../media/image1.png"});
    // No decodable image is needed, since the test looks at the kind of shape and not at the
    // picture.
    parts["ppt/media/image1.png"] = "not really a picture";
    QVERIFY(!convert(parts).named("draw:custom-shape", "Face").isNull());
}

/// The first branch is for programs that find the picture there.
void PptxReaderTest::objectWithoutOldDrawing()
{
    const auto object = [](const QByteArray &picture) { return "<p:oleObj r:id=\"r2\">" + picture + "</p:oleObj>"; };
    const QByteArray picture = "<p:pic><p:blipFill><a:blip r:embed=\"r3\"/></p:blipFill></p:pic>";
    // The first branch holds the object without a picture. The fallback is left to the caller, so
    // that the same slide can be tried with it and without it.
    const auto slide = [&](const QByteArray &fallback) {
        Parts parts = presentation();
        parts["ppt/slides/slide1.xml"].replace("</p:spTree>", "<p:graphicFrame><a:graphic><a:graphicData><mc:AlternateContent><mc:Choice Requires=\"v\">" + object("") + "</mc:Choice>" + fallback + "</mc:AlternateContent></a:graphicData></a:graphic></p:graphicFrame></p:spTree>");
        parts["ppt/slides/_rels/slide1.xml.rels"]
            = relations({"slideLayout=../slideLayouts/slideLayout1.xml", "oleObject=../embeddings/content.xml", "image=../media/image1.png"});
        parts["ppt/embeddings/content.xml"] = "object";
        parts["ppt/media/image1.png"] = "not really a picture";
        return convert(parts);
    };
    // With a fallback the slide names the object twice, and it must still come out once, together
    // with the picture that the fallback alone has. Without one, the object in the first branch
    // has to do.
    const Result whole = slide("<mc:Fallback>" + object(picture) + "</mc:Fallback>"), alone = slide("");
    QCOMPARE(whole.all("draw:object-ole").size(), 1);
    QCOMPARE(whole.all("draw:image").size(), 1);
    QCOMPARE(alone.all("draw:object-ole").size(), 1);

    // Controls have the same two branches but stand beside the shape tree, not in it.
    Parts parts = presentation();
    const auto control = [](const QByteArray &picture) { return "<p:control spid=\"1026\" name=\"Button\">" + picture + "</p:control>"; };
    parts["ppt/slides/slide1.xml"].replace("</p:cSld>", "<p:controls><mc:AlternateContent><mc:Choice Requires=\"v\">" + control("") + "</mc:Choice><mc:Fallback>" + control(picture) + "</mc:Fallback></mc:AlternateContent></p:controls></p:cSld>");
    // The second entry is there to keep the image at r3, the id that the picture above refers to.
    parts["ppt/slides/_rels/slide1.xml.rels"] = relations({"slideLayout=../slideLayouts/slideLayout1.xml", "tags=../tags.xml", "image=../media/image1.png"});
    parts["ppt/media/image1.png"] = "not really a picture";
    QCOMPARE(convert(parts).all("draw:image").size(), 1);
}

// Settings have to be merged one by one: the slide gives some attributes of the text body and the
// master others, and neither may wipe out the rest.
void PptxReaderTest::ownTextSettings()
{
    Parts parts = presentation();
    // 360000 EMU are 1 cm. The slide sets another anchor but no inset, so the inset must survive
    // while the anchor gives way.
    parts["ppt/slideMasters/slideMaster1.xml"].replace("<a:bodyPr/>", "<a:bodyPr anchor=\"b\" lIns=\"360000\"/>");
    parts["ppt/slideMasters/slideMaster1.xml"].replace("<a:defRPr ", "<a:defRPr cap=\"none\" ");
    QByteArray &slide = parts["ppt/slides/slide1.xml"];
    slide.replace("<a:lstStyle>", "<a:lstStyle><a:lvl1pPr><a:defRPr cap=\"all\"/></a:lvl1pPr>");
    // Both values are thousandths of a percent. The font shrinks to half, from 40pt to 20pt, and
    // the lines lose 20 percent, which leaves 80.
    slide.replace("<a:bodyPr/>", "<a:bodyPr anchor=\"ctr\"><a:normAutofit fontScale=\"50000\" lnSpcReduction=\"20000\"/></a:bodyPr>");
    // Added after the replacements, which would otherwise change the list style and body of the
    // box as well.
    slide.replace("</p:spTree>", shape("", place(1, 1), "Box", "<a:lvl1pPr><a:defRPr sz=\"1000\"/></a:lvl1pPr>") + "</p:spTree>");
    const Result result = convert(parts);
    const QDomElement title = result.named("draw:frame", "Title1");
    const QDomElement look
        = result.named("style:style", title.attribute("presentation:style-name")).firstChildElement("style:graphic-properties");
    QCOMPARE(look.attribute("draw:textarea-vertical-align"), QString("middle")); // its own
    QCOMPARE(look.attribute("fo:padding-left"), QString("1.000cm")); // the master's
    QVERIFY(!look.hasAttribute("draw:fit-to-size")); // would blow up the text
    QCOMPARE(look.attribute("style:shrink-to-fit"), QString("true"));
    QCOMPARE(result.textProperty(title, "fo:font-size"), QString("20pt"));
    // Capitals can come out as either of two properties. Joining them checks at once that the
    // slide's "all" is there and that nothing of the master's "none" stands next to it.
    QCOMPARE(result.textProperty(title, "fo:text-transform") + result.textProperty(title, "fo:font-variant"), QString("uppercase"));
    const QDomElement paragraph = result.named("style:style", result.all("text:p", title).value(0).attribute("text:style-name"));
    QCOMPARE(paragraph.firstChildElement("style:paragraph-properties").attribute("fo:line-height"), QString("80%"));
    QCOMPARE(paragraph.firstChildElement("style:paragraph-properties").attribute("fo:text-align"), QString("start")); // other titles are centred
    // 1000 hundredths are 10pt, taken from the list style in the shape itself, as the box is no
    // placeholder.
    QCOMPARE(result.textProperty(result.named("draw:frame", "Box"), "fo:font-size"), QString("10pt"));
}

void PptxReaderTest::bulletsWithoutIndents()
{
    Parts parts = presentation();
    // The attribute lvl counts from 0 and text:level from 1, so this paragraph belongs to level 2.
    const QByteArray box = shape("", place(1, 1), "Box").replace("<a:p>", "<a:p><a:pPr lvl=\"1\"><a:buChar char=\"-\"/></a:pPr>");
    parts["ppt/slides/slide1.xml"].replace("</p:spTree>", box + "</p:spTree>");
    const Result result = convert(parts);
    const QString style = result.all("text:list", result.named("draw:frame", "Box")).value(0).attribute("text:style-name");
    QDomElement level = result.named("text:list-style", style).lastChildElement();
    QCOMPARE(level.attribute("text:level"), QString("2"));
    const QDomElement place = level.firstChildElement("style:list-level-properties");
    // Neither margin nor indent is given in any of the parts, so both distances are the reader's
    // own choice for this level; without them bullet and text would have no room between them.
    QCOMPARE(place.attribute("text:space-before"), QString("27pt"));
    QCOMPARE(place.attribute("text:min-label-width"), QString("27pt"));
}

/// Points and the points below them stay one list, whatever colour they have.
void PptxReaderTest::colorsOfBullets()
{
    Parts parts = presentation();
    // Bullets for two levels in the list style of the box, so the points themselves say no more
    // than their level and colour.
    const auto bullet = [](const QByteArray &level) { return "<a:lvl" + level + "pPr><a:buChar char=\"-\"/></a:lvl" + level + "pPr>"; };
    const auto point = [](const QByteArray &level, const QByteArray &color) {
        return "<a:p><a:pPr lvl=\"" + level + "\"/><a:r><a:rPr><a:solidFill><a:srgbClr val=\"" + color + "\"/></a:solidFill></a:rPr><a:t>x</a:t></a:r></a:p>";
    };
    // Level 1, level 2 and level 1 again in one colour, then level 1 in another.
    const QByteArray points = point("0", "123456") + point("1", "123456") + point("0", "123456") + point("0", "654321");
    const QByteArray box = shape("", place(1, 1), "Box", bullet("1") + bullet("2")).replace("<a:p><a:r><a:t>Box</a:t></a:r></a:p>", points);
    parts["ppt/slides/slide1.xml"].replace("</p:spTree>", box + "</p:spTree>");
    const Result result = convert(parts);
    const QDomElement text = result.all("draw:text-box", result.named("draw:frame", "Box")).value(0);
    // Two lists: the first three points stay together although the second lies deeper, and the
    // change of colour on the same level starts the other one.
    QCOMPARE(text.childNodes().size(), 2);
    const QDomElement style = result.named("text:list-style", text.firstChildElement().attribute("text:style-name"));
    // No colour is set for the bullets, so they take that of the text beside them.
    QCOMPARE(result.all("style:text-properties", style).value(0).attribute("fo:color"), QString("#123456"));
}

// One slide with nearly everything that hangs on a slide at once: it is hidden and has a link, an
// object, alternative content, notes and a comment.
void PptxReaderTest::content()
{
    Parts parts = presentation();
    const auto frame = [](const QByteArray &graphic) {
        return "<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id=\"90\" name=\"F\"/></p:nvGraphicFramePr><p:xfrm><a:off x=\"0\" y=\"0\"/>"
               "<a:ext cx=\"360000\" cy=\"360000\"/></p:xfrm><a:graphic><a:graphicData>"
            + graphic + "</a:graphicData></a:graphic></p:graphicFrame>";
    };
    QByteArray &slide = parts["ppt/slides/slide1.xml"];
    slide.replace("<p:sld ", "<p:sld show=\"false\" ");
    // Comes before other shapes are added, so the title alone gets the linked run. Its r5 is the
    // second slide in the relations below.
    slide.replace("</a:r>", "</a:r><a:r><a:rPr><a:hlinkClick r:id=\"r5\"/></a:rPr><a:t>link</a:t></a:r>");
    // clang-format off
    slide.replace("</p:spTree>", frame("<p:oleObj r:id=\"r4\"/>") + "<mc:AlternateContent><mc:Choice Requires=\"new\">" + frame("<new/>")
                      + "</mc:Choice><mc:Fallback>" + shape("", place(1, 1), "Instead") + "</mc:Fallback></mc:AlternateContent></p:spTree>");
    // clang-format on
    parts["ppt/slides/_rels/slide1.xml.rels"]
        = relations({"slideLayout=../slideLayouts/slideLayout1.xml", "notesSlide=../notesSlides/notesSlide1.xml",
                     "comments=../comments/comment1.xml", "oleObject=../embeddings/content.xml", "slide=slide2.xml"});
    // Bears the name of the main file in an ODP package on purpose; the checks below want it
    // stored under another one.
    parts["ppt/embeddings/content.xml"] = "object";
    // The image of the slide and the text of the notes are both placeholders but become different
    // things: a thumbnail and a frame of class "notes".
    parts["ppt/notesSlides/notesSlide1.xml"] = element(
        "p:notes", tree(shape("<p:ph type=\"sldImg\"/>", place(1, 1), "") + shape("<p:ph type=\"body\" idx=\"1\"/>", place(1, 5), "Spoken")));
    parts["ppt/commentAuthors.xml"] = element("p:cmAuthorLst", "<p:cmAuthor id=\"7\" name=\"Ann\"/>");
    parts["ppt/comments/comment1.xml"] = element(
        "p:cmLst", "<p:cm authorId=\"7\" dt=\"2012-03-04T05:06:07\"><p:pos x=\"10\" y=\"20\"/><p:text>Well said</p:text></p:cm>");

    const Result result = convert(parts);
    QCOMPARE(result.error, QString());
    const QDomElement page = result.named("draw:page", "Slide 1");
    const QDomElement pageStyle
        = result.named("style:style", page.attribute("draw:style-name")).firstChildElement("style:drawing-page-properties");
    QCOMPARE(pageStyle.attribute("presentation:visibility"), QString("hidden"));
    // Slides are linked to by the name of their page, "Slide 2", with the blank encoded as in any
    // other address.
    QCOMPARE(result.all("text:a", page).value(0).attribute("xlink:href"), QString("#Slide%202"));
    // Nothing declares what the first branch requires, so the fallback has to be taken.
    QVERIFY(!result.named("draw:frame", "Instead").isNull());
    const QString object = result.all("draw:object-ole", page).value(0).attribute("xlink:href");
    // Under its old name the object would collide with the document's own content.xml.
    QVERIFY(object != "content.xml");
    QCOMPARE(result.files.value(object), QByteArray("object"));

    const QDomElement notes = result.all("presentation:notes", page).value(0);
    QCOMPARE(result.all("draw:page-thumbnail", notes).size(), 1);
    const QDomElement spoken = result.all("draw:frame", notes).value(0);
    QCOMPARE(spoken.text(), QString("Spoken"));
    QCOMPARE(spoken.attribute("presentation:class"), QString("notes"));
    // In ODF this attribute marks a frame that still waits for its content, and this one has some.
    QVERIFY(!spoken.hasAttribute("presentation:placeholder"));

    const QDomElement comment = result.all("office:annotation", page).value(0);
    // QDomElement::text() joins the texts of all children, here author, date and comment in this
    // order. The name comes from another part, through id 7.
    QCOMPARE(comment.text(), QString("Ann2012-03-04T05:06:07Well said"));
    QCOMPARE(comment.attribute("svg:x"), QString("0.042cm"));
}

// Covers the three ways in which a target can be given: a relationship with an action, a
// relationship alone, and an action without a relationship.
void PptxReaderTest::clicks_data()
{
    QTest::addColumn<QByteArray>("link");
    QTest::addColumn<QString>("action");
    QTest::addColumn<QString>("target");
    QTest::newRow("to another slide") << QByteArray("r:id=\"r2\" action=\"ppaction://hlinksldjump\"") << "show" << "#Slide%202";
    QTest::newRow("to the web") << QByteArray("r:id=\"r3\"") << "show" << "http://example.org/?a&b";
    QTest::newRow("to the last slide") << QByteArray("r:id=\"\" action=\"ppaction://hlinkshowjump?jump=lastslide\"") << "last-page" << "";
    // Starting programs isn't carried over. Both expected values are empty because the attributes
    // of a missing listener read as empty strings.
    QTest::newRow("a program of that computer") << QByteArray("r:id=\"\" action=\"ppaction://program\"") << "" << "";
}

void PptxReaderTest::clicks()
{
    QFETCH(QByteArray, link);
    // Drops the empty element after cNvPr, so that the end of cNvPr directly precedes nvPr and can
    // be found, then opens cNvPr to put the link inside. The shape is taken by value, as replace()
    // changes it in place.
    const auto linked = [&](QByteArray shape) { return shape.replace("<p:cNvSpPr/>", "").replace("\"/><p:nvPr>", "\"><a:hlinkClick " + link + "/></p:cNvPr><p:nvPr>"); };
    Parts parts = presentation();
    const QByteArray star = "<a:prstGeom prst=\"star5\"/>";
    // A box becomes a frame and a star a custom shape. They are written in different ways, so the
    // link is checked on both.
    parts["ppt/slides/slide1.xml"].replace("</p:spTree>", linked(shape("", place(1, 1), "Box")) + linked(shape("", place(1, 5) + star, "Star")) + "</p:spTree>");
    // The added attribute goes to the one target that ends in this text, the web address. Without
    // it the address would count as a part of the package.
    parts["ppt/slides/_rels/slide1.xml.rels"] = relations({"slideLayout=../slideLayouts/slideLayout1.xml", "slide=slide2.xml", "hyperlink=http://example.org/?a&amp;b"}).replace("amp;b\"", "amp;b\" TargetMode=\"External\"");
    const Result result = convert(parts);
    QCOMPARE(result.error, QString());
    for (const QDomElement &shape : {result.named("draw:frame", "Box"), result.named("draw:custom-shape", "Star")}) {
        const QDomElement event = result.all("presentation:event-listener", shape).value(0);
        QTEST(event.attribute("presentation:action"), "action");
        QTEST(event.attribute("xlink:href"), "target");
    }
}

void PptxReaderTest::connectorsHoldOnToShapes()
{
    // Runs from x = 11 cm (3960000 EMU) over 4 cm to x = 15 cm. The box on the left covers 1 to 11
    // cm and the one on the right starts at 15, so the line exactly bridges the gap; y decides
    // whether it meets the middle of their sides.
    const auto connector = [](const QByteArray &ends, const QByteArray &y) {
        return "<p:cxnSp><p:nvCxnSpPr><p:cNvPr id=\"99\" name=\"\"/><p:cNvCxnSpPr>" + ends + "</p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr><p:spPr><a:xfrm><a:off x=\"3960000\" y=\"" + y
            + "\"/><a:ext cx=\"1440000\" cy=\"0\"/></a:xfrm><a:prstGeom prst=\"straightConnector1\"/></p:spPr></p:cxnSp>";
    };
    // Puts digits in front of the id that shape() chose, which keeps the two boxes apart from the
    // other shapes.
    const auto box = [](const QByteArray &id, int x) { return shape("", place(x, 1), "Box").replace("<p:cNvPr id=\"", "<p:cNvPr id=\"" + id); };
    Parts parts = presentation();
    const QByteArray left = box("700", 1), right = box("800", 15);
    // Cuts the id out of the XML, since its last digits depend on how many shapes were built
    // earlier.
    const auto idOf = [](const QByteArray &shape) { return shape.mid(shape.indexOf("id=\"") + 4).split('"').first(); };
    const QByteArray both = "<a:stCxn id=\"" + idOf(left) + "\" idx=\"3\"/><a:endCxn id=\"" + idOf(right) + "\" idx=\"1\"/>";
    // The boxes are 2 cm high and start at 1 cm, so the middle of their sides is at 2 cm, 720000
    // EMU. The second connector lies at 1 cm and misses it. All of them precede the boxes, so a
    // reference must also work for a shape that comes later.
    parts["ppt/slides/slide1.xml"].replace("</p:spTree>", connector(both, "720000") + connector(both, "360000") + connector("<a:stCxn id=\"5\" idx=\"3\"/>", "720000") + left + right + "</p:spTree>");
    const QList<QDomElement> connectors = convert(parts).all("draw:connector");
    QCOMPARE(connectors.size(), 3);
    // Slides count from 0 in these ids, and the rest is the shape's id from the PPTX.
    QCOMPARE(connectors[0].attribute("draw:start-shape"), QString("slide0item" + idOf(left)));
    // PPTX numbers the right side of a rectangle 3 and ODF numbers it 1, so the index must be
    // translated and not copied.
    QCOMPARE(connectors[0].attribute("draw:start-glue-point"), QString("1")); // at its right
    QCOMPARE(connectors[0].attribute("draw:type"), QString("line"));
    QVERIFY(!connectors[1].hasAttribute("draw:start-shape")); // it would go another way
    QVERIFY(!connectors[2].hasAttribute("draw:start-shape")); // there is no such shape
}

void PptxReaderTest::unwrappedText()
{
    Parts parts = presentation();
    parts["ppt/slides/slide1.xml"].replace("</p:spTree>", shape("", place(1, 1), "Number").replace("<a:bodyPr/>", "<a:bodyPr wrap=\"none\"><a:spAutoFit/></a:bodyPr>").replace("<a:p>", "<a:p><a:pPr algn=\"r\"/>").replace("<a:t>", "<a:rPr><a:solidFill><a:srgbClr val=\"000000\"><a:alpha val=\"75000\"/></a:srgbClr></a:solidFill></a:rPr><a:t>") + "</p:spTree>");
    const Result result = convert(parts);
    const QDomElement frame = result.named("draw:frame", "Number");
    const QDomElement look = result.named("style:style", frame.attribute("presentation:style-name")).firstChildElement("style:graphic-properties");
    // A line that isn't wrapped can be wider than its frame. It then has to grow away from the
    // side to which it is aligned, so the paragraph's alignment is also needed in the style of the
    // frame.
    QCOMPARE(look.attribute("draw:textarea-horizontal-align"), QString("right"));
    // The alpha value is in thousandths of a percent: 75000 are 75%.
    QCOMPARE(result.textProperty(frame, "loext:opacity"), QString("75%"));

    parts = presentation();
    // The same setting on a shape with a geometry of its own, without the automatic size.
    const QByteArray label = shape("", place(1, 1) + "<a:prstGeom prst=\"rect\"/>", "Label").replace("<a:bodyPr/>", "<a:bodyPr wrap=\"none\"/>");
    parts["ppt/slides/slide1.xml"].replace("</p:spTree>", label + "</p:spTree>");
    QVERIFY2(!convert(parts).named("draw:custom-shape", "Label").isNull(), "frames would break the line");
}

void PptxReaderTest::tables()
{
    Parts parts = presentation();
    // Every cell has its text turned, and the last argument adds borders or a fill to its
    // properties.
    const auto cell = [](const QByteArray &attributes, const QByteArray &text, const QByteArray &properties = "") {
        return "<a:tc " + attributes + "><a:txBody><a:bodyPr/><a:p><a:r><a:t>" + text + "</a:t></a:r></a:p></a:txBody><a:tcPr vert=\"vert270\">" + properties
            + "</a:tcPr></a:tc>";
    };
    // A point has 12700 EMU, so this line is 2pt wide.
    const QByteArray line = "<a:lnB w=\"25400\"><a:solidFill><a:srgbClr val=\"00FF00\"/></a:solidFill></a:lnB>";
    parts["ppt/slides/slide1.xml"].replace(
        "</p:spTree>",
        "<p:graphicFrame><p:xfrm><a:off x=\"0\" y=\"0\"/><a:ext cx=\"720000\" cy=\"360000\"/></p:xfrm><a:graphic><a:graphicData><a:tbl><a:tblPr/>"
        "<a:tblGrid><a:gridCol w=\"914400\"/><a:gridCol w=\"914400\"/></a:tblGrid><a:tr h=\"370840\">"
            + cell("gridSpan=\"2\"", "wide", line) + cell("hMerge=\"true\"", "") + "</a:tr><a:tr h=\"370840\">"
            + cell("", "left", "<a:solidFill><a:srgbClr val=\"ABCDEF\"/></a:solidFill>") + cell("", "right")
            + "</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame></p:spTree>");
    const Result result = convert(parts);
    QCOMPARE(result.error, QString());
    const QDomElement row = result.named("style:style", result.all("table:table-row").value(0).attribute("table:style-name"));
    // 370840 EMU divided by 12700 are 29.2pt.
    QCOMPARE(row.firstChildElement("style:table-row-properties").attribute("style:row-height"), QString("29.2pt"));
    const QList<QDomElement> cells = result.all("table:table-cell");
    // Four cells are written. The one with hMerge lies under the wide one and becomes a covered
    // cell, which leaves "wide", "left" and "right" at the indices 0 to 2.
    QCOMPARE(cells.size(), 3);
    QCOMPARE(result.all("table:covered-table-cell").size(), 1);
    QCOMPARE(cells[0].attribute("table:number-columns-spanned"), QString("2"));
    const auto look = [&](int cell) {
        return result.named("style:style", cells[cell].attribute("table:style-name")).firstChildElement("style:table-cell-properties");
    };
    QCOMPARE(look(0).attribute("fo:border-bottom"), QString("2pt solid #00ff00"));
    QCOMPARE(look(1).attribute("fo:background-color"), QString("#abcdef"));
    // No margin is given, so the default of a tenth of an inch applies: 91440 EMU or 7.2pt.
    QCOMPARE(look(2).attribute("fo:padding-left"), QString("7.2pt"));
    QCOMPARE(look(2).attribute("style:rotation-angle"), QString("90")); // the text runs up
}

/// The font of the theme that a table's style names is stronger than that of all other text.
void PptxReaderTest::fontOfTableStyle()
{
    Parts parts = presentation();
    parts["ppt/_rels/presentation.xml.rels"].replace("</Relationships>", "<Relationship Id=\"t\" Type=\"http://schemas.openxmlformats.org/officeDocument/2006/relationships/tableStyles\" Target=\"tableStyles.xml\"/></Relationships>");
    parts["[Content_Types].xml"].replace("</Types>", "<Override PartName=\"/ppt/tableStyles.xml\" ContentType=\"application/vnd.openxmlformats-officedocument.presentationml.tableStyles+xml\"/></Types>");
    // The style names no typeface but the theme's minor font, so the reader has to look it up in
    // the theme of the slide's master.
    parts["ppt/tableStyles.xml"] = element("a:tblStyleLst", "<a:tblStyle styleId=\"{1}\"><a:wholeTbl><a:tcTxStyle><a:fontRef idx=\"minor\"/></a:tcTxStyle></a:wholeTbl></a:tblStyle>");
    parts["ppt/theme/theme1.xml"].replace("</a:themeElements>", "<a:fontScheme><a:minorFont><a:latin typeface=\"Verdana\"/></a:minorFont></a:fontScheme></a:themeElements>");
    // A rival for the table's font: the default text style reaches the text in the cells too, but
    // is weaker.
    parts["ppt/presentation.xml"].replace("</p:presentation>", "<p:defaultTextStyle><a:lvl1pPr><a:defRPr><a:latin typeface=\"Arial\"/></a:defRPr></a:lvl1pPr></p:defaultTextStyle></p:presentation>");
    parts["ppt/slides/slide1.xml"].replace(
        "</p:spTree>",
        "<p:graphicFrame><a:graphic><a:graphicData><a:tbl><a:tblPr><a:tableStyleId>{1}</a:tableStyleId></a:tblPr><a:tblGrid><a:gridCol w=\"914400\"/></a:tblGrid>"
        "<a:tr h=\"370840\"><a:tc><a:txBody><a:bodyPr/><a:p><a:r><a:t>a</a:t></a:r></a:p></a:txBody></a:tc></a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame></p:spTree>");
    const Result result = convert(parts);
    const QDomElement cell = result.all("table:table-cell").value(0);
    const auto font = [&](const QString &style) { return result.named("style:style", style).firstChildElement("style:text-properties").attribute("fo:font-family"); };
    QCOMPARE(font(cell.attribute("table:style-name")), QString("Verdana"));
    // A font on the span would beat that of the cell, so the default one must not be written there
    // at all.
    QCOMPARE(font(result.all("text:span", cell).value(0).attribute("text:style-name")), QString());
}

/// Programs name it and leave out what it looks like.
void PptxReaderTest::tableStyleThatAllKnow()
{
    Parts parts = presentation();
    // The argument holds what a cell sets for itself, which must win over the table's style.
    const auto cell = [](const QByteArray &own) { return "<a:tc><a:txBody><a:bodyPr/><a:p><a:r><a:t>a</a:t></a:r></a:p></a:txBody><a:tcPr>" + own + "</a:tcPr></a:tc>"; };
    parts["ppt/slides/slide1.xml"].replace(
        "</p:spTree>",
        "<p:graphicFrame><p:xfrm><a:off x=\"0\" y=\"0\"/><a:ext cx=\"1828800\" cy=\"1\"/></p:xfrm><a:graphic><a:graphicData><a:tbl><a:tblPr firstRow=\"1\"><a:tableStyleId>{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}</a:tableStyleId></a:tblPr>"
        "<a:tblGrid><a:gridCol w=\"914400\"/><a:gridCol w=\"914400\"/></a:tblGrid><a:tr h=\"370840\">"
            + cell("") + cell("<a:noFill/>")
            + "</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame></p:spTree>");
    // No part describes the style with this id, so the reader must know its look itself.
    const Result result = convert(parts);
    QStringList looks;
    for (const QDomElement &cell : result.all("table:table-cell")) {
        const QDomElement properties = result.named("style:style", cell.attribute("table:style-name")).firstChildElement("style:table-cell-properties");
        looks << properties.attribute("fo:background-color") + ' ' + properties.attribute("fo:border-bottom");
    }
    // The frame is the parent of the table. The slide claims a height of 1 EMU, but the only row
    // needs 370840, which are 1.030 cm.
    const auto height = [](const Result &result) { return result.all("table:table").value(0).parentNode().toElement().attribute("svg:height"); };
    QCOMPARE(height(result), QString("1.030cm"));
    // The first row is filled with accent1, red in this theme. The second cell switches the fill
    // off and still keeps the white line of the style, since the two are settled separately.
    QCOMPARE(looks, QStringList({"#ff0000 3pt solid #ffffff", "transparent 3pt solid #ffffff"}));

    // A row that its text makes higher takes nothing from the others.
    parts["ppt/slides/slide1.xml"].replace("<a:t>a</a:t>", "<a:t>" + QByteArray("word ").repeated(20) + "</a:t>");
    // The column is 2.54 cm wide, so twenty words need many lines. chopped(2) takes off the unit
    // "cm" before the comparison.
    QVERIFY(height(convert(parts)).chopped(2).toDouble() > 5);

    // A picture as the fill of a cell; r2 is the image in the relations that are set next.
    parts["ppt/slides/slide1.xml"].replace("<a:noFill/>", "<a:blipFill><a:blip r:embed=\"r2\"/></a:blipFill>");
    parts["ppt/slides/_rels/slide1.xml.rels"] = relations({"slideLayout=../slideLayouts/slideLayout1.xml", "image=../media/image1.png"});
    parts["ppt/media/image1.png"] = "not really a picture";
    QVERIFY(convert(parts).files.value("content.xml").contains("draw:fill=\"bitmap\""));
}

// The type of the file and that of its main part have to change together, because the reader
// derives the second from the first and searches for it.
void PptxReaderTest::sourceTypes_data()
{
    QTest::addColumn<QByteArray>("from");
    QTest::addColumn<QByteArray>("partType");
    QTest::addColumn<int>("status");

    const QByteArray open = "application/vnd.openxmlformats-officedocument.presentationml.", macro = "application/vnd.ms-powerpoint.";
    QTest::newRow("template") << open + "template" << open + "template.main+xml" << int(VyFilter::StatusOk);
    QTest::newRow("show with macros") << macro + "slideshow.macroEnabled.12" << macro + "slideshow.macroEnabled.main+xml" << int(VyFilter::StatusOk);
    // The part's type is right here, so the capital letter in the file's type is the one reason
    // for the refusal.
    QTest::newRow("other letters") << open + "Template" << open + "template.main+xml" << int(VyFilter::StatusNotHandled);
}

void PptxReaderTest::sourceTypes()
{
    QFETCH(QByteArray, from);
    QFETCH(QByteArray, partType);
    Parts parts = presentation();
    parts["[Content_Types].xml"].replace(mainType, partType);
    const Result result = convert(parts, from);
    QTEST(result.status, "status");
    // There is output exactly if the status is good.
    QCOMPARE(result.files.contains("content.xml"), result.status == VyFilter::StatusOk);
}

// A row replaces one text in one part, and names what the message must contain, so that the user
// learns which part or what form is the matter.
void PptxReaderTest::refuses_data()
{
    QTest::addColumn<QString>("part");
    QTest::addColumn<QByteArray>("before");
    QTest::addColumn<QByteArray>("after");
    QTest::addColumn<QString>("message");

    const QString slide = "ppt/slides/slide2.xml";
    QTest::newRow("no main part") << "[Content_Types].xml" << mainType << QByteArray("x") << QString("transitional form");
    QTest::newRow("broken slide") << slide << QByteArray("</p:spTree>") << QByteArray() << slide;
    // Changes the namespace of p alone, since that of a is followed by another declaration. The
    // part is still well-formed, so the reader has to compare the namespace itself.
    QTest::newRow("other vocabulary") << slide << QByteArray("/2006/main\" xmlns:a") << QByteArray("/main\" xmlns:a") << QString("Namespace");
    // With the quotation mark the text matches the end of the relationship's type but not the file
    // name slideLayout2.xml, so the relationship remains and merely isn't one to a layout.
    QTest::newRow("slide without layout") << "ppt/slides/_rels/slide2.xml.rels" << QByteArray("slideLayout\"") << QByteArray("other\"")
                                          << QString("Slide layout \"" + slide + "\" not found");
    // Well-formed, so the parser has no objection. The depth itself must lead to an error, as a
    // call for each of 10000 nested groups could use up the stack.
    QTest::newRow("groups without end") << slide << QByteArray("</p:spTree>")
                                        << QByteArray("<p:grpSp>").repeated(10000) + QByteArray("</p:grpSp>").repeated(10000) + "</p:spTree>" << slide;
}

void PptxReaderTest::refuses()
{
    QFETCH(QString, part);
    QFETCH(QByteArray, before);
    QFETCH(QByteArray, after);
    QFETCH(QString, message);
    Parts parts = presentation();
    // If the helpers change and the text is no longer found, replace() would do nothing and the
    // row would test an intact file.
    QVERIFY(parts[part].contains(before));
    parts[part].replace(before, after);
    const Result result = convert(parts);
    QVERIFY(result.status != VyFilter::StatusOk);
    QVERIFY2(result.error.contains(message), qPrintable(result.error));
    // A half-written presentation must not be left behind either.
    QVERIFY(result.files.isEmpty());
}

void PptxReaderTest::damagedParts_data()
{
    QTest::addColumn<QString>("part");
    QTest::addColumn<int>("whenDamaged");
    QTest::addColumn<int>("whenMissing");

    // Three groups follow: parts that a slide can't do without, parts that may be missing but not
    // broken, and parts whose damage is passed over.
    const int ok = VyFilter::StatusOk, damaged = VyFilter::StatusWrongElement, missing = VyFilter::StatusFileNotFound;
    // The main part differs from the next three: its absence has the same status as damage, not
    // that of a missing file.
    QTest::newRow("presentation") << "ppt/presentation.xml" << damaged << damaged;
    QTest::newRow("master") << "ppt/slideMasters/slideMaster1.xml" << damaged << missing;
    QTest::newRow("layout") << "ppt/slideLayouts/slideLayout1.xml" << damaged << missing;
    QTest::newRow("slide") << "ppt/slides/slide1.xml" << damaged << missing;
    // Notes, charts and the data of diagrams may be absent, but once they are there they have to
    // be readable.
    QTest::newRow("notes") << "ppt/notesSlides/notesSlide1.xml" << damaged << ok;
    QTest::newRow("chart") << "ppt/charts/chart1.xml" << damaged << ok;
    QTest::newRow("diagram's data") << "ppt/diagrams/data1.xml" << damaged << ok;
    // From this row on the slides still come out, with less detail, whatever happens to the part.
    QTest::newRow("diagram's drawing") << "ppt/diagrams/drawing1.xml" << ok << ok;
    QTest::newRow("theme") << "ppt/theme/theme1.xml" << ok << ok;
    QTest::newRow("comments") << "ppt/comments/comment1.xml" << ok << ok;
    QTest::newRow("authors") << "ppt/commentAuthors.xml" << ok << ok;
    QTest::newRow("styles of tables") << "ppt/tableStyles.xml" << ok << ok;
    QTest::newRow("older drawing") << "ppt/drawings/vmlDrawing1.vml" << ok << ok;
}

void PptxReaderTest::damagedParts()
{
    QFETCH(QString, part);
    Parts parts = presentationWithObjects();
    // Refers to the parts instead of copying them, so each call converts their latest state. It
    // returns -1, which no row expects, if a failure leaves output or a success leaves none.
    const auto status = [&parts] {
        const Result result = convert(parts);
        return result.files.isEmpty() == (result.status != VyFilter::StatusOk) ? result.status : -1;
    };
    // The intact package must pass first, or the results below would say nothing about the damage.
    QCOMPARE(status(), int(VyFilter::StatusOk));
    const QByteArray whole = parts.value(part);
    const int firstEnd = whole.indexOf("</");
    // Each part in the table needs an end tag to cut at; without one left() and mid() would not
    // produce the intended damage.
    QVERIFY(firstEnd > 0);
    // Ends the part in the middle, before its first end tag: "<a><b></b></a>" becomes "<a><b>".
    parts[part] = whole.left(firstEnd);
    QTEST(status(), "whenDamaged");
    // Takes out just that end tag and keeps the rest, so "<a><b></b></a>" becomes "<a><b></a>".
    // The error is then a tag that doesn't match and not an early end.
    parts[part] = whole.left(firstEnd) + whole.mid(whole.indexOf('>', firstEnd) + 1);
    QTEST(status(), "whenDamaged");
    parts.remove(part);
    QTEST(status(), "whenMissing");
}

/// It isn't the layout that is damaged.
void PptxReaderTest::fullDisk()
{
    Parts parts = presentation();
    // The picture makes the reader copy a file while it is still busy with the layout, so the
    // write fails in the midst of reading that part.
    parts["ppt/slideLayouts/slideLayout1.xml"] = element("p:sldLayout", tree("<p:pic><p:blipFill><a:blip r:embed=\"r2\"/></p:blipFill></p:pic>"));
    parts["ppt/slideLayouts/_rels/slideLayout1.xml.rels"] = relations({"slideMaster=../slideMasters/slideMaster1.xml", "image=../media/image1.png"});
    parts["ppt/media/image1.png"] = QByteArray(1000, 'x');
    // Shows that these parts convert if there is room, so the failure below is due to the disk.
    QCOMPARE(convert(parts).status, int(VyFilter::StatusOk));
    const Result result = convert(parts, pptx, true);
    QCOMPARE(result.status, int(VyFilter::StatusWriteFailed));
    // A message here would name the part that was being read and put the blame on it; the status
    // says enough.
    QCOMPARE(result.error, QString());
}

// Runs with a QCoreApplication, so the test needs no display. The class is declared in this source
// file, which is why its moc output has to be included below.
QTEST_GUILESS_MAIN(PptxReaderTest)
#include "PptxReaderTest.moc"
