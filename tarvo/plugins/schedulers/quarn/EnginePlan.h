// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "quarnet/Project.h"

#include <Schedule.h>

namespace Mondrel
{
class Project;
class Resource;
class SchedulerThread;
class Task;
}

/**
 * A planner's project as the engine sees it, and who is who in both.
 *
 * The engine treats tasks without a planner task (the milestones at both ends of the project) like all others.
 */
class EnginePlan
{
public:
    struct TaskPair {
        Quarn::Task *engine;
        Mondrel::Task *planner;
        int counted; ///< the constraint that its dates allow
        int constraint; ///< as it is applied: not each one makes sense in each calculation
        bool isDateIgnored; ///< because it has passed
        bool isBegun; ///< Only the rest of it is planned.
        bool lacksWorkers; ///< Nobody is asked to do the work: it takes so many hours of the project.
    };

    /// The engine books all of a resource or nothing: two painters of the planner are two there.
    struct ResourcePart {
        Mondrel::Resource *planner = nullptr;
        int units = 0;
    };

    explicit EnginePlan(Mondrel::SchedulerThread &job, Mondrel::Project &copy)
        : job(job)
        , copy(copy)
    {
    }

    /// Notes what the engine says from now on, in the planner's terms.
    void listen();
    void forgetMessages() { m_messages.clear(); }
    void logMessages();

    Mondrel::SchedulerThread &job; ///< for its log
    Mondrel::Project &copy;
    Quarn::Project project;
    QVector<TaskPair> tasks; ///< in the order of the planner's
    QHash<const Quarn::CoreAttributes *, Mondrel::Task *> plannerTasks;
    QHash<const Quarn::CoreAttributes *, ResourcePart> plannerResources;

private:
    QVector<Mondrel::Schedule::Log> m_messages;
};
