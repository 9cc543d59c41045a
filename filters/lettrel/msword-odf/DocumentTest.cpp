// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Document.h"
#include "ScriptedParser.h"
#include "TableOfContents.h"

#include <MarkupBuffer.h>
#include <QRegularExpression>
#include <QtTest>
#include <UserProperties.h>
#include <VyGenStyles.h>
#include <VyStore.h>

using namespace WordBin;
using Word97::PAP;
using Word97::TC;

// Runs scripted parsers through the conversion and checks the ODF that comes out. A script is a
// function that calls the text handler the way a parser does; converted() feeds it to a Document
// and returns the body, while the styles collect in an object of the caller. The table in
// body_data() compares whole bodies without their style names. Most other slots look up single
// styles, or save one group of them and search its text. Contents and user properties are tested
// directly, without a document. The declaration here lets a script be a column of test data.
Q_DECLARE_METATYPE(ScriptedParser::Script)

/// What becomes of the text that a parser tells.
class DocumentTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void body_data();
    void body();
    void numberedHeading();
    void pageBreakBeforeTable();
    void textUpwards();
    void numbersOfNotes();
    void looksAgainstStyle();
    void borderAroundHeader();
    void sides();
    void textInDates();
    void contentsKnowTheirStyles();
    void objects();
    void userProperties();
    void numbersAbove();
    void sections();
    void headersFromNextPage_data();
    void headersFromNextPage();
    void pageNumbers();
    void lineGrid();
    void columns();
};

namespace
{
QString converted(const ScriptedParser::Script &script, VyGenStyles &styles, const WordStreams &streams = {})
{
    // What the document writes to is declared before it and so destroyed after it, since the
    // output holds only references. The store writes into a buffer in memory, and the manifest is
    // thrown away.
    QBuffer package;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&package, VyStore::Write));
    MarkupBuffer body, manifest;
    Document document(SharedPtr<ScriptedParser>::create(script), streams, {*store, styles, *body.writer(), *manifest.writer()});
    document.parse();
    return body.text();
}

/// Names of styles depend on all others; what they say is tested elsewhere.
QString withoutStyles(QString markup)
{
    // The order matters: a column is bare, and equal to the text removed second, only once its
    // style name is gone. Columns that carry another attribute stay.
    return markup.remove(QRegularExpression(QStringLiteral(" (text|table|draw):(visited-)?style-name=\"[^\"]*\""))).remove(QStringLiteral("<table:table-column/>"));
}

// Takes the flags as pointers to members, so that a cell with one or two of them can be made in a
// single expression and kept const.
TC merged(bool TC::*first, bool TC::*second = nullptr)
{
    TC cell;
    cell.*first = true;
    if (second)
        cell.*second = true;
    return cell;
}
}

