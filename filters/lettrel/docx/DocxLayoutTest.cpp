// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDocument.h"

#include <QTest>

using namespace TestDocument;

/// Where texts stand: on pages, in tables and frames.
class DocxLayoutTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void sections();
    void titlePage();
    void pageNumbers();
    void leftPages();
    void sides();
    void columnsOnOnePage();
    void unlikeColumns();
    void fullColumns();
    void lineNumbers();
    void lineGrid();
    void rulesOfLayout();
    void saysNothingOfItsLook();
    void plainParagraph();
    void tabStops();
    // Qt Test calls a slot named with the suffix _data before the slot of the same name, which
    // then runs once per row of the table. The two names have to be changed together.
    void rightToLeft_data();
    void rightToLeft();
    void relatedDistances();
    void relatedDistancesOfStyles();
    void indentsOfLists();
    void listsAroundFrames();
    void mergedCells();
    void nestedTables();
    void tableStyles();
    void tableIndent();
    void columnWidths_data();
    void columnWidths();
    void headerRows();
    void framedParagraphs();
    void placesOfFrames_data();
    void placesOfFrames();
    void lateTexts_data();
    void lateTexts();
    void footerFromTheNextPageOn();
    void spacesOfNotes();
    void automaticSpaces();
    void details_data();
    void details();
    void floatingTableWithNote();
};

/// The master page that the paragraph with this text begins, in styles.xml.
static QDomElement masterPage(const Result &result, const QString &text)
{
    // The inner loop tests the text in its condition, so paragraphs with other texts pass without
    // a look at the pages. Where several paragraphs have the same text, the first that names an
    // existing master page decides.
    for (const QDomElement &paragraph : result.all("text:p")) {
        const QDomNodeList pages = result.styles.elementsByTagName("style:master-page");
        for (int i = 0; paragraph.text() == text && i < pages.size(); ++i) {
            if (pages.at(i).toElement().attribute("style:name") == result.property(paragraph, "style:master-page-name"))
                return pages.at(i).toElement();
        }
    }
    // Null is a result that tests check for: a paragraph without a master page of its own begins
    // no new page. It also comes back if no paragraph has this text, so the text has to be that of
    // the whole paragraph, including what frames inside it hold.
    return QDomElement();
}

// Follows the name that the master page gives to its layout, as ODF keeps size, margins, columns
// and usage there. For a null page the name is empty, and a null element comes back unless a
// layout lacks a name.
static QDomElement pageLayout(const Result &result, const QDomElement &page)
{
    const QDomNodeList layouts = result.styles.elementsByTagName("style:page-layout");
    for (int i = 0; i < layouts.size(); ++i) {
        const QDomElement layout = layouts.at(i).toElement();
        if (layout.attribute("style:name") == page.attribute("style:page-layout-name"))
            return layout;
    }
    return QDomElement();
}

static QString pageWidth(const Result &result, const QDomElement &page)
{
    // Qt's DOM classes let calls on null elements pass and return empty strings. If a page isn't
    // found, the comparison in the test fails with an empty width instead of a crash.
    return pageLayout(result, page).firstChildElement("style:page-layout-properties").attribute("fo:page-width");
}

// Word keeps the properties of a section with its last paragraph, or at the end of the body for
// the last section, while ODF names the master page at the first paragraph. The test checks that
// the properties found at the end reach the beginning.
void DocxLayoutTest::sections()
{
    Document document;
    // The header carries section properties of its own, 1000 wide. They must not count as a
    // section of the body: neither the expected widths nor the places where pages begin have room
    // for them.
    document.parts["header.xml"] = element("w:hdr", paragraph("top", section("1000", "<w:headerReference r:id=\"header\"/>")));
    // Three sections: a and b, then c alone, then d. The first two end with the properties inside
    // b and c, the last with those at the end of the body. Only the first names a header.
    document.body = paragraph("a") + paragraph("b", section("10000", "<w:headerReference w:type=\"default\" r:id=\"header\"/>"))
        + paragraph("c", section("20000")) + paragraph("d") + section("10000");
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    QCOMPARE(result.text(), "a|b|c|d|");
    // Word's widths are twentieths of a point, so 10000 becomes 500pt. The properties stand in b,
    // yet a has to carry the page.
    QCOMPARE(pageWidth(result, masterPage(result, "a")), "500pt");
    QCOMPARE(pageWidth(result, masterPage(result, "c")), "1000pt"); // a section of one paragraph
    QCOMPARE(pageWidth(result, masterPage(result, "d")), "500pt");
    // b ends the first section but begins none. A master page here would break the page between a
    // and b.
    QVERIFY(masterPage(result, "b").isNull());
    QCOMPARE(masterPage(result, "d").firstChildElement("style:header").text(), "top"); // kept from section to section
}

void DocxLayoutTest::titlePage()
{
    Document document;
    document.parts["header.xml"] = element("w:hdr", paragraph("usual"));
    document.parts["header1.xml"] = element("w:hdr", paragraph("first"));
    document.body = paragraph("a")
        + section("10000", "<w:headerReference w:type=\"default\" r:id=\"header\"/><w:headerReference w:type=\"first\" r:id=\"header1\"/><w:titlePg/>");
    const Result result = convert(document);
    const QDomElement first = masterPage(result, "a");
    QCOMPARE(first.firstChildElement("style:header").text(), "first");
    // ODF has a page style for the first page and lets it name the one that follows. The usual
    // header is thus to be found in Standard, from the second page on.
    QCOMPARE(first.attribute("style:next-style-name"), "Standard");

    // The parts of the first half are still in the document. Without titlePg the header for first
    // pages is named but not in use, and since no default one is named either, the page is left
    // with no header.
    document.body = paragraph("a") + section("10000", "<w:headerReference w:type=\"first\" r:id=\"header1\"/>"); // switched off
    QVERIFY(masterPage(convert(document), "a").firstChildElement("style:header").isNull());
}

void DocxLayoutTest::pageNumbers()
{
    const QByteArray roman = "<w:pgNumType w:fmt=\"lowerRoman\" w:start=\"3\"/>";
    // Sections: a and b, c alone, and d. The first two both start at 3, the last says nothing of
    // numbers.
    const Result result = convert(paragraph("a") + paragraph("b", section("10000", roman)) + paragraph("c", section("10000", roman)) + paragraph("d")
                                  + section("10000"));
    QStringList numbers;
    for (const QDomElement &paragraph : result.all("text:p"))
        numbers << paragraph.text() + result.property(paragraph, "style:page-number");
    // Each entry is the text and then the number it sets. The number restarts at a and again at c,
    // though both sections look the same; b lies inside a section, and d counts on from the page
    // before.
    QCOMPARE(numbers.join(' '), "a3 b c3 d");
    // The letter i is ODF's name for small Roman numerals.
    QVERIFY(result.files.value("styles.xml").contains("style:num-format=\"i\""));

    // The number is that of the page on which the section begins, before its first break.
    const QByteArray samePage = "<w:type w:val=\"continuous\"/><w:pgNumType w:start=\"0\"/>", newPage = "<w:p><w:r><w:br w:type=\"page\"/><w:t>c</w:t></w:r></w:p>";
    // The last section begins on the page of a, which therefore counts as 0. Its first paragraph
    // starts with a page break, so c stands on the next page, and that one is 1. To write the 0 at
    // c would be one too few.
    const Result first = convert(paragraph("a", section("10000")) + newPage + section("10000", samePage));
    QCOMPARE(first.property(first.all("text:p").last(), "style:page-number"), "1");
    // Here b comes first and stays on page 0 with a. The break before c leads to page 1 again, so
    // text ahead of the break must not change the result.
    const Result later = convert(paragraph("a", section("10000")) + paragraph("b") + newPage + section("10000", samePage));
    QCOMPARE(later.property(later.all("text:p").last(), "style:page-number"), "1");
}

