// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MondrelScheduler.h"

#include "Project.h"
#include "ScheduleManager.h"
#include "tarvoDbg.h"

#include <KDebug>
#include <KLocalizedString>
#include <VyXmlDocument.h>

namespace Mondrel
{
MondrelScheduler::MondrelScheduler(Project *project, ScheduleManager *manager, QObject *parent)
    : SchedulerThread(project, manager, parent)
{
    kDebug(tarvoDbg()) << this << manager->name() << managerId();
}

MondrelScheduler::~MondrelScheduler()
{
    wait();
}

void MondrelScheduler::stopScheduling()
{
    SchedulerThread::stopScheduling();
    const QMutexLocker lock(&m_projectMutex);
    if (m_copyProject)
        m_copyProject->setStopCalculation(true);
}

void MondrelScheduler::run()
{
    if (isStopped())
        return;
    auto copy = std::make_unique<Project>();
    ScheduleManager *const manager = loadProject(copy.get(), snapshot()) ? copy->scheduleManager(managerId()) : nullptr;
    if (!manager) {
        logError(nullptr, nullptr, i18n("The project could not be copied."));
        return;
    }
    copy->setName(QStringLiteral("Schedule: ") + copy->name());
    manager->setName(QStringLiteral("Schedule: ") + manager->name());

    // These may be called from any thread; queued, each task would cost the window an event.
    connect(copy.get(), &Project::maxProgress, this, &SchedulerThread::setMaxProgress, Qt::DirectConnection);
    connect(copy.get(), &Project::sigProgress, this, &SchedulerThread::setProgress, Qt::DirectConnection);
    connect(manager, &ScheduleManager::sigLogAdded, this, &SchedulerThread::slotAddLog, Qt::DirectConnection);
    Project &project = *copy;
    setCopy(copy.release(), manager);
    if (!isStopped()) // asked again, now that stopScheduling() can reach the copy
        project.calculate(*manager);
}
}
