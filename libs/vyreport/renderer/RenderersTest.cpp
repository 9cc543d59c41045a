// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ORODocument.h"
#include "OROPage.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "Set.h"
#include "VyDpi.h"
#include "VyReportItemText.h"
#include "VyReportPage.h"
#include "VyReportRendererFactory.h"
#include "VyStore.h"

#include <QPainter>
#include <QPrinter>
#include <QtTest>

/// All renderers get the same report: two pages with a section each, and a header on the first.
class RenderersTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test calls this before each test function and each row of its data, so all start with a
    // fresh report. The folder is shared by all of them, so a file name used twice is written
    // over.
    void init();

    void factoryKnowsKeys();
    void textsAreNoMarkup_data();
    void textsAreNoMarkup();
    void tablesKeepTheirColumns();
    void picturesAreStoredOnce();
    void textDocumentTakesSeveralReports();
    void framesStandOnTheirPages();
    void framesLieInOneLayer();
    void webPageKeepsFonts();
    void exportsKeepTheLook_data();
    void exportsKeepTheLook();
    void spacingInPercent();
    void failureLeavesWhatWasThere();
    void printsWantedPages();
    void pageFollowsTheDocument();
    void lettersOfAreasAreWhole();

private:
    /// Of the renderer's file, or of the content in its package.
    QByteArray render(const QString &key, const QString &fileName);
    OROTextBox *addText(const QString &text, const QPointF &place, OROSection *section);

    std::unique_ptr<ORODocument> m_report;
    QTemporaryDir m_folder;
};

// Adds two separate clones, one to the page and one to the section. The returned one is the
// section's, so changing it has no effect on what a renderer takes from the pages.
OROTextBox *RenderersTest::addText(const QString &text, const QPointF &place, OROSection *section)
{
    OROTextBox box;
    box.setText(text);
    box.setPosition(place);
    box.setSize({100, 20});
    box.setTextStyle({QFont("DejaVu Sans", 10), Qt::white, Qt::black, 100});
    // This is the last page at the time of the call: in init() the one just added, but in a test
    // that passes section 0 it is the second page.
    m_report->page(m_report->pages() - 1)->addPrimitive(box.clone());
    OROTextBox *const copy = box.clone();
    section->addPrimitive(copy);
    return copy;
}

void RenderersTest::init()
{
    // Makes sizes the same on each machine: 96 pixels are one inch or 72pt, and the expected texts
    // in the tests rely on that.
    VyDpi::self()->setDpi(96, 96);
    m_report = std::make_unique<ORODocument>("A & B");
    QImage logo(40, 20, QImage::Format_RGB32);
    logo.fill(Qt::blue);
    for (int page = 0; page < 2; ++page) {
        m_report->addPage(new OROPage);
        const auto section = new OROSection;
        section->setType(ZpSectionData::Detail);
        section->setHeight(30);
        m_report->addSection(section);
        // Has all five characters that XML reserves: both angle brackets, the ampersand and both
        // quotes.
        addText("<b>O'Neil & \"co\"</b>", {200, 0}, section);
        // Added second although it stands further left, so a table has to sort its cells by place.
        // On the second page it is empty, which leaves a gap in the column.
        addText(page == 0 ? "first\nsecond" : "", {10, 0}, section);

        OROImage image;
        image.setImage(logo);
        image.setPosition({300, 0});
        image.setSize({40, 20});
        // With the clone for the section, the same logo occurs four times in the report.
        m_report->page(page)->addPrimitive(image.clone());
        section->addPrimitive(image.clone());
    }
}