void DocxLayoutTest::leftPages()
{
    Document document;
    // Without this setting Word ignores headers and footers of even pages, and the footer below
    // would not be used.
    document.parts["settings.xml"] = element("w:settings", "<w:evenAndOddHeaders/>");
    document.parts["header.xml"] = element("w:hdr", paragraph("right"));
    document.parts["footer.xml"] = element("w:ftr", paragraph("left"));
    document.body = paragraph("a")
        + section("10000", "<w:headerReference w:type=\"default\" r:id=\"header\"/><w:footerReference w:type=\"even\" r:id=\"footer\"/>");
    const QDomElement page = masterPage(convert(document), "a");
    QStringList texts;
    for (QDomElement part = page.firstChildElement(); !part.isNull(); part = part.nextSiblingElement())
        texts << part.tagName().section(':', 1) + '=' + part.text();
    // The document names a header for right pages and a footer for left ones. The counterparts are
    // written too, but empty: without an empty header-left, left pages would show the header of
    // the right ones, and footer-left needs a footer before it. The order is the one that ODF
    // prescribes.
    QCOMPARE(texts.join(' '), "header=right header-left= footer= footer-left=left");
}

/// Of a document that will be bound.
void DocxLayoutTest::sides()
{
    Document document;
    document.parts["settings.xml"] = element("w:settings", "<w:mirrorMargins/>");
    // The type belongs to the section whose properties hold it and says how that section begins.
    // So it is b that has to start on an odd page, not what comes after it.
    document.body = paragraph("a", section("10000")) + paragraph("b") + section("10000", "<w:type w:val=\"oddPage\"/>");
    const Result result = convert(document);
    const auto side = [&](const QDomElement &page) { return pageLayout(result, page).attribute("style:page-usage"); };
    QCOMPARE(side(masterPage(result, "a")), "mirrored");
    QCOMPARE(side(masterPage(result, "b")), "right");
    // Only the first page of the second section has to be a right one. Its master page hands over
    // to that of a, since the two sections are alike in other respects and the pages after it may
    // lie on both sides.
    QCOMPARE(masterPage(result, "b").attribute("style:next-style-name"), masterPage(result, "a").attribute("style:name"));
}

void DocxLayoutTest::columnsOnOnePage()
{
    const QByteArray columns = "<w:cols w:num=\"2\" w:space=\"720\"/>", samePage = "<w:type w:val=\"continuous\"/>";
    // Three sections on one page: two columns for a, one for b, two for c. The types in the second
    // and third keep them from starting a page.
    const Result result = convert(paragraph("a", section("10000", columns)) + paragraph("b", section("10000", samePage)) + paragraph("c")
                                  + section("10000", samePage + columns));
    QStringList texts;
    for (const QDomElement &section : result.all("text:section"))
        texts << section.text();
    // Only text in columns is wrapped in a section of ODF. b has one column and needs none, so two
    // are left.
    QCOMPARE(texts.join(' '), "a c");
    // 720 twentieths of a point are 36pt.
    QCOMPARE(result.all("style:columns").first().attribute("fo:column-gap"), "36pt");
    QVERIFY(result.styles.elementsByTagName("style:columns").isEmpty()); // there they would hold for all text of the page
    QVERIFY(masterPage(result, "b").isNull()); // which would begin a page
}

void DocxLayoutTest::unlikeColumns()
{
    const Result result = convert(paragraph("a", section("10000", "<w:cols w:num=\"2\" w:equalWidth=\"0\" w:sep=\"1\">"
                                                                  "<w:col w:w=\"2000\" w:space=\"400\"/><w:col w:w=\"5000\"/></w:cols>"))
                                  + paragraph("b") + section("10000"));
    QStringList columns;
    for (const QDomElement &column : result.all("style:column"))
        columns << column.attribute("style:rel-width") + ' ' + column.attribute("fo:start-indent") + ' ' + column.attribute("fo:end-indent");
    // ODF has no gap between columns of unlike width, only indents inside them, so the space of
    // 400 is halved and added to both neighbours. The first becomes 2000 + 200 = 2200 with 10pt at
    // its end, the second 5000 + 200 = 5200 with 10pt at its start. The outer edges get 0pt.
    QCOMPARE(columns.join(", "), "2200* 0pt 10pt, 5200* 10pt 0pt");
    QCOMPARE(result.all("style:column-sep").size(), 1);
}

/// Only what another section follows on the same page is levelled.
void DocxLayoutTest::fullColumns()
{
    const QByteArray columns = "<w:cols w:num=\"2\"/>", samePage = "<w:type w:val=\"continuous\"/>";
    // Converts a section of two columns with a, then b and whatever the caller adds. True means
    // that the columns are filled one after the other instead of being levelled.
    const auto isFilled = [&](const QByteArray &next) {
        const Result result = convert(paragraph("a", section("10000", columns)) + paragraph("b") + next);
        return result.files.value("content.xml").contains("text:dont-balance-text-columns=\"true\"");
    };
    // b belongs to the section that these properties end. It goes on below the columns, which
    // therefore have to be of equal height.
    QVERIFY(!isFilled(section("10000", samePage)));
    // With no type given a section begins on a new page, so nothing needs the room beneath the
    // columns.
    QVERIFY(isFilled(section("10000")));
    // The type asks for the same page, but a page can't change its width halfway. The wider
    // section starts a new one all the same, and the columns before it are filled.
    QVERIFY(isFilled(section("20000", samePage)));
    // The properties in c end the section of b and c, which has no type and so starts a page. What
    // counts is the section right after the columns; that a later one is continuous must not
    // matter.
    QVERIFY(isFilled(paragraph("c", "<w:sectPr/>") + section("10000", samePage)));
}

