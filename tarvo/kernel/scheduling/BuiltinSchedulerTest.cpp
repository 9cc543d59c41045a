// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BuiltinSchedulerPlugin.h"
#include "SampleProject.h"

#include <QtTest>

using namespace Mondrel;

namespace
{
/// What the built-in scheduler makes of the project: its manager has the result.
ScheduleManager *schedule(SampleProject &plan, bool backward = false)
{
    ScheduleManager *manager = plan.addManager();
    manager->setBackward(backward);
    BuiltinSchedulerPlugin(nullptr).calculate(plan.project, manager, true);
    return manager;
}

DateTime on(int day, int hour, int minute = 0)
{
    return DateTime(SampleProject::monday.addDays(day), QTime(hour, minute));
}
}

class BuiltinSchedulerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void followsDependencies()
    {
        SampleProject plan;
        Resource *ann = plan.addResource(QStringLiteral("Ann"));
        Resource *bob = plan.addResource(QStringLiteral("Bob"));
        Task *a = plan.addTask(QStringLiteral("A"), 16, ann);
        Task *b = plan.addTask(QStringLiteral("B"), 4, bob);
        Task *m = plan.addTask(QStringLiteral("M"), 0);
        Task *c = plan.addTask(QStringLiteral("C"), 8, ann);
        Task *e = plan.addTask(QStringLiteral("E"), 4, bob);
        plan.link(a, m);
        plan.link(b, m);
        plan.link(m, c);
        plan.link(a, e, Relation::StartStart, 2);

        QCOMPARE(schedule(plan)->calculationResult(), int(ScheduleManager::Result_Done));
        QCOMPARE(SampleProject::when(a), QStringLiteral("Mon 08:00 - Tue 17:00"));
        QCOMPARE(SampleProject::when(b), QStringLiteral("Mon 08:00 - Mon 12:00"));
        QCOMPARE(SampleProject::when(m), QStringLiteral("Tue 17:00 - Tue 17:00"));
        QCOMPARE(SampleProject::when(c), QStringLiteral("Wed 08:00 - Wed 17:00"));
        QCOMPARE(SampleProject::when(e), QStringLiteral("Mon 13:00 - Mon 17:00"));
        QVERIFY(a->inCriticalPath() && m->inCriticalPath() && c->inCriticalPath());
        QVERIFY(!b->inCriticalPath() && !e->inCriticalPath());
        QCOMPARE(b->positiveFloat().toDouble(), 12.0);
        QCOMPARE(e->positiveFloat().toDouble(), 16.0);
        QCOMPARE(SampleProject::when(&plan.project), QStringLiteral("Mon 08:00 - Wed 17:00"));
    }

    void cutsNoMinuteOff_data()
    {
        QTest::addColumn<bool>("backward");
        QTest::addColumn<QString>("first");
        QTest::addColumn<QString>("second");
        QTest::newRow("forwards") << false << "Wed 08:00 - Wed 17:00" << "Thu 08:00 - Thu 17:00";
        QTest::newRow("backwards") << true << "4 Thu 08:00 - 4 Thu 17:00" << "4 Fri 08:00 - 4 Fri 17:00";
    }
    /// The second needs to begin, or to end, with the first: but it is the same person who does both.
    void cutsNoMinuteOff()
    {
        QFETCH(bool, backward);
        SampleProject plan;
        Resource *ann = plan.addResource(QStringLiteral("Ann"));
        Task *first = plan.addTask(QStringLiteral("A"), 8, ann), *second = plan.addTask(QStringLiteral("B"), 8, ann);
        plan.link(first, second, backward ? Relation::StartStart : Relation::FinishFinish);
        if (!backward)
            plan.link(plan.addTask(QStringLiteral("Before"), 16, plan.addResource(QStringLiteral("Bob"))), first);
        schedule(plan, backward);
        QTEST(SampleProject::when(first), "first");
        QTEST(SampleProject::when(second), "second");
    }

    void keepsTimeConstraints()
    {
        SampleProject plan;
        Resource *ann = plan.addResource(QStringLiteral("Ann"));
        Resource *bob = plan.addResource(QStringLiteral("Bob"));
        Resource *cy = plan.addResource(QStringLiteral("Cy"));
        Task *a = plan.addTask(QStringLiteral("A"), 24, ann);
        Task *p = plan.addTask(QStringLiteral("P"), 8, bob);
        p->setConstraint(Node::AsLateAsPossible);
        Task *f = plan.addTask(QStringLiteral("F"), 4, bob);
        plan.link(a, f, Relation::FinishFinish);
        Task *q = plan.addTask(QStringLiteral("Q"), 4, cy);
        q->setConstraint(Node::MustStartOn);
        q->setConstraintStartTime(on(1, 8, 30));
        Task *z = plan.addTask(QStringLiteral("Z"), 8, cy);
        z->setConstraint(Node::FinishNotLater);
        z->setConstraintEndTime(on(1, 12));
        plan.link(q, z);

        schedule(plan);
        QCOMPARE(SampleProject::when(f), QStringLiteral("Wed 13:00 - Wed 17:00"));
        QCOMPARE(SampleProject::when(p), QStringLiteral("Tue 13:00 - Wed 12:00"));
        QCOMPARE(SampleProject::when(q), QStringLiteral("Tue 08:30 - Tue 13:30"));
        QCOMPARE(SampleProject::when(z), QStringLiteral("Tue 13:30 - Wed 13:30"));
        QCOMPARE(z->currentSchedule()->errors(), int(NodeSchedule::ConstraintNotMet));
        QCOMPARE(q->currentSchedule()->errors(), 0);
    }

    void endsBeforeFreeTime()
    {
        SampleProject plan;
        Resource *ann = plan.addResource(QStringLiteral("Ann"));
        Task *remove = plan.addTask(QStringLiteral("Remove ceilings"), 38, ann);
        Task *waste = plan.addTask(QStringLiteral("Waste removal"), 4, plan.addResource(QStringLiteral("Bob")));
        Task *next = plan.addTask(QStringLiteral("Next"), 8, ann);
        plan.link(remove, waste, Relation::FinishFinish, 4); // Friday, 19:00
        plan.link(waste, next);
        schedule(plan);
        QCOMPARE(SampleProject::when(waste), QStringLiteral("Fri 13:00 - Fri 17:00"));
        QCOMPARE(waste->currentSchedule()->errors(), 0);
        QCOMPARE(SampleProject::when(next), QStringLiteral("2 Mon 08:00 - 2 Mon 17:00"));
    }

    /// A task that comes before what it should wait for doesn't speak for that in its phase.
    /// Ann needs the truck, and the task asks for it as well, also while she is away.
    void booksATruckOnce()
    {
        SampleProject plan;
        Resource *const ann = plan.addResource(QStringLiteral("Ann")), *const truck = plan.addResource(QStringLiteral("Truck"));
        truck->setType(Resource::Type_Material);
        auto *calendar = new Calendar(QStringLiteral("Ann"));
        SampleProject::setOfficeHours(*calendar);
        calendar->setDay(CalendarDay(SampleProject::monday.addDays(1), CalendarDay::NonWorking));
        plan.project.addCalendar(calendar);
        ann->setCalendar(calendar);
        Task *const task = plan.addTask(QStringLiteral("Haul"), 16, ann);
        task->resourceRequests().first()->setRequiredResources({truck});
        task->addRequest(new ResourceRequest(truck));
        const ScheduleManager *const manager = schedule(plan);
        QCOMPARE(SampleProject::when(task), QStringLiteral("Mon 08:00 - Wed 17:00"));
        QCOMPARE(truck->appointmentIntervals(manager->expected()->id()).effort().toDouble(), 24.0);
    }

    void phasesEndWithTheirLastTask()
    {
        SampleProject plan;
        Task *phase = plan.addTask(QStringLiteral("Phase"), 8);
        Task *late = plan.addTask(QStringLiteral("Late"), 8, nullptr, phase), *early = plan.addTask(QStringLiteral("Early"), 0, nullptr, phase);
        Task *next = plan.addTask(QStringLiteral("Next"), 8, plan.addResource(QStringLiteral("Ann")));
        const struct {
            Task *task;
            int constraint, day;
        } rows[] = {{late, Node::FixedInterval, 9}, {early, Node::MustFinishOn, 2}, {next, Node::MustFinishOn, 4}};
        for (const auto &row : rows) {
            row.task->setConstraint(row.constraint);
            row.task->setConstraintStartTime(on(row.day, 8));
            row.task->setConstraintEndTime(on(row.day, 17));
        }
        plan.link(late, early);
        plan.link(phase, next);
        schedule(plan);
        QCOMPARE(next->currentSchedule()->errors(), int(NodeSchedule::ConstraintNotMet));
    }

    void schedulesBackwardAndRefusesLoops()
    {
        SampleProject plan;
        plan.project.setConstraintEndTime(on(4, 17));
        Resource *ann = plan.addResource(QStringLiteral("Ann"));
        Task *a = plan.addTask(QStringLiteral("A"), 8, ann);
        Task *b = plan.addTask(QStringLiteral("B"), 8, ann);
        plan.link(a, b);
        ScheduleManager *manager = schedule(plan, true);
        QCOMPARE(SampleProject::when(a), QStringLiteral("Thu 08:00 - Thu 17:00"));
        QCOMPARE(SampleProject::when(b), QStringLiteral("Fri 08:00 - Fri 17:00"));

        plan.link(b, a);
        manager->clearLogs();
        BuiltinSchedulerPlugin(nullptr).calculate(plan.project, manager, true);
        QCOMPARE(manager->calculationResult(), int(ScheduleManager::Result_Failed));
        QCOMPARE(manager->logs().count(), 1);
        QCOMPARE(manager->logs().first().severity, int(Schedule::Log::Type_Error));
        QCOMPARE(SampleProject::when(b), QStringLiteral("Fri 08:00 - Fri 17:00"));
    }

    void saysWhatIsWrong_data()
    {
        QTest::addColumn<QByteArray>("project"); // the attributes, then what stands before the task's request
        QTest::addColumn<QByteArray>("people");
        QTest::addColumn<QByteArray>("task");
        QTest::addColumn<int>("errors");
        QTest::addColumn<int>("messages");

        const QByteArray dates("start='2024-03-04T00:00:00Z' end='2024-06-04T00:00:00Z' default-calendar='c'");
        const QByteArray person("<resource id='r' name='Ann'/>");
        QTest::newRow("nothing") << dates << person << QByteArray("<request resource='r'/>") << 0 << 0;
        QTest::newRow("no dates") << QByteArray("default-calendar='c'") << person << QByteArray("<request resource='r'/>") << 0 << 0;
        QTest::newRow("ends before it starts") << QByteArray("start='2024-03-04T00:00:00Z' end='2023-03-04T00:00:00Z' default-calendar='c'") << person << QByteArray("<request resource='r'/>") << 0 << 1;
        QTest::newRow("nobody") << dates << person << QByteArray() << int(NodeSchedule::NoResource) << 1;
        QTest::newRow("no hours, for thousands of years") << QByteArray("start='2024-03-04T00:00:00Z' end='9999-03-04T00:00:00Z'") << person << QByteArray("<request resource='r'/>") << int(NodeSchedule::NotAvailable) << 1;
        QTest::newRow("a person of nothing") << dates << QByteArray("<resource id='r' units='0'/>") << QByteArray("<request resource='r'/>") << int(NodeSchedule::NotAvailable) << 1;
        // clang-format off
        QTest::newRow("a machine that is gone") << dates << QByteArray("<resource id='r'/><resource id='m' available-until='2000-01-01T00:00:00Z'/>")
            << QByteArray("<request resource='r'><required resource='m'/></request>") << int(NodeSchedule::NotAvailable) << 1;
        QTest::newRow("a machine beside the work that is gone") << dates << QByteArray("<resource id='m' available-until='2000-01-01T00:00:00Z'/>")
            << QByteArray("<estimate type='duration' expected='8' unit='Hour'/><request resource='m'/>") << 0 << 1;
        // clang-format on
        QTest::newRow("more than there is time for") << dates << person << QByteArray("<estimate expected='1e300' unit='Year'/><request resource='r'/>") << int(NodeSchedule::NotAvailable) << 1;
    }

    void saysWhatIsWrong()
    {
        QFETCH(QByteArray, project);
        QFETCH(QByteArray, people);
        QFETCH(QByteArray, task);
        Project plan;
        QVERIFY(fromText("<project " + project + "><calendar id='c'><weekday day='1' state='2'><interval start='08:00:00' length='28800000'/></weekday></calendar>"
                                                 "<resource-group>"
                             + people + "</resource-group><task id='t' name='T'>" + task + "</task></project>",
                         &plan));
        ScheduleManager *manager = plan.createScheduleManager();
        plan.addScheduleManager(manager);
        BuiltinSchedulerPlugin(nullptr).calculate(plan, manager, true);
        QCOMPARE(manager->calculationResult(), int(ScheduleManager::Result_Done));
        QTEST(plan.childNode(0)->currentSchedule()->errors(), "errors");
        QTEST(manager->logs().count(), "messages");
    }
};

QTEST_GUILESS_MAIN(BuiltinSchedulerTest)
#include "BuiltinSchedulerTest.moc"
