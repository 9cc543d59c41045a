// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CriticalPath.h"

#include "Appointment.h"
#include "NodeSchedule.h"
#include "Project.h"
#include "Relation.h"
#include "Resource.h"
#include "ScheduleManager.h"
#include "Task.h"

namespace Mondrel
{
namespace
{
constexpr qint64 year = 365 * 86400;

Horizon horizonOf(const Project &project)
{
    return {project.constraintStartTime().seconds() - 2 * year, qMax(project.constraintStartTime().seconds(), project.constraintEndTime().seconds()) + 2 * year};
}
}

CriticalPath::CriticalPath(const Project &project, long schedule, bool pert)
    : m_project(project)
    , m_horizon(horizonOf(project))
    , m_network(project, pert, m_horizon)
    , m_placer(m_network, m_horizon, false)
    , m_projectTime(project.defaultCalendar(), m_horizon, project.constraintStartTime().seconds())
    , m_leeways(m_network.tasks.count())
    , m_end(std::numeric_limits<qint64>::min())
{
    const ScheduleManager *manager = project.scheduleManager(schedule);
    m_keepsThePast = manager && manager->recalculate();
    m_placer.ignoreBookings(true);
    for (const NetworkTask &entry : qAsConst(m_network.tasks)) {
        m_schedules.append(entry.task->nodeSchedule(schedule));
        m_end = qMax(m_end, m_schedules.last()->times().end);
    }
}

/// What the successors leave, by their late times or by those they are scheduled at.
qint64 CriticalPath::latestFinish(int task, bool bySchedule) const
{
    const NodeSchedule::Times &times = m_schedules.at(task)->times();
    qint64 latest = m_end;
    for (const NetworkLink &link : m_network.tasks.at(task).successors) {
        const Task *successor = m_network.tasks.at(link.task).task;
        if (m_keepsThePast && successor->completion().finished())
            continue; // nothing holds it up any more
        const NodeSchedule::Times &scheduled = m_schedules.at(link.task)->times();
        if (scheduled.start == DateTime::noSeconds || scheduled.end == DateTime::noSeconds)
            continue; // the scheduler gave it no place
        const bool isFixed = bySchedule || successor->hasFixedDate();
        const qint64 start = isFixed ? scheduled.start : m_leeways.at(link.task).lateStart;
        const qint64 finish = isFixed ? scheduled.end : m_leeways.at(link.task).lateFinish;
        if (link.type == Relation::FinishStart)
            latest = qMin(latest, start - link.lag);
        else if (link.type == Relation::FinishFinish)
            latest = qMin(latest, finish - link.lag);
        else
            latest = qMin(latest, start - link.lag + times.end - times.start);
    }
    const Task *self = m_network.tasks.at(task).task;
    if (self->constraint() == Node::FinishNotLater && self->constraintEndTime().isValid())
        latest = qMin(latest, self->constraintEndTime().seconds());
    return latest;
}

/// Hours in which any of its people work.
qint64 CriticalPath::workBetween(const NetworkTask &task, qint64 from, qint64 to)
{
    if (to < from)
        return -workBetween(task, to, from);
    if (task.kind == NetworkTask::Elapsed || (task.kind == NetworkTask::Milestone && !m_project.defaultCalendar()))
        return to - from;
    if (task.kind == NetworkTask::Milestone)
        return m_projectTime.workBetween(from, to);
    if (task.kind == NetworkTask::Hours)
        return m_network.times[size_t(task.calendar)]->workBetween(from, to);

    const auto timeOf = [&](const NetworkRequest &request) -> WorkTime & { return *m_network.times[size_t(request.resource)]; };
    WorkTime &first = timeOf(task.workers.first());
    const bool haveSameHours = std::all_of(task.workers.cbegin(), task.workers.cend(), [&](const NetworkRequest &request) {
        return timeOf(request).hasHoursOf(first);
    });
    if (haveSameHours)
        return first.workBetween(from, to);

    qint64 work = 0;
    while (from < to) {
        qint64 until = to;
        bool works = false;
        for (const NetworkRequest &request : task.workers) {
            const WorkTime::Stretch stretch = timeOf(request).free(from, Direction::Forward, false);
            until = qMin(until, stretch.until);
            works |= stretch.free > 0;
        }
        if (works)
            work += until - from;
        from = until;
    }
    return work;
}

QStringList CriticalPath::busyPeople()
{
    const auto last = std::max_element(m_schedules.cbegin(), m_schedules.cend(), [](const NodeSchedule *a, const NodeSchedule *b) { return a->times().end < b->times().end; });
    int task = last == m_schedules.cend() ? -1 : int(last - m_schedules.cbegin());
    QStringList names;
    QSet<int> met;
    while (task >= 0 && !met.contains(task)) {
        met.insert(task);
        const NetworkTask &entry = m_network.tasks.at(task);
        const NodeSchedule::Times &times = m_schedules.at(task)->times();
        if (entry.task->hasFixedDate() || (m_keepsThePast && entry.task->completion().started()))
            break;
        qint64 limit = m_project.constraintStartTime().seconds();
        if (entry.task->constraint() == Node::StartNotEarlier)
            limit = qMax(limit, entry.task->constraintStartTime().seconds());
        int cause = -1;
        for (const NetworkLink &link : entry.predecessors) {
            const NodeSchedule::Times &before = m_schedules.at(link.task)->times();
            const qint64 end = (link.type == Relation::StartStart ? before.start : before.end) + link.lag;
            if (end > limit && link.type != Relation::FinishFinish) {
                limit = end;
                cause = link.task;
            }
        }
        const Placement free = m_placer.place(entry, limit, Direction::Forward);
        if (!free.isFinished || free.end + 60 >= times.end) {
            task = cause;
            continue;
        }

        task = -1;
        qint64 latest = 0;
        for (const NetworkRequest &request : entry.workers) {
            const Resource *resource = m_network.resource(request.resource);
            const auto appointments = m_project.appointments(resource->id(), m_schedules.first()->id());
            for (const Appointment *appointment : appointments) {
                const int other = m_network.indexOf(static_cast<const Task *>(appointment->node()->node()));
                if (other < 0 || met.contains(other) || appointment->intervals().within(limit, times.end).isEmpty())
                    continue;
                if (!names.contains(resource->name()))
                    names << resource->name();
                if (m_schedules.at(other)->times().end > latest) {
                    latest = m_schedules.at(other)->times().end;
                    task = other;
                }
            }
        }
    }
    return names;
}

void CriticalPath::calculate()
{
    for (auto place = m_network.order.crbegin(); place != m_network.order.crend(); ++place) {
        const NetworkTask &entry = m_network.tasks.at(*place);
        const NodeSchedule::Times &times = m_schedules.at(*place)->times();
        Leeway &leeway = m_leeways[*place];
        if (times.start == DateTime::noSeconds || times.end == DateTime::noSeconds) {
            leeway.lateStart = leeway.lateFinish = m_end; // the scheduler gave it no place
            continue;
        }
        leeway.lateFinish = latestFinish(*place, false);
        leeway.lateStart = times.start + leeway.lateFinish - times.end;
        const Placement late = m_placer.place(entry, leeway.lateFinish, Direction::Backward);
        if (late.isFinished)
            leeway.lateStart = qMin(leeway.lateStart, late.start);
        leeway.total = workBetween(entry, times.end, leeway.lateFinish);
        leeway.free = qMax<qint64>(0, workBetween(entry, times.end, latestFinish(*place, true)));
        if (m_keepsThePast && entry.task->completion().finished())
            continue; // it waits for nothing any more
        for (const NetworkLink &link : entry.predecessors) {
            const NodeSchedule::Times &before = m_schedules.at(link.task)->times();
            if (before.start == DateTime::noSeconds || before.end == DateTime::noSeconds)
                continue;
            const qint64 limit = (link.type == Relation::StartStart ? before.start : before.end) + link.lag;
            const qint64 gap = (link.type == Relation::FinishFinish ? times.end : times.start) - limit;
            if (link.type != Relation::FinishFinish || gap >= 0 || workBetween(entry, times.end, limit) > 0)
                leeway.missing = qMin(leeway.missing, gap);
        }
    }
}
}