void DocxLayoutTest::lineNumbers()
{
    // Only the first section numbers its lines. The argument goes into its lnNumType as a further
    // attribute, so it has to begin with a space.
    const auto convertWith = [](const QByteArray &restart) {
        Document document;
        document.parts["header.xml"] = element("w:hdr", paragraph("top"));
        document.body = paragraph("a", section("10000", "<w:headerReference r:id=\"header\"/><w:lnNumType w:countBy=\"1\"" + restart + "/>")) + paragraph("b") + section("10000");
        return convert(document);
    };
    const Result result = convertWith("");
    QStringList numbered;
    for (const QDomElement &paragraph : result.all("text:p"))
        numbered << paragraph.text() + result.property(paragraph, "text:number-lines");
    // Numbering is on for the whole document as soon as one section wants it. Paragraphs of the
    // others have to switch it off themselves: a has no property of its own, b has false.
    QCOMPARE(numbered.join(' '), "a bfalse");
    const QByteArray styles = result.files.value("styles.xml");
    QVERIFY(styles.contains("text:number-lines=\"false\"")); // the header's
    // Nothing was said of when to restart, and Word then begins anew on each page. ODF counts on
    // unless told otherwise, so the attribute has to be written here and can be left out for
    // continuous.
    QVERIFY(styles.contains("text:restart-on-page=\"true\""));
    QVERIFY(!convertWith(" w:restart=\"continuous\"").files.value("styles.xml").contains("restart-on-page"));
}

/// Every document names a distance of lines; only some ask to keep it.
void DocxLayoutTest::lineGrid()
{
    const Result result = convert(paragraph("a", section("10000", "<w:docGrid w:type=\"lines\" w:linePitch=\"320\"/>")) + paragraph("b")
                                  + section("10000", "<w:docGrid w:linePitch=\"320\"/>"));
    // 320 twentieths of a point are 16pt. Both sections give this distance, but the second has no
    // type and must not get a grid. Hence the count of exactly one, where a mere search would miss
    // a second grid.
    QCOMPARE(result.files.value("styles.xml").count("style:layout-grid-base-height=\"16pt\""), 1);
}

void DocxLayoutTest::rulesOfLayout()
{
    Document document;
    document.body = paragraph("a");
    // The first setting makes the spaces of neighbouring paragraphs add up instead of the larger
    // one being taken, the second lays text out by the measures of the printer.
    document.parts["settings.xml"] = element("w:settings", "<w:compat><w:doNotUseHTMLParagraphAutoSpacing/><w:usePrinterMetrics/></w:compat>");
    const QByteArray settings = convert(document).files.value("settings.xml");
    QVERIFY(settings.contains("\"TabsRelativeToIndent\" config:type=\"boolean\">false"));
    QVERIFY(settings.contains("\"AddParaTableSpacing\" config:type=\"boolean\">true"));
    QVERIFY(settings.contains("\"PrinterIndependentLayout\" config:type=\"string\">disabled"));
    // The same entry without the setting. It is written as false rather than left out, so that a
    // reader doesn't put its own default in its place.
    QVERIFY(convert(paragraph("a")).files.value("settings.xml").contains("\"AddParaTableSpacing\" config:type=\"boolean\">false"));
}

/// Programs that write only text rely on what the format takes for granted.
void DocxLayoutTest::saysNothingOfItsLook()
{
    const QByteArray styles = convert(paragraph("a")).files.value("styles.xml");
    // The page is 612pt wide, which is 8.5 inches of 72pt, with margins of one inch and tab stops
    // at half an inch. The bracket at the end of the last string demands that the writing mode is
    // the last attribute of an empty element. A failure shows which string is absent.
    for (const char *expected : {"fo:font-size=\"10pt\"", "fo:page-width=\"612pt\"", "fo:margin-left=\"72pt\"", "style:tab-stop-distance=\"36pt\"", "style:writing-mode=\"lr-tb\"/>"})
        QVERIFY2(styles.contains(expected), expected);
}

/// What a style draws around paragraphs stays in ODF, unless the paragraph says otherwise.
void DocxLayoutTest::plainParagraph()
{
    Document document;
    // clang-format off
    document.parts["styles.xml"] =
        element("w:styles", "<w:style w:type=\"paragraph\" w:styleId=\"Box\"><w:pPr><w:pBdr><w:bottom w:val=\"single\" w:sz=\"8\"/></w:pBdr>"
                            "<w:shd w:val=\"clear\" w:fill=\"FFEE00\"/></w:pPr></w:style>");
    // clang-format on
    document.body = paragraph("a", "<w:pStyle w:val=\"Box\"/><w:pBdr><w:bottom w:val=\"none\"/></w:pBdr><w:shd w:val=\"clear\" w:fill=\"auto\"/>");
    const Result result = convert(document);
    // The paragraph names its style as parent. If its own none and auto were just dropped, the
    // line and the yellow of the style would show through, so both have to be written as values.
    QCOMPARE(result.property(result.all("text:p").first(), "fo:border-bottom"), "none");
    QCOMPARE(result.property(result.all("text:p").first(), "fo:background-color"), "transparent");
}

/// Those of a paragraph come to those of its style.
void DocxLayoutTest::tabStops()
{
    Document document;
    // The child stands before its parent here, so a style can't be resolved while the list is
    // being read from top to bottom.
    const QByteArray styles = "<w:style w:type=\"paragraph\" w:styleId=\"Child\"><w:basedOn w:val=\"Parent\"/><w:pPr><w:tabs>"
                              "<w:tab w:val=\"clear\" w:pos=\"200\"/><w:tab w:val=\"left\" w:pos=\"400\"/></w:tabs></w:pPr></w:style>"
                              "<w:style w:type=\"paragraph\" w:styleId=\"Parent\"><w:pPr><w:tabs>"
                              "<w:tab w:val=\"left\" w:pos=\"200\"/><w:tab w:val=\"right\" w:leader=\"dot\" w:pos=\"600\"/></w:tabs></w:pPr></w:style>";
    document.parts["styles.xml"] = element("w:styles", styles);
    document.body = paragraph("a", "<w:pStyle w:val=\"Child\"/><w:tabs><w:tab w:val=\"left\" w:pos=\"300\"/></w:tabs>");
    QStringList positions;
    const Result result = convert(document);
    for (const QDomElement &stop : result.all("style:tab-stop"))
        positions << stop.attribute("style:position") + stop.attribute("style:type") + stop.attribute("style:leader-text");
    // The parent has stops at 200 and 600, the child clears 200 and adds 400, the paragraph adds
    // 300. That leaves 300, 400 and 600, or 15pt, 20pt and 30pt, in rising order. The paragraph
    // has to list the inherited ones too, as in ODF its list replaces that of the style. Left is
    // the default type and isn't written, and the dot is the leader from the parent.
    QCOMPARE(positions.join(' '), "15pt 20pt 30ptright.");
}

