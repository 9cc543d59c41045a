// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Project.h"

#include <QtTest>

using namespace Quarn;

namespace
{
// Tests how objects are ordered, numbered, nested and deleted, how project ids are kept, and what
// the message handler records. Each test builds its own project or handler, so none depends on
// another. The sorting test runs once per row of sorts_data(), and ids() joins the one-letter ids
// of a list into a string to compare with that row.
QString ids(const CoreAttributesList &list)
{
    QString text;
    for (const CoreAttributes *object : list)
        text += object->getId();
    return text;
}
}

/// Trees of objects, their numbers and their order.
class ListsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void sorts_data()
    {
        QTest::addColumn<int>("criterion");
        QTest::addColumn<QString>("order");

        // b with its children d and c, then a; a is the most urgent
        QTest::newRow("as made") << int(CoreAttributesList::SequenceUp) << "bdca";
        QTest::newRow("backwards") << int(CoreAttributesList::SequenceDown) << "acdb";
        // The starts are 1 to 4 for a, b, c and d, so a comes before b, and below b its child c
        // before d.
        QTest::newRow("tree, siblings by start") << int(CoreAttributesList::TreeMode) << "abcd";
        QTest::newRow("names") << int(CoreAttributesList::NameUp) << "abcd";
        QTest::newRow("full names run the other way") << int(CoreAttributesList::FullNameUp) << "dcba";
        QTest::newRow("urgency, ALAP first") << int(CoreAttributesList::PrioDown) << "acbd";
        QTest::newRow("late first") << int(CoreAttributesList::StartDown) << "dcba";
    }
    void sorts()
    {
        QFETCH(int, criterion);
        QFETCH(QString, order);
        Project project;
        auto *b = new Task(&project, "b", "b");
        auto *d = new Task(&project, "d", "d", b);
        auto *c = new Task(&project, "c", "c", b);
        auto *a = new Task(&project, "a", "a");
        a->setPriority(1);
        c->setScheduling(Task::ALAP);
        Time start = 0;
        for (Task *task : {a, b, c, d})
            task->setStart(0, ++start);

        TaskList tasks = project.getTaskList();
        // The hierarchy numbers follow the order of making, not the sorting below: b is 1, its
        // first child d is 1.1 and a is 2.
        tasks.createIndex(true);
        tasks.setSorting(criterion, 0);
        tasks.sort();
        QCOMPARE(ids(tasks), order);
        QCOMPARE(d->getHierarchNo(), QStringLiteral("1.1"));
        QCOMPARE(a->getHierarchNo(), QStringLiteral("2"));
        // This numbers the sorted order, counted from 1, so the last of the four letters stands at
        // 4.
        tasks.createIndex(false);
        QCOMPARE(tasks.getIndex(order.right(1)), 4);
    }

    void deletesWhatIsBelow()
    {
        Project project;
        auto *top = new Task(&project, "a", "a");
        // The inner task is made first, as an argument, which gives the chain a, c, b.
        auto *child = new Task(&project, "b", "b", new Task(&project, "c", "c", top));
        QVERIFY(child->isDescendantOf(top) && top->isParentOf(child) && !top->isParentOf(top));
        QCOMPARE(child->getFullId(), QStringLiteral("a.c.b"));
        QCOMPARE(project.getTaskList().maxDepth(), 3);
        // Deleting the middle one takes b with it and leaves a without children.
        delete project.getTask("c");
        QCOMPARE(project.taskCount(), 1);
        QVERIFY(!project.getTask("b") && top->isLeaf());
    }

    void givesLettersToIds()
    {
        Project project;
        QCOMPARE(project.getIdIndex("0"), QStringLiteral("?"));
        for (int i = 0; i <= 650; ++i)
            QVERIFY(project.addId(QString::number(i), i == 3));
        // A known id is refused even when it is to become the current one, which stays 3.
        QVERIFY(!project.addId("7", true));
        QCOMPARE(project.getCurrentId(), QStringLiteral("3"));
        const QMap<int, QString> codes{{0, "A"}, {24, "Y"}, {25, "A"}, {26, "B"}, {650, "BA"}};
        for (auto code = codes.begin(); code != codes.end(); ++code)
            QCOMPARE(project.getIdIndex(QString::number(code.key())), code.value());
    }

    void countsMessages()
    {
        QuarnMessageHandler handler;
        QStringList heard;
        connect(&handler, &QuarnMessageHandler::message, this,
                [&](int type, const QString &text) { heard << QString::number(type) + text; });
        handler.reportError("a", nullptr);
        handler.reportError("b", nullptr);
        handler.reportWarning("c", nullptr);
        // A fatal text raises no message() and isn't recorded, so two errors remain, and the
        // warning is third, at position 2.
        handler.reportFatal("d", QString(), -1);
        QCOMPARE(heard, QStringList({"3a", "3b", "2c"}));
        QCOMPARE(handler.errorCount(), 2);
        QCOMPARE(handler.positions(QuarnMessageHandler::Warning), QList<int>{2});
    }
};

QTEST_GUILESS_MAIN(ListsTest)
#include "ListsTest.moc"
