// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Project.h"
#include "Task.h"
#include "TimeUtilities.h"

#include <QDomDocument>
#include <algorithm>

namespace Quarn
{
// Works out what a task reports for a scenario: load, allocated time, completion, status, buffers
// and critical path. Values that a task lacks come from its parent in inheritValues() or from
// another scenario in overlayScenario(). Figures of a container are gathered by recursing through
// getSubList() down to the leaves, where the resources are asked for load and time.
// calcCompletionDegree() stores its results in the scenario's record; isCompleted() reads
// containerCompletion from there, and isBuffer() reads the limits that computeBuffers() stores, so
// both need those calls to have run before.
void Task::setReference(const QString &reference, const QString &label)
{
    m_reference = reference;
    m_referenceLabel = label;
}

void Task::inheritValues()
{
    const Task *parent = getParent();
    // Without a parent the id and priority come from the project, and the four limits become 0,
    // which overlayScenario() takes as unset.
    if (!parent) {
        m_projectId = project()->getCurrentId();
        m_priority = project()->getPriority();
        for (TaskScenario &scenario : m_scenarios)
            scenario.minStart = scenario.maxStart = scenario.minEnd = scenario.maxEnd = 0;
        return;
    }
    for (const QString &flag : parent->getFlagList())
        addFlag(flag);
    m_projectId = parent->m_projectId;
    m_priority = parent->m_priority;
    m_responsible = parent->m_responsible;
    m_scheduling = parent->m_scheduling;
    for (TaskScenario &scenario : m_scenarios) { // it lies within its parent
        const TaskScenario &outer = parent->scenario(scenario.index);
        // Start and end get the same range: if the parent may lie from 100 to 500, both dates of
        // this task may too.
        scenario.minStart = scenario.minEnd = outer.minStart;
        scenario.maxStart = scenario.maxEnd = outer.maxEnd;
    }
    const auto inherit = [this](const TaskDependencies &from, TaskDependencies &to) {
        for (const auto &dependency : from) {
            QString id = dependency->getTargetId();
            // Only relative ids change: "!a" of the parent becomes "!!a" here, while "p.a" is
            // copied as it stands.
            if (id.startsWith(QLatin1Char('!')))
                id.prepend(QLatin1Char('!')); // seen from one level deeper
            // A target that this task has already is reused, so the parent's gaps go to that entry
            // and no second one appears.
            to.findOrAdd(id, int(m_scenarios.size()))->copyGaps(*dependency);
        }
    };
    inherit(parent->m_depends, m_depends);
    inherit(parent->m_precedes, m_precedes);
    // The task gets Allocation objects of its own, since each unique_ptr can have only one owner.
    for (const auto &allocation : parent->m_allocations)
        addAllocation(std::make_unique<Allocation>(*allocation));
    inheritCustomAttributes(project()->getTaskAttributeDict());
}

void Task::addBookedResource(int sc, Resource *resource)
{
    // A resource is listed once however often it is booked; getLoad() and getAllocatedTime() sum
    // over this list and would count a duplicate twice.
    if (!isBookedResource(sc, resource))
        record(sc).bookedResources.inSort(resource);
}

bool Task::isBookedResource(int sc, const Resource *resource) const
{
    return scenario(sc).bookedResources.contains(const_cast<Resource *>(resource));
}

bool Task::isDutyOf(int sc, Resource *resource) const
{
    // A group is on duty as soon as one leaf below it is booked.
    return resource->anyLeaf([&](const Resource *leaf) { return isBookedResource(sc, leaf); });
}

bool Task::isOnCriticalPath(int sc, bool leavesOnly) const
{
    return !(leavesOnly && isContainer()) && scenario(sc).isOnCriticalPath;
}

QDomElement Task::xmlElement(QDomDocument &document, bool) const
{
    return document.createElement(QStringLiteral("Task"));
}

// Nothing is cached: each call walks down to the leaves and asks the resources again. A given
// resource limits the sum to its own share; without one, the shares of all booked resources are
// added up.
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
    // Measured over the whole project, not just the task's own dates. With a load of 40 and a
    // degree of 25, the result is 25 * 40 / 100 = 10.
    return getCompletionDegree(sc) * getLoad(sc, Interval(project()->getStart(), project()->getEnd())) / 100;
}

double Task::getRemainingLoad(int sc) const
{
    return getLoad(sc, Interval(project()->getStart(), project()->getEnd())) * (1 - getCompletionDegree(sc) / 100);
}

