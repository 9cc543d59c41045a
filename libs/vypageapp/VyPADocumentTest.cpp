// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPADocument.h"
#include "VyPAPage.h"

#include <QPainter>
#include <QtTest>
#include <Dom.h>
#include <VyOdf.h>
#include <VyOdfWriteStore.h>
#include <VyShapePaintingContext.h>
#include <VyStore.h>
#include <VyViewConverter.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

namespace
{
// Runs a minimal concrete document through packages in a temporary folder and checks what loading,
// saving, painting and layers make of them. The markup constants describe one drawing full of
// special cases, which init() packs into foreign.odg before each test. Tests open it in a Drawing,
// save it under another name and compare entries read back from the packages, or look at single
// pixels and at lists of shape names. Other tests start from the empty document or from files
// broken on purpose.
class Drawing : public VyPADocument
{
public:
    Drawing()
        : VyPADocument(nullptr)
    {
        // The document passes its native type to the stores it creates, and there is no part here
        // to provide one.
        setNativeMimeType(VyOdf::mimeType(VyOdf::Graphics));
    }
    QString bodyElementName(bool withNamespace) const override { return VyOdf::bodyElement(VyOdf::Graphics, withNamespace); }
    int documentKind() const override { return VyOdf::Graphics; }
};

/// A drawing as others write it; both files have an automatic style "gr1".
const QByteArray foreignStyles = R"x(<office:styles>
<draw:gradient draw:name="Sunset" draw:start-color="#ffcc00" draw:end-color="#cc0000"/>
<draw:fill-image draw:name="Wood" xlink:href="Pictures/wood.png"/>
<style:default-style style:family="graphic"><style:graphic-properties draw:fill-color="#0000ff"/></style:default-style>
<style:style style:name="standard" style:family="graphic"><style:graphic-properties draw:stroke="none"/></style:style>
<style:style style:name="Unused" style:display-name="My own" style:family="graphic" style:parent-style-name="standard"/>
</office:styles>
<office:automatic-styles>
<style:page-layout style:name="PM1"><style:page-layout-properties fo:page-width="200pt" fo:page-height="100pt"/></style:page-layout>
<style:style style:name="dp1" style:family="drawing-page"><style:drawing-page-properties draw:fill="solid" draw:fill-color="#ffff00"/></style:style>
<style:style style:name="gr1" style:family="graphic" style:parent-style-name="standard"><style:graphic-properties draw:fill-color="#ff0000"/></style:style>
</office:automatic-styles>
<office:master-styles>
<draw:layer-set><draw:layer draw:name="layout"/><draw:layer draw:name="Secret" draw:display="none"/>
<draw:layer draw:name="Notes" draw:display="screen"/><draw:layer draw:name="Letterhead" draw:display="printer"/><draw:layer draw:name="Frame" draw:protected="true"/></draw:layer-set>
<style:master-page style:name="Wide" style:page-layout-name="PM1" draw:style-name="dp1"><draw:rect draw:style-name="gr1" svg:x="0pt" svg:y="0pt" svg:width="20pt" svg:height="20pt"/></style:master-page>
</office:master-styles>)x";
// Uses the names dp1 and gr1 of the styles file again with other properties, and gr1 in two
// families. A lookup that mixes up files or families therefore shows as a wrong colour in
// pagesLookLikeTheirMasters(). The style dp2 has a background of its own and hides the master's
// shapes.
const QByteArray foreignContent = R"x(<office:automatic-styles>
<style:style style:name="dp1" style:family="drawing-page"/>
<style:style style:name="dp2" style:family="drawing-page"><style:drawing-page-properties draw:fill="solid" draw:fill-color="#00ffff" presentation:background-objects-visible="false"/></style:style>
<style:style style:name="gr1" style:family="graphic" style:parent-style-name="standard"><style:graphic-properties draw:fill-color="#00ff00"/></style:style>
<style:style style:name="gr1" style:family="presentation"><style:graphic-properties draw:fill-color="#ff00ff"/></style:style>
</office:automatic-styles>)x";
// Page One collects the cases: both families of gr1, a shape on each of four special layers, and
// elements such as forms and notes that must come back although they are no shapes. The
// declarations in front test what stands before the pages. Page Two is empty and is there for its
// style dp2.
const QByteArray foreignPages = R"x(<office:body><office:drawing>
<text:variable-decls><text:variable-decl text:name="v"/></text:variable-decls>
<draw:page draw:name="One" draw:style-name="dp1" draw:master-page-name="Wide"><office:forms/>
<draw:rect draw:name="Green" draw:style-name="gr1" svg:x="100pt" svg:y="0pt" svg:width="20pt" svg:height="20pt"><svg:title>Title</svg:title></draw:rect>
<draw:rect draw:name="Slide" presentation:style-name="gr1" svg:x="100pt" svg:y="50pt" svg:width="20pt" svg:height="20pt"/>
<draw:rect draw:name="Hidden" draw:layer="Secret" draw:style-name="gr1" svg:x="140pt" svg:y="0pt" svg:width="20pt" svg:height="20pt"/>
<draw:rect draw:name="Note" draw:layer="Notes" svg:x="0pt" svg:y="80pt" svg:width="20pt" svg:height="20pt"/>
<draw:rect draw:name="Address" draw:layer="Letterhead" svg:x="30pt" svg:y="80pt" svg:width="20pt" svg:height="20pt"/>
<draw:rect draw:name="Border" draw:layer="Frame" svg:x="60pt" svg:y="80pt" svg:width="20pt" svg:height="20pt"/>
<dr3d:scene draw:name="Scene"><dr3d:light dr3d:direction="(1 0 0)"/><dr3d:cube/></dr3d:scene>
<presentation:notes><draw:page-thumbnail/></presentation:notes></draw:page>
<draw:page draw:name="Two" draw:style-name="dp2" draw:master-page-name="Wide"/>
</office:drawing></office:body>)x";
// Compared byte for byte after saving, including the comment inside, so the document has to pass
// it on unparsed. It declares its own namespace because init() stores it without a wrapper.
const QByteArray foreignSettings = "<office:document-settings xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\"><!-- as it was --></office:document-settings>";