QByteArray RenderersTest::render(const QString &key, const QString &fileName)
{
    const std::unique_ptr<VyReportRendererBase> renderer(VyReportRendererFactory().createInstance(key));
    VyReportRendererContext context;
    context.destinationUrl = QUrl::fromLocalFile(m_folder.filePath(fileName));
    // Stands in for the content, so that a test can compare a refusal like any other result.
    if (!renderer->render(context, m_report.get()))
        return "failed";
    // The end of the file name decides, not the key: a test of a web page has to name its file
    // accordingly.
    if (fileName.endsWith("html")) {
        QFile file(m_folder.filePath(fileName));
        file.open(QIODevice::ReadOnly);
        return file.readAll();
    }
    const std::unique_ptr<VyStore> store(VyStore::createStore(m_folder.filePath(fileName), VyStore::Read));
    QByteArray content;
    store->extractFile("content.xml", content);
    return content;
}

void RenderersTest::factoryKnowsKeys()
{
    const VyReportRendererFactory factory;
    // Upper and lower case don't matter in a key, but a blank within it does, as the checks below
    // show.
    for (const char *key : {"screen", "PRINT", "ods", "htmltable", "htmlcss", "odttable", "odt", "OdtFrames"}) {
        const std::unique_ptr<VyReportRendererBase> renderer(factory.createInstance(key));
        QVERIFY(renderer);
        // Without a document a renderer has to return false, not crash.
        QVERIFY(!renderer->render({}, nullptr));
    }
    QVERIFY(!factory.createInstance("odt frames"));
    QVERIFY(!factory.createInstance(""));
}

void RenderersTest::textsAreNoMarkup_data()
{
    QTest::addColumn<QString>("file");
    // The ending is made from the key: "odttable" is cut to "odtt" and becomes "odt", "odtframes"
    // becomes "odt" by way of "odtf", both html keys give "html", and "ods" is short enough to
    // stay.
    for (const char *key : {"ods", "htmltable", "htmlcss", "odttable", "odtframes"})
        QTest::newRow(key) << QString(key).left(4).replace("odtt", "odt").replace("odtf", "odt");
}

void RenderersTest::textsAreNoMarkup()
{
    QFETCH(QString, file);
    const QByteArray content = render(QTest::currentDataTag(), "report." + file);
    // The piece ends before the apostrophe, so it doesn't matter how a renderer writes that one.
    QVERIFY(content.contains("&lt;b&gt;O"));
    QVERIFY(!content.contains("<b>"));
    // Stands behind a line break, so a renderer that keeps just the first line fails here.
    QVERIFY(content.contains("second"));
}

void RenderersTest::tablesKeepTheirColumns()
{
    // The second record has no text in the left column.
    const QByteArray html = render("htmltable", "columns.html");
    // The left text comes first, although init() added it last.
    QVERIFY(html.contains("<td>first<br>second</td>\n<td>&lt;b&gt;"));
    // An empty cell has to hold the place, or the name would slip into the first column.
    QVERIFY(html.contains("<td></td>\n<td>&lt;b&gt;"));

    // What stands below another box belongs to its column.
    OROSection *const section = m_report->section(0);
    // Has the same x as the text of two lines and begins at 20, where that box ends. The sheet
    // should have it as a third paragraph in the same cell.
    addText("below", {10, 20}, section);
    const QByteArray sheet = render("ods", "columns.ods");
    QVERIFY(sheet.contains("<text:p>second</text:p><text:p>below</text:p></table:table-cell>"));
    QVERIFY(!sheet.contains("&#10;")); // a value of its own would be shown instead, in one line
}

void RenderersTest::picturesAreStoredOnce()
{
    render("htmltable", "pictures #1.html");
    const QDir pictures(m_folder.filePath("pictures #1.html.files"));
    // Both records show the same logo, so one file has to do for both.
    QCOMPARE(pictures.entryList(QDir::Files).size(), 1);
    // On disk the blank and the # stay as they are, but in the address they must be escaped: a
    // bare # would begin a fragment and the browser would look for another file.
    QVERIFY(render("htmlcss", "pictures #1.html").contains("src=\"./pictures%20%231.html.files/object"));

    render("odtframes", "pictures.odt");
    const std::unique_ptr<VyStore> store(VyStore::createStore(m_folder.filePath("pictures.odt"), VyStore::Read));
    QVERIFY(store->hasFile("Pictures/Picture_1.png"));
    QVERIFY(!store->hasFile("Pictures/Picture_2.png"));
}

