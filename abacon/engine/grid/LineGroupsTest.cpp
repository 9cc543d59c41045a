// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LineGroups.h"

#include <QTest>

using namespace Orvanta::Abacon;

class LineGroupsTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void change_data();
    void change();
};

void LineGroupsTest::change_data()
{
    QTest::addColumn<int>("position");
    QTest::addColumn<int>("count"); // removed when negative
    QTest::addColumn<QString>("groups");

    // The groups are 3-10 and, inside it, 5-6.
    QTest::newRow("insert above") << 1 << 2 << "5-12 7-8";
    QTest::newRow("insert at the start of the folded one") << 5 << 2 << "3-12 5-8";
    QTest::newRow("insert inside both") << 6 << 1 << "3-11 5-7";
    QTest::newRow("insert behind the inner one") << 7 << 1 << "3-11 5-6";
    QTest::newRow("remove above") << 1 << -2 << "1-8 3-4";
    QTest::newRow("remove the inner one") << 5 << -2 << "3-8";
    QTest::newRow("remove across the end") << 6 << -20 << "3-5 5-5";
    QTest::newRow("remove all") << 1 << -20 << "";
}

void LineGroupsTest::change()
{
    QFETCH(int, position);
    QFETCH(int, count);
    LineGroups groups;
    groups.add({3, 10, true});
    groups.add({5, 6, false});
    if (count > 0)
        groups.insertLines(position, count);
    else
        groups.removeLines(position, -count);

    QStringList texts;
    for (const LineGroup &group : groups.groups())
        texts.append(QString("%1-%2").arg(group.first).arg(group.last));
    QTEST(texts.join(' '), "groups");
}

QTEST_APPLESS_MAIN(LineGroupsTest)
#include "LineGroupsTest.moc"