/// All start tags with their attributes, except for the names of automatic styles.
QStringList elements(const QByteArray &markup)
{
    VyXmlDocument document;
    document.setContent(markup);
    // Automatic styles may be renamed and namespaces declared elsewhere, so such attributes are
    // dropped. For example, draw:style-name="gr1" goes, while draw:master-page-name="Wide" and
    // draw:name="One" stay, the first because of its value and the second because its name has no
    // hyphen before "name".
    const QRegularExpression names(" (xmlns:\\w+|[\\w:-]*-name|style:name)=\"(urn:|http:|gr|dp|PM|K)[^\"]*\"");
    // Both sides of a comparison pass through the same parser and writer, so differences in mere
    // notation don't count. Splitting at each opening bracket leaves one piece for each tag,
    // together with the text behind it.
    QStringList tags = QString(VyXml::toXml(VyXml::toDom(document.documentElement()).documentElement())).remove(names).split('<');
    // Makes both forms of an empty element equal: "a/>" and "a>" become "a", and the piece "/a" of
    // the end tag is removed below.
    tags.replaceInStrings(QRegularExpression("/?>\\s*$"), QString());
    // The piece in front of the first bracket is empty.
    tags.removeAll(QString());
    tags.erase(std::remove_if(tags.begin(), tags.end(), [](const QString &tag) { return tag.startsWith('/'); }), tags.end());
    tags.sort(); // styles may change places
    return tags;
}
}

class VyPADocumentTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test calls this before each test function and each row of data, so no test sees files of
    // another.
    void init();
    void nothingIsLost();
    void savingAgainChangesNothing();
    void pagesLookLikeTheirMasters();
    void layers();
    void emptyDocument();
    void shapesComeAndGo();
    void damagedFiles_data();
    void damagedFiles();

private:
    QString path(const char *name) const { return m_folder->filePath(name); }
    void write(const QString &file, const QMap<QString, QByteArray> &parts);
    QByteArray read(const QString &file, const QString &part);

    // When init() puts in a new folder, the former one is deleted with its files.
    std::unique_ptr<QTemporaryDir> m_folder;
};

// A map is sorted by key, so the entries are stored as Basic, Pictures, content.xml, settings.xml,
// styles.xml, whatever order the caller writes them in.
void VyPADocumentTest::write(const QString &file, const QMap<QString, QByteArray> &parts)
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(file, VyStore::Write, VyOdf::mimeType(VyOdf::Graphics)));
    VyOdfWriteStore odfStore(store.get());
    for (auto part = parts.cbegin(); part != parts.cend(); ++part) {
        store->addDataToFile(*part, part.key());
        odfStore.manifestWriter()->addManifestEntry(part.key(), QString());
    }
    // Has to come after the last manifest entry and before the store is finalized.
    odfStore.closeManifestWriter();
    // On failure this marks the test as failed but leaves just this helper; the calling test goes
    // on.
    QVERIFY(store->finalize());
}