void DocxLayoutTest::rightToLeft_data()
{
    // The expected value is what the paragraph itself has to say. It is empty where the style
    // already gives the right answer.
    QTest::addColumn<QByteArray>("properties");
    QTest::addColumn<QString>("align");

    const QByteArray arabic = "<w:pStyle w:val=\"Arabic\"/>";
    QTest::newRow("as its style") << arabic << QString();
    // In a paragraph that runs from right to left, Word's left means the start of the line, which
    // is on the right.
    QTest::newRow("its style, at the start") << arabic + "<w:jc w:val=\"left\"/>" << "right";
    QTest::newRow("its style, at the end") << arabic + "<w:jc w:val=\"end\"/>" << "left";
    // The style is aligned to the right, so a paragraph turned back has to say left, although that
    // is the usual side.
    QTest::newRow("turned back") << arabic + "<w:bidi w:val=\"0\"/>" << "left";
    QTest::newRow("turned") << QByteArray("<w:bidi/>") << "right";
    // Only the two sides change places with the direction; the centre stays.
    QTest::newRow("turned and centred") << QByteArray("<w:bidi/><w:jc w:val=\"center\"/>") << "center";
}

void DocxLayoutTest::rightToLeft()
{
    QFETCH(QByteArray, properties);
    Document document;
    document.parts["styles.xml"] = element("w:styles", "<w:style w:type=\"paragraph\" w:styleId=\"Arabic\"><w:pPr><w:bidi/></w:pPr></w:style>");
    document.body = paragraph("a", properties);
    const Result result = convert(document);
    QTEST(result.property(result.all("text:p").first(), "fo:text-align"), "align");
    // The style turns the direction without naming an alignment, and it has to carry right itself.
    // The first row relies on this when it expects nothing at the paragraph.
    QVERIFY(result.files.value("styles.xml").contains("fo:text-align=\"right\""));
}

/// Readers look for the spaces above and below in one style, so a paragraph with one of its own repeats the other.
void DocxLayoutTest::relatedDistances()
{
    Document document;
    // In points: 12 above and 20 from the left. The paragraph adds only a space below.
    document.parts["styles.xml"] = element("w:styles", "<w:style w:type=\"paragraph\" w:styleId=\"A\"><w:pPr><w:spacing w:before=\"240\"/><w:ind w:left=\"400\"/></w:pPr></w:style>");
    document.body = paragraph("a", "<w:pStyle w:val=\"A\"/><w:spacing w:after=\"120\"/>");
    const Result result = convert(document);
    const QDomElement text = result.all("text:p").first();
    QCOMPARE(result.property(text, "fo:margin-top"), "12pt");
    // The left indent is not one of the pair above and below. The paragraph changes no indent, so
    // it goes on inheriting this one.
    QCOMPARE(result.property(text, "fo:margin-left"), QString());
}

void DocxLayoutTest::relatedDistancesOfStyles()
{
    Document document;
    // clang-format off
    document.parts["styles.xml"] =
        element("w:styles", "<w:style w:type=\"paragraph\" w:styleId=\"Child\"><w:basedOn w:val=\"Parent\"/><w:pPr><w:spacing w:before=\"240\"/></w:pPr></w:style>"
                            "<w:style w:type=\"paragraph\" w:styleId=\"Parent\"><w:pPr><w:spacing w:after=\"60\"/></w:pPr></w:style>");
    // clang-format on
    document.body = paragraph("a");
    // The child sets 240 above, which is 12pt, and repeats the 60 below of its parent, which is
    // 3pt. The parent alone has only a bottom margin, so the two side by side can come from the
    // child alone. The search depends on the order of the attributes and on nothing standing
    // between them.
    QVERIFY(convert(document).files.value("styles.xml").contains("fo:margin-bottom=\"3pt\" fo:margin-top=\"12pt\""));
}

// One list of one level. Its text starts at 400, or 20pt, and the number hangs 200, or 10pt, to
// the left of that.
static QByteArray numbering()
{
    return element("w:numbering", "<w:abstractNum w:abstractNumId=\"0\"><w:lvl w:ilvl=\"0\"><w:numFmt w:val=\"decimal\"/><w:lvlText w:val=\"%1.\"/>"
                                  "<w:pPr><w:ind w:left=\"400\" w:hanging=\"200\"/></w:pPr></w:lvl></w:abstractNum>"
                                  "<w:num w:numId=\"1\"><w:abstractNumId w:val=\"0\"/></w:num>");
}

// Puts a paragraph on the first level of the list from numbering(). A document that uses it needs
// that part as numbering.xml.
const QByteArray numbered = "<w:numPr><w:ilvl w:val=\"0\"/><w:numId w:val=\"1\"/></w:numPr>";

void DocxLayoutTest::indentsOfLists()
{
    Document document;
    document.parts["numbering.xml"] = numbering();
    document.body = paragraph("a", numbered + "<w:ind w:right=\"100\"/>");
    const Result result = convert(document);
    const QDomElement text = result.all("text:p").first();
    // The paragraph sets only its right indent. As with the spaces above and below, it then has to
    // repeat the others, and these come from the level of the list and not from a style. A hanging
    // indent is a negative one of the first line.
    QCOMPARE(result.property(text, "fo:margin-left") + ' ' + result.property(text, "fo:text-indent"), "20pt -10pt");
}

/// A frame stands within the paragraph after it, which can't continue a list that it holds itself.
void DocxLayoutTest::listsAroundFrames()
{
    Document document;
    document.parts["numbering.xml"] = numbering();
    const QByteArray floating = "<w:tbl><w:tblPr><w:tblpPr w:tblpX=\"1000\" w:tblpY=\"1000\"/></w:tblPr><w:tblGrid><w:gridCol w:w=\"2000\"/></w:tblGrid><w:tr><w:tc>";
    // Four paragraphs of one list: 1 in the text, a in a floating table, 2 in a frame of its own
    // and 3 in the text again. The frames of a and 2 end up inside the paragraph 3.
    document.body = paragraph("1", numbered) + floating + paragraph("a", numbered) + "</w:tc></w:tr></w:tbl>" + paragraph("2", numbered + "<w:framePr w:x=\"10\"/>")
        + paragraph("3", numbered);
    QMap<QString, QString> continued;
    for (const QDomElement &list : convert(document).all("text:list"))
        continued.insert(list.attribute("xml:id"), list.attribute("text:continue-list"));
    // The map is keyed by identifier, so four entries mean that there are four lists and that no
    // two share one or lack it.
    QCOMPARE(continued.size(), 4);
    // The other three point to the first list. If 3 continued the one before it, it would refer to
    // a list inside its own frame.
    QCOMPARE(QStringList(continued.values()).filter("lst1").size(), 3);
}

