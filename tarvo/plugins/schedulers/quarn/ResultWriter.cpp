// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResultWriter.h"

#include <Appointment.h>
#include <MainSchedule.h>
#include <Project.h>
#include <Relation.h>
#include <Resource.h>
#include <ResourceRequest.h>
#include <ScheduleManager.h>
#include <SchedulerThread.h>
#include <Task.h>
#include <WorkTime.h>

#include <KLocalizedString>
#include <QLocale>

#include <map>

using Mondrel::DateTime;
using Mondrel::Duration;
using Mondrel::Node;
using Mondrel::NodeSchedule;
using Mondrel::Relation;

namespace
{
// Carries the engine's result over to the planner's copy. storeResults() first writes times and
// bookings task by task, then books material, which needs the times and bookings of all tasks, and
// then sets the project's own start and end. Critical path and early times follow, as they look
// across tasks. Tasks that the engine found no place for are marked and passed over, while a
// missing schedule or time ends the whole transfer with false.
constexpr int scenario = 0;

// The engine counts seconds, Duration milliseconds.
Duration seconds(qint64 count)
{
    return Duration(count * 1000);
}

QString shortText(const DateTime &time)
{
    return QLocale().toString(time, QLocale::ShortFormat);
}
}

bool ResultWriter::storeResults()
{
    Mondrel::Project &copy = m_plan.copy;
    qint64 start = DateTime::noSeconds, end = DateTime::noSeconds;
    for (const EnginePlan::TaskPair &task : qAsConst(m_plan.tasks)) {
        if (!taskFromQuarn(task))
            return false;
        // The pointer is good here, since taskFromQuarn() returns false for a task without a
        // schedule.
        const NodeSchedule::Times &times = task.planner->currentSchedule()->times();
        if (task.engine->isRunaway())
            continue;
        start = start == DateTime::noSeconds ? times.start : qMin(start, times.start);
        end = qMax(end, times.end);
    }
    addMaterial();
    copy.setStartTime(start == DateTime::noSeconds ? copy.constraintStartTime() : DateTime::fromSeconds(start));
    copy.setEndTime(end == DateTime::noSeconds ? copy.constraintEndTime() : DateTime::fromSeconds(end));
    // Only a warning: the plan is stored all the same.
    if (copy.endTime() > copy.constraintEndTime())
        m_plan.job.logWarning(&copy, nullptr, i18nc("@info/plain", "The project ends later than it should."));

    copy.calcCriticalPathList(m_manager.expected(), seconds(m_plan.project.getScheduleGranularity()));
    for (const EnginePlan::TaskPair &task : qAsConst(m_plan.tasks)) { // now that all have their times
        if (task.engine->isRunaway())
            continue;
        setEarlyTimes(task);
        if (task.planner->currentSchedule()->negativeFloat() < Duration())
            warn(task, i18nc("@info/plain", "The task starts at its fixed date, before those that it waits for have finished"));
    }
    m_plan.job.logInfo(&copy, nullptr,
                       i18nc("@info/plain", "Project scheduled to start at %1 and finish at %2", shortText(copy.startTime()),
                             shortText(copy.endTime())));
    // Comes after all writing, including the error flags that warn() sets in the loop above.
    copy.finishCalculation(&m_manager);
    m_manager.scheduleChanged(m_manager.expected());
    return true;
}

