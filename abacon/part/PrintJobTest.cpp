// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Doc.h"
#include "Factory.h"
#include "Part.h"
#include "PrintJob.h"
#include "View.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Condition.h>
#include <CustomStyle.h>
#include <Database.h>
#include <HeaderFooter.h>
#include <Limits.h>
#include <Map.h>
#include <PrintSettings.h>
#include <Region.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleManager.h>
#include <Value.h>

#include <VyMainWindow.h>
#include <VyMarkupShape.h>

#include <QListWidget>
#include <QPainter>
#include <QPrinter>
#include <QRadioButton>
#include <QTemporaryDir>
#include <QTest>

#include <functional>

using namespace Orvanta::Abacon;

namespace
{
/// Its pages as pictures, beside those that go to the printer.
class Pages : public PrintJob
{
public:
    using PrintJob::pageShapes;
    using PrintJob::PrintJob;

    // Works the option page as people would, by the object names of its widgets. The names are
    // added to the list, so a second call would keep the earlier ones. The job counts its pages
    // again by itself.
    void choose(const QStringList &sheets)
    {
        const QWidget *const page = optionWidgets().first();
        page->findChild<QRadioButton *>("selectedSheetsButton")->setChecked(true);
        page->findChild<QListWidget *>("ListViewSelected")->addItems(sheets);
    }

    QImage picture(int number)
    {
        // A4 in points. With the printer at 72 dpi, a pixel is a point, so the tests can use
        // margins and cell sizes as pixel positions.
        QImage image(595, 842, QImage::Format_RGB32);
        image.fill(Qt::white);
        // The painter of the job is put on the picture, so the page goes the same way as to a
        // printer. It must be ended before the image is returned.
        painter().begin(&image);
        paintPage(number);
        painter().end();
        return image;
    }
};

// Cuts off fractions: a position of 30.9 reads pixel 30.
QColor colorAt(const QImage &page, double x, double y)
{
    return page.pixelColor(int(x), int(y));
}
}

// Each test builds a part, a document and a window of its own, as a job takes its sheets from the
// view of a window.
class PrintJobTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void sheetsInChosenOrder();
    void picturesStayOffPaper();
    void headersLookLikeCells();
    void logosOfRepeatedRowsComeAgain();
    void rightToLeftSheets();
    void headingsOfFilteredListsAreWhole();
    void valueFarAway();
    void endOfThePrintedCells();
};