void DocumentTest::body_data()
{
    QTest::addColumn<ScriptedParser::Script>("script");
    QTest::addColumn<QString>("markup");
    // The parameter has the exact type of the column. Streaming a lambda itself into the row would
    // give the data the type of that lambda, which doesn't match what QFETCH asks for. The markup
    // is read as UTF-8 because some rows hold Japanese and Greek letters.
    const auto row = [](const char *name, const ScriptedParser::Script &script, const char *markup) { QTest::newRow(name) << script << QString::fromUtf8(markup); };
    using P = ScriptedParser;

    // Readers of ODF collapse a run of blanks into one, so the second blank has to become an
    // element.
    row("blanks and tabs survive", [](P &p) { p.paragraph("a\tb  c"); }, "<text:p>a<text:tab/>b <text:s/>c</text:p>");
    row("headings are headings", [](P &p) { PAP pap; pap.istd = 1; p.paragraph("A", pap); }, "<text:h text:outline-level=\"1\">A</text:h>");

    // clang-format off
    row("what was put in stands between marks, what was taken out leaves one",
        [](P &p) { p.start(); p.write("a"); p.change("b", &Word97::CHP::inserted); p.change("c", &Word97::CHP::deleted); p.end(); },
        "<text:p>a<text:change-start text:change-id=\"ct1\"/>b<text:change-end text:change-id=\"ct1\"/><text:change text:change-id=\"ct2\"/></text:p>");

    // The deletion in the link takes ct1. The one in the page number leaves neither a mark nor its
    // text: the 1 is gone and only the 2 stays as the content of the field.
    row("so does a part of a link, but none of a field that is computed",
        [](P &p) {
            p.start();
            p.startField(88, "HYPERLINK \"http://a\"");
            p.write("b");
            p.change("c", &Word97::CHP::deleted);
            p.endField();
            p.startField(33, "PAGE");
            p.change("1", &Word97::CHP::deleted);
            p.write("2");
            p.endField();
            p.end();
        },
        "<text:p><text:a xlink:type=\"simple\" xlink:href=\"http://a\"><text:span>b</text:span><text:change text:change-id=\"ct1\"/></text:a>"
        "<text:page-number text:select-page=\"current\">2</text:page-number></text:p>");
    // With its mark deleted too, the paragraph has no element of its own: one change at the start
    // of b stands for text and mark together.
    row("a paragraph taken out whole leaves its text with the next one, the mark between them, too",
        [](P &p) { p.deletedParagraph("a"); p.paragraph("b"); }, "<text:p><text:change text:change-id=\"ct1\"/>b</text:p>");
    // Three paragraphs of the script become one. The change of b, ct2, is expected before ct1,
    // although the mark of a was met first.
    row("text whose mark was taken out goes on in the next paragraph, also over one that went whole",
        [](P &p) { p.paragraphWithChangedMark("a", &Word97::CHP::deleted); p.deletedParagraph("b"); p.paragraph("c"); },
        "<text:p>a<text:change text:change-id=\"ct2\"/><text:change text:change-id=\"ct1\"/>c</text:p>");
    // An inserted mark is the break between two paragraphs, so its change starts at the end of one
    // and ends at the start of the next. The empty paragraph in the middle therefore ends ct1 and
    // starts ct2.
    row("a mark that was put in reaches to the next paragraph",
        [](P &p) { p.paragraphWithChangedMark("a", &Word97::CHP::inserted); p.paragraphWithChangedMark("", &Word97::CHP::inserted); p.paragraph("b"); },
        "<text:p>a<text:change-start text:change-id=\"ct1\"/></text:p><text:p><text:change-end text:change-id=\"ct1\"/><text:change-start text:change-id=\"ct2\"/></text:p>"
        "<text:p><text:change-end text:change-id=\"ct2\"/>b</text:p>");
    // A change of a mark needs a paragraph after it to end in. Here a is followed by a table, c by
    // a page break and d by nothing, so no change elements are expected at all, and c doesn't run
    // on into d although its mark was deleted.
    row("changed marks before a table, a page and the end have nothing to reach to",
        [](P &p) {
            p.paragraphWithChangedMark("a", &Word97::CHP::inserted);
            p.row({0, 1000}, {"b"});
            p.text().tableEndFound();
            p.paragraphWithChangedMark("c", &Word97::CHP::deleted);
            p.text().pageBreakFound();
            p.paragraphWithChangedMark("d", &Word97::CHP::inserted);
        },
        "<text:p>a</text:p><table:table><table:table-row><table:table-cell><text:p>b</text:p></table:table-cell></table:table-row></table:table><text:p>c</text:p><text:p>d</text:p>");
    row("a comment says who has written it, when and on what",
        [](P &p) {
            p.start();
            // The time is packed into one number: years since 1900 from bit 20, the month from bit
            // 16, the day from 11, the hour from 6 and the minutes below. So 120, 1, 2, 3 and 4
            // come out as 2020-01-02T03:04:00.
            p.text().annotationFound({4, "Ann", "A", 120u << 20 | 1 << 16 | 2 << 11 | 3 << 6 | 4, true}, AnnotationFunctor([&p] { p.paragraph("c"); }));
            p.write("b");
            p.text().annotationRangeEnd(4);
            // No comment 5 was begun, so its end must not leave an element behind.
            p.text().annotationRangeEnd(5);
            p.end();
        },
        "<text:p><office:annotation office:name=\"comment4\"><dc:creator>Ann</dc:creator><dc:date>2020-01-02T03:04:00</dc:date>"
        "<meta:creator-initials>A</meta:creator-initials><text:p>c</text:p></office:annotation>b<office:annotation-end office:name=\"comment4\"/></text:p>");

    // An item becomes a list of its own that is tied to the one before by its id. Only the first
    // has a start value; one on c would begin the count anew instead of making it 2.
    row("numbers go on after plain text",
        [](P &p) { p.item("a", 0); p.paragraph("b"); p.item("c", 0); },
        "<text:list xml:id=\"lst1\"><text:list-item text:start-value=\"1\"><text:p>a</text:p></text:list-item></text:list><text:p>b</text:p>"
        "<text:list xml:id=\"lst2\" text:continue-list=\"lst1\"><text:list-item><text:p>c</text:p></text:list-item></text:list>");
    // Both b and c tell the start 9, but only b may write it, or c would be 9 again instead of 10.
    // The last item tells no start and still has to follow as 11.
    row("a new start goes on, also in the paragraphs that know nothing of it",
        [](P &p) { p.item("a", 0); p.item("b", 0, ListInfo::Number, 9); p.item("c", 0, ListInfo::Number, 9); p.item("d", 0); },
        "<text:list xml:id=\"lst1\"><text:list-item text:start-value=\"1\"><text:p>a</text:p></text:list-item></text:list>"
        "<text:list xml:id=\"lst2\" text:continue-list=\"lst1\"><text:list-item text:start-value=\"9\"><text:p>b</text:p></text:list-item></text:list>"
        "<text:list xml:id=\"lst3\" text:continue-list=\"lst2\"><text:list-item><text:p>c</text:p></text:list-item></text:list>"
        "<text:list xml:id=\"lst4\" text:continue-list=\"lst3\"><text:list-item><text:p>d</text:p></text:list-item></text:list>");
    // The item around the inner list holds no paragraph and has no start value, so the outer count
    // isn't touched. The inner level is met for the first time and gets its own start of 1.
    row("a deeper level counts from its start",
        [](P &p) { p.item("a", 0); p.item("b", 1); },
        "<text:list xml:id=\"lst1\"><text:list-item text:start-value=\"1\"><text:p>a</text:p></text:list-item></text:list>"
        "<text:list xml:id=\"lst2\" text:continue-list=\"lst1\"><text:list-item><text:list><text:list-item text:start-value=\"1\"><text:p>b</text:p>"
        "</text:list-item></text:list></text:list-item></text:list>");
    // clang-format on

    row("results of unknown fields stay", [](P &p) { p.start(); p.startField(70, "FORMTEXT"); p.write("a"); p.endField(); p.end(); }, "<text:p>a</text:p>");
    row("a check box has no result, but a value", [](P &p) { p.start(); p.startField(71, " FORMCHECKBOX ☒", false); p.endField(); p.end(); }, "<text:p>☒</text:p>");
    // Unlike the row before, the field opens a result and leaves it empty. An empty result must
    // not win over the sign in the instruction.
    row("not even where there is room for one", [](P &p) { p.start(); p.startField(71, " FORMCHECKBOX ☒"); p.endField(); p.end(); }, "<text:p>☒</text:p>");
    // clang-format off
    row("characters that tell how to read others",
        [](P &p) { p.start(); p.startField(49, " EQ \\* jc2 \\* hps11 \\o\\ad(\\s\\up 10(とう),東)", false); p.endField(); p.end(); },
        "<text:p><text:ruby><text:ruby-base>東</text:ruby-base><text:ruby-text>とう</text:ruby-text></text:ruby></text:p>");
    row("those in the middle, and a fraction, where the result is empty",
        [](P &p) { p.start(); p.startField(49, " EQ \\* jc0 \\* hps12 \\o(\\s\\up 11(とう),東)"); p.endField(); p.startField(49, "EQ \\f(1,2)"); p.endField(); p.end(); },
        "<text:p><text:ruby><text:ruby-base>東</text:ruby-base><text:ruby-text>とう</text:ruby-text></text:ruby>1/2</text:p>");
    // The first word after MACROBUTTON names the macro and isn't shown, the rest is the label.
    // Code 97 is a Latin a in other fonts, but an alpha in Symbol.
    row("a button and a sign without a result",
        [](P &p) { p.start(); p.startField(51, "MACROBUTTON do Click here"); p.endField(); p.startField(57, "SYMBOL 97 \\f \"Symbol\""); p.endField(); p.end(); },
        "<text:p>Click hereα</text:p>");
    // The roman switch becomes the number format i, and MERGEFORMAT has no effect. Without a
    // switch the attribute has to be left out, so that the format of the page applies.
    row("page numbers as their field says, or their page",
        [](P &p) { p.start(); p.startField(33, " PAGE \\* roman \\* MERGEFORMAT "); p.write("i"); p.endField(); p.startField(33, " PAGE "); p.write("1"); p.endField(); p.end(); },
        "<text:p><text:page-number style:num-format=\"i\" text:select-page=\"current\">i</text:page-number><text:page-number text:select-page=\"current\">1</text:page-number></text:p>");
    // An element can't cross the end of a paragraph, so the link is closed with the first one and
    // opened again in the second with the same address. The part after the \l switch is joined to
    // it with a #, and the ampersand is escaped.
    row("a link goes over two paragraphs",
        [](P &p) { p.start(); p.startField(88, "HYPERLINK \"http://a/?b&c\" \\l \"d\""); p.write("a"); p.end(); p.start(); p.write("b"); p.endField(); p.end(); },
        "<text:p><text:a xlink:type=\"simple\" xlink:href=\"http://a/?b&amp;c#d\"><text:span>a</text:span></text:a></text:p>"
        "<text:p><text:a xlink:type=\"simple\" xlink:href=\"http://a/?b&amp;c#d\"><text:span>b</text:span></text:a></text:p>");
    row("references name bookmarks as they are called",
        [](P &p) { p.start(); p.startField(3, " REF Größe "); p.write("a"); p.endField(); p.end(); },
        "<text:p><text:bookmark-ref text:reference-format=\"text\" text:ref-name=\"Größe\">a</text:bookmark-ref></text:p>");
    row("a reference to a place that is gone keeps its text",
        [](P &p) { p.start(); p.startField(3, " REF gone \\r "); p.write("1.2"); p.endField(); p.end(); }, "<text:p>1.2</text:p>");
    // The note belongs inside the link but outside the span of its text. The address gains a ../
    // because relative links in ODF start from within the package, not from the folder that holds
    // it.
    row("a note in a link stands once, in its own place",
        [](P &p) {
            p.start();
            p.startField(88, "HYPERLINK \"b\"");
            p.write("a");
            p.note([](P &p) { p.paragraph("n"); });
            p.endField();
            p.end();
        },
        "<text:p><text:a xlink:type=\"simple\" xlink:href=\"../b\"><text:span>a</text:span><text:note text:note-class=\"footnote\"><text:note-citation>1</text:note-citation>"
        "<text:note-body><text:p>n</text:p></text:note-body></text:note></text:a></text:p>");
    row("a table in a note is its text, which readers would lose",
        [](P &p) { p.start(); p.note([](P &p) { p.row({0, 1}, {"n"}); p.text().tableEndFound(); }); p.end(); },
        "<text:p><text:note text:note-class=\"footnote\"><text:note-citation>1</text:note-citation><text:note-body><text:p>n</text:p></text:note-body></text:note></text:p>");
    // The position makes this a framed paragraph. With a note in it, the expected markup is a
    // plain paragraph without any frame around it.
    PAP framed;
    framed.dxaAbs = 100;
    row("a paragraph with a note has no frame",
        [framed](P &p) { p.start(framed); p.note([](P &p) { p.paragraph("n"); }); p.end(); p.paragraph("a"); },
        "<text:p><text:note text:note-class=\"footnote\"><text:note-citation>1</text:note-citation><text:note-body><text:p>n</text:p></text:note-body></text:note></text:p><text:p>a</text:p>");
    // The nesting is the reverse of that in the body, where the span stands within the link.
    row("a link in a comment stands inside its span",
        [](P &p) { p.start(); p.comment([](P &p) { p.start(); p.startField(88, "HYPERLINK \"http://a\""); p.write("b"); p.endField(); p.end(); }); p.end(); },
        "<text:p><office:annotation><dc:creator>Ann</dc:creator><text:p><text:span><text:a xlink:type=\"simple\" xlink:href=\"http://a\">b</text:a></text:span></text:p></office:annotation></text:p>");
    // The typed mark is already the citation, so the first star is dropped from the text and the
    // second stays. The blank after it now begins the paragraph, where a plain one would be lost,
    // and becomes an element.
    row("a typed mark stands once in the note",
        [](P &p) { p.start(); p.note([](P &p) { p.paragraph("* n*"); }, "*"); p.end(); },
        "<text:p><text:note text:note-class=\"footnote\"><text:note-citation text:label=\"*\">*</text:note-citation><text:note-body>"
        "<text:p><text:s/>n*</text:p></text:note-body></text:note></text:p>");
    PAP hanging;
    hanging.dxaLeft1 = -100;
    // In the first paragraph the mark goes together with the tab that follows it, while the later
    // tab between n and m stays. The second paragraph has no mark, so its leading tab must be
    // kept.
    row("indented notes keep their distance from the mark themselves",
        [hanging](P &p) { p.start(); p.note([hanging](P &p) { p.start(hanging); p.write("*"); p.write("\tn\tm"); p.end(); p.paragraph("\to", hanging); }, "*"); p.end(); },
        "<text:p><text:note text:note-class=\"footnote\"><text:note-citation text:label=\"*\">*</text:note-citation><text:note-body>"
        "<text:p>n<text:tab/>m</text:p><text:p><text:tab/>o</text:p></text:note-body></text:note></text:p>");
    row("a comment in a note isn't part of the note",
        [](P &p) {
            p.start();
    // clang-format on
            p.note([](P &p) {
                p.start();
                p.write("n");
                p.comment([](P &p) { p.paragraph("c"); });
                p.end();
            });
            // clang-format off
            p.end();
        },
        "<text:p><text:note text:note-class=\"footnote\"><text:note-citation>1</text:note-citation><text:note-body><text:p>n<office:annotation><dc:creator>Ann</dc:creator>"
        "<text:p>c</text:p></office:annotation></text:p></text:note-body></text:note></text:p>");
    // The field is still open when the note ends. Its text d has to come out as plain text, and
    // the a after the note must not be swallowed as part of its result.
    row("a field that never ends takes nothing along",
        [](P &p) { p.start(); p.note([](P &p) { p.start(); p.startField(31, "DATE"); p.write("d"); p.end(); }); p.write("a"); p.end(); },
        "<text:p><text:note text:note-class=\"footnote\"><text:note-citation>1</text:note-citation><text:note-body><text:p>d</text:p></text:note-body>"
        "</text:note>a</text:p>");
    // clang-format on

    PAP dropCap;
    dropCap.dcs = {1, 3};
    row("a drop cap joins its paragraph", [dropCap](P &p) { p.paragraph("O", dropCap); p.paragraph("nce"); }, "<text:p>Once</text:p>");
    // The letter is held back to be joined to the paragraph after it. None comes here, so it has
    // to get a paragraph of its own instead of being lost.
    row("a drop cap without a paragraph stays", [dropCap](P &p) { p.paragraph("O", dropCap); }, "<text:p>O</text:p>");

    // clang-format off
    row("cells without common edges span columns",
        [](P &p) { p.row({0, 100, 300}, {"a", "b"}); p.row({0, 200, 300}, {"c", "d"}); p.text().tableEndFound(); },
        "<table:table><table:table-row><table:table-cell><text:p>a</text:p></table:table-cell><table:table-cell table:number-columns-spanned=\"2\">"
        "<text:p>b</text:p></table:table-cell><table:covered-table-cell/></table:table-row><table:table-row>"
        "<table:table-cell table:number-columns-spanned=\"2\"><text:p>c</text:p></table:table-cell><table:covered-table-cell/>"
        "<table:table-cell><text:p>d</text:p></table:table-cell></table:table-row></table:table>");
    const TC first = merged(&TC::fFirstMerged), second = merged(&TC::fMerged);
    // Both flags together begin a vertical merge, the first alone continues the one above.
    const TC top = merged(&TC::fVertMerge, &TC::fVertRestart), below = merged(&TC::fVertMerge);
    // Here a spans two rows and b two columns. The cells underneath are still written as covered
    // ones with their own paragraphs, which is why c and an empty paragraph show up in them.
    row("merged cells span rows and columns",
        [=](P &p) { p.row({0, 1, 2, 3}, {"a", "b", "c"}, {top, first, second}); p.row({0, 1, 2, 3}, {"", "e", "f"}, {below, {}, {}}); p.text().tableEndFound(); },
        "<table:table><table:table-row><table:table-cell table:number-rows-spanned=\"2\"><text:p>a</text:p></table:table-cell>"
        "<table:table-cell table:number-columns-spanned=\"2\"><text:p>b</text:p></table:table-cell><table:covered-table-cell><text:p>c</text:p>"
        "</table:covered-table-cell></table:table-row><table:table-row><table:covered-table-cell><text:p/></table:covered-table-cell>"
        "<table:table-cell><text:p>e</text:p></table:table-cell><table:table-cell><text:p>f</text:p></table:table-cell></table:table-row></table:table>");
    // clang-format on
}