// True also for a runaway task, which gets an error flag but no times, so that the other tasks are
// still written.
bool ResultWriter::taskFromQuarn(const EnginePlan::TaskPair &task)
{
    NodeSchedule *schedule = task.planner->currentSchedule();
    if (schedule && task.engine->isRunaway()) { // the engine has told why
        schedule->setErrors(schedule->errors() | NodeSchedule::NotAvailable);
        return true;
    }
    const Quarn::TaskScenario &result = task.engine->scenario(scenario);
    // A time of zero or less counts as not set.
    if (!schedule || result.start <= 0 || result.end <= 0) {
        m_plan.job.logError(task.planner, nullptr,
                            result.start <= 0 ? i18nc("@info/plain", "Invalid start time") : i18nc("@info/plain", "Invalid end time"));
        return false;
    }
    schedule->times().start = result.start;
    // A result from 1000 to 4599 becomes an end of 4600 and a duration of 3600 seconds.
    schedule->times().end = result.end + 1; // the engine names the last second
    schedule->times().turn = task.engine->getTurn();
    schedule->setDuration(seconds(result.end + 1 - result.start));
    addAppointments(task, *schedule);
    schedule->setScheduled(true);

    // A milestone has no work to do, so the lack of workers doesn't matter there.
    if (task.lacksWorkers && !task.engine->isMilestone()) {
        schedule->setErrors(schedule->errors() | NodeSchedule::NoResource);
        m_plan.job.logWarning(task.planner, nullptr, i18n("Nobody is asked to do the work: %1", task.planner->name()));
    }
    if (task.isDateIgnored)
        schedule->setErrors(schedule->errors() | NodeSchedule::ConstraintNotMet); // the conversion has warned
    // warn() also flags the schedule; the times written above stay as they are.
    if (!result.isStartOk())
        warn(task, i18nc("@info/plain", "The task can't start as late as its constraint demands"));
    if (!result.isEndOk())
        warn(task, i18nc("@info/plain", "The task can't finish as early as its constraint demands"));
    m_plan.job.logInfo(task.planner, nullptr,
                       task.planner->type() == Node::Type_Milestone
                           ? i18nc("@info/plain", "Scheduled milestone: %1", shortText(schedule->startTime()))
                           : i18nc("@info/plain", "Scheduled task: %1 - %2", shortText(schedule->startTime()),
                                   shortText(schedule->endTime())));
    return true;
}

void ResultWriter::addAppointments(const EnginePlan::TaskPair &task, NodeSchedule &schedule)
{
    const Quarn::Interval time(task.engine->getStart(scenario), task.engine->getEnd(scenario));
    for (const Quarn::Resource *booked : task.engine->getBookedResources(scenario)) {
        // Each booked resource must have been entered by ResourceConverter, or there is no planner
        // resource to book. The parts of a group lead to the same planner resource, each with its
        // own units, so that one can get several calls for one task.
        const EnginePlan::ResourcePart part = m_plan.plannerResources.value(booked);
        Mondrel::AppointmentIntervals appointments;
        for (Quarn::Interval interval : booked->getBookedIntervals(scenario, task.engine)) {
            // Whole slots are booked, but a task may begin and end within one.
            if (interval.overlap(time))
                appointments.add({interval.getStart(), interval.getEnd() + 1, double(part.units)});
        }
        part.planner->addAppointment(&schedule, appointments);
    }
}

