// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Interval.h"

#include <QHash>
#include <QString>
#include <QVarLengthArray>

#include <memory>
#include <vector>

class QDebug;

namespace Quarn
{
class Task;

/// Names a task that must end before another one starts, and how long before, in each scenario.
class TaskDependency
{
public:
    TaskDependency(const QString &targetId, int scenarioCount);

    QString getTargetId() const { return m_targetId; }
    /// Null until the ids of the project are resolved.
    Task *getTarget() const { return m_target; }
    void setTarget(Task *task) { m_target = task; }

    /// Seconds by the clock, and seconds in which the project works. Scenarios without a gap
    /// of their own follow their parent; this is known once there is a target.
    Time getCalendarGap(int sc) const { return gap(m_calendarGap, sc); }
    Time getWorkingGap(int sc) const { return gap(m_workingGap, sc); }
    void setCalendarGap(int sc, int seconds) { m_calendarGap[sc] = seconds; }
    void setWorkingGap(int sc, int seconds) { m_workingGap[sc] = seconds; }
    void copyGaps(const TaskDependency &other);

private:
    using Gaps = QVarLengthArray<int, 1>; // mostly there is one scenario
    Time gap(const Gaps &gaps, int sc) const;

    QString m_targetId;
    Task *m_target = nullptr;
    Gaps m_calendarGap, m_workingGap;
};

QDebug operator<<(QDebug debug, const TaskDependency &dependency);
QDebug operator<<(QDebug debug, const TaskDependency *dependency);

/// The dependencies that a task names, each id once. The last task of a project may have one to every other.
class TaskDependencies
{
public:
    TaskDependency *findOrAdd(const QString &targetId, int scenarioCount);
    void remove(const TaskDependency *dependency);

    bool isEmpty() const { return m_list.empty(); }
    int size() const { return int(m_list.size()); }
    auto begin() const { return m_list.begin(); }
    auto end() const { return m_list.end(); }

private:
    std::vector<std::unique_ptr<TaskDependency>> m_list;
    QHash<QString, TaskDependency *> m_byId;
};
}
