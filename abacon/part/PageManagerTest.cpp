// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageManager.h"

#include <Cell.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Value.h>

#include <QTest>

using namespace Orvanta::Abacon;

namespace
{
/// Pages of 100 × 50 points, but for the third, which is larger.
class Pages : public PageManager
{
public:
    using PageManager::PageManager;
    // Answers for pages that don't exist yet too, because the layout asks for the size of the next
    // page before it is inserted.
    QSizeF size(int page) const override { return page == 3 ? QSizeF(200, 50) : QSizeF(100, 50); }

    QStringList calls;
    // Null unless a test sets it, and then equal to no page, so that all are printed.
    QRect unwanted;

protected:
    // Assigns instead of appending: the record starts anew with each layout.
    void clearPages() override { calls = QStringList("clear"); }
    bool pageNeedsPrinting(const QRect &cells) const override { return cells != unwanted; }
    void insertPage(int page) override { calls.append(QString("insert %1").arg(page)); }
    void preparePage(int page) override { calls.append(QString("prepare %1").arg(page)); }
};
}

/// On columns of 50 points and rows of 25.
class PageManagerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test runs init() and cleanup() around each test function and each of its data rows, so no
    // test sees the sheet of another.
    void init();
    void cleanup() { delete m_map; }
    void pagesFollowTheOrder_data();
    void pagesFollowTheOrder();
    void unwantedPagesTakeNoNumber();
    void nothingToPrint();

private:
    static QVector<QRect> cells(const PageManager &pages);
    PrintSettings settings(const QString &region, PrintSettings::PageOrder order) const;

    Map *m_map = nullptr;
    Sheet *m_sheet = nullptr;
};

void PageManagerTest::init()
{
    m_map = new Map;
    m_sheet = m_map->addNewSheet("Sheet1");
    for (int column = 1; column <= 6; ++column)
        m_sheet->nonDefaultColumnFormat(column)->setWidth(50);
    // Two of these rows fill the 50 points of a page exactly, just as two columns fill 100.
    m_sheet->rowFormats()->setRowHeight(1, 10, 25);
    // E4 is the only cell with content and so sets where the used area ends.
    Cell(m_sheet, 5, 4).setValue(Value(1));
}

QVector<QRect> PageManagerTest::cells(const PageManager &pages)
{
    QVector<QRect> cells;
    for (int page = 1; page <= pages.pageCount(); ++page)
        cells.append(pages.cellRange(page));
    return cells;
}

PrintSettings PageManagerTest::settings(const QString &region, PrintSettings::PageOrder order) const
{
    // A copy, so the settings of the sheet stay as they are and differ from what the tests pass.
    PrintSettings settings = *m_sheet->printSettings();
    settings.setPrintRegion(Region(region, m_map, m_sheet));
    settings.setPageOrder(order);
    return settings;
}

void PageManagerTest::pagesFollowTheOrder_data()
{
    QTest::addColumn<QString>("region");
    QTest::addColumn<int>("order");
    QTest::addColumn<QVector<QRect>>("pages");
    // Rectangles are column, row, width and height. Page 3 has room for four columns, but only E
    // is left in its band.
    QTest::newRow("across") << "A1:E4" << int(PrintSettings::LeftToRight)
                            << QVector<QRect>{{1, 1, 2, 2}, {3, 1, 2, 2}, {5, 1, 1, 2}, {1, 3, 2, 2}, {3, 3, 2, 2}, {5, 3, 1, 2}};
    // Page 3 starts the second band and is 200 wide, so the band takes C to E, 150 points. Page 4
    // is only 100 wide but keeps the columns of its band.
    QTest::newRow("down") << "A1:E4" << int(PrintSettings::TopToBottom)
                          << QVector<QRect>{{1, 1, 2, 2}, {1, 3, 2, 2}, {3, 1, 3, 2}, {3, 3, 3, 2}};
    QTest::newRow("one column") << "B1:B4" << int(PrintSettings::LeftToRight) << QVector<QRect>{{2, 1, 1, 2}, {2, 3, 1, 2}};
    // Each range starts a page of its own, even where both might share one.
    QTest::newRow("two ranges") << "A1:B2;D1:E2" << int(PrintSettings::LeftToRight) << QVector<QRect>{{1, 1, 2, 2}, {4, 1, 2, 2}};
    // The region is cut to D4:E4 by the used area, which leaves one page of two columns and one
    // row.
    QTest::newRow("used cells only") << "D4:Z99" << int(PrintSettings::LeftToRight) << QVector<QRect>{{4, 4, 2, 1}};
}

void PageManagerTest::pagesFollowTheOrder()
{
    QFETCH(QString, region);
    QFETCH(int, order);
    Pages pages(m_sheet);
    // The constructor alone lays out nothing.
    QCOMPARE(pages.pageCount(), 0);
    pages.setPrintSettings(settings(region, PrintSettings::PageOrder(order)));
    QTEST(cells(pages), "pages");
    // Numbers just outside the valid ones, before the first page and after the last, must give
    // null.
    QVERIFY(pages.cellRange(0).isNull());
    QVERIFY(pages.cellRange(pages.pageCount() + 1).isNull());
}

void PageManagerTest::unwantedPagesTakeNoNumber()
{
    Pages pages(m_sheet);
    // These are C1:D2, the second piece of the band.
    pages.unwanted = QRect(3, 1, 2, 2);
    const PrintSettings wanted = settings("A1:E2", PrintSettings::LeftToRight);
    pages.setPrintSettings(wanted);
    QCOMPARE(cells(pages), (QVector<QRect>{{1, 1, 2, 2}, {5, 1, 1, 2}}));
    // Page 2 is prepared once, though both C1:D2 and E1:E2 are measured against it. There is no
    // third preparation, as the range ends with the second page.
    QCOMPARE(pages.calls, (QStringList{"clear", "prepare 1", "insert 1", "prepare 2", "insert 2"}));

    pages.calls.clear();
    pages.setPrintSettings(wanted);
    // Equal settings must not even clear the pages.
    QVERIFY(pages.calls.isEmpty());
    pages.setPrintSettings(wanted, true);
    // The same five calls as in the first layout, this time only because it was forced.
    QCOMPARE(pages.calls.count(), 5);
}

void PageManagerTest::nothingToPrint()
{
    Pages pages(m_sheet);
    // This region lies wholly beyond E4, so nothing of it remains to be laid out, yet the first
    // page is still prepared.
    pages.setPrintSettings(settings("X100:Z200", PrintSettings::LeftToRight));
    QCOMPARE(pages.pageCount(), 0);
    QCOMPARE(pages.calls, (QStringList{"clear", "prepare 1"}));
}

// Supplies main(). The moc file is included below because the class with Q_OBJECT is defined in
// this source file.
QTEST_MAIN(PageManagerTest)
#include "PageManagerTest.moc"