/// Material is booked wherever it is free while its tasks go on; who came first gets it first.
void ResultWriter::addMaterial()
{
    // Sorted as a copy, so that the plan keeps its order; tasks with equal turns stay in the order
    // of the plan.
    QVector<EnginePlan::TaskPair> tasks = m_plan.tasks;
    std::stable_sort(tasks.begin(), tasks.end(), [](const auto &a, const auto &b) { return a.engine->getTurn() < b.engine->getTurn(); });
    const Mondrel::Horizon horizon{m_plan.project.getStart(), m_plan.project.getEnd() + 1};
    // One record per material for all tasks: what an earlier task books is no longer free for a
    // later one.
    std::map<const Mondrel::Resource *, Mondrel::WorkTime> times;
    for (const EnginePlan::TaskPair &task : qAsConst(tasks)) {
        NodeSchedule &schedule = *task.planner->currentSchedule();
        // A task already begun takes its material from the start of the project on, not from its
        // own start.
        const qint64 start = task.isBegun ? m_plan.project.getStart() : schedule.times().start, end = schedule.times().end;
        const auto requests = task.planner->type() == Node::Type_Milestone ? QList<Mondrel::ResourceRequest *>() : task.planner->resourceRequests();
        for (const Mondrel::ResourceRequest *request : requests) {
            Mondrel::Resource *const resource = request->resource();
            if (!resource || resource->type() != Mondrel::Resource::Type_Material)
                continue;
            // Builds the record only for a material not met before; found.second tells whether
            // that happened.
            const auto found = times.try_emplace(resource, *resource, horizon, horizon.start);
            Mondrel::WorkTime &time = found.first->second;
            if (found.second) { // some may be booked already, for people who can't work without it
                // Once per material is enough, because storeResults() has written the bookings of
                // all tasks before this method runs.
                const auto booked = m_plan.copy.appointments(resource->id(), schedule.id());
                for (const Mondrel::Appointment *appointment : booked) {
                    const Mondrel::AppointmentIntervals intervals = appointment->intervals();
                    for (const Mondrel::AppointmentInterval &interval : intervals.list())
                        time.book(interval.startSeconds(), interval.endSeconds(), interval.load());
                }
            }
            const Mondrel::Appointment *company = schedule.appointment(resource->id()); // of those who can't work without it
            const Mondrel::AppointmentIntervals there = company ? company->intervals() : Mondrel::AppointmentIntervals();
            Mondrel::AppointmentIntervals added;
            // Walks from edge to edge, so that within one step both the free amount and the
            // company stay the same. Say 100 units are asked for from 0 to 30 and 40 are there as
            // company from 10 to 20: the steps add 100, 60 and 100, if so much is free. Each step
            // must end after now, or the loop would not finish.
            for (qint64 now = start; now < end;) {
                const Mondrel::WorkTime::Stretch stretch = time.free(now, Mondrel::Direction::Forward, true);
                qint64 until = qMin(end, stretch.until);
                double missing = request->units();
                // The first interval that isn't over decides: it lowers the need if it has begun,
                // else it only limits the step. This relies on ascending intervals that don't
                // overlap.
                for (const Mondrel::AppointmentInterval &interval : there.list()) {
                    if (interval.endSeconds() <= now)
                        continue;
                    const bool isThere = interval.startSeconds() <= now;
                    missing -= isThere ? interval.load() : 0;
                    until = qMin(until, isThere ? interval.endSeconds() : interval.startSeconds());
                    break;
                }
                // Never below zero when the company exceeds the request, and never more than is
                // free; a shortage is booked as the smaller amount.
                added.add({now, until, qBound(0.0, missing, stretch.free)});
                now = until;
            }
            // Booked before the next request is looked at, which may be for the same material.
            for (const Mondrel::AppointmentInterval &interval : added.list())
                time.book(interval.startSeconds(), interval.endSeconds(), interval.load());
            if (!added.isEmpty())
                resource->addAppointment(&schedule, added);
        }
    }
}

void ResultWriter::warn(const EnginePlan::TaskPair &task, const QString &text)
{
    // Must have a schedule, which holds for tasks that came through taskFromQuarn() with true. The
    // flag is added to the errors already there.
    NodeSchedule *schedule = task.planner->currentSchedule();
    schedule->setErrors(schedule->errors() | NodeSchedule::ConstraintNotMet);
    m_plan.job.logWarning(task.planner, nullptr, text);
}

/// How much earlier a task could begin without touching those before it.
void ResultWriter::setEarlyTimes(const EnginePlan::TaskPair &task)
{
    NodeSchedule::Times &times = task.planner->currentSchedule()->times();
    constexpr qint64 none = std::numeric_limits<qint64>::max();
    qint64 least = none;
    // Proxy relations are those handed down from summary tasks; they bind the task like its own.
    for (const Relation *relation : task.planner->dependParentNodes() + task.planner->parentProxyRelations()) {
        const NodeSchedule::Times &other = relation->parent()->currentSchedule()->times();
        // A predecessor without times, such as one the engine couldn't place, sets no limit.
        if (other.start == DateTime::noSeconds || other.end == DateTime::noSeconds)
            continue;
        // The limit is the earliest moment the relation allows. If the predecessor ends at 1000
        // with a lag of 600000 ms, the limit is 1600, and a task that starts at 2000 has a gap of
        // 400.
        const qint64 limit = (relation->type() == Relation::StartStart ? other.start : other.end) + relation->lag().milliseconds() / 1000;
        const qint64 gap = (relation->type() == Relation::FinishFinish ? times.end : times.start) - limit;
        // The tightest relation wins. A relation that is already broken counts as 0, so the early
        // start never lies after the real one.
        least = qMin(least, qMax<qint64>(0, gap));
    }
    // Without a predecessor that counts, the early times equal the scheduled ones.
    const qint64 before = least == none ? 0 : least;
    // Both move by the same amount, so the length of the task is kept.
    times.earlyStart = times.start - before;
    times.earlyFinish = times.end - before;
}
