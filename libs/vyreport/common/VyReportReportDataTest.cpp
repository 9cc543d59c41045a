// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LabelSizeInfo.h"
#include "ORODocument.h"
#include "OROPage.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "ReportPageOptions.h"
#include "PageStyle.h"
#include "VyDpi.h"
#include "VyReportDesignerItemBase.h"
#include "VyReportItemLine.h"
#include "VyReportPluginInterface.h"
#include "VyReportPluginManager.h"
#include "VyReportReportData.h"
#include "ZpDetailSectionData.h"

#include <QAction>
#include <QDomDocument>
#include <QSignalSpy>
#include <QtTest>

// Checks that definitions are read with the right sizes, defaults and order, that bad input does
// no harm, that fonts survive writing and reading, and that rendered pages and primitives keep
// their ownership straight. Each `_data` function fills the rows for the test of the same name,
// which runs once for each row. `init` runs before each of these runs and fixes the resolution
// that the pixel numbers depend on. Most definitions are short snippets that go through `parse`.
class VyReportReportDataTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init();

    void readsPageStyle_data();
    void readsPageStyle();
    void bareDefinitionHasDefaults();
    void sectionsFitOnPaper();
    void badDefinitionsAreHarmless_data();
    void badDefinitionsAreHarmless();
    void readsSectionsAndGroups();
    void knowsItemPlugins();

    void fontsSurvive_data();
    void fontsSurvive();
    void refusesBadStyles();

    void documentOwnsItsPages();
    void picturesKeepTheirProportions();

private:
    static QDomElement parse(const QString &xml);
};

/// The element lives as long as its document.
QDomElement VyReportReportDataTest::parse(const QString &xml)
{
    // Static, so that the element returned can be used after the call. Each call fills the same
    // document anew, so be done with one element before parsing the next.
    static QDomDocument document;
    // Without namespace processing the snippets need not declare their prefixes, and "report:"
    // stays part of the tag names that the readers compare.
    document.setContent(xml, false);
    return document.documentElement();
}

void VyReportReportDataTest::init()
{
    // At 96 dpi an inch is 96 pixels and a centimetre 37.8; the expected sizes in
    // `readsPageStyle_data` hold only for this resolution.
    VyDpi::self()->setDpi(96, 96);
}

void VyReportReportDataTest::readsPageStyle_data()
{
    QTest::addColumn<QString>("style");
    QTest::addColumn<double>("width");
    QTest::addColumn<double>("height");

    // The default is A4: 210 mm by 297 mm are 793.7 by 1122.5 pixels at 96 dpi, expected here
    // without the fractions.
    QTest::newRow("predefined without a size") << "<report:page-style>predefined</report:page-style>" << 793.0 << 1122.0;
    QTest::newRow("landscape") << "<report:page-style report:print-orientation='landscape'>predefined</report:page-style>" << 1122.0
                               << 793.0;
    // 72pt is one inch, thus 96 pixels, and 2in are 192. The two units differ on purpose, so that
    // both get converted.
    QTest::newRow("custom") << "<report:page-style report:custom-page-width='72pt' report:custom-page-height='2in'>custom</report:page-style>"
                            << 96.0 << 192.0;
    // Landscape swaps width and height for a custom size as well.
    QTest::newRow("custom, turned") << "<report:page-style report:custom-page-width='72pt' report:custom-page-height='2in' "
                                       "report:print-orientation='landscape'>custom</report:page-style>"
                                    << 192.0 << 96.0;
    // The width is cut to the largest paper, 19200 pixels or 200 inches, while the sound height
    // keeps its 192 pixels.
    QTest::newRow("larger than any paper") << "<report:page-style report:custom-page-width='1e300cm' report:custom-page-height='2in'>custom</report:page-style>"
                                           << 19200.0 << 192.0;
    // The page is the whole sheet and not one label. The numbers lie slightly below the 816 by
    // 1056 pixels of 8.5 by 11 inches.
    QTest::newRow("labels lie on letter paper")
        << "<report:page-style report:page-label-type='Avery 8460'>label</report:page-style>" << 812.0 << 1054.0;
}

