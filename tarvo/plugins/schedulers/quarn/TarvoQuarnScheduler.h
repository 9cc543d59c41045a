// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <SchedulerThread.h>

namespace Quarn
{
class Project;
}
class EnginePlan;

/// One calculation with the slot engine: from a copy of the project to its engine form, and back with the result.
class TarvoQuarnScheduler : public Mondrel::SchedulerThread
{
    Q_OBJECT
public:
    /// Slots of `granularity` milliseconds. Announces the calculation at the project.
    TarvoQuarnScheduler(Mondrel::Project *project, Mondrel::ScheduleManager *manager, unsigned long granularity,
                        QObject *parent = nullptr);

    ~TarvoQuarnScheduler() override; ///< waits for the thread, which may only just begin

public Q_SLOTS:
    void stopScheduling() override;

protected:
    void run() override;

private:
    void calculate(Mondrel::Project &copy, Mondrel::ScheduleManager &manager);
    void logStart(Mondrel::Project &copy, bool recalculate, bool backward);
    bool refuseLoops(Mondrel::Project &copy);
    bool releaseFixedEnds(EnginePlan &plan);
    bool solve(EnginePlan &plan);

    const unsigned long m_granularity;
    QMutex m_engineMutex;
    Quarn::Project *m_engine = nullptr; ///< while it can be stopped
};
