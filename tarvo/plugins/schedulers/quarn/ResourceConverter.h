// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "EnginePlan.h"

namespace Mondrel
{
class Calendar;
}

/// Brings people and things to the engine, with the hours in which they really can work.
class ResourceConverter
{
public:
    explicit ResourceConverter(EnginePlan &plan)
        : m_plan(plan)
    {
    }

    /// The same one for each request. What has more than 100 units is a group, with the whole ones first.
    Quarn::Resource *addResource(Mondrel::Resource *resource);
    /// The working hours of a calendar within the time of the project.
    QVector<Quarn::Interval> workTime(const Mondrel::Calendar *calendar);

private:
    QVector<Quarn::Interval> workTimeOf(Mondrel::Resource &resource, int load); ///< But for what is booked elsewhere with at least that load.
    QVector<Quarn::Interval> bookedElsewhere(const Mondrel::Resource &resource, int load) const;
    void warnOfPartsElsewhere(Mondrel::Resource &resource, int size);

    EnginePlan &m_plan;
    QHash<const Mondrel::Resource *, Quarn::Resource *> m_resources;
    QHash<const Mondrel::Calendar *, QVector<Quarn::Interval>> m_workTimes;
};