void VyReportReportDataTest::readsPageStyle()
{
    QFETCH(QString, style);
    const VyReportReportData report(parse("<report:content>" + style + "</report:content>"), nullptr);
    QVERIFY(report.isValid());
    QTEST(report.pageOptions().widthPx(), "width");
    QTEST(report.pageOptions().heightPx(), "height");
    // No row sets a margin, so this is the default of 1 cm: 96 / 2.54 = 37.8 pixels.
    QVERIFY(qAbs(report.pageOptions().getMarginLeft() - 37.8) < 0.1);
}

void VyReportReportDataTest::bareDefinitionHasDefaults()
{
    // Neither the section nor the line has any attribute for size, colour or style, so all that is
    // checked below comes from defaults.
    const VyReportReportData report(parse("<report:content><report:body><report:detail><report:section report:section-type='detail'>"
                                          "<report:line/></report:section></report:detail></report:body></report:content>"),
                                    nullptr);
    const ZpSectionData *const detail = report.detail()->detailSection();
    // Heights are in points: 2 cm are 2 / 2.54 * 72 = 56.69.
    QVERIFY(qAbs(detail->height() - 56.69) < 0.01);
    QCOMPARE(detail->backgroundColor(), QColor(Qt::white));
    // `value(0)` gives null for an empty list and the cast passes it on, so that a missing line
    // fails the check below instead of crashing.
    const auto line = qobject_cast<VyReportItemLine *>(detail->objects().value(0));
    QVERIFY(line);
    QVERIFY(qAbs(line->endPosition().toPoint().y() - 56.69) < 0.01);
    QCOMPARE(line->lineStyle().style, Qt::SolidLine);
}

void VyReportReportDataTest::sectionsFitOnPaper()
{
    ZpSectionData section(parse("<report:section report:section-type='detail' svg:height='1000000cm'/>"), nullptr);
    // The limit works while reading: a million centimetres become `largestPaper`. The setter is
    // tried with a negative height, which becomes 0.
    QCOMPARE(section.height(), largestPaper);
    section.setHeight(-5);
    QCOMPARE(section.height(), 0.0);
}

void VyReportReportDataTest::badDefinitionsAreHarmless_data()
{
    QTest::addColumn<QString>("xml");
    QTest::addColumn<bool>("isValid");

    // Only a wrong root or an element without children makes a report invalid.
    QTest::newRow("another root") << "<content><report:title>x</report:title></content>" << false;
    QTest::newRow("empty") << "<report:content/>" << false;
    // From here on the root is right and has children, so the report counts as valid although
    // parts of it are unknown or unreadable.
    QTest::newRow("unknown section")
        << "<report:content><report:body><report:section report:section-type='body'/></report:body></report:content>" << true;
    QTest::newRow("unknown item") << "<report:content><report:body><report:section report:section-type='header-report'>"
                                     "<report:map/></report:section></report:body></report:content>"
                                  << true;
    QTest::newRow("lengths that are none")
        << "<report:content><report:body><report:section report:section-type='header-report' svg:height='abc'>"
           "<report:line svg:x1='abc'/></report:section></report:body></report:content>"
        << true;
}

void VyReportReportDataTest::badDefinitionsAreHarmless()
{
    QFETCH(QString, xml);
    const VyReportReportData report(parse(xml), nullptr);
    QTEST(report.isValid(), "isValid");
    // The result does not matter: the call walks all sections and items, which must work with
    // whatever was left out while reading.
    report.objects();
}

