// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Account.h"
#include "ConfigBase.h"
#include "PlanCheck.h"
#include "RandomPlan.h"

#include <QtTest>

using namespace Mondrel;

class ProjectTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void startsWithWorkingHours()
    {
        ConfigBase config;
        Project project(&config);
        QCOMPARE(project.constraintStartTime(), DateTime(QDate::currentDate().startOfDay()));
        QVERIFY(project.defaultCalendar()->weekday(1).state() == CalendarDay::Working);
        QVERIFY(project.findNode(project.id()) == &project);
    }

    void canLink_data()
    {
        QTest::addColumn<QString>("from");
        QTest::addColumn<QString>("to");
        QTest::addColumn<bool>("possible");

        // A -> S(B -> C), D
        QTest::newRow("free tasks") << "A" << "D" << true;
        QTest::newRow("itself") << "A" << "A" << false;
        QTest::newRow("there already") << "A" << "S" << false;
        QTest::newRow("the other way round") << "S" << "A" << false;
        QTest::newRow("into its summary task") << "B" << "S" << false;
        QTest::newRow("out of its summary task") << "S" << "B" << false;
        QTest::newRow("loop through the summary task") << "C" << "A" << false;
        QTest::newRow("once more into the summary task") << "A" << "C" << true;
        QTest::newRow("out of the summary task") << "C" << "D" << true;
        QTest::newRow("to the project") << "A" << "Plan" << false;
    }

    void canLink()
    {
        QFETCH(QString, from);
        QFETCH(QString, to);
        SampleProject plan;
        plan.project.setName(QStringLiteral("Plan"));
        QHash<QString, Node *> nodes{{QStringLiteral("Plan"), &plan.project}};
        for (const char *name : {"A", "S", "B", "C", "D"})
            nodes[name] = plan.addTask(name, 8, nullptr, *name == 'B' || *name == 'C' ? nodes.value(QStringLiteral("S")) : nullptr);
        plan.link(nodes.value(QStringLiteral("A")), nodes.value(QStringLiteral("S")));
        plan.link(nodes.value(QStringLiteral("B")), nodes.value(QStringLiteral("C")));
        QTEST(plan.project.canLink(nodes.value(from), nodes.value(to)), "possible");
    }

    void loopsAreFoundHoweverThePlanWasLinked()
    {
        for (int seed = 0; seed < 40; ++seed) {
            RandomPlan random(seed);
            SampleProject plan;
            random.fillWithAll(plan, false);
            const auto nodes = plan.project.allNodes();
            const auto anyNode = [&] { return nodes.at(random.number(0, nodes.count() - 1)); };
            for (int i = 0; i < 30; ++i) {
                Node *const before = anyNode(), *const after = anyNode();
                if (!plan.project.canLink(before, after))
                    continue;
                Relation *const relation = plan.link(before, after, random.number(0, 2));
                QVector<QPair<Node *, Node *>> pairs(20);
                QVector<bool> linkedBitByBit, readAtOnce;
                for (auto &pair : pairs) {
                    pair = {anyNode(), anyNode()};
                    linkedBitByBit << plan.project.canLink(pair.first, pair.second);
                }
                relation->setLag(Duration(i + 1, Duration::Unit_Hour)); // the project looks at all relations again
                for (const auto &pair : qAsConst(pairs))
                    readAtOnce << plan.project.canLink(pair.first, pair.second);
                QCOMPARE(linkedBitByBit, readAtOnce);
            }
        }
    }

    void summaryTasksHandTheirRelationsDown()
    {
        SampleProject plan;
        Task *before = plan.addTask(QStringLiteral("Before"), 0);
        Task *after = plan.addTask(QStringLiteral("After"), 0);
        Task *a = plan.addTask(QStringLiteral("A"), 8, nullptr, before);
        Task *b = plan.addTask(QStringLiteral("B"), 8, nullptr, before);
        Task *c = plan.addTask(QStringLiteral("C"), 8, nullptr, after);
        Task *d = plan.addTask(QStringLiteral("D"), 8, nullptr, after);
        plan.link(a, b);
        plan.link(c, d);
        Relation *phases = plan.link(before, after, Relation::FinishStart, 2);
        const auto proxies = c->parentProxyRelations();
        QCOMPARE(proxies.count(), 1);
        QVERIFY(proxies.first()->parent() == b && proxies.first()->lag() == phases->lag());
        QVERIFY(d->parentProxyRelations().isEmpty() && a->childProxyRelations().isEmpty());
        QVERIFY(a->isStartNode() && !c->isStartNode() && !b->isEndNode() && d->isEndNode());

        phases->setType(Relation::FinishFinish);
        QVERIFY(c->parentProxyRelations().isEmpty());
        QCOMPARE(d->parentProxyRelations().count(), 1);
    }

    void aLongChainHasNoLoop()
    {
        SampleProject plan;
        Task *first = plan.addTask(QString(), 1);
        Task *last = first;
        for (int i = 0; i < 20000; ++i) {
            Task *next = plan.addTask(QString(), 1);
            plan.link(last, next);
            last = next;
        }
        QVERIFY(plan.project.findLoop().isEmpty());
        plan.link(last, first);
        QCOMPARE(plan.project.findLoop().count(), 20001);
    }

    void whatReturnsIsWhereItWas()
    {
        SampleProject plan;
        Resource *ann = plan.addResource(QStringLiteral("Ann"));
        Resource *bob = plan.addResource(QStringLiteral("Bob"));
        Task *a = plan.addTask(QStringLiteral("A"), 8, ann);
        Task *b = plan.addTask(QStringLiteral("B"), 8, ann);
        Task *c = plan.addTask(QStringLiteral("C"), 8, ann);
        QList<Relation *> relations{plan.link(a, b), plan.link(a, c), plan.link(b, c)};
        ScheduleManager *manager = plan.addManager();
        plan.project.calculate(*manager); // without a schedule nothing happens
        manager->setExpected(new MainSchedule(manager, &plan.project, plan.project.newScheduleId()));
        plan.project.calculate(*manager);
        const QByteArray before = toText(plan.project);
        QCOMPARE(ann->appointmentIntervals().effort().toDouble(), 24.0);

        for (Relation *relation : qAsConst(relations))
            plan.project.takeRelation(relation);
        plan.project.takeTask(b);
        QCOMPARE(ann->appointmentIntervals().effort().toDouble(), 16.0);
        ResourceGroup *group = ann->parentGroup();
        plan.project.takeResource(ann);
        QVERIFY(a->currentSchedule()->appointments().isEmpty());
        QVERIFY(toText(plan.project) != before);

        plan.project.addResource(group, ann, 0);
        plan.project.addTask(b, &plan.project, 1);
        for (int i = relations.count() - 1; i >= 0; --i)
            plan.project.addRelation(relations.at(i));
        QCOMPARE(toText(plan.project), before);
        QCOMPARE(group->indexOf(bob), 1);
    }

    void eachChangeIsToldOnceAndWhole()
    {
        SampleProject plan;
        Task *parent = plan.addTask(QStringLiteral("Parent"), 8);
        QStringList told;
        int types = 0;
        connect(&plan.project, &Project::nodeToBeAdded, [&](Node *node, int index) { told << QStringLiteral("to be added %1 %2").arg(node->name()).arg(index); });
        connect(&plan.project, &Project::nodeAdded, [&](Node *node) { told << "added " + node->name(); types = parent->type(); });
        connect(&plan.project, &Project::nodeRemoved, [&](Node *node) { told << "removed " + node->name(); });
        connect(&plan.project, &Project::nodeChanged, [&](Node *node) { told << "changed " + node->name(); });
        connect(&plan.project, &Project::projectChanged, [&] { told << QStringLiteral("project"); });
        const auto take = [&told] { return std::exchange(told, {}).join(QStringLiteral(", ")); };

        Task *child = plan.addTask(QStringLiteral("Child"), 8, nullptr, parent);
        QCOMPARE(take(), QStringLiteral("to be added Parent 0, added Child, changed Parent, project"));
        QCOMPARE(types, int(Node::Type_Summarytask));
        child->setName(QStringLiteral("Kid"));
        child->setName(QStringLiteral("Kid"));
        child->estimate()->setExpectedEstimate(0);
        child->completion().setStarted(true);
        QCOMPARE(take(), QStringLiteral("changed Kid, project, changed Kid, project, changed Kid, project"));
        plan.project.takeTask(child);
        child->setName(QStringLiteral("Gone"));
        delete child;
        QCOMPARE(take(), QStringLiteral("removed Kid, changed Parent, project"));
    }

    void codesOfTasks()
    {
        SampleProject plan;
        Task *phase = nullptr;
        for (int i = 0; i < 4; ++i)
            phase = plan.addTask(QString(), 8);
        Task *task = plan.addTask(QString(), 8, nullptr, phase);
        task = plan.addTask(QString(), 8, nullptr, task);
        QCOMPARE(task->wbsCode(), QStringLiteral("4.1.1"));
        plan.project.wbsDefinition().setLevelCodes({WBSDefinition::RomanUpper, WBSDefinition::LetterLower});
        plan.project.wbsDefinition().setSeparator(QStringLiteral("-"));
        QCOMPARE(task->wbsCode(), QStringLiteral("IV-a-a"));
        plan.project.moveTask(phase, &plan.project, 0);
        QCOMPARE(task->wbsCode(), QStringLiteral("I-a-a"));
    }

    void teamsBecomeTheirMembers()
    {
        SampleProject plan;
        Resource *ann = plan.addResource(QStringLiteral("Ann"));
        Resource *team = plan.addResource(QStringLiteral("Team"));
        team->setType(Resource::Type_Team);
        team->setTeamMemberIds({ann->id(), team->id(), QStringLiteral("nobody")});
        const Task *task = plan.addTask(QString(), 8, team);
        QCOMPARE(task->requestedResources(), QList<Resource *>{ann});
        QCOMPARE(task->resourceRequests(false).first()->resource(), team);
    }

    void theCurrentScheduleFollows()
    {
        SampleProject plan;
        Project &project = plan.project;
        const auto calculate = [&](ScheduleManager *manager) {
            auto *schedule = new MainSchedule(manager, &project, project.newScheduleId());
            schedule->setScheduled(true);
            manager->setExpected(schedule);
            return schedule;
        };
        ScheduleManager *first = plan.addManager();
        ScheduleManager *second = plan.addManager();
        QCOMPARE(project.currentScheduleId(), -2L);
        MainSchedule *one = calculate(first);
        calculate(second);
        QVERIFY(project.currentSchedule() == one);
        MainSchedule *again = calculate(first);
        QVERIFY(project.currentSchedule() == again && one->isDeleted());
        first->setExpected(one); // undo
        QVERIFY(project.currentSchedule() == one && again->isDeleted() && !one->isDeleted());
        first->setExpected(nullptr);
        QCOMPARE(project.currentScheduleId(), second->expected()->id());
        project.takeScheduleManager(second);
        QCOMPARE(project.currentScheduleId(), -2L);
        project.addScheduleManager(second);
        QVERIFY(project.currentSchedule() == second->expected());
    }
};

QTEST_GUILESS_MAIN(ProjectTest)
#include "ProjectTest.moc"
