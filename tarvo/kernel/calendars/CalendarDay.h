// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DateTime.h"
#include "TimeInterval.h"

#include <QList>

namespace Mondrel
{
/// The hours of a weekday, or of one date.
class MONDRELKERNEL_EXPORT CalendarDay
{
public:
    enum State {
        Undefined = 0,
        NonWorking = 1,
        Working = 2,
    };

    explicit CalendarDay(int state = Undefined);
    CalendarDay(const QDate &date, int state);

    int state() const { return m_state; }
    void setState(int state) { m_state = state; }
    QDate date() const { return m_date; }
    void setDate(const QDate &date) { m_date = date; }
    QList<TimeInterval> timeIntervals() const { return m_intervals; }
    void setTimeIntervals(const QList<TimeInterval> &intervals);

    DateTime start() const; ///< The midnight a dated day begins with, else invalid.
    DateTime end() const; ///< The midnight it ends with.

    bool operator==(const CalendarDay &other) const;
    bool operator!=(const CalendarDay &other) const { return !(*this == other); }

private:
    int m_state;
    QDate m_date;
    QList<TimeInterval> m_intervals;
};
}
