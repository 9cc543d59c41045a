// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SchedulerPlugin.h"

#include "MainSchedule.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "SchedulerThread.h"

namespace Mondrel
{
SchedulerPlugin::SchedulerPlugin(QObject *parent)
    : QObject(parent)
{
    m_synctimer.setInterval(500);
    connect(&m_synctimer, &QTimer::timeout, this, &SchedulerPlugin::slotSyncData);
}

SchedulerPlugin::~SchedulerPlugin()
{
    while (!m_jobs.isEmpty())
        SchedulerPlugin::haltCalculation(m_jobs.first());
    qDeleteAll(m_haltedJobs); // each waits for its thread
}

QString SchedulerPlugin::description() const
{
    return QString();
}

int SchedulerPlugin::capabilities() const
{
    return Cap_NoOverbooking | Cap_Overbooking | Cap_Forward | Cap_Backward;
}

void SchedulerPlugin::stopCalculation(SchedulerThread *job)
{
    if (!job)
        return;
    if (ScheduleManager *manager = job->manager())
        manager->setCalculationResult(ScheduleManager::Result_StopAsked);
    job->stopScheduling();
}

void SchedulerPlugin::haltCalculation(SchedulerThread *job)
{
    if (!job || !m_jobs.removeOne(job))
        return;
    disconnect(job, nullptr, this, nullptr);
    m_haltedJobs.append(job);
    connect(job, &SchedulerThread::jobFinished, this, [this](SchedulerThread *ended) {
        m_haltedJobs.removeOne(ended);
        ended->deleteLater();
    });
    job->haltScheduling();
    if (m_jobs.isEmpty())
        m_synctimer.stop();
    if (ScheduleManager *manager = job->manager()) {
        disconnect(job, nullptr, manager, nullptr);
        manager->setScheduling(false);
    }
}

SchedulerThread *SchedulerPlugin::job(const ScheduleManager *manager) const
{
    for (SchedulerThread *job : m_jobs) {
        if (job->manager() == manager)
            return job;
    }
    return nullptr;
}

void SchedulerPlugin::slotSyncData()
{
    for (SchedulerThread *job : qAsConst(m_jobs)) {
        ScheduleManager *const manager = job->manager();
        if (!manager)
            continue;
        manager->setMaxProgress(job->maxProgress());
        manager->setProgress(job->progress());
        updateLog(job);
    }
}

void SchedulerPlugin::updateLog(SchedulerThread *job)
{
    if (ScheduleManager *manager = job->manager())
        manager->addLogs(job->takeLog());
}

bool SchedulerPlugin::takeResult(SchedulerThread *job)
{
    Project *const project = job->project();
    ScheduleManager *const manager = job->manager();
    m_jobs.removeOne(job);
    if (m_jobs.isEmpty())
        m_synctimer.stop();
    job->deleteLater();
    if (!project || !manager)
        return false;

    int result = ScheduleManager::Result_Stopped;
    if (!job->isStopped()) {
        updateLog(job);
        const bool isScheduled = updateProject(job->copyProject(), job->copyManager(), project, manager);
        result = isScheduled ? ScheduleManager::Result_Done : ScheduleManager::Result_Failed;
    }
    manager->setCalculationResult(result);
    manager->setScheduling(false);
    return true;
}

void SchedulerPlugin::disconnectFrom(Project *project)
{
    for (const SchedulerThread *job : qAsConst(m_jobs)) {
        if (job->project() == project)
            return;
    }
    disconnect(this, SIGNAL(sigCalculationStarted(Project *, ScheduleManager *)), project, SIGNAL(sigCalculationStarted(Project *, ScheduleManager *)));
    disconnect(this, SIGNAL(sigCalculationFinished(Project *, ScheduleManager *)), project, SIGNAL(sigCalculationFinished(Project *, ScheduleManager *)));
}

bool SchedulerPlugin::updateProject(const Project *copy, const ScheduleManager *copyManager, Project *project, ScheduleManager *manager)
{
    const MainSchedule *result = copy && copyManager ? copyManager->expected() : nullptr;
    if (!result || result->notScheduled() || !project || !manager || !manager->isInProject())
        return false;

    const auto nodes = copy->allNodes();
    for (const Node *node : nodes) {
        const NodeSchedule *times = node->nodeSchedule(result->id());
        Node *real = times ? project->findNode(node->id()) : nullptr;
        if (!real || real == project)
            continue; // removed meanwhile
        auto *schedule = new NodeSchedule(real, result->id());
        real->addSchedule(schedule);
        schedule->copyResult(*times);
    }
    auto *schedule = new MainSchedule(manager, project, result->id());
    schedule->copyResult(*result);
    const auto phases = result->phaseNames();
    for (auto phase = phases.cbegin(); phase != phases.cend(); ++phase)
        schedule->setPhaseName(phase.key(), phase.value());
    manager->setExpected(schedule);
    Q_EMIT project->projectCalculated(manager);
    return true;
}
}
