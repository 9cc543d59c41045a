// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TarvoQuarnScheduler.h"

#include "EnginePlan.h"
#include "PlanConverter.h"
#include "ResultWriter.h"

#include <MainSchedule.h>
#include <Project.h>
#include <ScheduleManager.h>
#include <Task.h>

#include <VyXmlDocument.h>

#include <KFormat>
#include <KLocalizedString>
#include <QLocale>

#include <algorithm>

using namespace Mondrel;

namespace
{
// Runs one calculation on a private copy of the project, loaded from a snapshot. calculate()
// refuses loops, converts the copy to an engine plan, has solve() schedule it and lets
// ResultWriter write the result back; each step runs only if the one before succeeded. run() then
// hands over the copy, whatever came of it. A stop may come from another thread at any time, so it
// is checked between the steps and passed on to the engine through m_engine, under a mutex. The
// phases number the log entries.
enum Phase {
    Init,
    Scheduling,
    Update,
    Finish
};
}

TarvoQuarnScheduler::TarvoQuarnScheduler(
    Project *project, ScheduleManager *manager, unsigned long granularity, QObject *parent)
    : SchedulerThread(project, manager, parent)
    , m_granularity(granularity)
{
    Q_EMIT project->sigCalculationStarted(project, manager);
}

TarvoQuarnScheduler::~TarvoQuarnScheduler()
{
    // The running thread uses m_engine and its mutex, so these members may only go once it has
    // ended.
    wait();
}

void TarvoQuarnScheduler::stopScheduling()
{
    // The flag is set before the engine is looked for, while solve() sets m_engine before it reads
    // the flag. So a stop is either seen there or reaches the engine. The lock also keeps the
    // engine alive during the call, as solve() must take it to clear the pointer.
    SchedulerThread::stopScheduling();
    const QMutexLocker lock(&m_engineMutex);
    if (m_engine)
        m_engine->breakScheduling();
}

void TarvoQuarnScheduler::run()
{
    if (isStopped())
        return;
    setMaxProgress(100);
    auto copy = std::make_unique<Project>();
    // Stays null if loading fails or the copy doesn't know the manager; both end in the same
    // error.
    ScheduleManager *manager = loadProject(copy.get(), snapshot()) ? copy->scheduleManager(managerId()) : nullptr;
    if (manager && manager->expected())
        calculate(*copy, *manager);
    else
        logError(nullptr, nullptr, i18nc("@info/plain", "Failed to load the project"));
    // Ownership of the copy is given up here, after a failure too, when the manager may be null.
    setCopy(copy.release(), manager);
    setProgress(100);
}

/// Leaves the schedule of the copy unscheduled, with the reason in the log, when there is no plan.
void TarvoQuarnScheduler::calculate(Project &copy, ScheduleManager &manager)
{
    MainSchedule *schedule = manager.expected();
    // Direct, so that entries are taken in at once in the calculating thread and don't wait for
    // another thread's event loop.
    connect(&manager, &ScheduleManager::sigLogAdded, this, &TarvoQuarnScheduler::slotAddLog, Qt::DirectConnection);
    copy.initiateCalculation(schedule);
    copy.initiateCalculationLists(schedule);
    copy.setCurrentSchedule(schedule->id());
    schedule->setPhaseName(Init, i18nc("@info/plain", "Init"));
    // A re-calculation runs forward even if the manager is set to backward.
    const bool backward = manager.backward() && !manager.recalculate();
    logStart(copy, manager.recalculate(), backward);
    setProgress(2);

    EnginePlan plan(*this, copy);
    plan.listen();
    // The loop check comes first and, if it fails, keeps the converter from running. The engine
    // counts in seconds: 300000 ms become 300.
    const bool converted
        = !refuseLoops(copy) && PlanConverter(plan, manager, Quarn::Time(m_granularity / 1000)).convertProject();
    // Before the return, so that the reasons for a failed conversion reach the log as well.
    plan.logMessages();
    if (!converted || isStopped())
        return;

    schedule->setPhaseName(Scheduling, i18nc("@info/plain", "Schedule"));
    logInfo(&copy, nullptr, QStringLiteral("Start scheduling"), Scheduling);
    if (!solve(plan)) {
        // A calculation that was stopped is not reported as a failure.
        if (!isStopped())
            logError(&copy, nullptr, i18nc("@info/plain", "Failed to schedule project"));
        return;
    }
    schedule->setPhaseName(Update, i18nc("@info/plain", "Update"));
    logInfo(&copy, nullptr, QStringLiteral("Scheduling finished, update project"), Update);
    if (!ResultWriter(plan, manager).storeResults()) {
        logError(&copy, nullptr, QStringLiteral("Project update failed"));
        return;
    }
    schedule->setPhaseName(Finish, i18nc("@info/plain", "Finish"));
}