void DocxLayoutTest::mergedCells()
{
    const auto cell = [](const QByteArray &text, const QByteArray &properties) {
        return "<w:tc><w:tcPr>" + properties + "</w:tcPr>" + paragraph(text) + "</w:tc>";
    };
    // Three columns. The cell a reaches down over three rows, b covers two columns, and the last
    // row leaves out its first two columns. The third row has vMerge without a value, which means
    // the same as continue.
    const Result result = convert("<w:tbl><w:tblGrid><w:gridCol w:w=\"1000\"/><w:gridCol w:w=\"1000\"/><w:gridCol w:w=\"1000\"/></w:tblGrid>"
                                  "<w:tr>"
                                  + cell("a", "<w:vMerge w:val=\"restart\"/>") + cell("b", "<w:gridSpan w:val=\"2\"/>") + "</w:tr>"
                                                                                                                          "<w:tr>"
                                  + cell("", "<w:vMerge w:val=\"continue\"/>") + cell("c", "") + cell("d", "") + "</w:tr>"
                                                                                                                 "<w:tr>"
                                  + cell("", "<w:vMerge/>") + cell("e", "") + cell("f", "") + "</w:tr>"
                                                                                              "<w:tr><w:trPr><w:gridBefore w:val=\"2\"/></w:trPr>"
                                  + cell("g", "") + "</w:tr></w:tbl>");
    // Cells hidden below a merged one are still written, as covered cells with their paragraphs.
    // The one beside b has no counterpart in Word, where a span simply swallows the column, so it
    // is empty. The columns skipped before g become a cell with an empty paragraph.
    QCOMPARE(result.text(), "{table:{table-row:{table-cell:a|}{table-cell:b|}{covered-table-cell:}}"
                            "{table-row:{covered-table-cell:|}{table-cell:c|}{table-cell:d|}}"
                            "{table-row:{covered-table-cell:|}{table-cell:e|}{table-cell:f|}}"
                            "{table-row:{table-cell:|}{table-cell:g|}}}");
    const QList<QDomElement> cells = result.all("table:table-cell");
    QCOMPARE(cells[0].attribute("table:number-rows-spanned"), "3");
    QCOMPARE(cells[1].attribute("table:number-columns-spanned"), "2");
    // Covered cells have another tag and aren't in this list, which runs a, b, c, d, e, f, the
    // gap, g. The gap is therefore the last but one.
    const QDomElement gap = cells[cells.size() - 2].firstChildElement();
    QCOMPARE(gap.text() + result.property(gap, "fo:margin-bottom"), "0pt"); // else it would make its row higher
}

void DocxLayoutTest::nestedTables()
{
    const auto table = [](const QByteArray &properties, const QByteArray &content) {
        return "<w:tbl><w:tblPr>" + properties + "</w:tblPr><w:tr><w:tc>" + content + "</w:tc></w:tr></w:tbl>";
    };
    const QByteArray floating = "<w:tblpPr w:tblpX=\"1440\" w:horzAnchor=\"page\" w:vertAnchor=\"text\"/>";
    // First a table whose cell holds a floating table and then b, after that a floating table with
    // a plain one inside.
    const Result result = convert(table("", table(floating, paragraph("a")) + paragraph("b")) + table(floating, table("", paragraph("c"))));
    // A floating table becomes a frame within the paragraph that follows it: the one with a stands
    // in the paragraph b. Nothing follows the second, so an empty paragraph is added at the end to
    // hold its frame. The table around c doesn't float and stays a plain table in its cell.
    QCOMPARE(result.text(), "{table:{table-row:{table-cell:{frame:{text-box:{table:{table-row:{table-cell:a|}}}}}b|}}}"
                            "{frame:{text-box:{table:{table-row:{table-cell:{table:{table-row:{table-cell:c|}}}}}}}}|");
    // 1440 twentieths of a point are 72pt, measured from the edge of the page.
    QCOMPARE(result.all("draw:frame").first().attribute("svg:x"), "72pt");
}

void DocxLayoutTest::tableStyles()
{
    Document document;
    // clang-format off
    document.parts["styles.xml"] = element("w:styles",
        "<w:style w:type=\"table\" w:styleId=\"Base\"><w:tblPr><w:tblCellMar><w:left w:w=\"200\"/></w:tblCellMar></w:tblPr></w:style>"
        "<w:style w:type=\"table\" w:styleId=\"Grid\"><w:basedOn w:val=\"Base\"/><w:tblStylePr w:type=\"firstRow\"><w:rPr><w:b/></w:rPr>"
        "<w:tcPr><w:shd w:val=\"clear\" w:fill=\"FF0000\"/></w:tcPr></w:tblStylePr></w:style>"
        "<w:style w:type=\"table\" w:default=\"1\" w:styleId=\"Usual\"><w:tblPr><w:tblCellMar><w:left w:w=\"100\"/></w:tblCellMar></w:tblPr></w:style>");
    // clang-format on
    const QByteArray row = "<w:tr><w:tc>" + paragraph("x") + "</w:tc></w:tr>", styled = "<w:tbl><w:tblPr><w:tblStyle w:val=\"Grid\"/><w:tblLook w:val=\"0020\"/></w:tblPr>";
    // The same row, but its cell asks for no colour. That has to win over the red which the style
    // gives to first rows.
    const QByteArray clearRow = QByteArray(row).replace("<w:tc>", "<w:tc><w:tcPr><w:shd w:val=\"clear\" w:color=\"auto\" w:fill=\"auto\"/></w:tcPr>");
    // The cells in order: two rows in the style Grid, one in a table that names no style, and the
    // clear one in Grid again. The indices below count on this.
    document.body = styled + row + row + "</w:tbl><w:tbl>" + row + "</w:tbl>" + styled + clearRow + "</w:tbl>";
    const Result result = convert(document);
    const QList<QDomElement> cells = result.all("table:table-cell"), runs = result.all("text:span");
    QCOMPARE(result.property(cells[0], "fo:background-color"), "#ff0000");
    QCOMPARE(result.property(cells[1], "fo:background-color"), QString());
    // The margin is set in Base, from which Grid is derived: 200 is 10pt. It holds in the second
    // row too, unlike the colour, which is for the first row only.
    QCOMPARE(result.property(cells[1], "fo:padding-left"), "10pt");
    QCOMPARE(result.property(cells[2], "fo:padding-left"), "5pt"); // a table that names no style
    QCOMPARE(result.property(cells[3], "fo:background-color"), "transparent"); // no colour is one, too
    // Bold text comes from the first row of the style. It reaches cells 0 and 3, the first rows of
    // the two styled tables; the other two texts need no span.
    QCOMPARE(runs.size(), 2);
    QCOMPARE(result.property(runs[0], "fo:font-weight"), "bold");
}

void DocxLayoutTest::tableIndent()
{
    Document document;
    document.body = "<w:tbl><w:tblPr><w:tblInd w:w=\"400\" w:type=\"dxa\"/><w:tblCellMar><w:left w:w=\"100\"/></w:tblCellMar></w:tblPr><w:tr><w:tc>"
        + paragraph("x") + "</w:tc></w:tr></w:tbl>";
    // Converts the document as it is at the time of the call, so that the setting added between
    // the two calls takes effect.
    const auto margin = [&] {
        const Result result = convert(document);
        return result.property(result.all("table:table").first(), "fo:margin-left");
    };
    // Older layout measures the indent of 400, or 20pt, up to the text. The edge lies further out
    // by the cell's margin of 100, or 5pt: 20 - 5 = 15.
    QCOMPARE(margin(), "15pt"); // the text stands at 20
    document.parts["settings.xml"] = element("w:settings", "<w:compat><w:compatSetting w:name=\"compatibilityMode\" w:val=\"15\"/></w:compat>");
    // From mode 15 on the indent is that of the edge itself, and the margin of the cell isn't
    // taken off.
    QCOMPARE(margin(), "20pt");
}