void VyReportReportDataTest::readsSectionsAndGroups()
{
    const VyReportReportData report(
        parse("<report:content><report:body>"
              "<report:section report:section-type='header-page-any' svg:height='1cm'/>"
              "<report:section report:section-type='header-page-any' svg:height='72pt'>"
              "<report:line report:name='top' report:z-index='3'/><report:line report:name='bottom' report:z-index='1'/></report:section>"
              "<report:detail><report:group report:group-column='a' report:group-page-break='after-footer'>"
              "<report:section report:section-type='group-footer'/></report:group>"
              "<report:group report:group-column='b' report:group-sort='descending'/></report:detail>"
              "</report:body></report:content>"),
        nullptr);
    const ZpSectionData *const header = report.section(ZpSectionData::PageHeaderAny);
    QCOMPARE(header->height(), 72.0); // the later one counts
    // Items are ordered by z-index, not as written: "bottom" with 1 comes before "top" with 3.
    QCOMPARE(header->objects().first()->entityName(), "bottom");
    QCOMPARE(report.object("top"), header->objects().last());
    // The footer has no name in the XML; it is found by one made from its section type.
    QCOMPARE(report.section("report:section-group-footer"), report.detail()->groups().first().groupFooter);

    const QList<ZpDetailSectionData::Group> groups = report.detail()->groups();
    QCOMPARE(groups.first().pageBreak, ZpDetailSectionData::BreakAfterGroupFooter);
    // The first group has only a footer, and the absent header must be null.
    QVERIFY(!groups.first().groupHeader);
    // Sorting follows the order of the groups, so the second group, "b", gives the last field.
    QCOMPARE(report.detail()->sortedFields().last().field, "b");
    QCOMPARE(report.detail()->sortedFields().last().order, Qt::DescendingOrder);
}

void VyReportReportDataTest::knowsItemPlugins()
{
    VyReportPluginManager &manager = *VyReportPluginManager::instance();
    QVERIFY(manager.plugin("report:check"));
    // Lines are made without a plug-in, so the manager must not know them.
    QVERIFY(!manager.plugin("report:line"));
    QStringList names;
    for (const QAction *action : manager.actions())
        names << action->objectName() + ' ' + action->data().toString();
    // The actions come in the order of their class names, with the priority behind each. The whole
    // list is compared, so a further plug-in that the loader finds would make this fail.
    QCOMPARE(names, QStringList({"report:check 5", "report:field 2", "report:image 4", "report:label 1", "report:text 3"}));
}

// ---- Styles

void VyReportReportDataTest::fontsSurvive_data()
{
    QTest::addColumn<QFont>("font");

    // Each row starts from the same plain font and changes only what its name says, so that a
    // failure points to one feature.
    const auto add = [](const char *name, auto &&change) {
        QFont font("DejaVu Sans", 12);
        change(font);
        QTest::newRow(name) << font;
    };
    add("plain", [](QFont &) { });
    add("light", [](QFont &font) { font.setWeight(QFont::Light); });
    add("bold", [](QFont &font) { font.setWeight(QFont::Bold); });
    add("black", [](QFont &font) { font.setWeight(QFont::Black); });
    // 62 lies between the named weights Medium (57) and DemiBold (63), and 40 in the next row
    // between Light (25) and Normal (50). Neither may be rounded to a neighbour.
    add("between", [](QFont &font) { font.setWeight(62); });
    add("a weight of its own", [](QFont &font) { font.setWeight(40); });
    // Percentage and absolute spacing are two kinds of value, so each has a row.
    add("spaced", [](QFont &font) { font.setLetterSpacing(QFont::PercentageSpacing, 125); });
    add("spaced by pixels", [](QFont &font) { font.setLetterSpacing(QFont::AbsoluteSpacing, 1.5); });
    add("small capitals", [](QFont &font) { font.setCapitalization(QFont::SmallCaps); });
    add("all else", [](QFont &font) {
        font.setItalic(true);
        font.setUnderline(true);
        font.setStrikeOut(true);
        font.setFixedPitch(true);
        font.setKerning(false);
    });
}