// Derives from the plan how far the task should be at the given time, then compares that with the
// reported value in complete, which is negative if there is no report.
void TaskScenario::calcCompletionDegree(Time now)
{
    if (now > end) {
        calcedCompletionDegree = 100;
        // A report of 80 past the end gives Late; a report of 100, or none at all, gives Finished.
        status = complete >= 0 && complete < 100 ? Late : Finished;
        return;
    }
    if (now <= start) {
        calcedCompletionDegree = 0;
        status = complete > 0 ? InProgressEarly : NotStarted;
        return;
    }
    const Project *project = task->getProject();
    // Progress is measured by what the task was estimated in: effort first, then working days,
    // else elapsed time. With an effort of 10 and a load of 4 until now, the degree is 100 / 10 *
    // 4 = 40.
    if (effort > 0)
        calcedCompletionDegree = 100 / effort * task->getLoad(index, Interval(start, now));
    else if (length > 0)
        calcedCompletionDegree
            = project->calcWorkingDays(Interval(start, now)) * 100.0 / project->calcWorkingDays(Interval(start, end));
    else
        calcedCompletionDegree = (now - start) * 100.0 / (end - start + 1);
    status = OnTime;
    // Against a calculated degree of 40, a report of 30 is InProgressLate and one of 50 is
    // InProgressEarly. Without a report the task stays OnTime.
    if (complete >= 0 && complete != calcedCompletionDegree)
        status = complete < calcedCompletionDegree ? InProgressLate : InProgressEarly;
}

void Task::calcCompletionDegree(int sc)
{
    const Time now = project()->getNow();
    // The children matter only while the container is running; up to its start and after its end,
    // the dates alone decide on 0 or 100.
    if (isContainer() && getStart(sc) < now && now <= getEnd(sc))
        calcContainerCompletionDegree(sc, now);
    else
        record(sc).calcCompletionDegree(now);
}

void Task::calcContainerCompletionDegree(int sc, Time now)
{
    TaskScenario &s = record(sc);
    s.status = InProgress;
    // Milestones are tried before effort. A walk that fails may leave partial sums behind, so each
    // one starts with fresh ones.
    for (auto walk : {&Task::countMilestones, &Task::sumUpEffort}) {
        Sums sums;
        if ((this->*walk)(sc, now, sums) && sums.total > 0) {
            s.calcedCompletionDegree = sums.completed * 100 / sums.total;
            s.containerCompletion = sums.reported * 100 / sums.total;
            return;
        }
    }
    // If neither walk gives a total, -1 says that the degree of a running container is unknown.
    s.calcedCompletionDegree = s.containerCompletion = now < s.start ? 0 : (now <= s.end ? -1 : 100);
}

/// False when not everything below is a milestone.
bool Task::countMilestones(int sc, Time now, Sums &sums) const
{
    const TaskScenario &s = scenario(sc);
    if (isLeaf()) {
        // A single leaf with real work ends the whole walk, and the caller goes on to sum up
        // effort instead.
        if (!m_milestone)
            return false;
        // A milestone counts as completed from its start on. One that is still ahead but reported
        // at 100 adds to reported only.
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
        // Such a leaf has nothing to sum: a milestone is passed over, but any other task makes the
        // walk fail.
        if (s.effort <= 0 && m_allocations.empty())
            return m_milestone;
        const double whole = getLoad(sc, Interval(s.start, s.end));
        const double soFar = getLoad(sc, Interval(s.start, now));
        // A specified effort takes precedence over the booked load as the leaf's share of the
        // total.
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
    // Indexed by the status value, so the order has to follow the status enumeration; a new status
    // needs its text at the same position.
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
        // One deviating child settles it, and a nested "Mixed" also differs from either plain
        // text.
        if (!text.isEmpty() && other != text)
            return QStringLiteral("Mixed");
        text = other;
    }
    return text;
}

bool Task::isOrHasDescendantOnCriticalPath(int sc) const
{
    const CoreAttributesList &children = getSubList();
    return scenario(sc).isOnCriticalPath
        || std::any_of(children.begin(), children.end(), [sc](const CoreAttributes *child) {
               return static_cast<const Task *>(child)->isOrHasDescendantOnCriticalPath(sc);
           });
}

bool Task::hasCriticalLinkTo(int sc, const Task *task) const
{
    return scenario(sc).criticalLinks.contains(const_cast<Task *>(task));
}

