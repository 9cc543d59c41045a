// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WorkTime.h"

#include <QHash>
#include <QVector>

#include <memory>

namespace Mondrel
{
class Calendar;
class Project;
class Resource;
class Task;

/// A dependency as a calculation sees it, from one of its ends.
struct NetworkLink {
    int task; ///< At the other end
    int type;
    qint64 lag; ///< Seconds
};

/// What a task asks of somebody.
struct NetworkRequest {
    int resource; ///< In TaskNetwork::times
    int units;
    QVector<int> required; ///< Needed at the same time
};

/// A task without children, with all that decides how long it takes.
struct NetworkTask {
    enum Kind {
        Milestone, ///< Takes no time.
        Effort, ///< Lasts until its people have done the work.
        Hours, ///< Lasts so many hours of a calendar.
        Elapsed ///< Goes on day and night.
    };

    Task *task;
    Kind kind;
    double work = 0; ///< Seconds
    bool isBegun = false; ///< Then those who accompany it are there at once, not only from its next working hour on.
    bool hasFixedDate = false; ///< That outweighs long interruptions.
    int calendar = -1; ///< In TaskNetwork::times, for Hours
    QVector<NetworkRequest> workers; ///< Who do the work
    QVector<NetworkRequest> others; ///< Booked whenever they are free meanwhile
    bool lacksWorkers = false;

    QVector<NetworkLink> predecessors, successors;
};

/// A project's tasks without children, joined by their own relations and those of their summary tasks.
class TaskNetwork
{
public:
    TaskNetwork(const Project &project, bool pert, const Horizon &horizon);
    ~TaskNetwork();

    QVector<NetworkTask> tasks;
    std::vector<std::unique_ptr<WorkTime>> times; ///< Of people, material and calendars
    QVector<int> order; ///< Predecessors first; shorter than the tasks if there is a loop.

    int indexOf(const Task *task) const { return m_places.value(task, -1); }
    Resource *resource(int time) const { return m_resources.value(time); }
    int timeOf(Resource *resource);

private:
    int timeOf(const Calendar *calendar);
    void addWork(NetworkTask &entry, bool pert);
    void addLinks();
    void sort();

    const Project &m_project;
    Horizon m_horizon;
    qint64 m_origin;
    QHash<const Task *, int> m_places;
    QHash<const void *, int> m_timePlaces; ///< By resource or calendar
    QVector<Resource *> m_resources; ///< By time; null for calendars
};
}