void DocxLayoutTest::columnWidths_data()
{
    QTest::addColumn<QByteArray>("grid");
    QTest::addColumn<QByteArray>("tableWidth");
    // The widths of the two columns, that of the table and its share of the page, joined by
    // spaces. Without a share the string ends with a space, which is part of the comparison.
    QTest::addColumn<QString>("widths");

    // Two columns of the same width. The cells of the test say 400 and 1600, or 20pt and 80pt, so
    // the result shows whether the grid or the cells were followed.
    const auto grid = [](const QByteArray &width) { return ("<w:gridCol w:w=\"" + width + "\"/>").repeated(2); };
    // A usable grid goes before the cells: 1000 is 50pt, twice, and the cells' own widths are
    // passed over.
    QTest::newRow("grid") << grid("1000") << QByteArray() << "50pt 50pt 100pt ";
    QTest::newRow("no grid") << QByteArray() << QByteArray() << "20pt 80pt 100pt ";
    // Two columns of 100 make 10pt, while the cells ask for 100pt together. Such a grid is dropped
    // in favour of the cells.
    QTest::newRow("grid without meaning") << grid("100") << QByteArray() << "20pt 80pt 100pt ";
    // Word counts in fiftieths of a percent: 2500 / 50 = 50%. The width in points is kept beside
    // the share.
    QTest::newRow("share of the page") << grid("1000") << QByteArray("<w:tblW w:type=\"pct\" w:w=\"2500\"/>") << "50pt 50pt 100pt 50%";
    // A floating table stands in a frame, where a share would refer to the frame and not to the
    // page, so none is written.
    QTest::newRow("share of the page, floating") << grid("1000") << QByteArray("<w:tblpPr w:tblpX=\"20\"/><w:tblW w:type=\"pct\" w:w=\"2500\"/>") << "50pt 50pt 100pt ";
}

void DocxLayoutTest::columnWidths()
{
    QFETCH(QByteArray, grid);
    QFETCH(QByteArray, tableWidth);
    const auto cell = [](const QByteArray &width) { return "<w:tc><w:tcPr><w:tcW w:type=\"dxa\" w:w=\"" + width + "\"/></w:tcPr><w:p/></w:tc>"; };
    // clang-format off
    const Result result =
        convert("<w:tbl><w:tblPr>" + tableWidth + "</w:tblPr><w:tblGrid>" + grid + "</w:tblGrid><w:tr>" + cell("400") + cell("1600") + "</w:tr></w:tbl>");
    // clang-format on
    QStringList widths;
    for (const QDomElement &column : result.all("table:table-column")) {
        // Neighbouring columns of the same width may be written as one element with a count. They
        // are unrolled here, so that the test doesn't depend on which form is chosen.
        for (int i = column.attribute("table:number-columns-repeated", "1").toInt(); i > 0; --i)
            widths << result.property(column, "style:column-width");
    }
    const QDomElement table = result.all("table:table").first();
    widths << result.property(table, "style:width") << result.property(table, "style:rel-width");
    QTEST(widths.join(' '), "widths");
}

void DocxLayoutTest::headerRows()
{
    const auto row = [](const QByteArray &text, const QByteArray &properties) {
        return "<w:tr><w:trPr>" + properties + "</w:trPr><w:tc>" + paragraph(text) + "</w:tc></w:tr>";
    };
    const QByteArray header = "<w:tblHeader/>";
    // c is marked as a header as well, but follows an ordinary row. Only rows at the top of a
    // table can be repeated on the next page, so c has to stay among the others.
    const Result result = convert("<w:tbl>" + row("a", header) + row("b", "") + row("c", header) + "</w:tbl><w:tbl>" + row("d", header) + "</w:tbl>");
    QCOMPARE(result.all("table:table-header-rows").size(), 1); // a table of nothing else has none
    QCOMPARE(result.all("table:table-header-rows").first().text(), "a");
}

/// Page numbers and the addresses of letters have places of their own.
void DocxLayoutTest::framedParagraphs()
{
    const QByteArray right = "<w:framePr w:wrap=\"around\" w:vAnchor=\"text\" w:hAnchor=\"margin\" w:xAlign=\"right\" w:y=\"20\"/>";
    const QByteArray page = "<w:framePr w:w=\"2000\" w:h=\"1000\" w:hRule=\"exact\" w:hAnchor=\"page\" w:vAnchor=\"page\" w:x=\"400\"/>";
    // Neighbours with the same frame properties share one frame, as a and b do. c differs from
    // them and gets its own. e is the same as c, but d stands between them, so it begins a new
    // frame, held by an empty paragraph at the end.
    const Result result = convert(paragraph("a", right) + paragraph("b", right) + paragraph("c", page) + paragraph("d") + paragraph("e", page)
                                  + section("10000"));
    QCOMPARE(result.text(), "{frame:{text-box:a|b|}}{frame:{text-box:c|}}d|{frame:{text-box:e|}}|");
    // The frames lie inside the paragraph d, whose text in the DOM therefore includes theirs. That
    // is why it is looked up as abcd.
    QCOMPARE(pageWidth(result, masterPage(result, "abcd")), "500pt"); // the section begins with the first paragraph of the text
    const QList<QDomElement> frames = result.all("draw:frame");
    // The y of 20 is 1pt. Below, x of 400 is 20pt and the width of 2000 is 100pt.
    QCOMPARE(result.property(frames[0], "style:horizontal-pos") + ' ' + frames[0].attribute("svg:y"), "right 1pt");
    QCOMPARE(result.property(frames[1], "style:vertical-rel") + ' ' + frames[1].attribute("svg:x") + ' ' + frames[1].attribute("svg:width"),
             "page 20pt 100pt");
}

void DocxLayoutTest::placesOfFrames_data()
{
    QTest::addColumn<QByteArray>("body");
    // What the frame is measured from, first across and then down.
    QTest::addColumn<QString>("relations");
    const auto table = [](const QByteArray &place) {
        return "<w:tbl><w:tblPr><w:tblpPr " + place + "/></w:tblPr><w:tr><w:tc>" + paragraph("a") + "</w:tc></w:tr></w:tbl>";
    };
    QTest::newRow("a table at its text") << table("w:vertAnchor=\"text\" w:tblpY=\"1\"") << "paragraph paragraph";
    // Without an anchor a table is placed down from the margin of the page, where a framed
    // paragraph, as in the next row but for its x, is placed from its text. The two defaults must
    // not be mixed up.
    QTest::newRow("a table anywhere") << table("w:tblpY=\"1\"") << "paragraph page-content";
    QTest::newRow("a paragraph at its text") << paragraph("a", "<w:framePr w:x=\"10\"/>") << "paragraph paragraph";
    // No vertical anchor is given, but an alignment at the bottom makes no sense relative to the
    // text. It refers to the area within the margins, while the horizontal anchor is taken as
    // stated.
    QTest::newRow("a paragraph at the foot of the page") << paragraph("a", "<w:framePr w:hAnchor=\"page\" w:x=\"10\" w:yAlign=\"bottom\"/>") << "page page-content";
}

