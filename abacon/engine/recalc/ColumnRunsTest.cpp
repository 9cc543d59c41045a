// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ColumnRuns.h"

#include <QRandomGenerator>
#include <QtTest>

#include <set>

using namespace Orvanta::Abacon;

class ColumnRunsTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void edits();
};

/// The same as with a set of single rows.
void ColumnRunsTest::edits()
{
    QRandomGenerator random(1);
    ColumnRuns runs;
    std::set<int> rows;
    for (int i = 0; i < 5000; ++i) {
        const int first = 990 + random.bounded(90); // where two blocks meet
        const ColumnRun run(nullptr, 3, first, first + random.bounded(i % 2 ? 3 : (i % 100 ? 30 : 3000)));
        std::set<int> added;
        if (random.bounded(5) < 3) {
            runs.insert(run, [&](const ColumnRun &part) { part.forEachCell([&](const Cell &cell) { QVERIFY(added.insert(cell.row()).second); }); });
            for (int row = run.first; row <= run.last; ++row)
                QCOMPARE(added.count(row) == 1, rows.insert(row).second);
        } else {
            runs.remove(run);
            rows.erase(rows.lower_bound(run.first), rows.upper_bound(run.last));
        }
        std::set<int> found;
        int last = -1;
        runs.forEach([&](const ColumnRun &part) {
            QVERIFY(part.first > last + 1 && part.first <= part.last);
            last = part.last;
            part.forEachCell([&](const Cell &cell) { found.insert(cell.row()); });
        });
        QCOMPARE(found, rows);
        QCOMPARE(runs.isEmpty(), rows.empty());
        const auto next = rows.lower_bound(run.first);
        QCOMPARE(runs.intersects(run.range()), next != rows.end() && *next <= run.last);
    }
}

QTEST_GUILESS_MAIN(ColumnRunsTest)
#include "ColumnRunsTest.moc"
