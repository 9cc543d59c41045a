// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RestOfWork.h"

#include "Appointment.h"
#include "Calendar.h"
#include "LocalDay.h"
#include "MainSchedule.h"
#include "Project.h"
#include "Resource.h"
#include "Task.h"
#include "WhoWorked.h"

namespace Mondrel
{
namespace
{
Duration hoursThere(const Resource &resource, const AppointmentIntervals &booked)
{
    const Calendar *calendar = resource.calendar();
    double seconds = 0;
    const AppointmentIntervals available = booked.within(resource.availableFrom(), resource.availableUntil());
    for (const AppointmentInterval &interval : available.list()) {
        const qint64 start = interval.startSeconds(), end = interval.endSeconds();
        seconds += (calendar ? calendar->workHours(start, end).between(start, end) : end - start) * interval.load() / 100;
    }
    return Duration(seconds, Duration::Unit_Second);
}
}

RestOfWork::RestOfWork(const PlannedWork &plan, const Completion &done, qint64 now)
    : m_plan(plan)
    , m_schedule(plan.schedule())
    , m_done(done)
    , m_now(now)
{
}

/// Day and night, whoever is there. Of other work nothing is done on days that nobody reports.
bool RestOfWork::goesOnByItself() const
{
    return m_plan.task().estimate()->type() == Estimate::Type_Duration && !m_plan.task().estimate()->calendar();
}

/// After the newest schedule was deleted, only reports tell how today went, unless this one itself is made anew.
bool RestOfWork::isFollowed() const
{
    const Project *project = m_plan.task().projectNode();
    const auto *inUse = project ? static_cast<const MainSchedule *>(project->schedule(m_schedule->id())) : nullptr;
    return !inUse || !inUse->isOutdated();
}

/// Whoever took over since begins now.
bool RestOfWork::areBookedStillAsked(qint64 from, qint64 to) const
{
    const QVector<Completion::Asked> asked = WhoWorked::askedNow(m_plan.task());
    const bool isNobody = std::all_of(asked.cbegin(), asked.cend(), [](const Completion::Asked &each) { return each.isAid; });
    const QList<Appointment *> bookings = m_schedule->bookings();
    return std::all_of(bookings.cbegin(), bookings.cend(), [&](const Appointment *booking) {
        const QString &who = booking->who().resource;
        const bool isAsked = who.isEmpty() ? isNobody : std::any_of(asked.cbegin(), asked.cend(), [&who](const Completion::Asked &each) { return each.resource == who; });
        return isAsked || booking->who().isAid || booking->intervals().within(from, to).isEmpty();
    });
}

/// Whoever is away, by now, hasn't worked, even if that came up after the plan was made.
RestOfWork::Today RestOfWork::asPlanned(qint64 since) const
{
    const QDate day = localDate(m_now);
    Today today{m_plan.hoursBefore(m_now) - m_plan.hoursBefore(since), 1, {}};
    Duration missed;
    const QList<Appointment *> bookings = m_schedule->bookings();
    for (const Appointment *booking : bookings) {
        const AppointmentIntervals booked = booking->intervals().within(since, m_now);
        const Resource *resource = booking->bookedResource();
        if (!resource && !booking->who().resource.isEmpty())
            continue;
        const bool isAid = booking->who().isAid;
        const Duration hours = resource ? hoursThere(*resource, booked) : booked.effort();
        missed += isAid ? Duration() : booked.effort() - hours;
        if (hours > Duration())
            today.work.append({booking->who().resource, day, hours, resource ? hours.toDouble() * resource->normalRate() : 0, isAid});
    }
    today.hours -= missed;
    if (missed > Duration() && today.hours <= Duration()) // machines stand still, too
        today.work.clear();
    return today;
}

RestOfWork::Today RestOfWork::today() const
{
    const QDate day = localDate(m_now), last = m_done.entryDate();
    if (!m_schedule || m_done.finished() || last > day || m_plan.task().numChildren() || !isFollowed()) // subtasks speak for themselves
        return {};
    const qint64 morning = startOfLocalDay(day);
    const qint64 since = qMin(m_now, qMax(morning, m_done.startTime().seconds()));
    if (last != day)
        return areBookedStillAsked(since, m_now) ? asPlanned(since) : Today();

    const Completion::Entry report = m_done.entry(day);
    const auto isOf = [&](const QDate &evening) {
        const qint64 end = m_plan.eveningOf(evening);
        return m_plan.hasPercentBefore(report.percentFinished, end) && qAbs((m_plan.hoursBefore(end) - m_done.actualEffort()).milliseconds()) < 1000;
    };
    if (report.isRestTyped || report.areHoursTyped)
        return {};
    const Duration told = report.work.hoursOn(day);
    const NodeSchedule::Times &times = m_schedule->times();
    const bool isPlannedToday = localDate(times.planned) == day;
    const bool isToldSince = isPlannedToday && times.reports >= 0 && (times.reports != m_done.entries().count() || times.percent != m_done.percentFinished());
    const bool isPlannedSince = isPlannedToday && !isToldSince && told == Duration() && m_plan.knowsPastOf(m_done) && hoursOfPast() > m_done.actualEffort();
    if (isPlannedSince) // and took today's work for done
        return asPlanned(since);
    if (!isOf(day) && !isOf(day.addDays(-1)))
        return {};
    const bool isOfYesterday = !isToldSince && !m_done.contains(day.addDays(-1)) && m_done.startTime().date() < day; // told this morning
    if (told == Duration())
        return isOfYesterday && areBookedStillAsked(since, m_now) ? asPlanned(since) : Today();
    if (!isOf(day)) // who is behind has told what was done until now
        return {};
    const Duration later = m_plan.hoursBefore(m_plan.eveningOf(day)) - m_plan.hoursBefore(m_now);
    return {-later, qBound(0.0, 1 - double(later.milliseconds()) / told.milliseconds(), 1.0), {}};
}

/// Of tasks that last so long, whoever works: until when reports tell of them.
qint64 RestOfWork::toldUntil() const
{
    const QDate today = localDate(m_now), reportDay = m_done.entryDate();
    if (!m_schedule || m_done.finished() || reportDay > today)
        return m_now;
    if (reportDay == today) {
        const qint64 reported = m_plan.reached(m_done.percentFinished(), today);
        const bool isOfAnEvening = reported == m_plan.eveningOf(today) || reported == m_plan.eveningOf(today.addDays(-1));
        return isOfAnEvening ? reported : m_now;
    }
    qint64 since = startOfLocalDay(today);
    if (goesOnByItself() && reportDay.isValid()) {
        const qint64 evening = m_plan.eveningOf(reportDay), before = m_plan.eveningOf(reportDay.addDays(-1));
        if (m_schedule->times().toldUntil >= evening) // it knows that report
            return m_schedule->times().toldUntil;
        since = m_plan.reached(m_done.percentFinished(), reportDay) == before ? before : evening;
    }
    return qMin(m_now, qMax(since, m_done.startTime().seconds()));
}

double RestOfWork::sinceReport() const
{
    return m_schedule ? m_plan.shareBefore(m_now) - m_plan.shareBefore(toldUntil()) : 0;
}

Duration RestOfWork::hoursOfPast() const
{
    return m_schedule->past().hours();
}

/// Of tasks that last so long. A plan made since knows what remained then.
double RestOfWork::restByHours() const
{
    if (!m_schedule || m_schedule->times().planned == DateTime::noSeconds)
        return m_done.remaining(m_plan.effort()).share;
    const Duration past = hoursOfPast();
    const NodeSchedule::Times &times = m_schedule->times();
    const double known = 1 - (times.toldUntil == DateTime::noSeconds ? times.done : times.told);
    const double open = double((m_plan.effort() - past).milliseconds()), since = double((m_done.actualEffort() - past).milliseconds());
    return open > 0 ? known * qBound(0.0, 1 - since / open, 1.0) : known;
}

double RestOfWork::share() const
{
    if (m_done.finished())
        return 0;
    if (!m_plan.isMeasuredInEffort()) {
        const int percent = m_done.percentFinished();
        const bool isPlannedToday = m_schedule && m_schedule->times().planned != DateTime::noSeconds && localDate(m_schedule->times().planned) == localDate(m_now);
        if (isPlannedToday && m_schedule->times().percent == percent && (percent || hoursOfPast() == m_done.actualEffort()))
            return 1 - m_plan.shareBefore(m_now); // nothing was told since
        double rest = 1 - percent / 100.0;
        if (!percent && m_plan.effort() > Duration()) // nobody says how far it is, but how long people were there
            rest = restByHours();
        else if (percent && m_schedule)
            rest = 1 - m_plan.shareBefore(m_plan.reached(percent, m_done.entryDate()));
        return qMax(0.0, rest - sinceReport());
    }
    const Duration rest = m_done.remaining(m_plan.effort()).effort - today().hours;
    return m_plan.effort() > Duration() ? qMax(0.0, double(rest.milliseconds()) / m_plan.effort().milliseconds()) : 0;
}

double RestOfWork::done() const
{
    if (!m_plan.isMeasuredInEffort())
        return 1 - share();
    const Completion::Rest rest = m_done.remaining(m_plan.effort());
    const double told = double(rest.effort.milliseconds()), since = double(today().hours.milliseconds());
    return told > 0 ? qBound(0.0, 1 - rest.share * (told - since) / told, 1.0) : 1;
}
}