/// "C" once and "A" twice, which takes two pages, has a heading on each of them and a picture on the second.
void PrintJobTest::sheetsInChosenOrder()
{
    auto *const part = new Part; // its last window deletes it
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    for (const char *name : {"A", "B", "C"})
        doc->map()->addNewSheet(name);
    Sheet *const a = doc->map()->sheet(0);
    // Colour and value together: the value makes the page count, and the colour can be found in
    // the picture.
    const auto fill = [](Sheet *sheet, int row, const QColor &color) {
        Style style;
        style.setBackgroundColor(color);
        Cell(sheet, 1, row).setStyle(style);
        Cell(sheet, 1, row).setValue(Value("x"));
    };
    fill(a, 1, Qt::red);
    // Far enough down to fall on the second page.
    fill(a, 60, Qt::green);
    fill(doc->map()->sheet(2), 1, Qt::blue);
    PrintSettings centered = *doc->map()->sheet(2)->printSettings();
    // Puts the only row of "C" at half the height of the paper, where it is looked for below.
    centered.setCenterVertically(true);
    doc->map()->sheet(2)->setPrintSettings(centered);
    PrintSettings settings = *a->printSettings();
    // Row 1 comes again on the second page, so both pages of "A" must show red at the top.
    settings.setRepeatedRows({1, 1});
    // Only one column is filled, so it should stand in the middle and leave the left margin white.
    settings.setCenterHorizontally(true);
    // Otherwise the height of the header would move the cells down from the top margin.
    settings.setPrintHeaders(false);
    a->setPrintSettings(settings);
    auto *const picture = new VyMarkupShape;
    picture->setPosition(QPointF(0, a->rowPosition(60)));
    picture->setSize(QSizeF(20, 20));
    a->addShape(picture);

    VyMainWindow window(Factory::global());
    window.setPart(part);
    const QTemporaryDir folder;
    Pages job(static_cast<View *>(window.activeView()));
    // Nothing has been chosen yet, so only "A" counts.
    QCOMPARE(job.lastPage(), 2); // of the active sheet
    job.choose({"C", "A", "A"});
    // One page of "C" and twice the two of "A".
    QCOMPARE(job.lastPage(), 5);
    job.printer().setResolution(72);
    job.printer().setOutputFileName(folder.filePath("pages.pdf"));
    job.startPrinting();
    QVERIFY(QFile::exists(folder.filePath("pages.pdf")));
    // Printing counts the pages anew and must come to the same number.
    QCOMPARE(job.lastPage(), 5);

    const VyPageLayout &layout = settings.pageLayout();
    const double middle = layout.width / 2;
    const double top = layout.topMargin + 3;
    QCOMPARE(colorAt(job.picture(1), layout.leftMargin + 30, layout.height / 2), QColor(Qt::blue));
    for (int page = 2; page <= 5; ++page) {
        const QImage image = job.picture(page);
        // Left of the middle, but still within the one centred column.
        QCOMPARE(colorAt(image, middle - 20, top), QColor(Qt::red));
        QCOMPARE(colorAt(image, layout.leftMargin + 3, top), QColor(Qt::white));
        // Page 1 is "C"; 2 and 3 are the first copy of "A", 4 and 5 the second. The picture at row
        // 60 is on the second page of each copy, which has an odd number: 3 % 2 is 1 and 4 % 2 is
        // 0.
        QCOMPARE(job.pageShapes(page).size(), page % 2);
    }
}

void PrintJobTest::picturesStayOffPaper()
{
    auto *const part = new Part;
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    Sheet *const sheet = doc->map()->addNewSheet("A");
    Cell(sheet, 1, 1).setValue(Value("x"));
    // A frame with an image follows the setting for objects, the other two that for graphics.
    for (const char *drawing : {"<draw:frame xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0'><draw:image/></draw:frame>",
                                "<draw:rect xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0'/>",
                                "<draw:line xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0'/>"}) {
        QDomDocument markup;
        QVERIFY(markup.setContent(QByteArray(drawing), true));
        auto *const shape = new VyMarkupShape;
        shape->setMarkup(markup);
        // A level line has no height. It must be found all the same, which a plain test for
        // intersection would miss.
        shape->setSize(QSizeF(20, markup.documentElement().localName() == "line" ? 0 : 20));
        sheet->addShape(shape);
    }
    VyMainWindow window(Factory::global());
    window.setPart(part);
    // Makes a new job for each pair of settings and counts the shapes on its first page.
    const auto count = [&](bool objects, bool graphics) {
        PrintSettings settings = *sheet->printSettings();
        settings.setPrintObjects(objects);
        settings.setPrintGraphics(graphics);
        sheet->setPrintSettings(settings);
        return Pages(static_cast<View *>(window.activeView())).pageShapes(1).size();
    };
    QCOMPARE(count(true, true), 3);
    // Only the frame is gone; rectangle and line stay.
    QCOMPARE(count(false, true), 2);
    QCOMPARE(count(false, false), 0);
}

