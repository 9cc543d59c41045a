// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ResourceConverter.h"

namespace Mondrel
{
class MainSchedule;
class Node;
class Relation;
class ResourceRequest;
class ScheduleManager;
}

/**
 * Builds the engine's form of a planner's project.
 *
 * The engine knows one kind of dependency, finish to start. Summary tasks are left out: the planner
 * hands their relations down to the tasks within.
 */
class PlanConverter
{
public:
    /// Slots of `granularity` seconds.
    PlanConverter(EnginePlan &plan, const Mondrel::ScheduleManager &manager, Quarn::Time granularity);

    /// False, with the reason in the log, when the engine can't work with the result.
    bool convertProject();

private:
    bool setTimeFrame();
    void addTasks();
    void keepTurns();
    int applicableConstraint(Mondrel::Task &task, int constraint);
    static bool keepsEnd(const EnginePlan::TaskPair &task);
    void applyTimeConstraint(const EnginePlan::TaskPair &task);
    void addAllDependencies();
    void addDependencies(const EnginePlan::TaskPair &task);
    void addDependency(const Mondrel::Relation &relation, const EnginePlan::TaskPair &successor);
    int gapOf(const Mondrel::Relation &relation);
    void addRequest(const EnginePlan::TaskPair &task);
    bool setEstimate(const EnginePlan::TaskPair &task);
    void addAllocations(const EnginePlan::TaskPair &task);
    void addSomeOf(const Quarn::Resource &group, const EnginePlan::TaskPair &task, const Mondrel::ResourceRequest &request);
    void addAllocation(const EnginePlan::TaskPair &task, const Mondrel::ResourceRequest &request, const QList<Quarn::Resource *> &candidates, int share);
    void addBoundaryMilestones();
    Quarn::Task *addMilestone(const QString &name);

    EnginePlan &m_plan;
    Quarn::Project &m_project;
    ResourceConverter m_resources;
    const Mondrel::ScheduleManager &m_manager;
    const Quarn::Time m_granularity;
    const bool m_recalculate;
    const Mondrel::MainSchedule *const m_former; ///< whose past and order a re-calculation keeps
    const bool m_backward;
};
