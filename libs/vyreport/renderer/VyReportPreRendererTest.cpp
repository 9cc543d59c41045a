// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ORODocument.h"
#include "OROPage.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "TestRecords.h"
#include "VyAsk.h"
#include "VyDpi.h"
#include "VyPluginLoader.h"
#include "VyReportPreRenderer.h"

#include <QDomDocument>
#include <QtTest>

/// At 72 dots per inch a point is a pixel. A page has room for 100 of them, and each section needs 10.
class VyReportPreRendererTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Runs once before all tests and makes the plugins beside the test program known.
    void initTestCase();
    // Runs before each test and each data row, so no test depends on the resolution that another
    // one left behind.
    void init();

    void showsRecordsInGroups_data();
    void showsRecordsInGroups();
    void choosesHeadersAndFooters();
    void longTextsGoOn();
    void pagesNameTheirRecords();
    void evaluatesOnceForEachRecord();
    void fillsSheetsOfLabels();
    void slowItemsComeLater();
    void tellsErrorsWhenAllIsDone();
    void needsDefinitionAndData();

private:
    // Puts the body into a complete definition and returns its root element. An empty page style
    // means the small page that most expected texts here are counted for.
    static QDomElement parse(const QString &body, const QString &pageStyle = {});
    static QString section(const QString &type, const QString &source);
    // Gives null if the renderer makes no document, which some tests expect.
    static std::unique_ptr<ORODocument> render(const QDomElement &definition, const QStringList &fields,
                                               const QVector<QStringList> &records);
    static QString texts(const OROPage &page);
    static QString pages(const ORODocument &document);
};

void VyReportPreRendererTest::initTestCase()
{
    VyPluginLoader::addFolder(QCoreApplication::applicationDirPath() + "/testplugins");
}

void VyReportPreRendererTest::init()
{
    VyDpi::self()->setDpi(72, 72);
}

QDomElement VyReportPreRendererTest::parse(const QString &body, const QString &pageStyle)
{
    // Ten sections of 10pt take 100 of the 101pt, so the eleventh opens a new page.
    const QString small = "<report:page-style report:custom-page-width='200pt' report:custom-page-height='101pt' fo:margin-top='0pt' "
                          "fo:margin-bottom='0pt' fo:margin-left='0pt' fo:margin-right='0pt'>custom</report:page-style>";
    // Static, because callers ask the returned element for its ownerDocument() to create script
    // nodes, and that must outlive this call. The next call replaces the content, so finish with
    // one definition before parsing another.
    static QDomDocument document;
    // Without namespace processing, the undeclared prefixes are simply part of the names.
    document.setContent("<report:content>" + (pageStyle.isEmpty() ? small : pageStyle) + "<report:body>" + body
                            + "</report:body></report:content>",
                        false);
    return document.documentElement();
}

// Makes a section with one field that fills its height. The tests use three kinds of source:
// "$head" shows the text itself, "n" shows that column, and "=..." is evaluated as an expression.
// The source stands between double quotes, so expressions must write their strings with single
// ones.
QString VyReportPreRendererTest::section(const QString &type, const QString &source)
{
    return "<report:section report:section-type='" + type + "' svg:height='10pt'><report:field report:item-data-source=\"" + source
        + "\" svg:x='0pt' svg:y='0pt' svg:width='100pt' svg:height='10pt'/></report:section>";
}

std::unique_ptr<ORODocument> VyReportPreRendererTest::render(const QDomElement &definition, const QStringList &fields,
                                                             const QVector<QStringList> &records)
{
    // The renderer is gone when this function returns. A test that waits for later changes, such
    // as slowItemsComeLater(), keeps one of its own.
    VyReportPreRenderer renderer(definition);
    renderer.setName("report");
    renderer.allowScripts();
    renderer.setSourceData(new TestRecords(fields, records));
    return std::unique_ptr<ORODocument>(renderer.generate());
}

// Joins the text boxes in the order in which they were put on the page and leaves out all other
// primitives. A box without text still counts: two of them give a single space.
QString VyReportPreRendererTest::texts(const OROPage &page)
{
    QStringList texts;
    for (int i = 0; i < page.primitives(); ++i) {
        if (page.primitive(i)->type() == OROTextBox::TextBox)
            texts << static_cast<OROTextBox *>(page.primitive(i))->text();
    }
    return texts.join(' ');
}

// Puts a bar between pages, so a page break can be seen in the expected text. A document with a
// single page has no bar.
QString VyReportPreRendererTest::pages(const ORODocument &document)
{
    QStringList pages;
    for (int i = 0; i < document.pages(); ++i)
        pages << texts(*document.page(i));
    return pages.join(" | ");
}