void DocumentTest::body()
{
    QFETCH(ScriptedParser::Script, script);
    QFETCH(QString, markup);
    VyGenStyles styles;
    // Only the expected markup has no style names to begin with, so just the converted side is
    // stripped.
    QCOMPARE(withoutStyles(converted(script, styles)), markup);
}

/// Else readers leave out the number.
void DocumentTest::numberedHeading()
{
    VyGenStyles styles;
    // The last argument makes the item a heading. Its number needs a link from two sides: the list
    // around it names a list style, and the style of the heading has to name the same one.
    const QString text = converted([](ScriptedParser &p) { p.item("a", 0, ListInfo::Number, 0, 1); }, styles);
    const QString list = text.section("<text:list text:style-name=\"", 1).section('"', 0, 0), heading = text.section("<text:h text:style-name=\"", 1).section('"', 0, 0);
    // section() returns an empty string if the markup lacks the tag, and the comparison after this
    // uses the style through its pointer, so both are checked first.
    QVERIFY2(styles.style(heading) && !list.isEmpty(), qPrintable(text));
    QCOMPARE(styles.style(heading)->attribute("style:list-style-name"), list);
}

void DocumentTest::pageBreakBeforeTable()
{
    VyGenStyles styles;
    converted([](ScriptedParser &p) {
        p.paragraph("a");
        // The break comes when no paragraph is open and a table follows, so the style of the table
        // has to carry it.
        p.text().pageBreakFound();
        p.row({0, 100}, {"b"});
        p.text().tableEndFound();
        p.paragraph("c");
    },
              styles);
    QVERIFY(styles.style("Table1"));
    QCOMPARE(styles.style("Table1")->property("fo:break-before"), QString("page"));
}

