// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskNetwork.h"

#include "Project.h"
#include "Relation.h"
#include "Resource.h"
#include "ResourceRequest.h"
#include "Task.h"

namespace Mondrel
{
// Turns the tree of nodes into a flat array of tasks without children that refer to each other by
// index. The steps build on one another: links need the places of both tasks, and the sorting
// counts the links. People, material and calendars get one WorkTime each, shared by the tasks that
// ask for them, so what is booked for one task is missing for the next.
TaskNetwork::TaskNetwork(const Project &project, bool pert, const Horizon &horizon)
    : m_project(project)
    , m_horizon(horizon)
    , m_origin(project.constraintStartTime().seconds())
{
    const auto nodes = project.allNodes();
    for (Node *node : nodes) {
        auto *task = qobject_cast<Task *>(node);
        if (!task || task->numChildren())
            continue;
        m_places.insert(task, tasks.count());
        NetworkTask entry;
        entry.task = task;
        addWork(entry, pert);
        tasks.append(entry);
    }
    addLinks();
    sort();
}

TaskNetwork::~TaskNetwork() = default;

// A calendar and a resource share one list of times. The null added to m_resources keeps both
// lists at equal length, so that one index fits either.
int TaskNetwork::timeOf(const Calendar *calendar)
{
    const auto known = m_timePlaces.constFind(calendar);
    if (known != m_timePlaces.constEnd())
        return *known;
    times.push_back(std::make_unique<WorkTime>(calendar, m_horizon, m_origin));
    m_resources.append(nullptr);
    return *m_timePlaces.insert(calendar, int(times.size()) - 1);
}

int TaskNetwork::timeOf(Resource *resource)
{
    const auto known = m_timePlaces.constFind(resource);
    if (known != m_timePlaces.constEnd())
        return *known;
    times.push_back(std::make_unique<WorkTime>(*resource, m_horizon, m_origin));
    m_resources.append(resource);
    return *m_timePlaces.insert(resource, int(times.size()) - 1);
}

void TaskNetwork::addWork(NetworkTask &entry, bool pert)
{
    const Estimate *estimate = entry.task->estimate();
    entry.work = estimate->value(Estimate::Use_Expected, pert).milliseconds() / 1000.0;
    // Without work nothing is requested either: this returns before the requests are read.
    if (entry.task->type() == Node::Type_Milestone || entry.work <= 0) {
        entry.kind = NetworkTask::Milestone;
        return;
    }
    const bool isEffort = estimate->type() == Estimate::Type_Effort;
    const auto requests = entry.task->resourceRequests();
    for (const ResourceRequest *request : requests) {
        if (!request->resource())
            continue;
        NetworkRequest added{timeOf(request->resource()), request->units(), {}};
        const auto required = request->requiredResources();
        for (Resource *resource : required)
            added.required.append(timeOf(resource));
        // Material is booked but does no work. If the estimate is a duration, nobody counts as a
        // worker, as more people wouldn't shorten it.
        const bool works = isEffort && request->resource()->type() != Resource::Type_Material;
        (works ? entry.workers : entry.others).append(added);
    }
    // Effort without workers still gets a length: its work is taken as hours of the project's
    // default calendar, and this flag tells the two cases apart.
    entry.lacksWorkers = isEffort && entry.workers.isEmpty();
    if (!entry.workers.isEmpty()) {
        entry.kind = NetworkTask::Effort;
    } else if (isEffort || estimate->calendar()) {
        entry.kind = NetworkTask::Hours;
        entry.calendar = timeOf(isEffort ? m_project.defaultCalendar() : estimate->calendar());
    } else {
        entry.kind = NetworkTask::Elapsed;
    }
}

void TaskNetwork::addLinks()
{
    for (int i = 0; i < tasks.count(); ++i) {
        const Task *task = tasks.at(i).task;
        const auto relations = task->dependParentNodes() + task->parentProxyRelations();
        for (const Relation *relation : relations) {
            const int before = indexOf(static_cast<const Task *>(relation->parent()));
            if (before < 0)
                continue; // a summary task, whose own tasks follow as proxies
            // Whole seconds, cut towards zero: 1500 ms become 1.
            const qint64 lag = relation->lag().milliseconds() / 1000;
            // Two relations between the same tasks give two entries at both ends, so the counts in
            // sort() still come out even.
            tasks[i].predecessors.append({before, relation->type(), lag});
            tasks[before].successors.append({i, relation->type(), lag});
        }
    }
}

void TaskNetwork::sort()
{
    // How many predecessors of a task are not in the order yet.
    QVector<int> missing(tasks.count());
    for (int i = 0; i < tasks.count(); ++i) {
        missing[i] = tasks.at(i).predecessors.count();
        if (!missing.at(i))
            order.append(i);
    }
    // The order is also the queue, and grows while it is read. With A before B and B before C it
    // starts as A, which releases B, which releases C. Tasks in a loop never get down to zero and
    // stay out, as do those that follow them.
    for (int done = 0; done < order.count(); ++done) {
        const auto &successors = tasks.at(order.at(done)).successors;
        for (const NetworkLink &link : successors) {
            if (--missing[link.task] == 0)
                order.append(link.task);
        }
    }
}
}