void VyReportPreRendererTest::showsRecordsInGroups_data()
{
    QTest::addColumn<QString>("groups");
    QTest::addColumn<QStringList>("records"); // the values of the columns "a" and "b", and the record's own
    QTest::addColumn<QString>("pages");

    // Builds a group. An empty head or foot leaves out that section, which is how groups that only
    // break pages are made.
    const auto group = [](const char *column, const char *head, const char *foot, const char *pageBreak = "") {
        return QString("<report:group report:group-column='%1' report:group-page-break='%2'>").arg(column, pageBreak)
            + (*head ? section("group-header", QString("=%1").arg(head)) : QString())
            + (*foot ? section("group-footer", QString("=%1").arg(foot)) : QString()) + "</report:group>";
    };
    // Each shows which record was at hand.
    const QString outer = group("a", "'[' + record.a()", "record.n() + ']'");
    const QString inner = group("b", "'(' + record.b()", "record.n() + ')'");
    const QString innerFootOnly = group("b", "", "record.n() + ')'");
    const QString breaking = group("a", "", "", "after-footer");

    // Even without records the group header is shown, with an empty value after its bracket, but
    // no group footer.
    QTest::newRow("no records") << outer << QStringList() << "head [ end";
    QTest::newRow("one record") << outer << QStringList{"xp1"} << "head [x 1 1] end";
    QTest::newRow("no groups") << "" << QStringList{"xp1", "xp2"} << "head 1 2 end";
    // The footer of x shows 2, the last record of its own group, although only record 3 reveals
    // that the group has ended.
    QTest::newRow("two groups") << outer << QStringList{"xp1", "xp2", "yp3"} << "head [x 1 2 2] [y 3 3] end";
    // When the outer group changes, the inner one is closed first and opened again, though its own
    // value is still q. The bar comes after "[y" because that is the tenth section of the page.
    QTest::newRow("only the inner one changes") << outer + inner << QStringList{"xp1", "xq2", "yq3"}
                                                << "head [x (p 1 1) (q 2 2) 2] [y | (q 3 3) 3] end";
    QTest::newRow("footers only") << innerFootOnly << QStringList{"xp1", "xp2", "xq3", "xq4"} << "head 1 2 2) 3 4 4) end";
    // The break comes between groups only: after the last one, the report footer stays on the same
    // page.
    QTest::newRow("a page for each group") << breaking << QStringList{"xp1", "yp2", "yp3"} << "head 1 | 2 3 end";
    // Both groups end at once here, yet there is only one new page.
    QTest::newRow("nested breaks leave no page empty")
        << breaking + group("b", "", "", "after-footer") << QStringList{"xp1", "yq2"} << "head 1 | 2 end";
    // The first group doesn't break, so it shares the page with the report header.
    QTest::newRow("a break before the group") << group("a", "'['", "", "before-header") << QStringList{"xp1", "yp2"} << "head [ 1 | [ 2 end";
    // The header and nine records fill the ten places, and the footer has to move on.
    QTest::newRow("a full page") << "" << QStringList{"xp1", "xp2", "xp3", "xp4", "xp5", "xp6", "xp7", "xp8", "xp9"}
                                 << "head 1 2 3 4 5 6 7 8 9 | end";
}

/// Lets expressions see the record that is at hand.
class Record : public QObject
{
    Q_OBJECT
public:
    explicit Record(const VyReportData &data)
        : m_data(data)
    {
    }
public Q_SLOTS:
    // These are slots so that expressions can call them by name, as in record.a().
    QString a() const { return m_data.value("a").toString(); }
    QString b() const { return m_data.value("b").toString(); }
    QString n() const { return m_data.value("n").toString(); }

private:
    // A reference, so each call reads the record on which the data stands at that moment. The data
    // must live for as long as expressions are evaluated.
    const VyReportData &m_data;
};

void VyReportPreRendererTest::showsRecordsInGroups()
{
    QFETCH(QString, groups);
    QFETCH(QStringList, records);
    QVector<QStringList> table;
    // "xp1" becomes the values x, p and 1. The last one takes all the rest, so it may be longer
    // than one letter.
    for (const QString &record : records)
        table << QStringList{record.mid(0, 1), record.mid(1, 1), record.mid(2)};

    // The renderer and the script object share this one object: as the renderer moves through the
    // records, record.n() follows.
    const auto data = new TestRecords({"a", "b", "n"}, table);
    Record record(*data);
    VyReportPreRenderer renderer(parse(section("header-report", "$head") + "<report:detail>" + groups + section("detail", "n")
                                       + "</report:detail>" + section("footer-report", "$end")));
    renderer.setName("report");
    renderer.setSourceData(data);
    // Must come before generate(), which evaluates the expressions that use the name.
    renderer.registerScriptObject(&record, "record");
    const std::unique_ptr<ORODocument> document(renderer.generate());
    QTEST(pages(*document), "pages");
}

