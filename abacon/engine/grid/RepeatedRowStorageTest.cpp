// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RepeatedRowStorage.h"

#include <QRect>
#include <QTest>

#include <functional>

using namespace Orvanta::Abacon;

using Change = std::function<void(RepeatedRowStorage &)>;
// Applies one change to a storage whose rows 5 to 10 form a group and compares the groups of the
// first twelve rows, written as text. Changes are passed as functions, so that a single test body
// serves for all the table's rows.
Q_DECLARE_METATYPE(Change)

class RepeatedRowStorageTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void groups_data();
    void groups();
};

namespace
{
/// The groups of the first twelve rows, such as "1-4 5 6-12".
QString groupsOf(const RepeatedRowStorage &storage)
{
    QStringList groups;
    for (int row = 1; row <= 12; row += storage.rowRepeat(row)) {
        const int last = row + storage.rowRepeat(row) - 1;
        for (int inside = row; inside <= last; ++inside) {
            // Each row inside must name the same first row and size as the group's first row does.
            if (storage.firstIdenticalRow(inside) != row || storage.rowRepeat(inside) != last - row + 1)
                return QString("row %1 disagrees").arg(inside);
        }
        groups << (last > row ? QString("%1-%2").arg(row).arg(last) : QString::number(row));
    }
    return groups.join(' ');
}
}

void RepeatedRowStorageTest::groups_data()
{
    QTest::addColumn<Change>("change");
    QTest::addColumn<QString>("after");

    QTest::newRow("as told") << Change([](RepeatedRowStorage &) { }) << "1 2 3 4 5-10 11 12";
    QTest::newRow("one row changed") << Change([](RepeatedRowStorage &s) { s.setRowRepeat(6, 1); }) << "1 2 3 4 5 6 7-10 11 12";
    QTest::newRow("overlapping group") << Change([](RepeatedRowStorage &s) { s.setRowRepeat(3, 4); }) << "1 2 3-6 7-10 11 12";
    QTest::newRow("split") << Change([](RepeatedRowStorage &s) { s.splitRowRepeat(7); }) << "1 2 3 4 5-6 7-10 11 12";
    QTest::newRow("split where a group begins") << Change([](RepeatedRowStorage &s) { s.splitRowRepeat(5); }) << "1 2 3 4 5-10 11 12";
    // The new rows 7 and 8 part the old group, whose rows 7 to 10 are now 9 to 12.
    QTest::newRow("rows inserted inside") << Change([](RepeatedRowStorage &s) { s.insertRows(7, 2); }) << "1 2 3 4 5-6 7-8 9-12";
    // Rows 9 and 10 move up to 7 and 8, but do not join 5 and 6 again.
    QTest::newRow("rows removed inside") << Change([](RepeatedRowStorage &s) { s.removeRows(7, 2); }) << "1 2 3 4 5-6 7-8 9 10 11 12";
    QTest::newRow("cells moved aside") << Change([](RepeatedRowStorage &s) { s.insertShiftRight(QRect(2, 6, 1, 2)); }) << "1 2 3 4 5 6-7 8-10 11 12";
    // Moving whole rows would give 6-7 and 8-12. Only one column moves, so rows 11 and 12, not in
    // the group before, stay single.
    QTest::newRow("cells moved down") << Change([](RepeatedRowStorage &s) { s.insertRows({{6, 7}}, {2, 2}); }) << "1 2 3 4 5 6-7 8-10 11 12";
    // The moved cells would group rows 6 to 8, and the old group holds all three, so they stay
    // together; 9 and 10 come apart.
    QTest::newRow("cells moved up") << Change([](RepeatedRowStorage &s) { s.removeRows({{6, 7}}, {2, 2}); }) << "1 2 3 4 5 6-8 9 10 11 12";
}

void RepeatedRowStorageTest::groups()
{
    QFETCH(Change, change);
    QFETCH(QString, after);
    RepeatedRowStorage storage;
    storage.setRowRepeat(5, 6);
    change(storage);
    QCOMPARE(groupsOf(storage), after);
}

QTEST_GUILESS_MAIN(RepeatedRowStorageTest)
#include "RepeatedRowStorageTest.moc"
