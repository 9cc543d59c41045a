// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFontFace.h"
#include "VyGenStyles.h"
#include "VyOdfWriteStore.h"
#include "VyStore.h"
#include "VyXml.h"
#include "VyXmlDocument.h"
#include "VyXmlNS.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QMap>
#include <QtTest>

#include <memory>

namespace
{
// Styles go into a VyGenStyles, and the tests check the names that insert() returns and the markup
// that comes out for a place. cell() makes a table cell style, so two calls with different colours
// give styles that differ in one property. saved() writes one place into a buffer and returns the
// bytes, which are then searched for elements and names. The tests start with an empty collection
// of their own, so the numbers in expected names such as "ce1" do not depend on the order in which
// the tests run. The last test goes further and writes a whole package, then reads it back.
VyGenStyle cell(const char *color = "#ff0000")
{
    VyGenStyle style(VyGenStyle::TableCellAutoStyle, "table-cell");
    style.addProperty("fo:background-color", color);
    return style;
}

// The return value is copied before the local writer is destroyed, so it holds what
// saveOdfStyles() has put into the buffer by then. The collection is const here, so a test can
// save several places, or one place twice, without changing the later results.
QByteArray saved(const VyGenStyles &styles, int place)
{
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    styles.saveOdfStyles(place, &writer);
    return buffer.data();
}
}

// QtTest runs the private slots as tests. A slot ending in "_data" is no test itself: it fills the
// table for the slot of the same name, which then runs once for each row.
class VyGenStylesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void equalStylesShareAName();
    void differencesSeparate_data();
    void differencesSeparate();
    void names();
    void keptNames();
    void propertySets();
    void markup_data();
    void markup();
    void children();
    void places();
    void modifiedStyleIsNotShared();
    void relations();
    void lateMark();
    void stylesDotXml();
};

void VyGenStylesTest::equalStylesShareAName()
{
    // The two styles are built by different routes to the same content. They are equal only if the
    // type supplies the family left out in b, the order of adding does not count, a second value
    // replaces the first ("no-wrap" becomes "wrap"), and a cell's default property set is
    // TableCellType.
    VyGenStyle a(VyGenStyle::TableCellAutoStyle, "table-cell");
    a.addProperty("fo:wrap-option", "wrap");
    a.addProperty("fo:color", "#000000", VyGenStyle::TextType);
    VyGenStyle b(VyGenStyle::TableCellAutoStyle);
    b.addProperty("fo:color", "#000000", VyGenStyle::TextType);
    b.addProperty("fo:wrap-option", "no-wrap");
    b.addProperty("fo:wrap-option", "wrap", VyGenStyle::TableCellType);
    QVERIFY(a == b);
    VyGenStyles styles;
    QCOMPARE(styles.insert(a, "ce"), QString("ce1"));
    // The wanted base name does not count when an equal style is there: "other" is dropped and the
    // name from the first insert comes back.
    QCOMPARE(styles.insert(b, "other"), QString("ce1"));
    // The duplicate gets the next number but does not take over the sharing: the plain insert
    // after it still finds ce1, not ce2.
    QCOMPARE(styles.insert(a, "ce", VyGenStyles::AllowDuplicates), QString("ce2"));
    QCOMPARE(styles.insert(a, "ce"), QString("ce1"));
}

void VyGenStylesTest::differencesSeparate_data()
{
    // The number selects the case in differencesSeparate(), so a new row needs a case of its own
    // there. Without one the styles stay equal and the test fails.
    QTest::addColumn<int>("difference");
    QTest::newRow("map") << 0;
    QTest::newRow("child") << 1;
    QTest::newRow("mark for styles.xml") << 2;
    QTest::newRow("parent") << 3;
    QTest::newRow("attribute") << 4;
}

void VyGenStylesTest::differencesSeparate()
{
    QFETCH(int, difference);
    VyGenStyle other = cell();
    // A case changes one aspect of an otherwise equal style. If the comparison left that aspect
    // out, the two would share a name and one user would lose its map, child, mark, parent or
    // attribute.
    switch (difference) {
    case 0: other.addStyleMap({{"style:condition", "value()>1"}}); break;
    case 1: other.addChildElement("1", "<style:background-image/>"); break;
    case 2: other.setAutoStyleInStylesDotXml(true); break;
    case 3: other.setParentName("Default"); break;
    case 4: other.addAttribute("style:data-style-name", "N1"); break;
    }
    VyGenStyles styles;
    // C++ does not fix which insert runs first, and it does not matter: the names must differ
    // either way.
    QVERIFY(styles.insert(cell()) != styles.insert(other));
}