void VyReportPreRendererTest::choosesHeadersAndFooters()
{
    // A header and a footer leave room for eight records on a page, so 25 records make pages of 8,
    // 8, 8 and 1. That gives one page for the first header, two even ones, and one that is
    // neither.
    const QVector<QStringList> records(25, QStringList{"."});
    // clang-format off
    const auto document =
        render(parse(section("header-page-first", "$first") + section("header-page-even", "$even") + section("header-page-any", "$any")
                     + section("footer-page-last", "$last")
                     + section("footer-page-any", "=constants.PageNumber() + '/' + constants.PageTotal()") + "<report:detail>"
                     + section("detail", "n") + "</report:detail>"),
               {"n"}, records);
    // clang-format on
    QCOMPARE(pages(*document),
             "first . . . . . . . . 1/4 | even . . . . . . . . 2/4 | any . . . . . . . . 3/4 | even . last");
    // Tables get the numbers, too.
    const OROSection *footer = nullptr;
    // Finds the first footer of this type, which belongs to page 1.
    for (int i = 0; i < document->sections() && !footer; ++i) {
        if (document->section(i)->type() == ZpSectionData::PageFooterAny)
            footer = document->section(i);
    }
    // The total is known only when the last page is done, so the section's text must have been
    // filled in afterwards, just like the one on the page.
    QCOMPARE(static_cast<OROTextBox *>(footer->primitive(0))->text(), "1/4");
}

void VyReportPreRendererTest::longTextsGoOn()
{
    // A report:text grows with its content and may be split between pages, unlike the fields that
    // section() makes.
    const QString text = "<report:section report:section-type='detail' svg:height='10pt'><report:text report:item-data-source='n' "
                         "svg:x='0pt' svg:y='0pt' svg:width='100pt' svg:height='10pt'/></report:section>";
    const auto document = render(parse(section("header-page-any", "$head") + section("footer-page-any", "$foot") + "<report:detail>" + text + "</report:detail>"),
                                 {"n"}, {{"a"}, {"1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12\n13\n14\n15\n16\n17"}, {"z"}});
    // The header and footer leave room for eight lines. The long text doesn't start in the space
    // below "a" but on a new page, and its 17 lines are split into 8, 8 and 1. The next record
    // then follows on the same page.
    QCOMPARE(pages(*document), "head a foot | head 1 2 3 4 5 6 7 8 foot | head 9 10 11 12 13 14 15 16 foot | head 17 z foot");
    const OROPage &last = *document->page(3);
    QCOMPARE(last.primitive(last.primitives() - 2)->position().y(), 20.0); // below the rest of the long one
}

/// A page ends with its last record and begins with its first, whichever is at hand when it is full.
void VyReportPreRendererTest::pagesNameTheirRecords()
{
    // A group without sections, which does nothing but break the page when the value of "a"
    // changes.
    const QString groups = "<report:group report:group-column='a' report:group-page-break='after-footer'/>";
    const QDomElement definition = parse(section("header-page-any", "='{' + record.a()") + section("footer-page-any", "=record.n() + '}'")
                                         + "<report:detail>" + groups + section("detail", "n") + "</report:detail>");
    QDomElement script = definition.ownerDocument().createElement("report:script");
    // Draws one line whenever a page begins, so counting the lines tells how often the handler ran
    // for each page.
    const QString code = "function Report() { this.OnNewPage = function() { draw.line(0, 0, 9, 9, '#ff0000'); } }\nreport.initialize(new Report());";
    script.appendChild(definition.ownerDocument().createTextNode(code));
    // The copy refers to the same node, so the script is added to the definition itself, although
    // that variable is const.
    QDomElement(definition).appendChild(script);

    const auto data = new TestRecords({"a", "n"}, {{"x", "1"}, {"y", "2"}, {"y", "3"}});
    Record record(*data);
    VyReportPreRenderer renderer(definition);
    renderer.setName("report");
    renderer.allowScripts();
    renderer.setSourceData(data);
    renderer.registerScriptObject(&record, "record");
    const std::unique_ptr<ORODocument> document(renderer.generate());
    // Page 1 ends because record 2 has another value, yet its footer shows 1. The header of page 2
    // already shows y.
    QCOMPARE(pages(*document), "{x 1 1} | {y 2 3 3}");
    for (int page = 0; page < document->pages(); ++page) {
        int lines = 0;
        for (int i = 0; i < document->page(page)->primitives(); ++i)
            lines += document->page(page)->primitive(i)->type() == OROLine::Line;
        // One line, so the handler ran neither twice for a page nor on behalf of another.
        QCOMPARE(lines, 1);
    }
}

