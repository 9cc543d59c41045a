// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "EnginePlan.h"

namespace Mondrel
{
class Node;
class NodeSchedule;
class ScheduleManager;
}

/// Writes what the engine found out into the copy of the planner's project.
class ResultWriter
{
public:
    ResultWriter(EnginePlan &plan, Mondrel::ScheduleManager &manager)
        : m_plan(plan)
        , m_manager(manager)
    {
    }

    bool storeResults();

private:
    bool taskFromQuarn(const EnginePlan::TaskPair &task);
    void addAppointments(const EnginePlan::TaskPair &task, Mondrel::NodeSchedule &schedule);
    void addMaterial();
    void setEarlyTimes(const EnginePlan::TaskPair &task);
    void warn(const EnginePlan::TaskPair &task, const QString &text);

    EnginePlan &m_plan;
    Mondrel::ScheduleManager &m_manager;
};