void VyGenStylesTest::names()
{
    VyGenStyles styles;
    // "Standard" stays without a number for the first master page. This is not so for any base
    // name: in markup() a master page based on "n" is called "n1".
    QCOMPARE(styles.insert(VyGenStyle(VyGenStyle::MasterPageStyle), "Standard"), QString("Standard"));
    VyGenStyle second(VyGenStyle::MasterPageStyle);
    second.addAttribute("style:page-layout-name", "pm1");
    // The attribute makes this page different from the first, and "Standard" is taken, so a number
    // is added.
    QCOMPARE(styles.insert(second, "Standard"), QString("Standard1"));
    // A space is written as its hexadecimal code between underscores, and the number follows the
    // encoded name: "my cell" gives "my_20_cell" and then "my_20_cell1".
    QCOMPARE(styles.insert(cell(), "my cell"), QString("my_20_cell1"));
    // Lookup takes the readable spelling too, so callers need not encode the name themselves.
    QVERIFY(styles.style("my cell1"));
    QVERIFY(!styles.insert(VyGenStyle(VyGenStyle::GradientStyle)).isEmpty());
    // KeepName still encodes. An XML name cannot begin with a digit, so the "1" becomes "_31_",
    // the space "_20_", and together with "a" this gives "_31__20_a".
    QCOMPARE(styles.insert(VyGenStyle(VyGenStyle::TextStyle), "1 a", VyGenStyles::KeepName), QString("_31__20_a"));
}

void VyGenStylesTest::keptNames()
{
    VyGenStyles styles;
    QCOMPARE(styles.insert(cell("#000001"), "ce2", VyGenStyles::KeepName), QString("ce2"));
    // The name is taken within the family, so the style already there wins: the same name comes
    // back, but the new colour is not stored, as the next check shows.
    QCOMPARE(styles.insert(cell("#000002"), "ce2", VyGenStyles::KeepName), QString("ce2"));
    QCOMPARE(styles.style("ce2")->property("fo:background-color"), QString("#000001"));
    QCOMPARE(styles.insert(cell("#000001"), "ce"), QString("ce1")); // not shared
    // The numbering steps over names that are taken: ce1 went to the style before and ce2 is the
    // kept one, so ce3 is next.
    QCOMPARE(styles.insert(cell("#000003"), "ce"), QString("ce3"));
    // Another family may have the same name.
    QCOMPARE(styles.insert(VyGenStyle(VyGenStyle::TextStyle), "ce2", VyGenStyles::KeepName), QString("ce2"));
    // The text style is a common one and the cell style an automatic one, so they stand in
    // different places. One hit in each also proves that the second kept insert added no element.
    QCOMPARE(saved(styles, VyGenStyles::DocumentStyles).count("style:name=\"ce2\""), 1);
    QCOMPARE(saved(styles, VyGenStyles::ContentAutomaticStyles).count("style:name=\"ce2\""), 1);
}

void VyGenStylesTest::propertySets()
{
    // Adds a property without naming a set and reads it back from a given set. The result tells
    // whether that set is the default for this type and family.
    const auto shares = [](VyGenStyle::Type type, const char *family, VyGenStyle::PropertyType set) {
        VyGenStyle style(type, family);
        style.addProperty("a", "1");
        return style.property("a", set) == "1";
    };
    QVERIFY(shares(VyGenStyle::TextAutoStyle, "text", VyGenStyle::TextType));
    // Without a family the type alone has to lead to the right set.
    QVERIFY(shares(VyGenStyle::ParagraphAutoStyle, nullptr, VyGenStyle::ParagraphType));
    QVERIFY(shares(VyGenStyle::GraphicAutoStyle, "graphic", VyGenStyle::GraphicType));
    // The family decides here, not the type: the same GraphicAutoStyle uses the graphic set for
    // "graphic" and the chart set for "chart".
    QVERIFY(shares(VyGenStyle::GraphicAutoStyle, "chart", VyGenStyle::ChartType));
    QVERIFY(shares(VyGenStyle::PresentationAutoStyle, "presentation", VyGenStyle::GraphicType));
    QVERIFY(shares(VyGenStyle::DrawingPageAutoStyle, "drawing-page", VyGenStyle::DrawingPageType));

    VyGenStyle source(VyGenStyle::TextStyle);
    source.addProperty("a", 1);
    source.addProperty("b", true);
    VyGenStyle target(VyGenStyle::TextAutoStyle);
    target.addProperty("a", 2);
    // Copying overwrites what the target has, so "a" changes from 2 to 1. Numbers and booleans are
    // kept as text, which is why the checks compare with "1" and "true".
    VyGenStyle::copyPropertiesFromStyle(source, target);
    QCOMPARE(target.property("a"), QString("1"));
    QCOMPARE(target.property("b"), QString("true"));
    // Naming the set explicitly reaches the same property that was added without one, since
    // TextType is the default for a text style. The call after it then clears the copied "b".
    target.removeProperty("a", VyGenStyle::TextType);
    target.removeAllProperties();
    QVERIFY(target.isEmpty());
}

