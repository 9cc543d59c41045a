// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AppointmentIntervals.h"
#include "CalendarDay.h"
#include "WorkHours.h"

#include <QMap>
#include <QObject>

#include <array>

namespace Mondrel
{
class Project;
class Schedule;

/**
 * Working hours by weekday and by date, in the calendar's own time zone.
 *
 * A date follows the first calendar that defines it, from this one up through
 * its parents; then the first that defines its weekday.
 */
class MONDRELKERNEL_EXPORT Calendar : public QObject
{
    Q_OBJECT
public:
    explicit Calendar(const QString &name = QString());
    ~Calendar() override;

    QString id() const { return m_id; }
    void setId(const QString &id);
    QString name() const { return m_name; }
    void setName(const QString &name);
    QTimeZone timeZone() const { return m_timeZone; }
    void setTimeZone(const QTimeZone &zone);

    Project *project() const { return m_project; }
    Calendar *parentCalendar() const { return m_parent; }
    int childCount() const { return m_children.count(); }
    Calendar *childAt(int index) const { return m_children.value(index); }
    int indexOf(const Calendar *child) const { return m_children.indexOf(const_cast<Calendar *>(child)); }

    CalendarDay weekday(int day) const; ///< 1 is Monday, 7 Sunday.
    void setWeekday(int day, const CalendarDay &hours);
    QList<CalendarDay> days() const { return m_days.values(); }
    void setDay(const CalendarDay &day); ///< By its date; an undefined one removes the date.

    /// Which hours hold on a date, and the calendar that says so; nulls where none does.
    struct Definition {
        const CalendarDay *hours = nullptr;
        const Calendar *calendar = nullptr;
    };
    Definition definition(const QDate &date) const;

    void copy(const Calendar &other); ///< All but the id and the parent.

    AppointmentIntervals workIntervals(const DateTime &start, const DateTime &end) const;

    /// Invalid where there is none up to the limit. With a schedule, what it has booked isn't free.
    DateTime firstAvailableAfter(const DateTime &time, const DateTime &limit, Schedule *schedule = nullptr) const;
    DateTime firstAvailableBefore(const DateTime &time, const DateTime &limit, Schedule *schedule = nullptr) const;

    /// A table that covers at least these seconds since 1970. It stays until the hours change or more is asked for.
    const WorkHours &workHours(qint64 from, qint64 to) const;

private:
    friend class Project;
    void changed(); ///< Tells the project.
    void hoursChanged(); ///< Forgets the table, below this calendar too.

    QString m_id, m_name;
    QTimeZone m_timeZone;
    std::array<CalendarDay, 7> m_weekdays;
    QMap<QDate, CalendarDay> m_days;
    Project *m_project = nullptr;
    Calendar *m_parent = nullptr;
    QList<Calendar *> m_children;

    mutable WorkHours m_hours;
    mutable qint64 m_hoursFrom = 0, m_hoursTo = 0; ///< What the table covers; nothing when both are equal.
};
}
