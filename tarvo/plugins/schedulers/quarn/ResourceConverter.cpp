// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceConverter.h"

#include "quarnet/TimeUtilities.h"

#include <Calendar.h>
#include <Resource.h>
#include <SchedulerThread.h>
#include <WorkHours.h>

#include <KLocalizedString>

#include <cmath>

using Mondrel::DateTime;
using Quarn::Interval;
using Quarn::Time;

namespace
{
// Gives each planner resource one engine resource, kept in a hash so that later requests share it.
// Its hours come in steps: workTime() cuts the calendar to the project's time, workTimeOf() takes
// out the time outside the resource's availability, and bookedElsewhere() the time lost to other
// projects. Engine intervals include their last second while the planner's ends are exclusive,
// hence the steps of one second. The limit below decides whether a group is split into parts.
constexpr int mostUnits = 100 * 100; // of people who are told apart; more of them share their days
}

Quarn::Resource *ResourceConverter::addResource(Mondrel::Resource *resource)
{
    // A reference into the hash, used to the end of the method, so nothing called in between may
    // add to m_resources.
    Quarn::Resource *&converted = m_resources[resource];
    if (converted)
        return converted;
    converted = new Quarn::Resource(&m_plan.project, resource->id(), resource->name());
    // With 250 units the size is 100 and the loop below adds parts of 100, 100 and 50. With 100
    // units, or with 20000, where the size is all of them, no part is added.
    const int all = resource->units(), size = all <= mostUnits ? 100 : all;
    const auto addPart = [&](Quarn::Resource *part, int before, int units) {
        // An efficiency of 0 lets material do no work itself; 50 units of a person give 0.5.
        part->setEfficiency(resource->type() == Mondrel::Resource::Type_Material ? 0 : units / 100.0);
        // For 250 units the parts have the thresholds 250, 150 and 50. A load of 50 elsewhere thus
        // costs only the last part its hours, and one of 150 the last two.
        part->setWorkTime(workTimeOf(*resource, all - before)); // other projects take the last ones first
        m_plan.plannerResources.insert(part, {resource, units});
    };
    addPart(converted, 0, all);
    for (int before = 0; all > size && before < all; before += size)
        addPart(new Quarn::Resource(&m_plan.project, resource->id(), resource->name(), converted), before, qMin(size, all - before));
    warnOfPartsElsewhere(*resource, size);
    m_plan.job.logDebug(nullptr, resource, QLatin1String("Added resource: ") + resource->name());
    return converted;
}

QVector<Interval> ResourceConverter::workTime(const Mondrel::Calendar *calendar)
{
    if (!calendar)
        return {};
    // A calendar shared by many resources is read once, so its warning below also comes once.
    const auto known = m_workTimes.constFind(calendar);
    if (known != m_workTimes.constEnd())
        return *known;
    const Interval time(m_plan.project.getStart(), m_plan.project.getEnd() - 1);
    QVector<Interval> hours;
    const Time slot = m_plan.project.getScheduleGranularity();
    bool fillSlots = true;
    for (const Mondrel::WorkHours::Span &span : calendar->workHours(time.getStart(), time.getEnd() + 1).spans()) {
        Interval work(span.start, span.end - 1);
        // Both ends must be a multiple of the slot: with slots of 3600 seconds, 08:30 is second
        // 30600 and leaves 1800.
        fillSlots &= Quarn::secondsIntoDay(span.start) % slot == 0 && Quarn::secondsIntoDay(span.end) % slot == 0;
        if (work.overlap(time))
            hours.append(work);
    }
    if (!fillSlots)
        m_plan.job.logWarning(nullptr, nullptr,
                              i18nc("@info/plain", "Working hours of \"%1\" don't fill slots of %2 minutes. What is left over is not used.",
                                    calendar->name(), int(slot / 60)));
    m_workTimes.insert(calendar, hours);
    return hours;
}

namespace
{
/// Takes the second list out of the first; both ascend.
QVector<Interval> without(const QVector<Interval> &hours, const QVector<Interval> &taken)
{
    QVector<Interval> rest;
    // Moves on only, never back, which is why both lists must ascend.
    auto next = taken.begin();
    for (Interval work : hours) {
        while (next != taken.end() && next->getEnd() < work.getStart())
            ++next;
        // Starts from a copy of the iterator, as one taken interval may reach into the next
        // working one too. Taking 120-149 out of 100-199 leaves 100-119 here and 150-199 after the
        // loop.
        for (auto cut = next; cut != taken.end() && cut->getStart() <= work.getEnd(); ++cut) {
            if (work.getStart() < cut->getStart())
                rest.append(Interval(work.getStart(), cut->getStart() - 1));
            // The maximum keeps the start from moving back when taken intervals overlap. A start
            // past the end means that nothing is left.
            work.setStart(qMax(work.getStart(), cut->getEnd() + 1));
        }
        if (work.getStart() <= work.getEnd())
            rest.append(work);
    }
    return rest;
}
}

QVector<Interval> ResourceConverter::workTimeOf(Mondrel::Resource &resource, int load)
{
    // Without a calendar there are no hours at all. The cuts below make new lists, so the cached
    // one stays right for others with this calendar.
    QVector<Interval> hours = workTime(resource.calendar(false));
    if (resource.availableFrom().isValid())
        hours = without(hours, {Interval(0, resource.availableFrom().seconds() - 1)});
    if (resource.availableUntil().isValid())
        hours = without(hours, {Interval(resource.availableUntil().seconds(), m_plan.project.getEnd())});
    const QVector<Interval> booked = bookedElsewhere(resource, load);
    return booked.isEmpty() ? hours : without(hours, booked);
}

QVector<Interval> ResourceConverter::bookedElsewhere(const Mondrel::Resource &resource, int load) const
{
    const Interval time(m_plan.project.getStart(), m_plan.project.getEnd());
    QVector<Interval> booked;
    const auto appointments = resource.externalAppointments().list();
    for (const Mondrel::AppointmentInterval &appointment : appointments) {
        const Interval interval(appointment.startSeconds(), appointment.endSeconds() - 1);
        // Intervals may reach beyond the project, but must come in ascending order for without().
        if (appointment.load() >= load && interval.overlaps(time))
            booked.append(interval);
    }
    return booked;
}

void ResourceConverter::warnOfPartsElsewhere(Mondrel::Resource &resource, int size)
{
    const Interval time(m_plan.project.getStart(), m_plan.project.getEnd());
    const auto appointments = resource.externalAppointments().list();
    const bool arePartsLeft = std::any_of(appointments.cbegin(), appointments.cend(), [&](const Mondrel::AppointmentInterval &appointment) {
        // With 250 units in parts of 100, a load of 50 leaves 200, which is whole. A load of 100
        // leaves 150: only the last 50 lose their hours, and the rest of the load is what the
        // warning is about.
        const bool isWhole = appointment.load() >= resource.units() || std::fmod(resource.units() - appointment.load(), size) == 0; // whole people stay
        return !isWhole && Interval(appointment.startSeconds(), appointment.endSeconds() - 1).overlaps(time);
    });
    if (arePartsLeft)
        m_plan.job.logWarning(nullptr, &resource,
                              i18nc("@info/plain", "%1 works for other projects part of the time. This is ignored.", resource.name()));
}
