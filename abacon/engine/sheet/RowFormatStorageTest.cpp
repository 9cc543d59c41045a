// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Limits.h"
#include "Map.h"
#include "RowFormatStorage.h"
#include "Sheet.h"

#include <QtTest>

#include <cmath>

using namespace Orvanta::Abacon;

class RowFormatStorageTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void positions();
    void runs();
    void insertedRowsAreVisible();
};

/// Every visible row is found at its top, just below it and just above the next.
void RowFormatStorageTest::positions()
{
    Map map;
    Sheet *const sheet = map.addNewSheet();
    RowFormatStorage *const rows = sheet->rowFormats();
    map.setDefaultRowHeight(12.83);
    for (int row = 1; row < 400; row += 3)
        rows->setRowHeight(row, row, 10 + row / 7.0);
    rows->setHidden(50, 70, true);
    rows->setFiltered(65, 80, true);

    for (int row = 1; row < 500; ++row) {
        const double top = sheet->rowPosition(row);
        const double height = rows->visibleHeight(row);
        QCOMPARE(height == 0, row >= 50 && row <= 80);
        double foundTop = -1;
        if (height == 0) {
            QCOMPARE(rows->rowForPosition(top), 81);
            continue;
        }
        QCOMPARE(rows->rowForPosition(top, &foundTop), row);
        QCOMPARE(foundTop, top);
        QCOMPARE(rows->rowForPosition(std::nextafter(sheet->rowPosition(row + 1), 0)), row);
    }
    QCOMPARE(rows->rowForPosition(1e12), lastRow);
    QCOMPARE(sheet->rowPosition(2000000), rows->totalVisibleRowHeight(1, lastRow));
}

void RowFormatStorageTest::runs()
{
    Map map;
    map.setDefaultRowHeight(14);
    RowFormatStorage *const rows = map.addNewSheet()->rowFormats();
    QCOMPARE(rows->lastNonDefaultRow(), 1);
    rows->setRowHeight(3, 5, 30);
    rows->setRowHeight(6, 6, 30);
    rows->setRowHeight(20, 20, std::nan(""));
    rows->setHidden(5, 9, true);

    int last;
    int first;
    QCOMPARE(rows->rowHeight(4, &last, &first), 30.0);
    QCOMPARE(qMakePair(first, last), qMakePair(3, 6));
    QCOMPARE(rows->visibleHeight(4, &last, &first), 30.0);
    QCOMPARE(qMakePair(first, last), qMakePair(3, 4));
    QVERIFY(rows->isDefaultRow(100, &last, &first));
    QCOMPARE(qMakePair(first, last), qMakePair(10, lastRow));
    QCOMPARE(rows->lastNonDefaultRow(), 9);
}

void RowFormatStorageTest::insertedRowsAreVisible()
{
    Map map;
    map.setDefaultRowHeight(14);
    RowFormatStorage *const rows = map.addNewSheet()->rowFormats();
    rows->setRowHeight(4, 4, 40);
    rows->setFiltered(4, 4, true);
    rows->insertRows(5, 2);
    QCOMPARE(rows->visibleHeight(6), 40.0);
    rows->removeRows(4, 1);
    QCOMPARE(rows->visibleHeight(5), 40.0);
    QCOMPARE(rows->visibleHeight(6), 14.0);

    rows->setRowHeight(1, 9, 12); // lists of other programs have rows of their own height
    rows->insertRows(1);
    QCOMPARE(rows->visibleHeight(1), 12.0);
}

QTEST_MAIN(RowFormatStorageTest)
#include "RowFormatStorageTest.moc"