void VyGenStylesTest::markup_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("place");
    QTest::addColumn<QByteArray>("markup");
    // The enums are turned into int because the columns are declared as int, and QtTest insists on
    // the exact type of a column.
    const auto row = [](const char *name, VyGenStyle::Type type, VyGenStyles::Place place, const char *markup) {
        QTest::newRow(name) << int(type) << int(place) << QByteArray(markup);
    };
    // Properties and children both go into the properties element of a page layout. The same holds
    // for the paragraph and graphic rows below.
    row("page layout", VyGenStyle::PageLayoutStyle, VyGenStyles::StylesAutomaticStyles,
        "<style:page-layout style:name=\"n1\"><style:page-layout-properties p=\"1\"><c/></style:page-layout-properties></style:page-layout>");
    row("automatic paragraph", VyGenStyle::ParagraphAutoStyle, VyGenStyles::ContentAutomaticStyles,
        "<style:style style:family=\"paragraph\" style:name=\"n1\"><style:paragraph-properties p=\"1\"><c/></style:paragraph-properties></style:style>");
    row("common graphic", VyGenStyle::GraphicStyle, VyGenStyles::DocumentStyles,
        "<style:style style:family=\"graphic\" style:name=\"n1\"><style:graphic-properties p=\"1\"><c/></style:graphic-properties></style:style>");
    // A list style has no properties element here: the property becomes an attribute of the style
    // itself and the child stands directly in it. Gradient and master page behave alike.
    row("list", VyGenStyle::ListAutoStyle, VyGenStyles::ContentAutomaticStyles, "<text:list-style p=\"1\" style:name=\"n1\"><c/></text:list-style>");
    // A mixed case: the property goes into text properties, but the child follows as a sibling and
    // not inside them.
    row("date", VyGenStyle::DateStyle, VyGenStyles::ContentAutomaticStyles,
        "<number:date-style style:name=\"n1\"><style:text-properties p=\"1\"/><c/></number:date-style>");
    // Gradients carry their name in draw:name, not in style:name.
    row("gradient", VyGenStyle::LinearGradientStyle, VyGenStyles::DocumentStyles, "<svg:linearGradient draw:name=\"n1\" p=\"1\"><c/></svg:linearGradient>");
    row("master page", VyGenStyle::MasterPageStyle, VyGenStyles::MasterStyles, "<style:master-page p=\"1\" style:name=\"n1\"><c/></style:master-page>");
}

void VyGenStylesTest::markup()
{
    QFETCH(int, type);
    QFETCH(int, place);
    QFETCH(QByteArray, markup);
    VyGenStyle style{VyGenStyle::Type(type)};
    style.addProperty("p", "1");
    style.addChildElement("c", "<c/>");
    VyGenStyles styles;
    // The base "n" gets the number 1, hence the "n1" in the expected markup of the rows.
    styles.insert(style, "n");
    // Goes through the four places for styles, 0 to 3, and leaves out the font faces. The markup
    // must be in its own place and absent from the other three.
    for (int other = 0; other < 4; ++other)
        QCOMPARE(saved(styles, other).contains(markup), other == place);
}