void TarvoQuarnScheduler::logStart(Project &copy, bool recalculate, bool backward)
{
    const QLocale locale;
    const QString now = locale.toString(QDateTime::currentDateTime(), QLocale::ShortFormat);
    const QString granularity = KFormat().formatDuration(m_granularity);
    const QString start = locale.toString(copy.constraintStartTime(), QLocale::ShortFormat);
    const QString end = locale.toString(copy.constraintEndTime(), QLocale::ShortFormat);
    if (backward) {
        logDebug(&copy, nullptr,
                 QStringLiteral("Schedule project backward using Quarn Scheduler, starting at %1, granularity %2")
                     .arg(now, granularity),
                 Init);
        logInfo(&copy, nullptr, i18nc("@info/plain", "Schedule project from end time: %1", end), Init);
        return;
    }
    logDebug(&copy, nullptr,
             QStringLiteral("Schedule project using Quarn Scheduler, starting at %1, granularity %2").arg(now, granularity),
             Init);
    logInfo(&copy, nullptr,
            recalculate ? i18nc("@info/plain", "Re-calculate project from start time: %1", start)
                        : i18nc("@info/plain", "Schedule project from start time: %1", start),
            Init);
    logInfo(&copy, nullptr, i18nc("@info/plain", "Project target finish time: %1", end), Init);
}

/// The engine follows dependencies without looking back, so there may be no loop.
bool TarvoQuarnScheduler::refuseLoops(Project &copy)
{
    const QList<Node *> loop = copy.findLoop();
    if (loop.isEmpty())
        return false;
    QStringList names;
    for (const Node *node : loop)
        names.append(node->name());
    // Closes the circle for the reader: A -> B -> A.
    names.append(names.first());
    logError(
        loop.first(), nullptr, i18nc("@info/plain", "Dependency loop detected: %1", names.join(QLatin1String(" -> "))));
    return true;
}

/// What would have to begin before the project does ends later than it must.
bool TarvoQuarnScheduler::releaseFixedEnds(EnginePlan &plan)
{
    bool isReleased = false;
    for (EnginePlan::TaskPair &task : plan.tasks) {
        // Other constraints are left alone, and so are fixed ends that the engine could keep.
        if (task.constraint != Node::MustFinishOn || !task.engine->isRunaway())
            continue;
        task.constraint = Node::AsSoonAsPossible;
        // ResultWriter reads this mark and flags the schedule without a second warning.
        task.isDateIgnored = isReleased = true;
        task.engine->setSpecifiedEnd(0, 0);
        // With no fixed end to count back from, the task is now placed forward.
        task.engine->setScheduling(Quarn::Task::ASAP);
        logWarning(task.planner, nullptr, i18nc("@info/plain", "The task can't finish as early as its constraint demands"));
    }
    // False tells solve() that nothing has changed, so another run would be pointless.
    return isReleased;
}

bool TarvoQuarnScheduler::solve(EnginePlan &plan)
{
    // Direct, as the engine works in this thread and progress should show while it does.
    connect(&plan.project, &Quarn::Project::updateProgressBar, this, &TarvoQuarnScheduler::setProgress,
            Qt::DirectConnection);
    const auto setEngine = [this](Quarn::Project *engine) {
        const QMutexLocker lock(&m_engineMutex);
        m_engine = engine;
    };
    setEngine(&plan.project);
    // Who stopped before this line has told nobody but us.
    const auto schedule = [&] { return !isStopped() && plan.project.scheduleScenario(plan.project.getScenario(0)); };
    // Up to three runs, each with looser demands: first all dates hold, then fixed ends that
    // proved impossible are released, and last the bounds on start and finish no longer hold.
    bool solved = schedule();
    if (!solved && !isStopped() && releaseFixedEnds(plan)) {
        // Drops what the failed run had to say, so that the log tells only of the last one.
        plan.forgetMessages();
        solved = schedule();
    }
    const bool bounded = std::any_of(plan.tasks.cbegin(), plan.tasks.cend(), [](const EnginePlan::TaskPair &task) {
        return task.constraint == Node::StartNotEarlier || task.constraint == Node::FinishNotLater;
    });
    // Tried only if some task has such a bound and the engine reports more than a lack of time.
    if (!solved && bounded && !plan.project.lacksOnlyTime() && !isStopped()) {
        // A date that can't be kept costs a warning, not the plan.
        plan.project.setBoundsHold(false);
        plan.forgetMessages();
        solved = schedule();
    }
    // Must happen before the plan goes out of scope in calculate(), or a late stop would reach a
    // dead engine.
    setEngine(nullptr);
    plan.logMessages();
    // A run that failed still counts if the project is planned, but a stop always discards the
    // result.
    return (solved || plan.project.isPlanned()) && !isStopped();
}
