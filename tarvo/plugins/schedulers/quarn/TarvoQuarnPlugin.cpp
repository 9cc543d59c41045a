// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TarvoQuarnPlugin.h"

#include "TarvoQuarnScheduler.h"

#include <Project.h>
#include <ScheduleManager.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Mondrel;

// Starts slot engine calculations for the planner and follows them to their end. calculate() makes
// one job per manager, enters it in m_jobs and links its signals to the manager, then runs it in
// its own thread or at once. When a job reports its end, slotFinished() takes the result and tells
// the listeners.
TarvoQuarnPlugin::TarvoQuarnPlugin(QObject *parent, const QVariantList &)
    : SchedulerPlugin(parent)
{
    // Must ascend, as currentGranularity() takes the first as the least. In milliseconds: 5
    // minutes are 300000.
    for (unsigned long minutes : {5, 15, 30, 60})
        m_granularities.append(minutes * 60 * 1000);
}

QString TarvoQuarnPlugin::description() const
{
    return xi18nc("@info:whatsthis",
                  "<title>Quarnet Scheduler</title>"
                  "<para>This scheduler books work in time slots and handles resource units.</para>"
                  "<para>Scheduling backwards is simulated by scheduling all tasks as late as possible.</para>"
                  "<para><note>Tarvo does not utilize all of its functionality.</note></para>");
}

int TarvoQuarnPlugin::capabilities() const
{
    return Cap_NoOverbooking | Cap_Forward | Cap_Backward;
}

unsigned long TarvoQuarnPlugin::currentGranularity() const
{
    // An index out of range gives 0, which the maximum raises to the first entry.
    return std::max(m_granularities.value(m_granularity, 0), m_granularities.first());
}

void TarvoQuarnPlugin::calculate(Project &project, ScheduleManager *manager, bool nothread)
{
    if (job(manager))
        return;
    manager->setScheduling(true);
    auto *job = new TarvoQuarnScheduler(&project, manager, currentGranularity());
    m_jobs.append(job);
    // Linked before the job runs, so that none of its signals is missed.
    connect(job, &SchedulerThread::jobFinished, this, &TarvoQuarnPlugin::slotFinished);
    connect(job, &SchedulerThread::maxProgressChanged, manager, &ScheduleManager::setMaxProgress);
    connect(job, &SchedulerThread::progressChanged, manager, &ScheduleManager::setProgress);
    project.changed(manager);
    if (nothread)
        job->doRun();
    else
        job->start();
}

void TarvoQuarnPlugin::stopAllCalculations()
{
    // Walks a copy, so a change to m_jobs while a job is stopped can't upset the loop.
    const QList<SchedulerThread *> jobs = m_jobs;
    for (SchedulerThread *job : jobs)
        stopCalculation(job);
}

void TarvoQuarnPlugin::slotFinished(SchedulerThread *job)
{
    // Read first, so that nothing is asked of the job after takeResult().
    Project *const project = job->project();
    ScheduleManager *const manager = job->manager();
    if (!takeResult(job))
        return;
    Q_EMIT sigCalculationFinished(project, manager);
    disconnectFrom(project);
}
