// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WorkHours.h"

#include <limits>
#include <vector>

namespace Mondrel
{
class Calendar;
class Resource;

enum class Direction {
    Forward,
    Backward,
};

/// The times a calculation may look at, in seconds since 1970.
struct Horizon {
    qint64 start, end;
};

/**
 * When somebody works, and how much of that is booked.
 *
 * Bookings are kept along the working time, without the nights between: days
 * that are booked one after the other are one entry, and looking for free time
 * jumps over all of them at once. The table of hours grows as far as it is needed.
 */
class MONDRELKERNEL_EXPORT WorkTime
{
public:
    WorkTime(const Resource &resource, const Horizon &horizon, qint64 origin);
    WorkTime(const Calendar *calendar, const Horizon &horizon, qint64 origin); ///< Of a calendar alone; none is never at work.

    bool hasHoursOf(const WorkTime &other) const; ///< The same calendar, and always there.

    /// The free units at a time, which stay the same until another one, the next in that direction.
    struct Stretch {
        double free;
        qint64 until;
    };
    Stretch free(qint64 time, Direction direction, bool withBookings);

    void book(qint64 start, qint64 end, double load); ///< A negative load takes it back.
    bool isOverbooked(qint64 start, qint64 end); ///< Anywhere between these.

    qint64 workBetween(qint64 from, qint64 to); ///< Seconds, whoever has booked them.

private:
    struct Step {
        qint64 work; ///< Seconds of work since the origin
        double load; ///< From there on
    };

    bool isLimited() const;
    void reach(qint64 time);
    void bookExternal(qint64 from, qint64 to);
    qint64 workAt(qint64 time) const;
    std::vector<Step>::iterator stepAt(qint64 work);
    std::vector<Step>::const_iterator lastStepUpTo(qint64 work) const;

    const Calendar *m_calendar;
    const Resource *m_resource = nullptr;
    int m_units = 100;
    Horizon m_horizon;
    qint64 m_origin;

    WorkHours m_hours;
    qint64 m_from, m_to; ///< What the hours cover
    qint64 m_workToOrigin = 0; ///< In the table
    std::vector<Step> m_steps{{std::numeric_limits<qint64>::min(), 0}};
};
}
