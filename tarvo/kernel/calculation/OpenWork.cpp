// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OpenWork.h"

#include "Appointment.h"
#include "Calendar.h"
#include "CountedConstraint.h"
#include "KeptTerms.h"
#include "MainSchedule.h"
#include "NodeSchedule.h"
#include "Resource.h"
#include "ResourceRequest.h"
#include "RestOfWork.h"
#include "ScheduleManager.h"
#include "Task.h"

namespace Mondrel
{
namespace
{
/// No estimate tells how much a fixed interval takes, but its dates or, where it takes people, what they were booked for at first.
Duration workOfInterval(const Task &task, const NodeSchedule &plan)
{
    // Counts the calendar's working time between the two dates, or plain clock time without a
    // calendar. An end before the start is raised to the start, so such dates give zero and not a
    // negative length.
    if (!isDoneByPeople(task)) {
        const qint64 start = task.constraintStartTime().seconds(), end = qMax(start, task.constraintEndTime().seconds());
        const Calendar *calendar = calendarOf(task);
        return Duration((calendar ? calendar->workHours(start, end).between(start, end) : end - start) * 1000);
    }
    // Bookings planned at 25 % done cover only the other 75 %, so 30 hours in them stand for 40 in
    // all. Without a planning time they count as the whole. With nothing open there is nothing to
    // divide by, and the booked intervals are taken as they are.
    const double open = plan.times().planned == DateTime::noSeconds ? 1 : 1 - plan.times().done; // when that was planned
    Duration work;
    const auto bookings = plan.bookings();
    for (const Appointment *booking : bookings)
        work += booking->who().isAid ? Duration() : (open > 0 ? booking->planned() : booking->intervals()).effort();
    return open > 0 ? Duration(work.milliseconds() / 1000.0 / open, Duration::Unit_Second) : work;
}
}

bool isDoneByPeople(const Task &task)
{
    // Requests for material alone do not make it work of people.
    const auto requests = task.resourceRequests();
    return task.estimate()->type() == Estimate::Type_Effort
        && std::any_of(requests.cbegin(), requests.cend(), [](const ResourceRequest *request) { return request->resource() && request->resource()->type() != Resource::Type_Material; });
}

Duration openWork(const Task &task, const ScheduleManager &manager, qint64 now)
{
    const MainSchedule *const former = manager.recalculate() ? manager.baseSchedule() : nullptr;
    const PlannedWork plan(task, former ? former->id() : ScheduleId::None);
    // The next line reads the former schedule if this holds, so it must stay false without one.
    const bool isInterval = countedConstraint(task).constraint == Node::FixedInterval && task.type() != Node::Type_Milestone && plan.isScheduled();
    const Duration all = isInterval ? workOfInterval(task, *task.nodeSchedule(former->id())) : task.estimate()->value(Estimate::Use_Expected, manager.usePert());
    const bool isBegun = manager.recalculate() && task.completion().started();
    // Of 40 hours with an open share of 0.25, 10 are left.
    return isBegun ? Duration(all.milliseconds() / 1000.0 * RestOfWork(plan, task.completion(), now).share(), Duration::Unit_Second) : all;
}
}
