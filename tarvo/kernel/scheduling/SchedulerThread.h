// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Schedule.h"

#include <QMutex>
#include <QPointer>
#include <QThread>

#include <atomic>

class VyXmlDocument;

namespace Mondrel
{
class Project;
class ScheduleManager;

/**
 * One calculation: a snapshot of the project, taken where the job is made, and
 * the copy that run() makes of it and fills.
 *
 * The copy's manager has an empty schedule with an id of its own, so two jobs
 * never collide and no old result is touched.
 */
class MONDRELKERNEL_EXPORT SchedulerThread : public QThread
{
    Q_OBJECT
public:
    SchedulerThread(Project *project, ScheduleManager *manager, QObject *parent = nullptr);
    ~SchedulerThread() override; ///< Waits for the thread and deletes the copy.

    Project *project() const; ///< The real one; null when it is gone.
    ScheduleManager *manager() const;
    QString managerId() const { return m_managerId; }
    Project *copyProject() const;
    ScheduleManager *copyManager() const;

    void doRun(); ///< The whole job on the caller's thread, with the same signals.

    static bool loadProject(Project *project, const VyXmlDocument &document);

    bool isStopped() const { return m_stop; }
    bool isHalted() const { return m_halt; }

    QList<Schedule::Log> takeLog(); ///< What is new since the last call.
    int maxProgress() const { return m_maxProgress; }
    int progress() const { return m_progress; }

    void logDebug(Node *node, Resource *resource, const QString &message, int phase = -1);
    void logInfo(Node *node, Resource *resource, const QString &message, int phase = -1);
    void logWarning(Node *node, Resource *resource, const QString &message, int phase = -1);
    void logError(Node *node, Resource *resource, const QString &message, int phase = -1);

public Q_SLOTS:
    virtual void stopScheduling();
    virtual void haltScheduling();
    // These may be called from any thread.
    void setMaxProgress(int steps);
    void setProgress(int step);
    void slotAddLog(const Schedule::Log &entry);

protected Q_SLOTS:
    virtual void slotStarted();
    virtual void slotFinished();

Q_SIGNALS:
    void jobStarted(SchedulerThread *job);
    void jobFinished(SchedulerThread *job); ///< On the thread of the job's maker, after its own has ended.
    void maxProgressChanged(int steps);
    void progressChanged(int step);

protected:
    VyXmlDocument snapshot() const; ///< Parsed; for run().
    void setCopy(Project *project, ScheduleManager *manager); ///< Publishes the finished copy; the job owns it.

    QByteArray m_snapshot;
    Project *m_copyProject = nullptr;
    ScheduleManager *m_copyManager = nullptr;
    mutable QMutex m_projectMutex, m_managerMutex; ///< Taken in this order.
    std::atomic<bool> m_stop{false}, m_halt{false};

private:
    QPointer<Project> m_project;
    QPointer<ScheduleManager> m_manager;
    QString m_managerId;
    QMutex m_logMutex;
    QList<Schedule::Log> m_log;
    std::atomic<int> m_maxProgress{0}, m_progress{0};
};
}
