// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "CellStorage.h"
#include "HeaderFooter.h"
#include "Limits.h"
#include "Map.h"
#include "PrintSettings.h"
#include "Region.h"
#include "RowColumnFormat.h"
#include "RowFormatStorage.h"
#include "Sheet.h"
#include "SheetPrint.h"
#include "Validity.h"
#include "Value.h"

#include <VyAsk.h>

#include <QtTest>

using namespace Orvanta::Abacon;

class SheetPrintTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void initTestCase();
    void pagesCoverTheRange_data();
    void pagesCoverTheRange();
    void barelyTooWide();
    void onlyWhatIsSeen();
    void wholeLinesOfOtherPrograms();
    void limitedSheetsShowTheirPages();
    void pageBordersFollowChanges();
    void headings();

private:
    PrintSettings m_page; // room for 500 x 400 points
};

void SheetPrintTest::initTestCase()
{
    VyPageLayout layout;
    layout.format = VyPageFormat::Custom;
    layout.width = 520;
    layout.height = 420;
    layout.leftMargin = layout.rightMargin = layout.topMargin = layout.bottomMargin = 10;
    m_page.setPageLayout(layout);
}

void SheetPrintTest::pagesCoverTheRange_data()
{
    QTest::addColumn<QString>("range");
    QTest::addColumn<QSize>("limits");
    QTest::addColumn<int>("breakBefore");
    QTest::addColumn<int>("repeatedRow");
    QTest::addColumn<int>("pages");
    QTest::addColumn<double>("zoom");

    const QSize none(-1, -1);
    // Columns are 60 points wide, rows 20 high: 8 columns and 20 rows fit.
    QTest::newRow("not from A1") << "C3:L42" << none << 0 << 0 << 4 << 1.0;
    QTest::newRow("manual break") << "C3:F40" << none << 10 << 0 << 3 << 1.0;
    QTest::newRow("repeated row") << "A1:F39" << none << 0 << 1 << 2 << 1.0;
    QTest::newRow("repeated row, full") << "A1:F40" << none << 0 << 1 << 3 << 1.0;
    QTest::newRow("one page across") << "A1:P20" << QSize(1, 0) << 0 << 0 << 1 << 0.52;
    QTest::newRow("both limits") << "A1:P80" << QSize(1, 1) << 0 << 0 << 1 << 0.25;
    QTest::newRow("more breaks than pages") << "A1:P40" << QSize(1, 1) << 10 << 0 << 1 << 0.5;
    QTest::newRow("breaks that the limits leave room for") << "A1:H80" << QSize(0, 3) << 10 << 0 << 3 << 0.55;
    QTest::newRow("all together") << "C3:L40" << QSize(1, 0) << 10 << 3 << 3 << 0.83;
    QTest::newRow("one column too wide") << "M1:N20" << none << 0 << 0 << 2 << 1.0;
}

void SheetPrintTest::pagesCoverTheRange()
{
    QFETCH(QString, range);
    QFETCH(QSize, limits);
    QFETCH(int, breakBefore);
    QFETCH(int, repeatedRow);

    Map map;
    map.setDefaultColumnWidth(60);
    map.setDefaultRowHeight(20);
    Sheet *const sheet = map.addNewSheet();
    if (breakBefore)
        sheet->rowFormats()->setPageBreak(breakBefore, breakBefore, true);
    if (range.startsWith('M'))
        sheet->nonDefaultColumnFormat(13)->setWidth(900);

    PrintSettings settings = m_page;
    settings.setPrintRegion(Region(range));
    settings.setPageLimits(limits);
    settings.setRepeatedRows({repeatedRow, repeatedRow});
    SheetPrint *const print = sheet->print();
    print->setSettings(settings, true);
    QTEST(print->pageCount(), "pages");
    QTEST(print->settings()->zoom(), "zoom");

    QRegion printed;
    int cells = 0;
    for (int page = 1; page <= print->pageCount(); ++page) {
        const QRect area = print->cellRange(page);
        printed += area;
        cells += area.width() * area.height();
    }
    const QRect expected = Region(range).firstRange();
    QCOMPARE(printed, QRegion(expected));
    QCOMPARE(cells, expected.width() * expected.height()); // none twice
    QCOMPARE(print->cellRange(0), QRect());
    QCOMPARE(print->cellRange(print->pageCount() + 1), QRect());
}