void DocumentTest::textUpwards()
{
    TC cell;
    cell.textFlow = 3;
    VyGenStyles styles;
    converted([cell](ScriptedParser &p) { p.row({0, 100}, {"a"}, {cell}); p.text().tableEndFound(); }, styles);
    QVERIFY(styles.style("cell1"));
    QCOMPARE(styles.style("cell1")->property("style:writing-mode"), QString("bt-lr"));
}

void DocumentTest::numbersOfNotes()
{
    for (const int raised : {0, 1}) {
        Word97::CHP number;
        number.iss = quint8(raised);
        VyGenStyles styles;
        // The look of the number reaches the text handler before the text of the note, and it
        // decides on the symbol style. There is no endnote in the script, so that style keeps the
        // raised position in both rounds.
        converted([number](ScriptedParser &p) { p.start(); p.note([number](ScriptedParser &p) { p.text().footnoteAutoNumber(WordBin::P<Word97::CHP>::create(number)); p.paragraph("n"); }); p.end(); }, styles);
        QCOMPARE(styles.style("Footnote_20_Symbol")->property("style:text-position"), QString(raised ? "super 58%" : ""));
        QCOMPARE(styles.style("Endnote_20_Symbol")->property("style:text-position"), QString("super 58%"));
    }
}

/// Text of a style that has all there is says what it doesn't have.
void DocumentTest::looksAgainstStyle()
{
    VyGenStyles styles;
    converted([](ScriptedParser &p) {
        // Apart from the style it names, this run has nothing but defaults. The style switches on
        // the looks that are checked below, so leaving any of them out would let the style show
        // through.
        Word97::CHP plain;
        plain.istd = ScriptedParser::loudStyle;
        p.start();
        p.text().runOfText(QStringLiteral("a"), WordBin::P<Word97::CHP>::create(plain));
        p.end();
    },
              styles);
    MarkupBuffer markup;
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, markup.writer());
    const QString text = markup.text();
    // These have to be written out as switched off, not merely omitted. The border is given
    // without its end, so whatever follows the word none is accepted.
    for (const char *property : {"fo:font-weight=\"normal\"", "fo:font-style=\"normal\"", "text:display=\"true\"", "style:text-underline-style=\"none\"",
                                 "style:text-line-through-style=\"none\"", "fo:text-transform=\"none\"", "fo:text-shadow=\"none\"", "style:font-relief=\"none\"",
                                 "style:text-outline=\"false\"", "fo:letter-spacing=\"0pt\"", "style:text-position=\"0% 100%\"", "fo:background-color=\"transparent\"",
                                 "loext:border=\"0.000000pt none", "fo:font-size=\"10pt\""})
        QVERIFY2(text.contains(property), qPrintable(property + QStringLiteral(" in ") + text));
}

