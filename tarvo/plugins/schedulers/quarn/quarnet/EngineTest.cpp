// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Project.h"

#include <QtTest>

#include <ctime>

using namespace Quarn;

namespace
{
// Runs the scheduler on small plans and compares where tasks land, or which messages come up, with
// fixed expectations. Plan is a project with helpers that make people, tasks and links; its run()
// ties loose tasks to a start milestone, calls pass2() and, if that succeeds, schedules scenario
// 0. when() then turns a task's place into text. Times are seconds, and the last second of a
// period belongs to it, which is why ends are written with - 1.
constexpr Time monday = 19814 * 86400; // 2024-04-01 in UTC
constexpr Time hour = 3600;

/// Two weeks in slots of an hour. Everybody works from Monday to Friday, 8 to 12 and 13 to 17, and so does the project.
struct Plan : Project {
    Plan()
    {
        setStart(monday);
        setEnd(monday + 14 * 86400 - 1);
        // Days 1 to 5 are Monday to Friday. Four hours before lunch and four after make a day of
        // work eight slots, so an effort of 0.125 days is one hour in the tests below.
        for (int day = 1; day <= 5; ++day)
            setWorkingHours(day, {Interval(8 * hour, 12 * hour - 1), Interval(13 * hour, 17 * hour - 1)});
    }

    Resource *person(const QString &name)
    {
        auto *resource = new Resource(this, name, name);
        resource->inheritValues();
        return resource;
    }
    Task *task(const QString &name, Task *parent = nullptr) { return new Task(this, name, name, parent); }
    /// Days of work for one person, from the start of the project.
    Task *work(const QString &name, double days, Resource *who)
    {
        Task *work = task(name);
        work->setEffort(0, days);
        allocate(work, {who});
        return work;
    }
    static Allocation *allocate(Task *task, const QList<Resource *> &candidates)
    {
        auto allocation = std::make_unique<Allocation>();
        allocation->setSelectionMode(Allocation::order);
        for (Resource *candidate : candidates)
            allocation->addCandidate(candidate);
        task->addAllocation(std::move(allocation));
        return task->getAllocations().back().get();
    }
    static TaskDependency *link(Task *first, Task *second)
    {
        // The link is entered on both tasks. The dependency handed back is the one held by the
        // second, on which callers set gaps.
        first->addPrecedes(second->getId());
        return second->addDepends(first->getId());
    }
    bool run()
    {
        Task *start = task("start");
        start->setMilestone(true);
        start->setSpecifiedStart(0, getStart());
        for (Task *task : getTaskList()) {
            // Leaves that run forwards and have nothing to start from hang on the milestone. The
            // milestone itself is left out, as it would depend on itself, and so are containers
            // and tasks that run backwards from an end.
            if (task != start && task->isLeaf() && !task->hasStartDependency(0) && task->getScheduling() == Task::ASAP)
                task->addDepends("start");
        }
        return pass2(false) && scheduleScenario(getScenario(0));
    }
    QString errors() const { return messages(QuarnMessageHandler::Error); }
    QString messages(QuarnMessageHandler::MessageType type) const
    {
        QStringList texts;
        for (int position : messageHandler().positions(type))
            texts.append(messageHandler().messages().at(position));
        return texts.join('|');
    }
};

/// "Mon 08:00 - Tue 17:00"
QString when(const Task *task)
{
    const auto text = [](Time t) { return QLocale::c().toString(QDateTime::fromSecsSinceEpoch(t), "ddd hh:mm"); };
    // A 0 at either end counts as no place at all. Ends are shown one second later than they are
    // stored, so 16:59:59 reads 17:00, and a milestone with the same text twice ends a second
    // before it starts.
    return task->getStart(0) == 0 || task->getEnd(0) == 0 ? QStringLiteral("never")
                                                          : text(task->getStart(0)) + " - " + text(task->getEnd(0) + 1);
}
}

Q_DECLARE_METATYPE(std::function<void(Plan &)>)

class EngineTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // QtTest calls this once before the tests. Times are built from midnight UTC but formatted as
    // local time, so in another zone the expected hours would be shifted; tzset() makes the C
    // library read the new setting.
    void initTestCase()
    {
        qputenv("TZ", "UTC");
        tzset();
    }

    void placesEachKindOfTask()
    {
        Plan plan;
        Resource *anna = plan.person("Anna");
        Task *first = plan.work("first", 1, anna);
        Task *second = plan.work("second", 0.5, anna);
        plan.link(first, second);
        Task *milestone = plan.task("milestone");
        plan.link(second, milestone);
        milestone->setMilestone(true);
        Task *drying = plan.task("drying");
        // A duration runs by the clock: 24 hours from Tuesday 12:00 end on Wednesday 12:00. The
        // length of the review below counts working time only, four hours on Tuesday afternoon and
        // four on Wednesday morning.
        drying->setDuration(0, 1);
        plan.link(milestone, drying);
        Task *review = plan.task("review");
        review->setLength(0, 1);
        plan.link(milestone, review);
        Task *meeting = plan.task("meeting");
        meeting->setSpecifiedPeriod(0, Interval(monday + 4 * 86400 + 10 * hour, monday + 4 * 86400 + 15 * hour - 1));
        plan.allocate(meeting, {anna});

        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        QCOMPARE(when(first), QStringLiteral("Mon 08:00 - Mon 17:00"));
        QCOMPARE(when(second), QStringLiteral("Tue 08:00 - Tue 12:00"));
        QCOMPARE(when(milestone), QStringLiteral("Tue 12:00 - Tue 12:00"));
        QCOMPARE(when(drying), QStringLiteral("Tue 12:00 - Wed 12:00"));
        QCOMPARE(when(review), QStringLiteral("Tue 13:00 - Wed 12:00"));
        QCOMPARE(when(meeting), QStringLiteral("Fri 10:00 - Fri 15:00"));
        // The meeting spans five hours by the clock, but Anna's lunch from 12:00 to 13:00 isn't
        // booked, which leaves four.
        QCOMPARE(anna->getAllocatedTime(0, Interval(monday, monday + 14 * 86400), Cost, meeting), 4 * 3600L);
    }

    void waitsForGaps()
    {
        Plan plan;
        Resource *anna = plan.person("Anna");
        Task *first = plan.work("first", 0.5, anna);
        Task *byTheClock = plan.work("by the clock", 0.125, plan.person("Bert"));
        plan.link(first, byTheClock)->setCalendarGap(0, 90 * 60);
        Task *byWork = plan.work("by work", 0.125, plan.person("Carl"));
        // Five working hours after 12:00 are four on Monday from 13:00 to 17:00 and one on Tuesday
        // from 8:00, which leads to 9:00. Lunch and the night don't count, unlike in the calendar
        // gap above.
        plan.link(first, byWork)->setWorkingGap(0, 5 * 3600);
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        QCOMPARE(when(byTheClock), QStringLiteral("Mon 14:00 - Mon 15:00")); // 13:30 isn't the start of a slot
        QCOMPARE(when(byWork), QStringLiteral("Tue 09:00 - Tue 10:00"));
    }

    void runsBackwards()
    {
        Plan plan;
        Resource *anna = plan.person("Anna");
        Task *first = plan.work("first", 1, anna);
        Task *second = plan.work("second", 1, anna);
        Task *end = plan.task("end");
        end->setMilestone(true);
        end->setSpecifiedEnd(0, monday + 4 * 86400 + 17 * hour - 1);
        // Backwards, tasks are placed from their followers: the end is fixed at Friday 17:00,
        // second fills that day and first the day before. ALAP also keeps run() from tying them to
        // its start milestone.
        for (Task *task : {first, second, end})
            task->setScheduling(Task::ALAP);
        plan.link(first, second);
        plan.link(second, end);
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        QCOMPARE(when(first), QStringLiteral("Thu 08:00 - Thu 17:00"));
        QCOMPARE(when(second), QStringLiteral("Fri 08:00 - Fri 17:00"));
    }

    void endsWhenABranchHasNoPlace()
    {
        // Backwards; the first milestone waits for a task that never gets a place.
        Plan plan;
        auto *away = plan.person("Away");
        away->setWorkTime({});
        Task *begin = plan.task("Quarn::StartJob");
        begin->setMilestone(true);
        Task *fits = plan.work("fits", 1, plan.person("Anna"));
        Task *lost = plan.work("lost", 1, away);
        Task *before = plan.work("before", 1, plan.person("Bert"));
        Task *end = plan.task("end");
        end->setMilestone(true);
        end->setSpecifiedEnd(0, monday + 4 * 86400 + 17 * hour - 1);
        for (Task *task : plan.getTaskList())
            task->setScheduling(Task::ALAP);
        for (Task *task : {fits, lost}) {
            plan.link(begin, task);
            plan.link(task, end);
        }
        plan.link(before, lost);
        QVERIFY(!plan.run());
        // Backwards, both "before" and the first milestone wait for "lost", yet only "lost" is
        // expected to be named, and "fits" still gets its place on Friday.
        QCOMPARE(plan.errors(),
                 QStringLiteral("There is not enough working time for \"lost\": Away"));
        QVERIFY(plan.lacksOnlyTime());
        QCOMPARE(when(fits), QStringLiteral("Fri 08:00 - Fri 17:00"));
    }

    void choosesPeople_data()
    {
        QTest::addColumn<int>("mode");
        QTest::addColumn<QString>("who");

        // Anna is asked for most, Bert has worked most, nobody has asked for Carl but this task
        QTest::newRow("first") << int(Allocation::order) << "Anna";
        QTest::newRow("least asked for") << int(Allocation::minAllocationProbability) << "Carl";
        // By Tuesday both Anna and Carl have worked nothing, as her five days come a week later.
        // The tie goes to Anna, who stands first among the candidates.
        QTest::newRow("least work so far") << int(Allocation::minLoad) << "Anna";
        QTest::newRow("most work so far") << int(Allocation::maxLoad) << "Bert";
    }
    void choosesPeople()
    {
        QFETCH(int, mode);
        QFETCH(QString, who);
        Plan plan;
        Resource *anna = plan.person("Anna"), *bert = plan.person("Bert"), *carl = plan.person("Carl");
        Task *before = plan.work("before", 1, bert);
        Task *later = plan.work("later", 5, anna);
        // Starting in the second week, this task raises the demand for Anna without giving her any
        // work before Tuesday, and so parts the mode that looks at demand from those that look at
        // work done.
        later->setSpecifiedStart(0, monday + 7 * 86400);
        Task *task = plan.task("task");
        task->setEffort(0, 0.5);
        plan.allocate(task, {anna, bert, carl})->setSelectionMode(Allocation::SelectionModeType(mode));
        plan.link(before, task);
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        QCOMPARE(task->getBookedResources(0).size(), 1);
        QCOMPARE(task->getBookedResources(0).first()->getName(), who);
        QCOMPARE(when(task), QStringLiteral("Tue 08:00 - Tue 12:00"));
    }

    void needsPeopleTogether()
    {
        Plan plan;
        Resource *anna = plan.person("Anna"), *crane = plan.person("Crane"), *driver = plan.person("Driver");
        // With no efficiency the crane adds nothing to the effort, so Anna and the driver share
        // the 8 hours and need 4: from 10:00 to 12:00 and from 13:00 to 15:00, which are also the
        // crane's two booked intervals.
        crane->setEfficiency(0);
        Task *task = plan.work("task", 1, anna);
        task->getAllocations().front()->addRequiredResource(anna, crane);
        Task *lesson = plan.work("lesson", 0.25, driver);
        lesson->setPriority(1); // the driver is away until 10:00, the crane from 15:00 on
        plan.allocate(task, {driver})->setMandatory(true);
        crane->addVacation(Interval(monday + 15 * hour, monday + 86400 - 1));
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        // Two people, four hours on Monday; with each other always, with the crane only Anna.
        QCOMPARE(when(task), QStringLiteral("Mon 10:00 - Mon 15:00"));
        QCOMPARE(crane->getBookedIntervals(0, task).size(), 2);
    }

    void movesTasksAsLateAsPossible()
    {
        Plan plan;
        Resource *anna = plan.person("Anna"), *bert = plan.person("Bert");
        Task *early = plan.work("early", 0.5, anna);
        Task *late = plan.work("late", 0.5, bert);
        Task *busy = plan.work("busy", 0.25, bert);
        // This leaves Bert 8:00 to 10:00 on Friday morning. Counted back from "last" at 13:00,
        // "late" takes these two hours and two on Thursday from 15:00; "early" then needs the four
        // working hours before that, from 10:00 on.
        busy->setSpecifiedStart(0, monday + 4 * 86400 + 10 * hour);
        Task *last = plan.work("last", 1, anna);
        last->setSpecifiedStart(0, monday + 4 * 86400 + 13 * hour);
        plan.link(early, late);
        plan.link(late, last);
        for (Task *task : {early, late})
            task->setPostponed(true);
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        QCOMPARE(when(late), QStringLiteral("Thu 15:00 - Fri 10:00"));
        QCOMPARE(when(early), QStringLiteral("Thu 10:00 - Thu 15:00"));
    }

    void spansContainers()
    {
        Plan plan;
        Task *phase = plan.task("phase");
        for (const char *name : {"phase.a", "phase.b"}) {
            Task *child = plan.task(name, phase);
            child->setEffort(0, 0.5);
            plan.allocate(child, {plan.person(name)});
        }
        // One ! climbs from phase.b to its parent, so !a means phase.a. Each child takes half a
        // day, one after the other, and the container spans both, from 8:00 to 17:00.
        plan.getTask("phase.b")->addDepends("!a");
        Task *after = plan.work("after", 0.5, plan.person("Anna"));
        plan.link(phase, after);
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        QCOMPARE(when(phase), QStringLiteral("Mon 08:00 - Mon 17:00"));
        QCOMPARE(when(after), QStringLiteral("Tue 08:00 - Tue 12:00"));
    }

    void refusesBadData_data()
    {
        QTest::addColumn<std::function<void(Plan &)>>("damage");
        QTest::addColumn<QString>("error");
        using Damage = std::function<void(Plan &)>;
        // Looked up only when a damage runs, since the rows are made before there is a plan.
        const auto a = [](Plan &plan) { return plan.getTask("a"); };

        QTest::newRow("no such task") << Damage([=](Plan &p) { a(p)->addDepends("x"); }) << "Unknown dependency 'x'";
        QTest::newRow("itself") << Damage([=](Plan &p) { a(p)->addPrecedes("a"); }) << "Task 'a' cannot precede self.";
        QTest::newRow("its child") << Damage([=](Plan &p) {
            p.task("a.c", a(p));
            a(p)->addDepends("a.c");
        }) << "Task 'a' cannot depend on child.";
        // From a task at the top one ! already reaches the top level, and the second leads beyond
        // it. Two errors follow, which errors() joins with a |.
        QTest::newRow("above the top") << Damage([=](Plan &p) { a(p)->addDepends("!!b"); })
                                       << "Illegal relative ID '!!b'|Unknown dependency '!!b'";
        QTest::newRow("a loop") << Damage([=](Plan &p) {
            a(p)->addDepends("b");
        }) << "Dependency loop detected: a (Start) -> a (End) -> b (Start) -> b (End) -> a (Start)";
        QTest::newRow("nobody") << Damage([=](Plan &p) { a(p)->purgeAllocations(); })
                                << "No allocations specified for effort based task 'a'";
        QTest::newRow("two estimates") << Damage([=](Plan &p) { a(p)->setDuration(0, 1); })
                                       << "Task 'a' may only have one duration criteria in 'tarvo' scenario.";
        QTest::newRow("buffers") << Damage([=](Plan &p) {
            a(p)->setStartBuffer(0, 60);
            a(p)->setEndBuffer(0, 40);
        }) << "Start and end buffers may not overlap. So their sum must be smaller then 100%.";
        QTest::newRow("too much work") << Damage([=](Plan &p) {
            // Two weeks hold ten working days, 80 hours for Anna; 10.25 days ask for 82.
            a(p)->setEffort(0, 10.25);
        }) << "There is not enough working time for \"a\": Anna";
        QTest::newRow("too late") << Damage([=](Plan &p) { p.getTask("b")->setSpecifiedStart(0, monday + 9 * hour); })
                                  << "Impossible dependency:\nTask 'b' starts at 4/1/24 9:00 AM but must follow\ntask "
                                     "a which ends at 4/1/24 5:00 PM";
    }
    void refusesBadData()
    {
        QFETCH(std::function<void(Plan &)>, damage);
        QFETCH(QString, error);
        // The message of the "too late" row holds dates in a form that depends on the locale, so
        // it is fixed here. when() uses the C locale and isn't touched by this.
        QLocale::setDefault(QLocale("en_US"));
        Plan plan;
        Task *a = plan.work("a", 1, plan.person("Anna"));
        Task *b = plan.work("b", 1, plan.person("Bert"));
        Task *c = plan.work("c", 1, plan.person("Carl"));
        plan.link(a, b);
        plan.link(b, c);
        damage(plan);
        QVERIFY(!plan.run());
        QCOMPARE(plan.errors().left(error.size()), error); // more may follow from it
    }

    void stopsBeforeAndWhileItRuns()
    {
        Plan plan;
        plan.work("a", 1, plan.person("Anna"));
        plan.breakScheduling();
        QVERIFY(!plan.run());
        QCOMPARE(plan.messages(QuarnMessageHandler::Info), QStringLiteral("Scheduling aborted on user request"));
    }

    void tellsItsProgress()
    {
        Plan plan;
        for (int i = 0; i < 24; ++i) // and the start
            plan.work(QString::number(i), 0.25, plan.person(QString::number(i)));
        QList<QPair<int, int>> steps;
        connect(&plan, &Project::updateProgressBar, this, [&](int percent, int count) {
            steps.append({percent, count});
        });
        QVERIFY(plan.run());
        // With the start milestone there are 25 tasks: 10 of them are 40 percent, 20 are 80. The
        // last signal carries 100 in both places, not the count of tasks.
        QCOMPARE(steps, (QList<QPair<int, int>>{{40, 10}, {80, 20}, {100, 100}}));
    }

    void marksCriticalPaths()
    {
        Plan plan;
        Task *a = plan.work("a", 1, plan.person("Anna"));
        Task *b = plan.work("b", 1, plan.person("Bert"));
        Task *idle = plan.work("idle", 0.125, plan.person("Carl"));
        for (Task *task : {a, b, idle}) { // days and nights, so that nothing lies between them
            // The effort has to go, because a task may have only one duration criterion, as the
            // "two estimates" row of refusesBadData_data() shows.
            task->setEffort(0, 0);
            task->purgeAllocations();
            task->setDuration(0, task == idle ? 0.25 : 2);
        }
        plan.link(a, b);
        // The way over "idle" takes 2 days, a day of gap and a quarter, 3.25 in all, against 4
        // days over b, so "idle" lies off the critical path.
        plan.link(a, idle)->setCalendarGap(0, 86400);
        a->setStartBuffer(0, 25);
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        QVERIFY(a->isOnCriticalPath(0) && b->isOnCriticalPath(0) && a->hasCriticalLinkTo(0, b));
        QVERIFY(!idle->isOnCriticalPath(0));
        QVERIFY(a->getPathCriticalness(0) > b->getPathCriticalness(0));

        plan.completeBuffersAndIndices();
        // From start to end there are 2 * 86400 - 1 = 172799 seconds; a quarter of them, cut to
        // whole seconds, is 43199. With no end buffer set, that buffer starts a second behind the
        // end of the task.
        QCOMPARE(a->getStartBufferEnd(0), a->getStart(0) + (2 * 86400 - 1) / 4);
        QCOMPARE(a->getEndBufferStart(0), a->getEnd(0) + 1);
    }

    void knowsHowFarTasksAre()
    {
        Plan plan;
        Task *phase = plan.task("phase");
        Task *done = plan.task("done", phase), *running = plan.task("running", phase);
        for (Task *task : {done, running}) {
            task->setEffort(0, 1);
            plan.allocate(task, {plan.person(task->getName())});
        }
        plan.link(done, running);
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        // Tuesday noon: "running" has had four of its eight hours, so 50 percent would be on time
        // and the 30 set below is behind. The container gets 65, halfway between 100 and 30, as
        // both children have the same effort.
        plan.setNow(monday + 86400 + 12 * hour);
        running->setComplete(0, 30);
        for (Task *task : {done, running, phase})
            task->calcCompletionDegree(0);
        QCOMPARE(done->getStatusText(0), QStringLiteral("Finished"));
        QCOMPARE(running->getStatusText(0), QStringLiteral("Behind schedule"));
        QCOMPARE(phase->getStatusText(0), QStringLiteral("Work in progress"));
        QCOMPARE(phase->getCompletionDegree(0), 65.0);
        QCOMPARE(running->getCalcEffort(0), 1.0);
    }

    void goesOnFromBookings()
    {
        Plan plan;
        Resource *anna = plan.person("Anna");
        Task *task = plan.work("task", 1, anna);
        // The two booked hours on Tuesday count towards the effort: the other six follow from
        // 10:00 to 12:00 and 13:00 to 17:00, and the load stays at one day. Without the booking
        // the task would begin on Monday.
        QVERIFY(anna->addBooking(0, {Interval(monday + 86400 + 8 * hour, monday + 86400 + 10 * hour - 1), task}));
        QVERIFY2(plan.run(), qPrintable(plan.errors()));
        QCOMPARE(when(task), QStringLiteral("Tue 08:00 - Tue 17:00"));
        QCOMPARE(task->getLoad(0, Interval(monday, monday + 14 * 86400)), 1.0);
    }
};

QTEST_GUILESS_MAIN(EngineTest)
#include "EngineTest.moc"