void DocxLayoutTest::placesOfFrames()
{
    QFETCH(QByteArray, body);
    const Result result = convert(body + paragraph("b"));
    // If no frame was written, value(0) gives a null element and the comparison fails, where
    // first() on an empty list would not be allowed.
    const QDomElement frame = result.all("draw:frame").value(0);
    QTEST(result.property(frame, "style:horizontal-rel") + ' ' + result.property(frame, "style:vertical-rel"), "relations");
    QVERIFY2(result.property(frame, "draw:opacity") == "0%", "in a header it would hide the text behind it");
}

void DocxLayoutTest::lateTexts_data()
{
    QTest::addColumn<QByteArray>("firstSection");
    QTest::addColumn<QByteArray>("secondSection");
    // The footers of the master pages, followed from the page of a through the names of their
    // successors. This is the order in which a reader would show them.
    QTest::addColumn<QString>("pages");

    // The parts hold the texts old and new. The second section brings the new one in each row.
    const QByteArray footer = "<w:footerReference r:id=\"footer\"/>", newFooter = "<w:footerReference r:id=\"footer1\"/>";
    // The mark of a break that Word left when it last laid out the text is the sign here that b
    // stands on the second page.
    const QByteArray ofLeftPages = "<w:footerReference w:type=\"even\" r:id=\"footer\"/>", onNextPage = "<w:r><w:lastRenderedPageBreak/><w:t>b</w:t></w:r>";
    // The second section begins at c, on a page whose section has no footer. So that page can take
    // the new one at once, and there is no need for a second master page.
    QTest::newRow("the page has none yet") << paragraph("a") + paragraph("b", section("10000")) << paragraph("c") << "new";
    QTest::newRow("behind a title over the whole width") << paragraph("a", section("10000")) << paragraph("c") << "new";
    // This footer is for left pages, but no setting switches those on. It must be treated as if
    // there were none.
    QTest::newRow("it has one that is never shown") << paragraph("a") + paragraph("b", section("10000", ofLeftPages)) << paragraph("c") << "new";
    // The page where c begins keeps the old footer, since a page can show only one. The new one
    // comes with the next page, through the name of its successor.
    QTest::newRow("it has another one") << paragraph("a", section("10000", footer)) << paragraph("c") << "old new";
    // a is on the first page; b and the start of the second section are on the second. Two pages
    // keep the old footer, so it takes a chain of three.
    QTest::newRow("from the third page on") << paragraph("a") + "<w:p>" + onNextPage + "</w:p>" + paragraph("", section("10000", footer)) << paragraph("c") << "old old new";
    QTest::newRow("the same once more") << paragraph("a", section("10000", newFooter)) << paragraph("c") << "new";
    // c begins a page by itself and can name a master page with the new footer. The chain from a
    // then has no successor to prepare.
    QTest::newRow("after a page break") << paragraph("a", section("10000", footer)) << paragraph("c", "<w:pageBreakBefore/>") << "old";
}

/// The second section begins in the middle of a page.
void DocxLayoutTest::lateTexts()
{
    QFETCH(QByteArray, firstSection);
    QFETCH(QByteArray, secondSection);
    Document document;
    document.parts["footer.xml"] = element("w:ftr", paragraph("old"));
    document.parts["footer1.xml"] = element("w:ftr", paragraph("new"));
    document.body = firstSection + secondSection + section("10000", "<w:type w:val=\"continuous\"/><w:footerReference w:type=\"default\" r:id=\"footer1\"/>");
    const Result result = convert(document);
    QStringList texts;
    const QDomNodeList pages = result.styles.elementsByTagName("style:master-page");
    // Each round takes the footer and then looks up the successor. The walk ends at a page that
    // names none or an unknown one; pages that led back to each other would keep it going.
    for (QDomElement page = masterPage(result, "a"); !page.isNull();) {
        texts << page.firstChildElement("style:footer").text();
        const QString next = page.attribute("style:next-style-name");
        page = QDomElement();
        for (int i = 0; i < pages.size(); ++i) {
            if (pages.at(i).toElement().attribute("style:name") == next)
                page = pages.at(i).toElement();
        }
    }
    QTEST(texts.join(' '), "pages");
    // Only the last row has a break in its second section, and there c carries a master page. In
    // the others c stands in the middle of a page and must name none, as that would force a break.
    QCOMPARE(masterPage(result, "c").firstChildElement("style:footer").text(), secondSection.contains("Break") ? "new" : "");
}

void DocxLayoutTest::footerFromTheNextPageOn()
{
    Document document;
    document.parts["footer.xml"] = element("w:ftr", paragraph("old"));
    document.parts["footer1.xml"] = element("w:ftr", paragraph("new"));
    // c goes on in the middle of the page of b, with the new footer already valid for its section.
    // d and e each begin a page.
    document.body = paragraph("a") + paragraph("b", section("10000", "<w:footerReference r:id=\"footer\"/>")) + paragraph("c")
        + paragraph("d", "<w:pageBreakBefore/>") + paragraph("e", "<w:pageBreakBefore/>")
        + section("10000", "<w:type w:val=\"continuous\"/><w:footerReference r:id=\"footer1\"/>");
    const Result result = convert(document);
    QCOMPARE(masterPage(result, "a").firstChildElement("style:footer").text(), "old");
    // Here the text itself says where the next page starts, so the new footer can be tied to d.
    QCOMPARE(masterPage(result, "d").firstChildElement("style:footer").text(), "new");
    // c must stay on the page of b; e follows on a page like that of d and has no need to name it
    // again.
    QVERIFY(masterPage(result, "c").isNull());
    QVERIFY(masterPage(result, "e").isNull());
}

void DocxLayoutTest::spacesOfNotes()
{
    Document document;
    QByteArray notes, body;
    // Two notes, as the paragraph of the second comes after that of the first in the part without
    // standing below it in the text. Each has to count as the beginning of its own text.
    for (const QByteArray id : {"1", "2"}) {
        notes += "<w:footnote w:id=\"" + id + "\">" + paragraph("a", "<w:spacing w:beforeAutospacing=\"1\"/>") + "</w:footnote>";
        body += "<w:p><w:r><w:footnoteReference w:id=\"" + id + "\"/></w:r></w:p>";
    }
    document.parts["footnotes.xml"] = element("w:footnotes", notes);
    document.body = body;
    const Result result = convert(document);
    for (const QDomElement &note : result.all("text:note-body"))
        QCOMPARE(result.property(note.firstChildElement(), "fo:margin-top"), "0pt");
}