void VyReportReportDataTest::fontsSurvive()
{
    QFETCH(QFont, font);
    QDomDocument document;
    QDomElement item = document.createElement("item");
    // The designer writes the style and the item base reads it back, so the two must agree on
    // attributes and units.
    VyReportDesignerItemBase::buildXMLTextStyle(document, item, {font, Qt::white, Qt::red, 50});
    ZpTextStyleData read;
    QVERIFY(VyReportItemBase::parseReportTextStyleData(item.firstChildElement(), read));
    QCOMPARE(read.font.weight(), font.weight());
    QCOMPARE(read.font.toString(), font.toString());
    // Spacing and capitalization are compared by themselves, as `QFont::toString` in Qt 5 does not
    // contain them.
    QCOMPARE(read.font.letterSpacing(), font.letterSpacing());
    QCOMPARE(read.font.capitalization(), font.capitalization());
    QCOMPARE(read.foregroundColor, QColor(Qt::red));
    QCOMPARE(read.backgroundOpacity, 50);
}

void VyReportReportDataTest::refusesBadStyles()
{
    ZpTextStyleData text;
    // The size alone is accepted two lines below, so it is the opacity of plain '50' that gets
    // this style refused.
    QVERIFY(!VyReportItemBase::parseReportTextStyleData(parse("<report:text-style fo:font-size='9' fo:background-opacity='50'/>"), text));
    QVERIFY(!VyReportItemBase::parseReportTextStyleData(parse("<report:text-style fo:font-size='big'/>"), text));
    QVERIFY(VyReportItemBase::parseReportTextStyleData(parse("<report:text-style fo:font-size='9'/>"), text));
    // Without an opacity attribute the background is fully opaque.
    QCOMPARE(text.backgroundOpacity, 100);
    ZpLineStyleData line;
    // The element must have the right tag; a text style is no line style.
    QVERIFY(!VyReportItemBase::parseReportLineStyleData(parse("<report:text-style/>"), line));
}

// ---- Rendered reports

void VyReportReportDataTest::documentOwnsItsPages()
{
    ORODocument document;
    const auto page = new OROPage(&document);
    document.addPage(page);
    // This page has no parent and becomes part of the document only by `addPage`.
    document.addPage(new OROPage);
    QSignalSpy spy(&document, &ORODocument::updated);

    const auto upper = new ORORect;
    page->addPrimitive(upper);
    // The line goes beneath the rectangle, which moves from index 0 to 1. Both additions together
    // give a single `updated` signal.
    page->addPrimitive(new OROLine, true, true);
    QCOMPARE(page->primitive(1), upper);
    QCOMPARE(spy.size(), 1);
    // A clone belongs to no page, so its maker has to delete it; here the smart pointer does.
    const std::unique_ptr<OROPrimitive> copy(upper->clone());
    QVERIFY(!copy->page());
    // A deleted primitive takes itself off its page, which leaves only the line.
    delete upper;
    QCOMPARE(page->primitives(), 1);

    // A deleted page leaves its document too, and the page behind it moves up from number 1 to 0.
    delete page;
    QCOMPARE(document.pages(), 1);
    QCOMPARE(document.page(0)->page(), 0);
}

void VyReportReportDataTest::picturesKeepTheirProportions()
{
    OROImage image;
    image.setImage(QImage(400, 200, QImage::Format_RGB32));
    image.setSize(QSizeF(100, 100));
    // Not scaled, a picture of 400 by 200 pixels shows only as much as the box of 100 by 100
    // holds.
    QCOMPARE(image.shown().size(), QSize(100, 100)); // the piece that fits
    image.setScaled(true);
    image.setAspectRatioMode(Qt::KeepAspectRatio);
    QCOMPARE(image.shown().size(), QSize(400, 200));
    // Scaled, the whole picture is shown: a width of 400 shrinks to 100, a quarter, so 200 becomes
    // 50. It lies at the top left of the box.
    QCOMPARE(image.place(), QRectF(0, 0, 100, 50));
}

QTEST_MAIN(VyReportReportDataTest)
#include "VyReportReportDataTest.moc"
