// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BuiltinSchedulerPlugin.h"
#include "RandomPlan.h"
#include "SchedulerThread.h"

#include <QtTest>

using namespace Mondrel;

namespace
{
/// A plan that takes long enough to be interrupted.
std::unique_ptr<SampleProject> largePlan()
{
    auto plan = std::make_unique<SampleProject>();
    RandomPlan::fill(*plan, 2000, 20);
    return plan;
}

QVector<qint64> starts(const Project &project, long id)
{
    QVector<qint64> starts;
    const auto nodes = project.allNodes();
    for (const Node *node : nodes)
        starts << node->startTime(id).seconds();
    return starts;
}
}

class SchedulerThreadTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void twoJobsOfOneProject()
    {
        const auto plan = largePlan();
        BuiltinSchedulerPlugin scheduler(nullptr);
        ScheduleManager *alone = plan->addManager();
        scheduler.calculate(plan->project, alone, true);
        const QVector<qint64> expected = starts(plan->project, alone->expected()->id());

        ScheduleManager *stopped = plan->addManager();
        ScheduleManager *whole = plan->addManager();
        QSignalSpy finished(&scheduler, &BuiltinSchedulerPlugin::sigCalculationFinished);
        QSignalSpy calculated(&plan->project, &Project::projectCalculated);
        scheduler.calculate(plan->project, stopped);
        scheduler.calculate(plan->project, whole);
        QVERIFY(stopped->scheduling() && whole->scheduling());
        scheduler.stopCalculation(scheduler.job(stopped));
        QCOMPARE(stopped->calculationResult(), int(ScheduleManager::Result_StopAsked));
        QTRY_COMPARE_WITH_TIMEOUT(finished.count(), 2, 60000);

        QCOMPARE(stopped->calculationResult(), int(ScheduleManager::Result_Stopped));
        QVERIFY(!stopped->expected() && !stopped->scheduling());
        QCOMPARE(whole->calculationResult(), int(ScheduleManager::Result_Done));
        QCOMPARE(starts(plan->project, whole->expected()->id()), expected);
        QCOMPARE(calculated.count(), 1);
        QVERIFY(!scheduler.job(whole));
    }

    void everythingGoesWhileJobsRun()
    {
        auto scheduler = std::make_unique<BuiltinSchedulerPlugin>(nullptr);
        auto plan = largePlan();
        ScheduleManager *halted = plan->addManager();
        scheduler->calculate(plan->project, halted);
        scheduler->calculate(plan->project, plan->addManager());
        QTest::qWait(20);
        scheduler->haltCalculation(scheduler->job(halted));
        QVERIFY(!halted->scheduling() && !scheduler->job(halted));
        plan.reset();
        QTest::qWait(20);
        scheduler.reset();
        QCoreApplication::processEvents();
    }

    void aManagerThatIsGoneGetsNoResult()
    {
        const auto plan = largePlan();
        BuiltinSchedulerPlugin scheduler(nullptr);
        ScheduleManager *manager = plan->addManager();
        QSignalSpy finished(&scheduler, &BuiltinSchedulerPlugin::sigCalculationFinished);
        scheduler.calculate(plan->project, manager);
        plan->project.takeScheduleManager(manager);
        QTRY_COMPARE_WITH_TIMEOUT(finished.count(), 1, 60000);
        QVERIFY(!manager->expected());
        QVERIFY(!plan->project.isScheduled(ScheduleId::Any));
        delete manager;
    }

    void tasksThatWereRemovedMeanwhileAreSkipped()
    {
        const auto plan = largePlan();
        BuiltinSchedulerPlugin scheduler(nullptr);
        ScheduleManager *manager = plan->addManager();
        QSignalSpy finished(&scheduler, &BuiltinSchedulerPlugin::sigCalculationFinished);
        scheduler.calculate(plan->project, manager);
        Node *phase = plan->project.childNode(3);
        const auto relations = plan->project.allRelations();
        for (Relation *relation : relations) {
            if (relation->parent()->isChildOf(phase) || relation->child()->isChildOf(phase))
                delete relation;
        }
        plan->project.takeTask(phase);
        delete phase;
        QTRY_COMPARE_WITH_TIMEOUT(finished.count(), 1, 60000);
        QVERIFY(plan->project.childNode(3)->isScheduled());
    }
};

QTEST_GUILESS_MAIN(SchedulerThreadTest)
#include "SchedulerThreadTest.moc"