void PrintJobTest::headersLookLikeCells()
{
    auto *const part = new Part;
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    Sheet *const sheet = doc->map()->addNewSheet("A");
    Cell(sheet, 1, 1).setValue(Value("x"));
    sheet->headerFooter()->setHeadFootLine("", "HH", "", "", "", "");
    VyMainWindow window(Factory::global());
    window.setPart(part);
    const auto inkAbove = [&](int size) {
        // The header takes its font from the default style, so this alone should change its size.
        doc->map()->styleManager()->defaultStyle()->setFontSize(size);
        Pages job(static_cast<View *>(window.activeView()));
        job.printer().setResolution(72);
        // A strip across the middle of the paper that ends above the cells, so that only the
        // header leaves ink in it.
        const QImage header = job.picture(1).copy(200, 0, 200, int(sheet->printSettings()->pageLayout().topMargin) - 1);
        int ink = 0;
        for (int y = 0; y < header.height(); ++y) {
            for (int x = 0; x < header.width(); ++x)
                ink += header.pixel(x, y) != qRgb(255, 255, 255);
        }
        return ink;
    };
    // Twice the size covers about four times the area. Asking for more than twice leaves room for
    // rounding to pixels.
    QVERIFY(inkAbove(20) > 2 * inkAbove(10));
}

void PrintJobTest::logosOfRepeatedRowsComeAgain()
{
    auto *const part = new Part;
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    Sheet *const sheet = doc->map()->addNewSheet("A");
    Cell(sheet, 1, 70).setValue(Value("x"));
    PrintSettings settings = *sheet->printSettings();
    // Row 1 is not repeated, so row 2 stands at the very top of the second page.
    settings.setRepeatedRows({2, 3});
    sheet->setPrintSettings(settings);
    QDomDocument markup;
    QVERIFY(markup.setContent(QByteArray("<draw:rect xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0'/>"), true));
    auto *const logo = new VyMarkupShape;
    logo->setMarkup(markup);
    logo->setPosition(QPointF(50, sheet->rowPosition(2)));
    logo->setSize(QSizeF(20, 10));
    sheet->addShape(logo);

    VyMainWindow window(Factory::global());
    window.setPart(part);
    Pages job(static_cast<View *>(window.activeView()));
    job.printer().setResolution(72);
    // The first page has no filled cell, only the logo, and is counted for it.
    QCOMPARE(job.lastPage(), 2);
    const QImage second = job.picture(2);
    sheet->removeShape(logo);
    // The same job is used on, so the pages stay as counted and only the logo can make a
    // difference.
    const QImage without = job.picture(2);
    const VyPageLayout &layout = settings.pageLayout();
    // The logo is 20 by 10 at 50 points from the left; 2 more on each side make 24 by 14.
    const QRect place(QPoint(int(layout.leftMargin) + 48, int(layout.topMargin) - 2), QSize(24, 14));
    QVERIFY(second.copy(place) != without.copy(place));
    // Taken off the sheet, the shape is the test's to delete.
    delete logo;
}