/// Letters, and so columns, are a little narrower in the program that a sheet comes from.
void SheetPrintTest::barelyTooWide()
{
    for (const auto &[width, pages] : {std::pair(62.6, 1), std::pair(63.0, 2)}) { // 500.8 and 504 points
        Map map;
        map.setDefaultColumnWidth(width);
        Sheet *const sheet = map.addNewSheet();
        PrintSettings settings = m_page;
        settings.setPrintRegion(Region("A1:H1"));
        sheet->print()->setSettings(settings, true);
        QCOMPARE(sheet->print()->pageCount(), pages);
    }
}

/// A rule for a whole column is nothing to print.
void SheetPrintTest::onlyWhatIsSeen()
{
    Map map;
    Sheet *const sheet = map.addNewSheet();
    Validity rule;
    rule.setRestriction(Validity::Integer);
    sheet->cellStorage()->setValidity(Region(QRect(2, 1, 1, lastRow), sheet), rule);
    sheet->print()->setSettings(m_page, true);
    QCOMPARE(sheet->print()->pageCount(), 0);
    Cell(sheet, 1, 3).parseUserInput("seen");
    sheet->print()->setSettings(m_page, true);
    QCOMPARE(sheet->print()->pageCount(), 1);
}

void SheetPrintTest::wholeLinesOfOtherPrograms()
{
    Map map;
    Sheet *const sheet = map.addNewSheet("Sheet1");
    Cell(sheet, 1, 1).setValue(Value("x"));
    for (const QRect &range : {QRect(1, 1, 1024, 40), QRect(1, 1, 256, 20), QRect(1, 1, 16384, 20), QRect(1, 1, 3, 65536)}) {
        PrintSettings settings = m_page;
        settings.setPrintRegion(Region(range, sheet));
        sheet->print()->setSettings(settings, true);
        QVERIFY2(sheet->print()->pageCount() <= 3, qPrintable(QString::number(range.width())));
    }
}

/// Files say how many pages there may be, but their cells come later.
void SheetPrintTest::limitedSheetsShowTheirPages()
{
    Map map;
    Sheet *const sheet = map.addNewSheet("Sheet1");
    PrintSettings settings = m_page;
    settings.setPageLimits(QSize(1, 0));
    sheet->setPrintSettings(settings);
    Cell(sheet, 20, 1).setValue(Value("x"));
    sheet->print()->updateHorizontalPageParameters(1);
    for (int column = 2; column <= 20; ++column)
        QVERIFY(!sheet->print()->isColumnOnNewPage(column));
    Cell(sheet, 25, 1).setValue(Value("typed"));
    map.flushDamages();
    for (int column = 2; column <= 25; ++column)
        QVERIFY(!sheet->print()->isColumnOnNewPage(column));
}

void SheetPrintTest::pageBordersFollowChanges()
{
    Map map;
    map.setDefaultColumnWidth(60);
    Sheet *const sheet = map.addNewSheet();
    SheetPrint *const print = sheet->print();
    print->setSettings(m_page);
    QVERIFY(print->isColumnOnNewPage(9));
    QVERIFY(print->isColumnOnNewPage(17));
    sheet->nonDefaultColumnFormat(9)->setWidth(20); // now fits on the first page
    QVERIFY(!print->isColumnOnNewPage(9));
    QVERIFY(print->isColumnOnNewPage(10));
    sheet->nonDefaultColumnFormat(5)->setHidden(true);
    QVERIFY(print->isColumnOnNewPage(11));
}

void SheetPrintTest::headings()
{
    Map map;
    Sheet *const sheet = map.addNewSheet("Data");
    HeaderFooter *const heading = sheet->headerFooter();
    Cell(sheet, 1, 1).parseUserInput("x");
    sheet->print()->setSettings(m_page, true);
    heading->setHeadFootLine("<sheet>", "Page <page> of <pages>, <PAGE>", "", "", "", "");
    QCOMPARE(heading->headMid(3, "Data"), QString("Page 3 of 1, <PAGE>"));
    QCOMPARE(heading->headMid(3, "Data", 7), QString("Page 3 of 7, <PAGE>"));
    QCOMPARE(heading->headLeft(1, "<sheet>"), QString("<sheet>"));
    QCOMPARE(heading->delocalizeHeadFootLine(heading->localizeHeadFootLine(heading->headMid())), heading->headMid());

    QStringList messages;
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        messages << question.text;
        return VyAsk::Answer{VyAsk::Ok, QString()};
    });
    sheet->setProtected("x");
    heading->setHeadFootLine("a", "b", "c", "d", "e", "f");
    VyAsk::setHandler({});
    QCOMPARE(messages, QStringList("You cannot change a protected sheet"));
    QCOMPARE(heading->headLeft(), QString("<sheet>"));
}

QTEST_MAIN(SheetPrintTest)
#include "SheetPrintTest.moc"