void VyGenStylesTest::children()
{
    VyGenStyle style(VyGenStyle::PageLayoutStyle);
    // The keys are ordered as numbers: "2" comes before "10", although it would come after it as
    // text.
    style.addChildElement("10", "<style:a/>");
    style.addChildElement("2", "<style:b/>");
    // A child replaces another when both the key and the element name agree. The next one has the
    // same key but another element, so both remain.
    style.addChildElement("2", "<style:b x='1'/>"); // replaces
    style.addChildElement("2", "<style:c/>"); // does not
    // Header and footer styles stand beside the properties element, not in it. They therefore
    // follow the other children despite their lower keys, and "0" still comes before "1" between
    // them.
    style.addChildElement("1", "<style:footer-style/>");
    style.addChildElement("0", "<style:header-style/>");
    VyGenStyles styles;
    styles.insert(style);
    const QByteArray markup = saved(styles, VyGenStyles::StylesAutomaticStyles);
    QVERIFY2(markup.contains("<style:page-layout-properties><style:b x='1'/><style:c/><style:a/></style:page-layout-properties>"
                             "<style:header-style/><style:footer-style/></style:page-layout>"),
             markup);
}

void VyGenStylesTest::places()
{
    VyGenStyles styles;
    // This data style is used from a common style and from an automatic style marked for
    // styles.xml. It has to be defined in styles.xml for them, and in content.xml as well.
    const QString dataStyle = styles.insert(VyGenStyle(VyGenStyle::CurrencyStyle));
    VyGenStyle common(VyGenStyle::TableCellStyle);
    common.addAttribute("style:data-style-name", dataStyle);
    styles.insert(common, "Money", VyGenStyles::KeepName);
    VyGenStyle marked = cell();
    marked.setAutoStyleInStylesDotXml(true);
    marked.addAttribute("style:data-style-name", dataStyle);
    styles.insert(marked);
    VyGenStyle defaultStyle(VyGenStyle::TableCellStyle);
    defaultStyle.setDefaultStyle(true);
    // The default style is inserted twice with different content. One element may come out, and it
    // must carry the property from the second insert.
    styles.insert(defaultStyle);
    defaultStyle.addProperty("fo:wrap-option", "wrap");
    styles.insert(defaultStyle);
    styles.insertRawOdfStyles(VyGenStyles::DocumentStyles, "<raw/>");
    styles.insertRawOdfStyles(VyGenStyles::DocumentStyles, "<raw/>");
    styles.insertFontFace(VyFontFace("Sans"));
    styles.insertFontFace(VyFontFace("Sans"));

    const QByteArray document = saved(styles, VyGenStyles::DocumentStyles);
    QCOMPARE(document.count("<number:currency-style"), 1);
    QCOMPARE(document.count("<style:default-style"), 1);
    QVERIFY(document.contains("fo:wrap-option"));
    QCOMPARE(document.count("<raw/>"), 1);
    const QByteArray automatic = saved(styles, VyGenStyles::StylesAutomaticStyles);
    QVERIFY(automatic.contains("<style:style"));
    QVERIFY(!automatic.contains("<number:currency-style")); // it stands in the same file already
    const QByteArray content = saved(styles, VyGenStyles::ContentAutomaticStyles);
    QVERIFY(content.contains("<number:currency-style"));
    // Each file names its own: other programs mix them up.
    for (const QByteArray &user : {document, automatic})
        QVERIFY2(user.contains("style:data-style-name=\"" + dataStyle.toUtf8() + "-common\""), user);
    // Definitions must match the references: if insert() returned "N1", styles.xml defines
    // "N1-common" and content.xml defines "N1".
    QVERIFY2(document.contains("style:name=\"" + dataStyle.toUtf8() + "-common\"") && content.contains("style:name=\"" + dataStyle.toUtf8() + '"'), document);
    QCOMPARE(saved(styles, VyGenStyles::FontFaceDecls), QByteArray("<office:font-face-decls><style:font-face style:name=\"Sans\" svg:font-family=\"Sans\"/></office:font-face-decls>"));
    // A place without styles yields nothing at all, not even an empty surrounding element.
    QCOMPARE(saved(styles, VyGenStyles::MasterStyles), QByteArray());
}

void VyGenStylesTest::modifiedStyleIsNotShared()
{
    VyGenStyles styles;
    const QString first = styles.insert(cell());
    QVERIFY(!styles.styleForModification("absent"));
    // The result can be used without a check because the name was just handed out; an absent name
    // gives null, as above.
    styles.styleForModification(first)->addProperty("fo:background-color", "#00ff00");
    // The style called first is green now. If a new red cell still shared its name, that cell
    // would silently turn green.
    QVERIFY(styles.insert(cell()) != first);
    QVERIFY(saved(styles, VyGenStyles::ContentAutomaticStyles).contains("#00ff00"));
}