/// They begin at the right margin, and shapes stand left of the cells that they follow, also those of repeated columns.
void PrintJobTest::rightToLeftSheets()
{
    auto *const part = new Part;
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    Sheet *const sheet = doc->map()->addNewSheet("A");
    sheet->setLayoutDirection(Qt::RightToLeft);
    Style red;
    red.setBackgroundColor(Qt::red);
    // Far enough apart for two pages next to each other.
    for (const int column : {1, 20}) {
        Cell(sheet, column, 1).setStyle(red);
        Cell(sheet, column, 1).setValue(Value("x"));
    }
    PrintSettings settings = *sheet->printSettings();
    // Column 1 thus stands at the right margin of both pages, its own on the first and a repeated
    // one on the second.
    settings.setRepeatedColumns({1, 2});
    sheet->setPrintSettings(settings);
    VyMainWindow window(Factory::global());
    window.setPart(part);
    Pages job(static_cast<View *>(window.activeView()));
    job.printer().setResolution(72);
    // Taken before the shape is added, to find by comparison where it is drawn.
    const QList<QImage> plain{job.picture(1), job.picture(2)};

    QDomDocument markup;
    QVERIFY(markup.setContent(QByteArray("<draw:rect xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0'/>"), true));
    auto *const shape = new VyMarkupShape;
    shape->setMarkup(markup);
    const double width = sheet->cellCoordinatesToDocument(QRect(1, 1, 1, 1)).width();
    // Five points into column 2, which is repeated, too, so the shape must be seen on both pages.
    shape->setPosition(QPointF(width + 5, 0));
    shape->setSize(QSizeF(20, 10));
    sheet->addShape(shape);
    const double right = settings.pageLayout().width - settings.pageLayout().rightMargin;
    const int top = int(settings.pageLayout().topMargin) + 3;
    for (int page = 1; page <= 2; ++page) {
        const QImage image = job.picture(page);
        // Near the right and the left end of column 1: it fills the whole width from the margin
        // inwards.
        QCOMPARE(colorAt(image, right - 3, top), QColor(Qt::red));
        QCOMPARE(colorAt(image, right - width + 3, top), QColor(Qt::red));
        QRegion changed;
        // One line of pixels is enough, as the shape begins at the top of the sheet and is 10
        // high.
        for (int x = 0; x < image.width(); ++x) {
            if (image.pixel(x, top) != plain[page - 1].pixel(x, top))
                changed += QRect(x, top, 1, 1);
        }
        QVERIFY(!changed.isEmpty());
        // In the document the shape reaches from `width` + 5 to `width` + 25; mirrored, its left
        // edge is `width` + 25 from the right margin. The 2 points on each side below allow for
        // its outline.
        const QRectF place(right - width - 25, 0, 20, 842);
        QVERIFY2(place.adjusted(-2, 0, 2, 0).contains(changed.boundingRect()), qPrintable(QString::number(changed.boundingRect().x())));
    }
}

void PrintJobTest::headingsOfFilteredListsAreWhole()
{
    auto *const part = new Part;
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    Sheet *const sheet = doc->map()->addNewSheet("A");
    Cell(sheet, 1, 1).setValue(Value("Category"));
    Cell(sheet, 2, 1).setValue(Value("Sum"));
    VyMainWindow window(Factory::global());
    window.setPart(part);
    // A new job each time, so that no view from before the change is used again.
    const auto picture = [&] { return Pages(static_cast<View *>(window.activeView())).picture(1); };
    const QImage plain = picture();
    Database list("list");
    list.setDisplayFilterButtons(true);
    // Row 1 with the headings belongs to the list, so a window would show the buttons there.
    list.setRange(Region(QRect(1, 1, 2, 5), sheet));
    sheet->cellStorage()->setDatabase(list.range(), list);
    QVERIFY(picture() == plain);
}

/// Millions of pages lie between, which nobody wants to have.
void PrintJobTest::valueFarAway()
{
    auto *const part = new Part; // its last window deletes it
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    Sheet *const sheet = doc->map()->addNewSheet("A");
    Cell(sheet, 1, 1).setValue(Value("a"));
    Style style;
    style.setBackgroundColor(Qt::green);
    Cell(sheet, 16001, 1048576).setStyle(style);
    Cell(sheet, 16001, 1048576).setValue(Value("b"));
    VyMainWindow window(Factory::global());
    window.setPart(part);
    Pages job(static_cast<View *>(window.activeView()));
    job.printer().setResolution(72);
    // One page for each of the two values and none for what lies between.
    QCOMPARE(job.lastPage(), 2);
    const VyPageLayout &layout = sheet->printSettings()->pageLayout();
    const QRect place(QPoint(), QPoint(int(layout.width - layout.rightMargin), int(layout.height - layout.bottomMargin)));
    const auto hasGreen = [&](const QImage &page) {
        for (int y = 0; y < place.bottom(); ++y) {
            for (int x = 0; x < place.right(); ++x) {
                if (page.pixelColor(x, y) == QColor(Qt::green))
                    return true;
            }
        }
        return false;
    };
    // Not only the number must be right: the second page has to be the one with the far cell.
    QVERIFY(!hasGreen(job.picture(1)));
    QVERIFY(hasGreen(job.picture(2)));
}

