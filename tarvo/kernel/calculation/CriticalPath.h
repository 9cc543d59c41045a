// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Placement.h"

namespace Mondrel
{
class NodeSchedule;
class Project;

/**
 * How late tasks may be without delaying the project.
 *
 * It looks at nothing but times, dependencies and working hours, so it holds
 * for the results of any scheduler.
 */
class CriticalPath
{
public:
    CriticalPath(const Project &project, long schedule, bool pert);

    struct Leeway {
        qint64 lateStart = 0, lateFinish = 0;
        qint64 total = 0; ///< Working seconds; negative when it is too late already.
        qint64 free = 0; ///< Without moving a successor
        qint64 missing = 0; ///< By how much a predecessor's limit is broken; never above 0.
    };

    void calculate();

    /// The people whose other work holds up the end; no float tells of them.
    QStringList busyPeople();
    int count() const { return m_network.tasks.count(); }
    NodeSchedule &schedule(int task) const { return *m_schedules.at(task); }
    const Leeway &leeway(int task) const { return m_leeways.at(task); }

private:
    qint64 latestFinish(int task, bool bySchedule) const;
    qint64 workBetween(const NetworkTask &task, qint64 from, qint64 to);

    const Project &m_project;
    Horizon m_horizon;
    TaskNetwork m_network;
    TaskPlacer m_placer;
    WorkTime m_projectTime;
    QVector<NodeSchedule *> m_schedules;
    QVector<Leeway> m_leeways;
    qint64 m_end;
    bool m_keepsThePast; ///< What is finished lies where it was, not where the plan would have it.
};
}