QByteArray VyPADocumentTest::read(const QString &file, const QString &part)
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(file, VyStore::Read));
    QByteArray data;
    store->extractFile(part, data);
    return data;
}

void VyPADocumentTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
    // The markup constants use prefixes without declaring them, so they can be parsed only inside
    // the root element that this writer opens.
    const auto part = [](const char *root, const QByteArray &markup) {
        QBuffer buffer;
        const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, root));
        writer->addCompleteElement(markup);
        writer->endElement();
        writer->endDocument();
        writer->device();
        return buffer.data();
    };
    // clang-format off
    write(path("foreign.odg"), {{"content.xml", part("office:document-content", foreignContent + foreignPages)},
                                {"styles.xml", part("office:document-styles", foreignStyles)},
                                {"settings.xml", foreignSettings},
                                {"Pictures/wood.png", "wood"},
                                {"Basic/Standard/Module1.xml", "<module/>"}});
    // clang-format on
}

// One pass of loading and saving. The two XML files are compared as sorted tags, so a changed
// order goes unnoticed but a missing or added element doesn't; the other entries must keep their
// exact bytes.
void VyPADocumentTest::nothingIsLost()
{
    Drawing drawing;
    QVERIFY2(drawing.openFile(path("foreign.odg")), qPrintable(drawing.errorMessage()));
    QVERIFY(drawing.saveNativeFormat(path("saved.odg")));

    for (const char *part : {"content.xml", "styles.xml"})
        QCOMPARE(elements(read(path("saved.odg"), part)), elements(read(path("foreign.odg"), part)));
    QCOMPARE(read(path("saved.odg"), "settings.xml"), foreignSettings);
    QCOMPARE(read(path("saved.odg"), "Pictures/wood.png"), QByteArray("wood"));
    QCOMPARE(read(path("saved.odg"), "Basic/Standard/Module1.xml"), QByteArray("<module/>"));
}

void VyPADocumentTest::savingAgainChangesNothing()
{
    // The first round may rename styles and move things about. The second starts from such output
    // and must repeat it exactly. A new document in each round makes sure that nothing comes from
    // memory.
    for (const auto &[from, to] : {std::pair("foreign.odg", "first.odg"), std::pair("first.odg", "second.odg")}) {
        Drawing drawing;
        QVERIFY(drawing.openFile(path(from)));
        QVERIFY(drawing.saveNativeFormat(path(to)));
    }
    for (const char *part : {"content.xml", "styles.xml"})
        QCOMPARE(read(path("second.odg"), part), read(path("first.odg"), part));
}