/// Frames of empty cells are printed, and all of a long text, but no colour of a whole column below the last cell.
void PrintJobTest::endOfThePrintedCells()
{
    auto *const part = new Part;
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    VyMainWindow window(Factory::global());
    // Each case gets a sheet of its own and chooses it by name, so that cases don't add to each
    // other's pages.
    const auto pagesOf = [&](const std::function<void(Sheet *)> &fill) {
        Sheet *const sheet = doc->map()->addNewSheet();
        fill(sheet);
        Pages job(static_cast<View *>(window.activeView()));
        job.choose({sheet->sheetName()});
        return job.lastPage();
    };
    // A job asks the view for its active sheet at once, so there must be one before the window
    // gets the part.
    doc->map()->addNewSheet();
    window.setPart(part);
    Style framed, coloured;
    framed.setBottomBorderPen(QPen(Qt::black, 1));
    coloured.setBackgroundColor(Qt::red);
    QCOMPARE(pagesOf([](Sheet *) { }), 0);
    QCOMPARE(pagesOf([&](Sheet *sheet) { Cell(sheet, 2, 70).setStyle(framed); }), 1); // the first page is empty
    QCOMPARE(pagesOf([&](Sheet *sheet) {
                 Cell(sheet, 1, 1).setValue(Value("x"));
                 Cell(sheet, 2, 70).setStyle(framed);
             }),
             2);
    // Of four pages, the one at the top left is empty. "task" fills the one below it and "week"
    // the one beside it. The fourth has only a condition, which holds and colours its cell, and so
    // it counts.
    QCOMPARE(pagesOf([&](Sheet *sheet) {
                 Cell(sheet, 1, 70).setValue(Value("task"));
                 Cell(sheet, 12, 1).setValue(Value("week"));
                 auto *const busy = new CustomStyle("Busy", doc->map()->styleManager()->defaultStyle());
                 busy->setBackgroundColor(Qt::red);
                 doc->map()->styleManager()->insertStyle(busy);
                 Conditions conditions;
                 conditions.setConditionList({{Value("TRUE()"), Value(), "Busy", Conditional::IsTrueFormula, "A1"}});
                 Cell(sheet, 12, 70).setConditions(conditions);
             }),
             3);
    // One cell, but its text runs on over the empty ones beside it to a further page.
    QVERIFY(pagesOf([](Sheet *sheet) { Cell(sheet, 1, 1).setValue(Value(QString(200, 'w'))); }) > 1);
    // Colour without any value makes no page at all.
    QCOMPARE(pagesOf([&](Sheet *sheet) { sheet->cellStorage()->setStyle(Region(QRect(1, 1, 1, lastRow), sheet), coloured); }), 0);

    // A lone frame at row 70 makes a page, but frames that run on below the last value do not.
    QCOMPARE(pagesOf([&](Sheet *sheet) {
                 Cell(sheet, 1, 1).setValue(Value("x"));
                 sheet->cellStorage()->setStyle(Region(QRect(1, 1, 3, 500), sheet), framed); // for entries of later years
             }),
             1);

    Sheet *const sheet = doc->map()->addNewSheet("list");
    Cell(sheet, 1, 1).setValue(Value("x"));
    sheet->cellStorage()->setStyle(Region(QRect(1, 1, 1, lastRow), sheet), coloured);
    Pages job(static_cast<View *>(window.activeView()));
    job.printer().setResolution(72);
    job.choose({"list"});
    const VyPageLayout &layout = sheet->printSettings()->pageLayout();
    const QImage page = job.picture(1);
    // The first row has the value and keeps its colour; 100 points further down the same colour of
    // the column must be gone.
    QCOMPARE(colorAt(page, layout.leftMargin + 30, layout.topMargin + 2), QColor(Qt::red));
    QCOMPARE(colorAt(page, layout.leftMargin + 30, layout.topMargin + 100), QColor(Qt::white));
}

// Makes the application object that the windows need before the tests run.
QTEST_MAIN(PrintJobTest)
#include "PrintJobTest.moc"
