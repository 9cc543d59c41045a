// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVector>

class QDebug;

namespace Quarn
{
/// Seconds since 1970-01-01 00:00:00 UTC; 0 means "not set".
using Time = qint64;

/// A span of time from its first to its last second, both included.
class Interval
{
public:
    Interval() = default;
    explicit Interval(Time t)
        : m_start(t)
        , m_end(t)
    {
    }
    Interval(Time start, Time end)
        : m_start(start)
        , m_end(end)
    {
    }

    Time getStart() const { return m_start; }
    void setStart(Time t) { m_start = t; }
    Time getEnd() const { return m_end; }
    void setEnd(Time t) { m_end = t; }

    bool isNull() const { return m_start >= m_end; }
    qint64 getDuration() const { return m_end >= m_start ? m_end - m_start + 1 : 0; }

    bool contains(Time t) const { return m_start <= t && t <= m_end; }
    bool contains(const Interval &other) const { return m_start <= other.m_start && other.m_end <= m_end; }
    bool overlaps(const Interval &other) const;

    /// Shrinks to what both have in common. Without that, false, and the interval is empty.
    bool overlap(const Interval &other);
    /// Takes in an interval that ends right before this one begins.
    bool prepend(const Interval &other);
    /// Takes in an interval that begins right after this one ends.
    bool append(const Interval &other);

    /// -1 when this one lies wholly before the other, 1 when wholly after, 0 when they share a second.
    int compare(const Interval &other) const;
    bool operator==(const Interval &other) const { return m_start == other.m_start && m_end == other.m_end; }
    bool operator!=(const Interval &other) const { return !(*this == other); }

    // These become the calendar period that holds their start.
    Interval &firstDay();
    Interval &firstWeek(bool startsMonday);
    Interval &firstMonth();
    Interval &firstQuarter();
    Interval &firstYear();

private:
    Time m_start = 0;
    Time m_end = 0;
};

QDebug operator<<(QDebug debug, const Interval &interval);
}
Q_DECLARE_TYPEINFO(Quarn::Interval, Q_MOVABLE_TYPE);
