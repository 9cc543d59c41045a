// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SchedulerThread.h"

#include "Project.h"
#include "ProjectWriter.h"
#include "ScheduleManager.h"
#include "XMLLoaderObject.h"

#include <QThreadPool>
#include <VyXmlDocument.h>

namespace Mondrel
{
SchedulerThread::SchedulerThread(Project *project, ScheduleManager *manager, QObject *parent)
    : QThread(parent)
    , m_snapshot(projectSnapshot(*project, *manager, project->newScheduleId()))
    , m_project(project)
    , m_manager(manager)
    , m_managerId(manager->managerId())
{
    qRegisterMetaType<Schedule::Log>("Schedule::Log");
    connect(this, &QThread::started, this, &SchedulerThread::slotStarted);
    connect(this, &QThread::finished, this, &SchedulerThread::slotFinished);
}

SchedulerThread::~SchedulerThread()
{
    wait();
    // Ten thousand tasks take a while to go, and the window's thread has better things to do.
    if (m_copyProject)
        QThreadPool::globalInstance()->start([copy = m_copyProject] { delete copy; });
}

Project *SchedulerThread::project() const
{
    return m_project;
}

ScheduleManager *SchedulerThread::manager() const
{
    return m_manager;
}

Project *SchedulerThread::copyProject() const
{
    const QMutexLocker lock(&m_projectMutex);
    return m_copyProject;
}

ScheduleManager *SchedulerThread::copyManager() const
{
    const QMutexLocker lock(&m_managerMutex);
    return m_copyManager;
}

void SchedulerThread::setCopy(Project *project, ScheduleManager *manager)
{
    const QMutexLocker projectLock(&m_projectMutex);
    const QMutexLocker managerLock(&m_managerMutex);
    m_copyProject = project;
    m_copyManager = manager;
}

VyXmlDocument SchedulerThread::snapshot() const
{
    VyXmlDocument document;
    document.setContent(m_snapshot, false);
    return document;
}

bool SchedulerThread::loadProject(Project *project, const VyXmlDocument &document)
{
    XMLLoaderObject context;
    context.setProject(project);
    return project->load(document.documentElement(), context);
}

void SchedulerThread::doRun()
{
    slotStarted();
    run();
    slotFinished();
}

void SchedulerThread::slotStarted()
{
    Q_EMIT jobStarted(this);
}

void SchedulerThread::slotFinished()
{
    wait(); // QThread tells of its end a moment before
    Q_EMIT jobFinished(this);
}

void SchedulerThread::stopScheduling()
{
    m_stop = true;
}

void SchedulerThread::haltScheduling()
{
    m_halt = true;
    stopScheduling();
}

void SchedulerThread::setMaxProgress(int steps)
{
    if (m_maxProgress.exchange(steps) != steps)
        Q_EMIT maxProgressChanged(steps);
}

void SchedulerThread::setProgress(int step)
{
    if (m_progress.exchange(step) != step)
        Q_EMIT progressChanged(step);
}

void SchedulerThread::slotAddLog(const Schedule::Log &entry)
{
    const QMutexLocker lock(&m_logMutex);
    m_log.append(entry);
}

QList<Schedule::Log> SchedulerThread::takeLog()
{
    const QMutexLocker lock(&m_logMutex);
    return std::exchange(m_log, {});
}

void SchedulerThread::logDebug(Node *node, Resource *resource, const QString &message, int phase)
{
    slotAddLog({node, resource, Schedule::Log::Type_Debug, message, phase});
}

void SchedulerThread::logInfo(Node *node, Resource *resource, const QString &message, int phase)
{
    slotAddLog({node, resource, Schedule::Log::Type_Info, message, phase});
}

void SchedulerThread::logWarning(Node *node, Resource *resource, const QString &message, int phase)
{
    slotAddLog({node, resource, Schedule::Log::Type_Warning, message, phase});
}

void SchedulerThread::logError(Node *node, Resource *resource, const QString &message, int phase)
{
    slotAddLog({node, resource, Schedule::Log::Type_Error, message, phase});
}
}
