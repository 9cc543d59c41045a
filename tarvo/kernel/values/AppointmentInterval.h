// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DateTime.h"

namespace Mondrel
{
/// A load in percent of one person or piece over a span of time.
class MONDRELKERNEL_EXPORT AppointmentInterval
{
public:
    AppointmentInterval() = default;
    AppointmentInterval(const DateTime &start, const DateTime &end, double load = 100);
    AppointmentInterval(qint64 startSeconds, qint64 endSeconds, double load);

    DateTime startTime() const { return DateTime::fromSeconds(m_start); }
    DateTime endTime() const { return DateTime::fromSeconds(m_end); }
    QDate date() const; ///< On which it starts
    double load() const { return m_load; }
    Duration effort() const; ///< Length × load / 100.

    qint64 startSeconds() const { return m_start; }
    qint64 endSeconds() const { return m_end; }
    bool isValid() const { return m_start != DateTime::noSeconds && m_start < m_end; }

    bool operator==(const AppointmentInterval &other) const
    {
        return m_start == other.m_start && m_end == other.m_end && m_load == other.m_load;
    }
    bool operator!=(const AppointmentInterval &other) const { return !(*this == other); }

private:
    qint64 m_start = DateTime::noSeconds;
    qint64 m_end = DateTime::noSeconds;
    double m_load = 0;
};
}