void VyGenStylesTest::relations()
{
    VyGenStyles styles;
    styles.insert(VyGenStyle(VyGenStyle::ParagraphStyle), "Heading 1", VyGenStyles::KeepName);
    // The target is inserted two lines later. The relation is kept by name until saving, so the
    // order of the calls does not matter.
    styles.insertStyleRelation("Heading 1", "Text body", "style:next-style-name");
    // Here the source is not inserted yet, and the target never will be. A reference to a missing
    // style must not be written, so this relation leaves no trace.
    styles.insertStyleRelation("Text body", "never", "style:next-style-name");
    styles.insert(VyGenStyle(VyGenStyle::ParagraphStyle, "paragraph", "Heading 1"), "Text body", VyGenStyles::KeepName);
    const QByteArray markup = saved(styles, VyGenStyles::DocumentStyles);
    QVERIFY(markup.contains("style:next-style-name=\"Text_20_body\""));
    QVERIFY(markup.contains("style:parent-style-name=\"Heading_20_1\""));
    QVERIFY(!markup.contains("never"));
}

void VyGenStylesTest::lateMark()
{
    VyGenStyles styles;
    const QString header = styles.insert(cell("#000001"));
    const QString both = styles.insert(cell("#000002"));
    // An equal insert stands for a second user of the same name, which is what sets this style
    // apart from the first when both are marked.
    styles.insert(cell("#000002"));
    styles.markStyleForStylesXml(header);
    styles.markStyleForStylesXml(both);
    const QByteArray content = saved(styles, VyGenStyles::ContentAutomaticStyles);
    QVERIFY(!content.contains("#000001"));
    QVERIFY(content.contains("#000002")); // its name was handed out before the mark
    // Both marked styles are in styles.xml, so the one used twice is written to both files.
    QCOMPARE(saved(styles, VyGenStyles::StylesAutomaticStyles).count("<style:style"), 2);
}

void VyGenStylesTest::stylesDotXml()
{
    VyGenStyles styles;
    styles.insert(VyGenStyle(VyGenStyle::PageLayoutStyle));
    styles.insert(VyGenStyle(VyGenStyle::MasterPageStyle), "Standard");
    QBuffer buffer;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Write, "application/x-test"));
    // The order of the steps below matters: the content is closed first, styles.xml is added along
    // with its manifest entry, then the manifest is closed, and finalize() completes the package
    // before it is read.
    VyOdfWriteStore odf(store.get());
    odf.contentWriter()->startElement("office:automatic-styles");
    odf.contentWriter()->endElement();
    odf.bodyWriter()->startElement("office:body");
    odf.bodyWriter()->addTextNode(QString("text"));
    odf.bodyWriter()->endElement();
    QVERIFY(odf.closeContentWriter());
    odf.manifestWriter()->addManifestEntry("content.xml", "text/xml");
    QVERIFY(styles.saveOdfStylesDotXml(store.get(), odf.manifestWriter()));
    QVERIFY(odf.closeManifestWriter());
    QVERIFY(store->finalize());

    const std::unique_ptr<VyStore> written(VyStore::createStore(&buffer, VyStore::Read));
    // Reads an entry of the package and returns its root element. A failure is logged with the
    // entry's name, so that a failing check afterwards can be traced to its cause.
    const auto root = [&](const char *entry) {
        QByteArray data;
        VyXmlDocument document;
        QString message;
        if (!written->extractFile(entry, data) || !document.setContent(data, &message))
            qWarning("%s: %s", entry, qPrintable(message));
        return document.documentElement();
    };
    QCOMPARE(root("content.xml").lastChildElement().text(), QString("text"));
    QVERIFY(!VyXml::namedItemNS(root("styles.xml"), VyXmlNS::office, "master-styles").isNull());
    const VyXmlElement manifest = root("META-INF/manifest.xml");
    // Three entries: the package itself, content.xml and styles.xml. The first one has the type
    // that was given to createStore().
    QCOMPARE(manifest.childNodesCount(), 3);
    QCOMPARE(manifest.firstChildElement().attributeNS(VyXmlNS::manifest, "media-type"), QString("application/x-test"));
}

// Runs with a QCoreApplication, so the tests need no display.
QTEST_GUILESS_MAIN(VyGenStylesTest)
#include "VyGenStylesTest.moc"
