// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkList.h"

#include <tuple>

namespace Mondrel
{
static auto fields(const Work &work)
{
    return std::tie(work.resource, work.day, work.hours, work.cost, work.isAid, work.isSettled);
}

bool Work::operator==(const Work &other) const
{
    return fields(*this) == fields(other);
}

Work Work::part(double share) const
{
    Work part = *this;
    part.hours = hours * share;
    part.cost *= share;
    return part;
}

template<typename Is> Duration WorkList::sum(const Is &is) const
{
    Duration sum;
    for (const Work &work : *this)
        sum += is(work) ? work.hours : Duration();
    return sum;
}

Duration WorkList::hours() const
{
    return sum([](const Work &work) { return !work.isAid; });
}

Duration WorkList::hours(const QString &person) const
{
    return sum([&person](const Work &work) { return !work.isAid && work.resource == person; });
}

Duration WorkList::hoursOn(const QDate &day) const
{
    return sum([&day](const Work &work) { return !work.isAid && work.day == day; });
}

Duration WorkList::hoursBefore(const QDate &day) const
{
    return sum([&day](const Work &work) { return !work.isAid && work.day < day; });
}

Duration WorkList::used(const QString &resource) const
{
    return sum([&resource](const Work &work) { return work.resource == resource; });
}

void WorkList::add(const Work &work)
{
    if (work.hours == Duration() && work.cost == 0)
        return;
    const auto there = std::find_if(begin(), end(), [&work](const Work &each) {
        return each.resource == work.resource && each.day == work.day && each.isAid == work.isAid && each.isSettled == work.isSettled;
    });
    if (there == end())
        return append(work);
    there->hours += work.hours;
    there->cost += work.cost;
}

WorkList WorkList::settled() const
{
    WorkList settled(*this);
    settled.removeIf([](const Work &work) { return !work.isSettled; });
    return settled;
}
}