void RenderersTest::textDocumentTakesSeveralReports()
{
    // One renderer writes both files, so anything it keeps from the first report would turn up in
    // the second.
    const std::unique_ptr<VyReportRendererBase> renderer(VyReportRendererFactory().createInstance("odt"));
    VyReportRendererContext context;
    for (const char *file : {"one.odt", "two.odt"}) {
        context.destinationUrl = QUrl::fromLocalFile(m_folder.filePath(file));
        QVERIFY(renderer->render(context, m_report.get()));
    }
    const std::unique_ptr<VyStore> store(VyStore::createStore(m_folder.filePath("two.odt"), VyStore::Read));
    QByteArray content;
    store->extractFile("content.xml", content);
    // One table for each of the two sections; content left over from the first file would raise
    // the number.
    QCOMPARE(content.count("</table:table>"), 2);
}

void RenderersTest::framesStandOnTheirPages()
{
    const auto line = new OROLine;
    // An upright line one inch long, an inch from the left and from the top. It is on the page but
    // not in a section, so it shows that frames are made from the pages.
    line->setStartPoint({96, 96});
    line->setEndPoint({96, 192});
    line->setLineStyle({2, Qt::red, Qt::SolidLine});
    m_report->page(1)->addPrimitive(line);
    const QByteArray content = render("odtframes", "frames.odt");
    QCOMPARE(content.count("<text:p text:style-name=\"NewPage\""), 2);
    // The second page has two texts, the empty one included, the logo and the line.
    QCOMPARE(content.count("text:anchor-page-number=\"2\""), 4);
    // The first four numbers turn a level line by 90 degrees, so that it points down. The last two
    // move it to its start: 96 pixels * 72 / 96 = 72pt.
    QVERIFY(content.contains("draw:transform=\"matrix(0 1 -1 0 72pt 72pt)\""));
}

void RenderersTest::framesLieInOneLayer()
{
    const auto line = new OROLine;
    line->setEndPoint({96, 0});
    line->setLineStyle({1, Qt::red, Qt::SolidLine});
    m_report->page(0)->addPrimitive(line);
    // Compares two counts instead of expecting a number, so it holds for any number of frames:
    // each one that lets text run through must lie in the foreground.
    const QByteArray content = render("odtframes", "layers.odt");
    // Else a text's white box hides the logo above it.
    QCOMPARE(content.count("style:run-through=\"foreground\""), content.count("style:wrap=\"run-through\""));
}

void RenderersTest::webPageKeepsFonts()
{
    // Unfiltered, this family name would end the style element and the quoted name. Without <, /,
    // > and the apostrophe, Timesstyle is left.
    QFont font("Times</style>'", 12, QFont::Bold, true);
    OROTextBox *const box = addText("Title", {10, 20}, m_report->section(0));
    // Changes the section's copy alone, which is the one that the web page is made from.
    box->setTextStyle({font, Qt::white, Qt::black, 100});
    const QByteArray html = render("htmlcss", "fonts.html");
    QVERIFY(html.contains("font-family: 'Timesstyle', sans-serif; font-weight: bold; font-style: italic; font-size: 12pt;"));
}