void DocumentTest::borderAroundHeader()
{
    VyGenStyles styles;
    converted([](ScriptedParser &p) {
        p.paragraph("a");
        p.text().sectionEnd();
        Word97::SEP section;
        section.brcTop.brcType = 1;
        section.brcTop.dptSpace = 10;
        // Distances are in twentieths of a point: the header begins 1000 / 20 = 50pt from the edge
        // of the page. The border keeps 10pt from the text and needs that room outside it, so the
        // margin is 50 - 10 = 40pt and the padding 10pt.
        section.dyaTop = 2000;
        section.dyaHdrTop = 1000;
        p.text().sectionStart(WordBin::P<Word97::SEP>::create(section));
        p.header(HeaderData::HeaderOdd, "top");
        p.paragraph("b");
    },
              styles);
    // The scripts don't start a first section themselves, they only end it. The section set up
    // here is therefore the second, and so is its layout.
    const VyGenStyle *layout = styles.style("Mpm2");
    QVERIFY(layout);
    QCOMPARE(layout->property("fo:margin-top") + ' ' + layout->property("fo:padding-top"), QString("40pt 10pt"));
}

void DocumentTest::sides()
{
    VyGenStyles styles;
    converted([](ScriptedParser &p) {
        p.paragraph("a");
        p.text().sectionEnd();
        Word97::SEP section;
        // The section has to begin on a right-hand page.
        section.bkc = 4;
        p.text().sectionStart(WordBin::P<Word97::SEP>::create(section));
        p.header(HeaderData::HeaderOdd, "top");
        p.header(HeaderData::HeaderFirst, "top");
        p.paragraph("b");
    },
              styles);
    MarkupBuffer layouts, pages;
    styles.saveOdfStyles(VyGenStyles::StylesAutomaticStyles, layouts.writer());
    styles.saveOdfStyles(VyGenStyles::MasterStyles, pages.writer());
    // Only the layout of the page that begins the section may be bound to the right. If the pages
    // after it were bound too, the count would be 2. The first page leads on to MP2, and both of
    // them hold the header text.
    QCOMPARE(layouts.text().count("style:page-usage=\"right\""), 1);
    QCOMPARE(pages.text().count("style:next-style-name=\"MP2\""), 1);
    QCOMPARE(pages.text().count("top"), 2);
}