/// They lie between paragraphs, but not between the items of a list, nor above and below all text of a cell.
void DocxLayoutTest::automaticSpaces()
{
    Document document;
    document.parts["styles.xml"] = element("w:styles", "<w:style w:type=\"paragraph\" w:styleId=\"Web\"><w:pPr><w:spacing w:beforeAutospacing=\"1\" w:afterAutospacing=\"1\"/></w:pPr></w:style>");
    document.parts["numbering.xml"] = element("w:numbering", "<w:abstractNum w:abstractNumId=\"0\"><w:lvl w:ilvl=\"0\"/></w:abstractNum><w:num w:numId=\"1\"><w:abstractNumId w:val=\"0\"/></w:num>");
    const QByteArray web = "<w:pStyle w:val=\"Web\"/>", item = web + "<w:numPr><w:numId w:val=\"1\"/></w:numPr>";
    document.body = paragraph("a", web) + paragraph("b", item) + paragraph("c", item) + paragraph("d") + "<w:tbl><w:tr><w:tc>" + paragraph("e", web)
        + paragraph("f", web) + "</w:tc></w:tr></w:tbl>";
    const Result result = convert(document);
    QStringList spaces;
    for (const QDomElement &text : result.all("text:p"))
        spaces << text.text() + ' ' + result.property(text, "fo:margin-top") + ' ' + result.property(text, "fo:margin-bottom");
    // An automatic space is 14pt. It is dropped at the top of the text, between the items b and c,
    // and at the top and bottom of the cell. The space below the list is written at d, which asks
    // for none itself, and that between e and f only at f. d sets nothing below, so that value is
    // empty.
    QCOMPARE(spaces, QStringList({"a 0pt 14pt", "b 14pt 0pt", "c 0pt 0pt", "d 14pt ", "e 0pt 0pt", "f 14pt 0pt"}));
}

void DocxLayoutTest::details_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<QByteArray>("written");
    const auto row = [](const char *name, const QByteArray &body, const char *written) { QTest::newRow(name) << body << QByteArray(written); };
    const auto table = [](const QByteArray &rows) { return "<w:tbl><w:tblGrid><w:gridCol w:w=\"2000\"/></w:tblGrid>" + rows + "</w:tbl>"; };
    row("notes count on from page to page", "<w:p><w:r><w:footnoteReference w:id=\"1\"/></w:r></w:p>", "text:start-numbering-at=\"document\"");
    // The count in ODF is stated as one less than the number shown first: 5 - 1 = 4.
    row("notes that begin with 5", paragraph("a") + section("10000", "<w:footnotePr><w:numStart w:val=\"5\"/></w:footnotePr>"), "text:start-value=\"4\"");
    row("a row that stays on one page", table("<w:tr><w:trPr><w:cantSplit/></w:trPr><w:tc>" + paragraph("a") + "</w:tc></w:tr>"), "fo:keep-together=\"always\"");
    // clang-format off
    row("the line below merged cells",
        table("<w:tr><w:tc><w:tcPr><w:vMerge w:val=\"restart\"/></w:tcPr>" + paragraph("a") + "</w:tc></w:tr><w:tr><w:tc><w:tcPr><w:vMerge/>"
              "<w:tcBorders><w:bottom w:val=\"single\" w:sz=\"8\" w:color=\"FF0000\"/></w:tcBorders></w:tcPr>" + paragraph("") + "</w:tc></w:tr>"),
        "fo:border-bottom=\"1pt solid #ff0000\"");
    // clang-format on
    row("automatic distances", paragraph("a") + paragraph("b", "<w:spacing w:beforeAutospacing=\"1\"/>"), "fo:margin-top=\"14pt\"");
    // The size is in eighths of a point and holds for one line: 8 is 1pt. Two lines and the space
    // between them make 3pt, the whole width that ODF wants.
    row("two lines and the space between them", paragraph("a", "<w:pBdr><w:top w:val=\"double\" w:sz=\"8\" w:color=\"FF0000\"/></w:pBdr>"), "fo:border-top=\"3pt double #ff0000\"");
    // Black stripes on white become one even grey, as ODF has no such pattern here. The value aa
    // is 170 of 255, two thirds of white, as if a third were covered with black.
    row("stripes", paragraph("a", "<w:shd w:val=\"horzStripe\" w:color=\"auto\" w:fill=\"auto\"/>"), "fo:background-color=\"#aaaaaa\"");
    // The rule turns into the lower border of a paragraph, with its height as the thickness.
    row("coloured rule", "<w:p><w:r><w:pict><v:rect style=\"height:3pt\" o:hr=\"t\" fillcolor=\"red\"/></w:pict></w:r></w:p>", "fo:border-bottom=\"3pt solid #ff0000\"");
    // The shape states no size. A small minimum lets the box grow with its text, where a fixed
    // width would not.
    row("box as wide as its text", "<w:p><w:r><w:pict><v:shape><v:textbox><w:txbxContent>" + paragraph("a") + "</w:txbxContent></v:textbox></v:shape></w:pict></w:r></w:p>", "fo:min-width=\"1pt\"");
    // 30 / 20 = 1.5; rounding to whole points would lose the half.
    row("fractions of a point", paragraph("a", "<w:spacing w:after=\"30\"/>"), "fo:margin-bottom=\"1.5pt\"");
}

void DocxLayoutTest::details()
{
    QFETCH(QByteArray, body);
    QFETCH(QByteArray, written);
    const Result result = convert(body);
    // Both parts are searched as one, so a row needn't say whether its property belongs to the
    // text or to the styles.
    const QByteArray all = result.files.value("content.xml") + result.files.value("styles.xml");
    QVERIFY2(all.contains(written), all.constData());
}

/// No reader opens a note in a table in a frame.
void DocxLayoutTest::floatingTableWithNote()
{
    const auto table = [](const QByteArray &content) {
        return "<w:tbl><w:tblPr><w:tblpPr w:tblpX=\"1000\" w:tblpY=\"1000\"/></w:tblPr><w:tblGrid><w:gridCol w:w=\"2000\"/></w:tblGrid><w:tr><w:tc><w:p><w:r>" + content
            + "</w:r></w:p></w:tc></w:tr></w:tbl>" + paragraph("below");
    };
    // The same table with plain text does become a frame. This shows that the missing frame below
    // is due to the note alone.
    QCOMPARE(convert(table("<w:t>a</w:t>")).all("draw:frame").size(), 1);
    const Result result = convert(table("<w:footnoteReference w:id=\"1\"/>"));
    // The place on the page is given up to keep the note: the table stands in the text like an
    // ordinary one.
    QCOMPARE(result.all("draw:frame").size(), 0);
    QCOMPARE(result.all("text:note").size(), 1);
}

// Runs the slots with a QCoreApplication, so no display is needed. Code that requires a
// QGuiApplication can't be tested here.
QTEST_GUILESS_MAIN(DocxLayoutTest)
#include "DocxLayoutTest.moc"
