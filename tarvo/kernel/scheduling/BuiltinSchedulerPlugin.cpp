// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BuiltinSchedulerPlugin.h"

#include "MondrelScheduler.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "tarvoDbg.h"

#include <KDebug>
#include <KLocalizedString>

namespace Mondrel
{
BuiltinSchedulerPlugin::BuiltinSchedulerPlugin(QObject *parent)
    : SchedulerPlugin(parent)
{
    setName(i18nc("Network = task dependency network", "Network Scheduler"));
    setComment(xi18nc("@info:tooltip", "Built-in network (PERT) based scheduler"));
}

QString BuiltinSchedulerPlugin::description() const
{
    return xi18nc("@info:whatsthis",
                  "<title>Network (PERT) Scheduler</title>"
                  "<para>The network scheduler generally schedules tasks according to their dependencies."
                  " When a task is scheduled it is scheduled in full, booking the allocated resources if available."
                  " If overbooking is not allowed, subsequent tasks that requests the same resource will be scheduled later in time.</para>"
                  "<para>Tasks with time constraints will be scheduled first to minimize the problem with resource conflicts</para>"
                  "<para><note>This scheduler does not handle resource conflicts well.<nl/>"
                  "You can try a different scheduler if available."
                  " You may also change resource allocations or add dummy dependencies to avoid the conflicts.</note></para>");
}

void BuiltinSchedulerPlugin::calculate(Project &project, ScheduleManager *manager, bool nothread)
{
    auto *job = new MondrelScheduler(&project, manager);
    m_jobs.append(job);
    connect(job, &SchedulerThread::jobStarted, this, &BuiltinSchedulerPlugin::slotStarted);
    connect(job, &SchedulerThread::jobFinished, this, &BuiltinSchedulerPlugin::slotFinished);
    manager->setScheduling(true);
    m_synctimer.start();
    if (nothread) {
        connect(job, &SchedulerThread::maxProgressChanged, manager, &ScheduleManager::setMaxProgress);
        connect(job, &SchedulerThread::progressChanged, manager, &ScheduleManager::setProgress);
        job->doRun();
    } else {
        job->start();
    }
}

void BuiltinSchedulerPlugin::slotStarted(SchedulerThread *job)
{
    kDebug(tarvoDbg()) << job->project() << job->manager();
    if (job->project() && job->manager())
        Q_EMIT sigCalculationStarted(job->project(), job->manager());
}

void BuiltinSchedulerPlugin::slotFinished(SchedulerThread *job)
{
    Project *const project = job->project();
    ScheduleManager *const manager = job->manager();
    kDebug(tarvoDbg()) << project << manager << job->isStopped();
    if (!takeResult(job))
        return;
    Q_EMIT sigCalculationFinished(project, manager);
    disconnectFrom(project);
}
}