// The expression changes a variable, so evaluating it more often than once for a record would
// leave gaps in the numbers, such as 2 4 6.
void VyReportPreRendererTest::evaluatesOnceForEachRecord()
{
    QDomElement definition = parse("<report:detail>" + section("detail", "=++rows") + "</report:detail>");
    QDomElement script = definition.ownerDocument().createElement("report:script");
    // The variable has to exist before the first record is evaluated.
    script.appendChild(definition.ownerDocument().createTextNode("var rows = 0;"));
    definition.appendChild(script);
    QCOMPARE(pages(*render(definition, {"n"}, {{"a"}, {"b"}, {"c"}})), "1 2 3");
}

void VyReportPreRendererTest::fillsSheetsOfLabels()
{
    const QString style = "<report:page-style report:page-label-type='Avery 5264'>label</report:page-style>"; // 2 columns, 3 rows
    const QString body = "<report:detail>" + section("detail", "n") + "</report:detail>";
    const auto document = render(parse(body, style), {"n"}, {{"1"}, {"2"}, {"3"}, {"4"}, {"5"}, {"6"}});
    // Six labels fill the single sheet.
    QCOMPARE(pages(*document), "1 2 3 4 5 6");
    QVector<QPointF> places;
    for (int i = 0; i < document->page(0)->primitives(); ++i) {
        if (document->page(0)->primitive(i)->type() == OROTextBox::TextBox)
            places << document->page(0)->primitive(i)->position();
    }
    QCOMPARE(places.at(0), QPointF(18, 54)); // a quarter and three quarters of an inch
    // The fourth label is in the second column of the second row, so labels are filled row by row.
    // Columns are 4 inches apart and rows 3.33, which puts it at 306 and 293.76.
    QCOMPARE(places.at(3), QPointF(18 + 4 * 72, 54 + 3.33 * 72));
    // The seventh label needs a second sheet.
    QCOMPARE(render(parse(body, style), {"n"}, {{"1"}, {"2"}, {"3"}, {"4"}, {"5"}, {"6"}, {"7"}})->pages(), 2);
    // Without a label type there is no way to lay out the sheet, and no document is made.
    QVERIFY(!render(parse(body, "<report:page-style>label</report:page-style>"), {"n"}, {}));
}

void VyReportPreRendererTest::slowItemsComeLater()
{
    // clang-format off
    const QDomElement definition =
        parse("<report:detail><report:section report:section-type='detail' svg:height='10pt'><report:slow/></report:section></report:detail>");
    // clang-format on
    VyReportPreRenderer renderer(definition);
    // The renderer stays alive until the end of the test, since the items are still to be filled
    // in after generate() has returned.
    renderer.setSourceData(new TestRecords({"n"}, {{"1"}, {"2"}}));
    const std::unique_ptr<ORODocument> document(renderer.generate());
    // Must be checked before the event loop runs again, while the items are still missing.
    QCOMPARE(pages(*document), "");
    // Keeps the event loop running and compares again and again until the texts have arrived or
    // the time is up.
    QTRY_COMPARE(pages(*document), "slow 1 slow 2");
}

/// Whoever reads the message keeps the event loop running.
void VyReportPreRendererTest::tellsErrorsWhenAllIsDone()
{
    QStringList errors;
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        errors << question.text;
        // Handles waiting events while the message is open, as a dialog would. Work that was still
        // going on could be disturbed by this.
        QCoreApplication::processEvents();
        return VyAsk::Answer{VyAsk::Ok, {}};
    });
    const auto document = render(parse("<report:detail>" + section("detail", "=NodeName") + "</report:detail>"), {"n"}, {{"1"}, {"2"}});
    // The handler refers to the local list of errors, so it must be gone before the list is.
    VyAsk::setHandler({});
    // Both records have their text box, but it is empty; the space is what joins the two.
    QCOMPARE(pages(*document), " ");
    // The expression fails for both records, but the message comes once.
    QCOMPARE(errors.size(), 1);
    QVERIFY2(errors.first().contains("NodeName"), qPrintable(errors.first()));
}

// Without source data, or with a root element other than report:content, generate() returns null
// instead of an empty document.
void VyReportPreRendererTest::needsDefinitionAndData()
{
    VyReportPreRenderer withoutData(parse(section("header-report", "$head")));
    QVERIFY(!withoutData.generate());
    QDomDocument other;
    other.setContent(QByteArray("<content/>"));
    QVERIFY(!render(other.documentElement(), {"n"}, {}));
}

QTEST_MAIN(VyReportPreRendererTest)
#include "VyReportPreRendererTest.moc"
