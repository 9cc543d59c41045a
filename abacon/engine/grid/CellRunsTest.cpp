// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellRuns.h"

#include <QtTest>

using namespace Orvanta::Abacon;

class CellRunsTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void walks_data();
    void walks();
};

void CellRunsTest::walks_data()
{
    QTest::addColumn<bool>("alongRows");
    QTest::addColumn<bool>("backwards");

    QTest::newRow("rows") << true << false;
    QTest::newRow("rows backwards") << true << true;
    QTest::newRow("columns") << false << false;
    QTest::newRow("columns backwards") << false << true;
}

void CellRunsTest::walks()
{
    QFETCH(bool, alongRows);
    QFETCH(bool, backwards);
    CellRuns runs;
    constexpr int size = 20;
    for (int i = 0; i < size * size; ++i) {
        const int place = backwards ? size * size - 1 - i : i;
        const QPoint cell(place % size + 1, place / size + 1);
        runs.add(alongRows ? cell : QPoint(cell.y(), cell.x()));
        runs.add(alongRows ? cell : QPoint(cell.y(), cell.x()));
    }
    runs.add(QPoint(100, 100));
    QCOMPARE(runs.rects(), (std::vector<QRect>{QRect(1, 1, size, size), QRect(100, 100, 1, 1)}));
}

QTEST_GUILESS_MAIN(CellRunsTest)
#include "CellRunsTest.moc"