void VyPADocumentTest::pagesLookLikeTheirMasters()
{
    Drawing drawing;
    QVERIFY(drawing.openFile(path("foreign.odg")));
    QCOMPARE(drawing.pages().size(), 2);

    // Paints in the order of VyPADocument::paintContent(): first the paper with the master, then
    // the visible shapes. The converter is left at its default, so a shape at 100pt is found at
    // pixel 100.
    const auto picture = [&](VyPAPage *page) {
        QImage image(page->size().toSize(), QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        VyShapePaintingContext context{};
        const VyViewConverter converter;
        page->paintComponent(painter, converter, context);
        const auto shapes = drawing.visibleShapes(page);
        for (VyShape *shape : shapes) {
            // Replaces the former transformation instead of adding to it, so each shape is placed
            // from the corner of the page.
            painter.setTransform(shape->absoluteTransformation(&converter));
            shape->paint(painter, converter, context);
        }
        return image;
    };
    const QImage first = picture(drawing.pages()[0]);
    // The page says nothing of its size; this is the layout PM1 of its master.
    QCOMPARE(first.size(), QSize(200, 100));
    // The page's own dp1 is empty, so the yellow of the master's dp1 shows through.
    QCOMPARE(first.pixelColor(50, 50), QColor("#ffff00"));
    QCOMPARE(first.pixelColor(10, 10), QColor("#ff0000")); // the master's shape, with the style of its own file
    // The shape reaches from 100 to 120 across and from 0 to 20 down, so this is its middle.
    QCOMPARE(first.pixelColor(110, 10), QColor("#00ff00"));
    QCOMPARE(first.pixelColor(110, 60), QColor("#ff00ff")); // has defaults of another family
    QCOMPARE(first.pixelColor(150, 10), QColor("#ffff00")); // a hidden layer
    const QImage second = picture(drawing.pages()[1]);
    // The master's red shape would lie here, but dp2 turns off background objects, and its own
    // fill covers the master's yellow.
    QCOMPARE(second.pixelColor(10, 10), QColor("#00ffff"));
}

void VyPADocumentTest::layers()
{
    Drawing drawing;
    QVERIFY(drawing.openFile(path("foreign.odg")));
    // Lists the visible shapes by name. A locked shape adds a second entry, such as "locked
    // Border" after "Border".
    const auto names = [&](bool onPaper) {
        QStringList names;
        const auto shapes = drawing.visibleShapes(drawing.pages().first(), onPaper);
        for (const VyShape *shape : shapes) {
            const auto *markup = dynamic_cast<const VyMarkupShape *>(shape);
            const QString name = markup ? Dom::attribute(markup->markup().documentElement(), "draw:name") : QString();
            names += name;
            if (drawing.isLocked(shape))
                names += "locked " + name;
        }
        return names;
    };
    const QStringList screen = names(false), paper = names(true);
    // Notes is for the screen, Letterhead for the printer, and Secret for neither. Frame is
    // protected, which must not hide it.
    QVERIFY(screen.contains("Note") && !screen.contains("Address") && !screen.contains("Hidden") && screen.contains("Border"));
    QVERIFY(!paper.contains("Note") && paper.contains("Address") && !paper.contains("Hidden") && paper.contains("Border"));
    // Comparing the whole filtered list also proves that no other visible shape is locked.
    QCOMPARE(screen.filter("locked"), QStringList("locked Border"));
}

void VyPADocumentTest::emptyDocument()
{
    Drawing drawing;
    drawing.initEmpty();
    QCOMPARE(drawing.pages().size(), 1);
    // Loading the built-in drawing must not count as a change by the user.
    QVERIFY(!drawing.isModified());
    QVERIFY(drawing.saveNativeFormat(path("empty.odg")));

    Drawing again;
    QVERIFY(again.openFile(path("empty.odg")));
    // Read from the saved file by a second document, so the size has to survive saving. It is
    // rounded to whole points for the comparison.
    QCOMPARE(again.pages().value(0)->size().toSize(), QSize(842, 595));
}

void VyPADocumentTest::shapesComeAndGo()
{
    Drawing drawing;
    drawing.initEmpty();
    QSignalSpy added(&drawing, &VyPADocument::shapeAdded);
    QSignalSpy removed(&drawing, &VyPADocument::shapeRemoved);
    // The test owns the shape all along. It is declared after the document and destroyed before
    // it, so it has to be off the page by then.
    auto shape = std::make_unique<VyMarkupShape>();
    drawing.addShape(shape.get());
    // The shape had no container, so addShape() chose the first page.
    QCOMPARE(drawing.pageOf(shape.get()), drawing.pages().first());
    drawing.removeShape(shape.get());
    QCOMPARE(drawing.pages().first()->shapeCount(), 0);
    QCOMPARE(added.size(), 1);
    QCOMPARE(removed.size(), 1);
}

void VyPADocumentTest::damagedFiles_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QByteArray>("styles");

    // A well-formed drawing without pages. Each row below spoils one thing about it or its styles.
    const QByteArray body = "<a xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\"><office:body><office:drawing/></office:body></a>";
    // Turns office:drawing into office:text, so load() finds no drawing in the body.
    QTest::newRow("a text document") << QByteArray(body).replace("drawing", "text") << QByteArray("<a/>");
    // The first 100 bytes end within the closing tag of office:body, so the drawing element is
    // there but the XML is broken.
    QTest::newRow("cut content") << body.left(100) << QByteArray("<a/>");
    QTest::newRow("cut styles, which saving would lose") << body << QByteArray("<a>");
}

void VyPADocumentTest::damagedFiles()
{
    QFETCH(QByteArray, content);
    QFETCH(QByteArray, styles);
    write(path("damaged.odg"), {{"content.xml", content}, {"styles.xml", styles}});
    Drawing drawing;
    // ignoreMessage() also fails a test in which the message doesn't appear, so it is set for the
    // one row that causes it.
    if (styles == "<a>")
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("styles.xml"));
    QVERIFY(!drawing.openFile(path("damaged.odg")));
    // A file that is refused must also leave a reason to show.
    QVERIFY(!drawing.errorMessage().isEmpty());
}

// The test class is declared in a source file, so its moc output has to be included below.
QTEST_MAIN(VyPADocumentTest)
#include "VyPADocumentTest.moc"
