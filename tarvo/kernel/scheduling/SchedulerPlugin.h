// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QList>
#include <QObject>
#include <QTimer>

namespace Mondrel
{
class Project;
class ScheduleManager;
class SchedulerThread;

/**
 * Calculates schedules, each in a job with a thread and a copy of the project of its own.
 *
 * Derived classes declare sigCalculationStarted(Project*, ScheduleManager*) and
 * sigCalculationFinished(Project*, ScheduleManager*).
 */
class MONDRELKERNEL_EXPORT SchedulerPlugin : public QObject
{
    Q_OBJECT
public:
    enum Capability {
        Cap_NoOverbooking = 1,
        Cap_Overbooking = 2,
        Cap_Forward = 4,
        Cap_Backward = 8,
    };

    explicit SchedulerPlugin(QObject *parent);
    ~SchedulerPlugin() override; ///< Halts its jobs and waits for their threads.

    QString name() const { return m_name; }
    void setName(const QString &name) { m_name = name; }
    QString comment() const { return m_comment; }
    void setComment(const QString &comment) { m_comment = comment; }

    virtual QString description() const;
    virtual int capabilities() const;

    /// Never waits: the job ends through its jobFinished().
    virtual void stopCalculation(SchedulerThread *job);
    /// The job is heard of no more and deleted when its thread has ended.
    virtual void haltCalculation(SchedulerThread *job);
    virtual void calculate(Project &project, ScheduleManager *manager, bool nothread = false) = 0;

    SchedulerThread *job(const ScheduleManager *manager) const;
    QList<unsigned long> granularities() const { return m_granularities; } ///< Milliseconds.
    int granularity() const { return m_granularity; } ///< An index into that list.
    void setGranularity(int index) { m_granularity = index; }

protected Q_SLOTS:
    virtual void slotSyncData(); ///< Hands progress and log of the jobs to their managers.

protected:
    void updateLog(SchedulerThread *job);
    /// Ends a job: its log and result go to the real project. False when that is gone.
    bool takeResult(SchedulerThread *job);
    /// Ends what joins both signals of a calculation to the project's, unless another job of it still runs.
    void disconnectFrom(Project *project);
    /// Gives the real project the results of the copy. False, and nothing is touched, when there are none.
    bool updateProject(const Project *copy, const ScheduleManager *copyManager, Project *project, ScheduleManager *manager);

    QList<SchedulerThread *> m_jobs;
    QList<unsigned long> m_granularities;
    int m_granularity = 0;
    QTimer m_synctimer;

private:
    QString m_name, m_comment;
    QList<SchedulerThread *> m_haltedJobs; ///< Their threads still run.
};
}