void DocumentTest::textInDates()
{
    VyGenStyles styles;
    // Quotes within the date format mark literal text. The word between them must keep its two
    // blanks and must not be read as letters of the format.
    const auto date = [](ScriptedParser &p) { p.start(); p.startField(31, "DATE \\@ \"d' of 'MMMM\""); p.write("a"); p.endField(); p.end(); };
    // The same date is written once in the body and once in a header, which puts its style into
    // two different groups.
    converted([date](ScriptedParser &p) { date(p); p.header(HeaderData::HeaderOdd, date); }, styles);
    for (const auto place : {VyGenStyles::ContentAutomaticStyles, VyGenStyles::StylesAutomaticStyles}) { // each file knows only its own
        MarkupBuffer markup;
        styles.saveOdfStyles(place, markup.writer());
        QVERIFY2(markup.text().contains("<number:text> of </number:text>"), qPrintable(markup.text()));
    }
}

/// Equations of old documents have their picture not with the text, but with themselves.
void DocumentTest::contentsKnowTheirStyles()
{
    // The list has the second level before the first and nothing for the third. So levels must
    // find their style by its name and not by its place, and the third falls back to Normal.
    TableOfContents contents(1, FieldInstruction("TOC \\o \"1-3\""), {"TOC_20_Heading", "TOC_20_2", "TOC_20_1"});
    contents.setTabLeader(QStringLiteral("_"));
    MarkupBuffer markup;
    contents.write(*markup.writer());
    const QString text = markup.text();
    QVERIFY(text.contains("<text:index-title-template text:style-name=\"TOC_20_Heading\"/><text:table-of-content-entry-template"));
    QVERIFY(text.contains("text:outline-level=\"1\" text:style-name=\"TOC_20_1\""));
    QVERIFY(text.contains("text:outline-level=\"2\" text:style-name=\"TOC_20_2\""));
    QVERIFY(text.contains("text:outline-level=\"3\" text:style-name=\"Normal\""));
    QCOMPARE(text.count("style:leader-char=\"_\""), 3);
}

void DocumentTest::objects()
{
    VyGenStyles styles;
    WordStreams streams;
    // The size is in twentieths of a point: 1440 is 72pt or 25.4mm, and 720 is 36pt or 12.7mm.
    streams.objects[5] = {"file", "metafile", QSizeF(1440, 720)};
    const QString body = converted([](ScriptedParser &p) {
        p.start();
        // Only number 5 has an entry in the streams. Number 6 must be passed over without leaving
        // an empty frame, hence the count of one below.
        for (const quint32 number : {5, 6}) {
            PictureData object;
            object.object = number;
            // Counted in half points, so the picture is lowered by 4pt. It is 36pt high and its
            // top lies 36 - 4 = 32pt above the line, which gives the -11.288889mm expected below.
            object.hpsPos = -8;
            p.text().msodrawObjectFound(0, &object);
        }
        p.end();
    },
                                   styles, streams);
    QCOMPARE(body.count("<draw:frame "), 1);
    QVERIFY2(body.contains(QRegularExpression("svg:y=\"-11.288889mm\" svg:width=\"25.4mm\" svg:height=\"12.7mm\"><draw:object-ole xlink:href=\"Object 5\"[^>]*/><draw:image xlink:href=\"Pictures/object5.wmf\"")), qPrintable(body));
}