void RenderersTest::exportsKeepTheLook_data()
{
    QTest::addColumn<QFont>("font");
    QTest::addColumn<int>("flags");
    QTest::addColumn<QByteArray>("html");
    QTest::addColumn<QByteArray>("odt");
    // Each row starts from the same plain font and names just what it changes. The two texts are
    // pieces to be found in the output, not whole styles.
    const auto row = [](const char *name, const char *html, const char *odt, const std::function<void(QFont &)> &change, int flags = 0) {
        QFont font("DejaVu Sans", 10);
        change(font);
        QTest::newRow(name) << font << flags << QByteArray(html) << QByteArray(odt);
    };
    row("underlined", "text-decoration: underline;", "style:text-underline-style=\"solid\"", [](QFont &font) { font.setUnderline(true); });
    // The web page needs both in one declaration, as a second text-decoration would replace the
    // first.
    row("struck through, too", "text-decoration: underline line-through;", "style:text-line-through-style=\"solid\"", [](QFont &font) {
        font.setUnderline(true);
        font.setStrikeOut(true);
    });
    row("capitals", "text-transform: uppercase;", "fo:text-transform=\"uppercase\"", [](QFont &font) { font.setCapitalization(QFont::AllUppercase); });
    row("small capitals", "font-variant: small-caps;", "fo:font-variant=\"small-caps\"", [](QFont &font) { font.setCapitalization(QFont::SmallCaps); });
    // Set in pixels and written in points: 4 * 72 / 96 = 3.
    row("spaced by pixels", "letter-spacing: 3pt;", "fo:letter-spacing=\"3pt\"", [](QFont &font) { font.setLetterSpacing(QFont::AbsoluteSpacing, 4); });
    row("semi-bold", "font-weight: 600;", "style:font-weight-complex=\"600\"", [](QFont &font) { font.setWeight(QFont::DemiBold); });
    // Leaves the font alone and tests the flags of the box, which are 0 in the other rows.
    row("at the right", "text-align: right;", "fo:text-align=\"right\"", [](QFont &) { }, Qt::AlignRight);
}

void RenderersTest::exportsKeepTheLook()
{
    QFETCH(QFont, font);
    QFETCH(int, flags);
    OROTextBox box;
    box.setFlags(flags);
    box.setText("Title");
    box.setTextStyle({font, Qt::white, Qt::black, 100});
    // Needed in both places: htmlcss takes its texts from the sections, odtframes from the pages.
    m_report->page(0)->addPrimitive(box.clone());
    m_report->section(0)->addPrimitive(box.clone());
    QFETCH(QByteArray, html);
    QVERIFY(render("htmlcss", "look.html").contains(html));
    QFETCH(QByteArray, odt);
    QVERIFY(render("odtframes", "look.odt").contains(odt));
}

/// Files have no spacing in percent: an amount that makes the text as wide.
void RenderersTest::spacingInPercent()
{
    QFont font("DejaVu Sans", 10);
    // At 200 percent each letter takes twice its width, so the spacing for the whole word adds up
    // to its plain width.
    font.setLetterSpacing(QFont::PercentageSpacing, 200);
    addText("Title", {10, 20}, m_report->section(0))->setTextStyle({font, Qt::white, Qt::black, 100});
    const QRegularExpressionMatch spacing = QRegularExpression("letter-spacing: ([\\d.]+)pt;").match(render("htmlcss", "spacing.html"));
    QVERIFY(spacing.hasMatch());
    // The metrics are in pixels and the file has points: 72 / 96 = 0.75.
    const double width = QFontMetricsF(QFont("DejaVu Sans", 10)).horizontalAdvance("Title") * 0.75;
    // "Title" has five letters. If it is 30pt wide, the ideal amount is 6pt, and anything between
    // 4.5pt and 7.5pt passes; one amount for letters of different widths can't fit exactly.
    QVERIFY(qAbs(5 * spacing.captured(1).toDouble() - width) < width / 4);
}

void RenderersTest::failureLeavesWhatWasThere()
{
    // A renderer has to report a missing folder, not create it.
    QCOMPARE(render("ods", "no such folder/report.ods"), QByteArray("failed"));
    // A folder has the name of the wanted file. The renderer can't write there and must not remove
    // it.
    QDir(m_folder.path()).mkdir("taken.html");
    QCOMPARE(render("htmltable", "taken.html"), QByteArray("failed"));
    QVERIFY(QFileInfo(m_folder.filePath("taken.html")).isDir());
}