void Task::computeBuffers()
{
    const Time step = project()->getScheduleGranularity();
    for (TaskScenario &s : m_scenarios) {
        // A task without both dates has not been scheduled, so there is nothing to measure a
        // buffer from.
        if (s.start == 0 || s.end == 0) {
            s.startBufferEnd = s.endBufferStart = 0;
            continue;
        }
        // One second outside the task means no buffer, which is what remains if no percentage is
        // set.
        s.startBufferEnd = s.start - 1;
        s.endBufferStart = s.end + 1;
        // A plain duration needs no calendar: from 1000 to 2000 with buffers of 10 percent, the
        // first ends at 1100 and the last starts at 1900.
        if (m_duration > 0) {
            if (s.startBuffer > 0)
                s.startBufferEnd = s.start + Time((s.end - s.start) * s.startBuffer / 100);
            if (s.endBuffer > 0)
                s.endBufferStart = s.end - Time((s.end - s.start) * s.endBuffer / 100);
            continue;
        }
        if (m_length <= 0 && m_effort <= 0)
            continue;
        // The buffer grows until a share of the work lies in it.
        const double work = m_length > 0 ? s.length : s.effort;
        // Returns one step's work in the unit of work above: days for a length, load for an
        // effort. A step of 3600 seconds on a working day adds 3600 / 86400, about 0.04 days.
        const auto workFrom = [&](Time t, bool backwards) {
            if (m_length > 0)
                return project()->isWorkingDay(t) ? step / 86400.0 : 0.0;
            return getLoad(s.index, backwards ? Interval(t - step, t) : Interval(t, t + step));
        };
        double done = 0;
        // The task's end bounds the search, in case the booked load never reaches the wanted
        // share.
        for (; s.startBuffer > 0 && s.startBufferEnd < s.end; s.startBufferEnd += step) {
            done += workFrom(s.startBufferEnd, false);
            if (done >= work * s.startBuffer / 100)
                break;
        }
        done = 0;
        for (; s.endBuffer > 0 && s.endBufferStart > s.start; s.endBufferStart -= step) {
            done += workFrom(s.endBufferStart, true);
            if (done >= work * s.endBuffer / 100)
                break;
        }
    }
}

bool Task::isBuffer(int sc, const Interval &interval) const
{
    const TaskScenario &s = scenario(sc);
    return interval.overlaps(Interval(s.start, s.startBufferEnd))
        || interval.overlaps(Interval(s.endBufferStart, s.end));
}

bool Task::isActive(int sc, const Interval &interval) const
{
    // A milestone is a single moment, so its start serves as both limits.
    return interval.overlaps(Interval(getStart(sc), m_milestone ? getStart(sc) : getEnd(sc)));
}

bool Task::isCompleted(int sc, Time t) const
{
    const TaskScenario &s = scenario(sc);
    if (s.complete >= 100)
        return true;
    // Rounded to thousandths, so that tiny differences don't decide: 50 percent of an effort of 10
    // gives 5000, and a load of 5.0004 until t still counts as covered.
    if (s.complete >= 0 && s.effort > 0)
        return std::llround(s.complete / 100 * s.effort * 1000)
            >= std::llround(getLoad(sc, Interval(s.start, t)) * 1000);
    // A leaf without a report is assumed to go by plan, with everything before now done.
    if (s.complete < 0 && isLeaf())
        return t < project()->getNow();
    // Here the share applies to the time span: from 1000 to 2000 at 30 percent, moments up to 1300
    // are completed.
    const double percent = s.complete >= 0 ? s.complete : s.containerCompletion;
    return t <= s.start + Time((s.end - s.start) * percent / 100);
}

double Task::getCalcEffort(int sc) const
{
    return m_milestone ? 0 : getLoad(sc, Interval(getStart(sc), getEnd(sc)));
}

double Task::getCalcDuration(int sc) const
{
    // The end is the last second that belongs to the task, hence the 1: from 0 to 86399 is exactly
    // one day.
    return m_milestone ? 0 : (getEnd(sc) - getStart(sc) + 1) / 86400.0;
}

void Task::overlayScenario(int base, int sc)
{
    const TaskScenario &from = scenario(base);
    TaskScenario &to = record(sc);
    for (Time TaskScenario::*date : {&TaskScenario::specifiedStart, &TaskScenario::specifiedEnd,
                                     &TaskScenario::minStart, &TaskScenario::maxStart, &TaskScenario::minEnd, &TaskScenario::maxEnd}) {
        // Dates and estimates use 0 for unset, so a scenario can't replace a base value by 0.
        if (to.*date == 0)
            to.*date = from.*date;
    }
    for (double TaskScenario::*estimate : {&TaskScenario::duration, &TaskScenario::length, &TaskScenario::effort}) {
        if (to.*estimate == 0)
            to.*estimate = from.*estimate;
    }
    for (double TaskScenario::*percent : {&TaskScenario::startBuffer, &TaskScenario::endBuffer,
                                          &TaskScenario::startCredit, &TaskScenario::endCredit, &TaskScenario::complete}) {
        // Percentages are unset when negative; a 0 is a real value here and is kept.
        if (to.*percent < 0)
            to.*percent = from.*percent;
    }
}
}
