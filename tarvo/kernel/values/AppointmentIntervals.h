// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AppointmentInterval.h"

#include <QMultiMap>
#include <QVector>

namespace Mondrel
{
/// Loads over time: ascending, free of overlap, and none crosses a local midnight.
class MONDRELKERNEL_EXPORT AppointmentIntervals
{
public:
    /// Splits at midnight; where it overlaps with what is there, the loads add up.
    void add(const AppointmentInterval &interval);
    AppointmentIntervals &operator+=(const AppointmentIntervals &other);

    QMultiMap<QDate, AppointmentInterval> map() const;
    const QVector<AppointmentInterval> &list() const { return m_intervals; }
    bool isEmpty() const { return m_intervals.isEmpty(); }
    Duration effort() const;
    AppointmentIntervals within(const DateTime &start, const DateTime &end) const; ///< An invalid time is no limit.
    AppointmentIntervals within(qint64 from, qint64 to) const; ///< Seconds since 1970

    bool operator==(const AppointmentIntervals &other) const { return m_intervals == other.m_intervals; }
    bool operator!=(const AppointmentIntervals &other) const { return !(*this == other); }

private:
    void addWithinDay(const AppointmentInterval &interval);

    QVector<AppointmentInterval> m_intervals;
};
}