void DocumentTest::userProperties()
{
    const auto number = [](quint32 value) {
        QByteArray bytes(4, 0);
        qToLittleEndian(value, bytes.data());
        return bytes;
    };
    // Entry 0 names the properties 2 and 3 as a and b, entry 1 gives the code page, and entries 2
    // and 3 hold the values. The names follow each other without padding, only the end of the last
    // one is filled up. Byte FC is an ü in code page 1252.
    const QByteArray values[] = {
        number(2) + number(2) + number(2) + QByteArray("a\0", 2) + number(3) + number(2) + QByteArray("b\0\0\0", 4),
        number(2) + number(1252),
        number(30) + number(1) + QByteArray("\xFC\0\0\0", 4), // without an end
        number(3) + number(quint32(-7)),
    };
    QByteArray entries, content;
    for (quint32 i = 0; i < 4; ++i) {
        // Offsets count from the start of the set, where 8 bytes of size and count and four
        // entries of 8 bytes come first. The first value is therefore at 40 and, being 26 bytes
        // long, puts the second at 66.
        entries += number(i) + number(8 + 4 * 8 + quint32(content.size()));
        content += values[i];
    }
    // The user properties are in the second of two sets. What precedes it takes 24 + 4 + 36 + 4 =
    // 68 bytes, which is the offset written here.
    const QByteArray summary = QByteArray(24, 0) + number(2) + QByteArray(36, 0) + number(68) + number(0) + number(4) + entries + content;

    const QVector<UserProperty> properties = readUserProperties(summary);
    // The names and the code page are entries as well, but they don't count as properties.
    QCOMPARE(properties.size(), 2);
    QCOMPARE(properties[0].name + '=' + properties[0].value, QStringLiteral("a=ü"));
    QCOMPARE(properties[1].name + '=' + properties[1].value, QStringLiteral("b=-7"));
    // Cuts the stream at every length short of the whole. Properties may be lost that way, but
    // reading must not fail, nor may it find more of them than there are.
    for (int size = 0; size < summary.size(); ++size)
        QVERIFY(readUserProperties(summary.left(size)).size() <= 2);
}

/// A list may begin with 3.1: the 3 comes from the first level, where no paragraph is.
void DocumentTest::numbersAbove()
{
    VyGenStyles styles;
    converted([](ScriptedParser &p) {
        ListInfo above;
        above.lsid = 7;
        above.startAt = 3;
        above.type = ListInfo::Number;
        // A character with the code n stands for the number of level n + 1. This text is the
        // number of the first level alone.
        above.text = QString(QChar(0));
        ListInfo list = above;
        list.startAt = 1;
        // Number of the first level, a hyphen, number of the second and a bracket, which has to
        // become %1%-%2%). The start of 1 is that of the second level and must not replace the 3
        // above it.
        list.text = QChar(0) + QStringLiteral("-\u0001)");
        list.above = SharedPtr<const ListInfo>::create(above);
        PAP pap;
        // Levels count from 0, so the paragraph is on the second one. The first is known only
        // through the link from its list.
        pap.ilfo = pap.ilvl = 1;
        p.paragraph("a", pap, SharedPtr<const ListInfo>::create(list));
    },
              styles);
    MarkupBuffer markup;
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, markup.writer());
    // Cuts out the rest of the tag that describes the first level, so that a start value of
    // another level can't satisfy the check.
    const QString first = markup.text().section("text:level=\"1\"", 1).section('>', 0, 0);
    QVERIFY2(first.contains("text:start-value=\"3\""), qPrintable(markup.text()));
    QVERIFY2(markup.text().contains("loext:num-list-format=\"%1%-%2%)\""), qPrintable(markup.text()));
}

/// A second section with a title page gets both kinds of pages, a third one that goes on in the page none.
void DocumentTest::sections()
{
    VyGenStyles styles;
    converted([](ScriptedParser &p) {
        p.paragraph("a");
        p.text().sectionEnd();

        Word97::SEP section;
        section.fTitlePage = true;
        p.text().sectionStart(WordBin::P<Word97::SEP>::create(section));
        p.header(HeaderData::HeaderEven, "even");
        p.header(HeaderData::HeaderOdd, "odd");
        p.header(HeaderData::HeaderFirst, "first");
        p.paragraph("b");
        p.text().sectionEnd();

        // The title page stays set from the section before. Even so, a section that goes on in the
        // page must not add a master page, which keeps the count at 3.
        section.bkc = 0;
        p.text().sectionStart(WordBin::P<Word97::SEP>::create(section));
        p.paragraph("c");
    },
              styles);

    MarkupBuffer pages;
    styles.saveOdfStyles(VyGenStyles::MasterStyles, pages.writer());
    const QString markup = pages.text();
    const auto page = [&markup](const char *name) { // what the master page holds
        // Takes what is between the name and the end of the master page, then removes the tags and
        // the rest of the opening one. Only the header texts are left.
        return markup.section(QStringLiteral("style:name=\"%1\"").arg(name), 1).section("</style:master-page>", 0, 0).remove(QRegularExpression("<[^>]*>|^[^>]*>"));
    };
    QCOMPARE(markup.count("<style:master-page "), 3);
    // The odd header comes first here although the script writes the even one before it.
    QCOMPARE(page("MP2"), QString("oddeven"));
    QCOMPARE(page("First_Page2"), QString("first"));
}

