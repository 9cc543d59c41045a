// SPDX-License-Identifier: LGPL-2.0-or-later
// What a finished schedule says about a task: how much is booked for it, and how far it has come.
#include "Task.h"

#include "Project.h"

namespace Quarn
{
// Adds up what is booked for a task and derives from it how far the task should have come by now.
// Containers hold no bookings of their own here and sum up their children. The completion
// calculation writes status and degrees into the scenario record, and the completed and remaining
// loads read them back, so it has to run after scheduling and before those are asked for. A degree
// reported by the user takes precedence over the calculated one.
double Task::getLoad(int sc, const Interval &interval, const Resource *resource) const
{
    if (m_milestone)
        return 0;
    double load = 0;
    if (isContainer()) {
        for (const CoreAttributes *child : getSubList())
            load += static_cast<const Task *>(child)->getLoad(sc, interval, resource);
        return load;
    }
    // A given resource restricts the sum to its own bookings; null means everyone booked for the
    // task.
    if (resource)
        return resource->getEffectiveLoad(sc, interval, Cost, this);
    for (const Resource *booked : getBookedResources(sc))
        load += booked->getEffectiveLoad(sc, interval, Cost, this);
    return load;
}

long Task::getAllocatedTime(int sc, const Interval &interval, const Resource *resource) const
{
    if (m_milestone)
        return 0;
    long time = 0;
    if (isContainer()) {
        for (const CoreAttributes *child : getSubList())
            time += static_cast<const Task *>(child)->getAllocatedTime(sc, interval, resource);
        return time;
    }
    if (resource)
        return resource->getAllocatedTime(sc, interval, Cost, this);
    for (const Resource *booked : getBookedResources(sc))
        time += booked->getAllocatedTime(sc, interval, Cost, this);
    return time;
}

double Task::getAllocatedTimeLoad(int sc, const Interval &interval, const Resource *resource) const
{
    return project()->convertToDailyLoad(getAllocatedTime(sc, interval, resource));
}

double Task::getCompletedLoad(int sc) const
{
    // The degree is a percentage: 25 of a load of 40 gives 10, which leaves 30 as the remaining
    // load.
    return getCompletionDegree(sc) * getLoad(sc, Interval(project()->getStart(), project()->getEnd())) / 100;
}

double Task::getRemainingLoad(int sc) const
{
    return getLoad(sc, Interval(project()->getStart(), project()->getEnd())) * (1 - getCompletionDegree(sc) / 100);
}

double Task::getCompletionDegree(int sc) const
{
    const TaskScenario &s = scenario(sc);
    // A negative value means that nothing was reported, so a reported 0 still counts.
    if (s.complete >= 0)
        return s.complete;
    return isContainer() && s.containerCompletion >= 0 ? s.containerCompletion : s.calcedCompletionDegree;
}

void TaskScenario::calcCompletionDegree(Time now)
{
    if (now > end) {
        calcedCompletionDegree = 100;
        // Calculated progress is 100 once the end has passed, but a reported 80 makes the task
        // late.
        status = complete >= 0 && complete < 100 ? Late : Finished;
        return;
    }
    if (now <= start) {
        calcedCompletionDegree = 0;
        status = complete > 0 ? InProgressEarly : NotStarted;
        return;
    }
    const Project *project = task->getProject();
    // Progress is measured by booked load, else by working days, else by the clock. With an effort
    // of 8 and a load of 2 booked until now it is 25 percent.
    if (effort > 0)
        calcedCompletionDegree = 100 / effort * task->getLoad(index, Interval(start, now));
    else if (length > 0)
        calcedCompletionDegree
            = project->calcWorkingDays(Interval(start, now)) * 100.0 / project->calcWorkingDays(Interval(start, end));
    else
        calcedCompletionDegree = (now - start) * 100.0 / (end - start + 1);
    status = OnTime;
    // Reported progress is set against the calculated one: 50 where 60 is due is late, 70 is
    // early.
    if (complete >= 0 && complete != calcedCompletionDegree)
        status = complete < calcedCompletionDegree ? InProgressLate : InProgressEarly;
}

void Task::calcCompletionDegree(int sc)
{
    const Time now = project()->getNow();
    // Only a container in progress needs its children. Before its start and after its end, the two
    // early exits of the general calculation suffice.
    if (isContainer() && getStart(sc) < now && now <= getEnd(sc))
        calcContainerCompletionDegree(sc, now);
    else
        record(sc).calcCompletionDegree(now);
}

void Task::calcContainerCompletionDegree(int sc, Time now)
{
    TaskScenario &s = record(sc);
    s.status = InProgress;
    // Milestones are tried first, then effort. Each attempt gets fresh sums, as one that fails may
    // have added some children already.
    for (auto walk : {&Task::countMilestones, &Task::sumUpEffort}) {
        Sums sums;
        if ((this->*walk)(sc, now, sums) && sums.total > 0) {
            s.calcedCompletionDegree = sums.completed * 100 / sums.total;
            s.containerCompletion = sums.reported * 100 / sums.total;
            return;
        }
    }
    // Neither way worked. A running container gets -1, which stands for an unknown degree.
    s.calcedCompletionDegree = s.containerCompletion = now < s.start ? 0 : (now <= s.end ? -1 : 100);
}

/// False when not everything below is a milestone.
bool Task::countMilestones(int sc, Time now, Sums &sums) const
{
    const TaskScenario &s = scenario(sc);
    if (isLeaf()) {
        if (!m_milestone)
            return false;
        // The comparison adds 0 or 1, so 3 of 4 milestones reached give 75 percent. A milestone
        // reported as complete counts as reported even before its date.
        const bool reached = now >= s.start;
        ++sums.total;
        sums.completed += reached;
        sums.reported += reached || s.complete >= 100;
        return true;
    }
    for (const CoreAttributes *child : getSubList()) {
        if (!static_cast<const Task *>(child)->countMilestones(sc, now, sums))
            return false;
    }
    if (s.complete >= 0)
        sums.reported = int(sums.total * s.complete / 100);
    return true;
}

/// False when something below is work that nobody does.
bool Task::sumUpEffort(int sc, Time now, Sums &sums) const
{
    const TaskScenario &s = scenario(sc);
    if (isLeaf()) {
        // A milestone adds nothing but doesn't spoil the sum; another task without effort and
        // allocations makes the whole attempt fail.
        if (s.effort <= 0 && m_allocations.empty())
            return m_milestone;
        const double whole = getLoad(sc, Interval(s.start, s.end));
        const double soFar = getLoad(sc, Interval(s.start, now));
        // With an effort and a booked load of 10, of which 4 lie before now, and 60 percent
        // reported, this adds 10 to the total, 4 to completed and 6 to reported.
        sums.total += s.effort > 0 ? s.effort : whole;
        sums.completed += now > s.start ? soFar : 0;
        sums.reported += s.complete >= 0 ? whole * s.complete / 100 : soFar;
        return true;
    }
    for (const CoreAttributes *child : getSubList()) {
        if (!static_cast<const Task *>(child)->sumUpEffort(sc, now, sums))
            return false;
    }
    if (s.complete >= 0)
        sums.reported = s.complete * sums.total / 100;
    return true;
}

QString Task::getStatusText(int sc) const
{
    // The status is used directly as index, so the texts must keep the order of its values.
    static constexpr const char *texts[] = {"Unknown status", "Not yet started", "Behind schedule", "Work in progress",
                                            "On schedule", "Ahead of schedule", "Finished", "Late"};
    return QString::fromLatin1(texts[getStatus(sc)]);
}

QString Task::getSchedulingText() const
{
    if (isLeaf())
        return m_scheduling == ALAP ? QStringLiteral("ALAP |<--|") : QStringLiteral("ASAP |-->|");
    QString text;
    for (const CoreAttributes *child : getSubList()) {
        const QString other = static_cast<const Task *>(child)->getSchedulingText();
        // The first child sets the text and the others must match it. A nested "Mixed" is passed
        // up, as it equals neither direction.
        if (!text.isEmpty() && other != text)
            return QStringLiteral("Mixed");
        text = other;
    }
    return text;
}
}