void RenderersTest::printsWantedPages()
{
    QPrinter printer;
    printer.setOutputFormat(QPrinter::PdfFormat);
    printer.setOutputFileName(m_folder.filePath("report.pdf"));
    // The report ends at page 2, so of the pages 2 to 7 just one can be printed.
    printer.setFromTo(2, 7);
    QPainter painter;
    VyReportRendererContext context;
    context.printer = &printer;
    context.painter = &painter;
    const std::unique_ptr<VyReportRendererBase> renderer(VyReportRendererFactory().createInstance("print"));
    QVERIFY(renderer->render(context, m_report.get()));
    // The painter is handed over inactive. The renderer begins it on the printer and has to end
    // it, or the PDF wouldn't be complete when it is read below.
    QVERIFY(!painter.isActive());
    QFile pdf(m_folder.filePath("report.pdf"));
    QVERIFY(pdf.open(QIODevice::ReadOnly));
    // The page tree of a PDF states its number of pages as /Count.
    QVERIFY(pdf.readAll().contains("/Count 1\n"));
}

void RenderersTest::pageFollowsTheDocument()
{
    const auto background = [](VyReportPage &page) {
        QImage image(page.rect().size().toSize(), QImage::Format_RGB32);
        QPainter painter(&image);
        page.paint(&painter, nullptr);
        // The middle of the rectangle that is added below, which reaches from 450 to 550 both
        // ways.
        return image.pixelColor(500, 500);
    };
    VyReportPage page(nullptr, m_report.get());
    const auto rect = new ORORect;
    rect->setRect({450, 450, 100, 100});
    rect->setBrush(Qt::red);
    m_report->page(0)->addPrimitive(rect, false, true);
    // The change isn't shown at once: this first look still finds the old page. QTRY_COMPARE then
    // runs the event loop until the page has caught up.
    QCOMPARE(background(page), QColor(Qt::white));
    QTRY_COMPARE(background(page), QColor(Qt::red));
    page.renderPage(3); // there is none
    // For a page that doesn't exist the ground stays white, and the red of the first page must be
    // gone.
    QCOMPARE(background(page), QColor(Qt::white));

    // Without a document there is no page size to take, so the rectangle has to be empty.
    VyReportPage empty(nullptr, nullptr);
    QVERIFY(empty.rect().isEmpty());
}

/// A line of an area is just as high as its letters: with more room below it looks the same.
void RenderersTest::lettersOfAreasAreWhole()
{
    VyReportItemText area;
    // The $ makes this the text itself, so no data is needed. Its g, y and p hang below the
    // baseline, where a box just as high as a line would cut them off.
    area.setItemDataSource("$gypsy");
    area.propertySet()->property("vertical-align").setValue("top");
    // The height must be at least twice the line spacing, or render() takes the item for a single
    // line and the test misses its subject.
    area.size().setSceneSize({200, 100});
    const auto painted = [&](qreal roomBelow) {
        ORODocument report;
        auto *const page = new OROPage;
        report.addPage(page);
        area.render(page, nullptr, QPointF(), QVariant(), nullptr);
        // One word makes one line, and without a section the page's box is the only one.
        auto *const line = static_cast<OROTextBox *>(page->primitive(0));
        // Gives the box more height below, while its text stays at the top.
        line->setSize(line->size() + QSizeF(0, roomBelow));
        QImage image(200, 100, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        VyReportRendererContext context;
        context.painter = &painter;
        const std::unique_ptr<VyReportRendererBase> renderer(VyReportRendererFactory().createInstance("screen"));
        renderer->render(context, &report, 0);
        painter.end();
        return image;
    };
    // If the lower box cut off any part of the letters, the higher one would show more and the
    // images would differ.
    QCOMPARE(painted(0), painted(50));
}

// Creates the application object that fonts and painting need. The include after it is necessary
// because the class with Q_OBJECT is declared in a source file.
QTEST_MAIN(RenderersTest)
#include "RenderersTest.moc"