void DocumentTest::headersFromNextPage_data()
{
    QTest::addColumn<int>("paragraphs");
    QTest::addColumn<QString>("header");
    QTest::addColumn<bool>("hasBreak");
    QTest::addColumn<QString>("next"); // after the first page
    QTest::addColumn<int>("starts"); // of pages
    // A single paragraph leaves the second section on the first page. That page already has its
    // header, so the new one can only come with the page after it, through the next style of the
    // first master page.
    QTest::newRow("a section that begins on the first page") << 1 << "two" << false << "MP2" << 1;
    // After 100 paragraphs it isn't known where the section begins. Without a break there is no
    // page to hang the new header on, so nothing changes.
    QTest::newRow("one that may begin on any page") << 100 << "two" << false << "" << 1;
    // The page break gives a certain place for the new header: the paragraph after it starts a
    // master page, the second besides that of the document's beginning.
    QTest::newRow("one with a page break") << 100 << "two" << true << "" << 2;
    // The break is there, but an equal header needs no other master page.
    QTest::newRow("one with the header that is there") << 1 << "one" << true << "" << 1;
}

void DocumentTest::headersFromNextPage()
{
    QFETCH(int, paragraphs);
    QFETCH(QString, header);
    QFETCH(bool, hasBreak);
    VyGenStyles styles;
    converted([&](ScriptedParser &p) {
        const auto writeHeader = [&p](const QString &text) {
            // The handler gets a function and may call it later, so the text is captured by value.
            // The reference it came from ends with writeHeader().
            p.text().headersFound(HeaderFunctor([&p, text] { p.header(HeaderData::HeaderOdd, text.toUtf8().constData()); }));
        };
        writeHeader("one");
        for (int i = 0; i < paragraphs; ++i)
            p.paragraph("a");
        p.text().sectionEnd();
        Word97::SEP section;
        section.bkc = 0;
        p.text().sectionStart(WordBin::P<Word97::SEP>::create(section));
        writeHeader(header);
        p.paragraph("b");
        if (hasBreak)
            p.text().pageBreakFound();
        p.paragraph("c");
    },
              styles);
    MarkupBuffer pages, texts;
    styles.saveOdfStyles(VyGenStyles::MasterStyles, pages.writer());
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, texts.writer());
    // Without a match, captured() returns an empty string, which is what the rows without a next
    // style expect.
    QTEST(QRegularExpression("style:next-style-name=\"([^\"]*)").match(pages.text()).captured(1), "next");
    QTEST(texts.text().count("style:master-page-name="), "starts");
}

void DocumentTest::pageNumbers()
{
    VyGenStyles styles;
    const QString body = converted([](ScriptedParser &p) {
        p.paragraph("a");
        p.text().sectionEnd();

        Word97::SEP section;
        // Restart and start value concern the first paragraph of the section, whose style carries
        // the page number 7. The number format belongs to the page layout and is looked for there.
        section.fPgnRestart = true;
        section.pgnStart = 7;
        section.nfcPgn = 2;
        p.text().sectionStart(WordBin::P<Word97::SEP>::create(section));
        p.paragraph("b");
    },
                                   styles);
    // Index -1 takes what follows the last style name in the body, which is that of paragraph b.
    const QString name = body.section(QStringLiteral("text:style-name=\""), -1).section(QLatin1Char('"'), 0, 0);
    QVERIFY(styles.style(name));
    QCOMPARE(styles.style(name)->property("style:page-number"), QString("7"));
    MarkupBuffer layouts;
    styles.saveOdfStyles(VyGenStyles::StylesAutomaticStyles, layouts.writer());
    QCOMPARE(layouts.text().count("style:num-format=\"i\""), 1);
}

/// Only sections that ask for a grid have one: all of them store a distance for it.
void DocumentTest::lineGrid()
{
    VyGenStyles styles;
    converted([](ScriptedParser &p) {
        // Both sections store the same distance, but only the second asks for a grid. Its 312
        // twentieths of a point are the 15.6pt expected once below.
        for (const quint16 grid : {0, 2}) {
            p.text().sectionEnd();
            Word97::SEP section;
            section.clm = grid;
            section.dyaLinePitch = 312;
            p.text().sectionStart(WordBin::P<Word97::SEP>::create(section));
            p.paragraph("a");
        }
    },
              styles);
    MarkupBuffer layouts;
    styles.saveOdfStyles(VyGenStyles::StylesAutomaticStyles, layouts.writer());
    QCOMPARE(layouts.text().count("style:layout-grid-base-height=\"15.6pt\""), 1);
}

void DocumentTest::columns()
{
    VyGenStyles styles;
    converted([](ScriptedParser &p) {
        p.text().sectionEnd();
        Word97::SEP section;
        // Stores the number of columns less one, so there are two.
        section.ccolM1 = 1;
        section.fEvenlySpaced = false;
        // Pairs of width and the space after it. ODF counts the space as part of the columns, so
        // the 400 are split: 200 go to either side, which makes 2000 + 200 = 2200 and 5000 + 200 =
        // 5200, and each indent is 200 / 20 = 10pt. The outer edges get none.
        section.rgscol = {{2000, 400}, {5000, 0}};
        p.text().sectionStart(WordBin::P<Word97::SEP>::create(section));
        p.paragraph("a");
    },
              styles);
    MarkupBuffer markup;
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, markup.writer());
    QVERIFY2(markup.text().contains("<style:column style:rel-width=\"2200*\" fo:start-indent=\"0pt\" fo:end-indent=\"10pt\"/>"
                                    "<style:column style:rel-width=\"5200*\" fo:start-indent=\"10pt\" fo:end-indent=\"0pt\"/>"),
             qPrintable(markup.text()));
}

// The tests need an event loop at most, but no windows. The class is declared in a source file, so
// the output of moc has to be included after it.
QTEST_GUILESS_MAIN(DocumentTest)
#include "DocumentTest.moc"
