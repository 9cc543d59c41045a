// SPDX-License-Identifier: LGPL-2.0-or-later
// Calendars and their hours
#pragma once

#include "Calendar.h"
#include "ObjectCmd.h"

namespace Mondrel
{
class MONDRELKERNEL_EXPORT AddCalendarCmd : public ObjectCmd<Calendar>
{
public:
    AddCalendarCmd(Project *project, Calendar *calendar, int index, Calendar *parent, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Project *m_project;
    Calendar *m_parent;
    int m_index;
};

/// With those below it. Whoever works by one of them has none then.
class MONDRELKERNEL_EXPORT RemoveCalendarCmd : public ObjectCmd<Calendar>
{
public:
    RemoveCalendarCmd(Project *project, Calendar *calendar, const QString &text = QString());

    int peopleCount() const; ///< Who works by one of them.
    int taskCount() const; ///< What goes on by one of them, whoever works on it.

protected:
    bool insert() override;
    bool take() override;
    void collectUses(MacroCommand &uses) override;

private:
    QList<const Calendar *> gone() const;

    Project *m_project;
    Calendar *m_parent = nullptr;
    int m_index = -1;
};

class MONDRELKERNEL_EXPORT ModifyCalendarWeekdayCmd : public NamedCommand
{
public:
    ModifyCalendarWeekdayCmd(Calendar *calendar, int day, const CalendarDay &hours, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    Calendar *m_calendar;
    int m_day;
    CalendarDay m_hours; ///< Those that aren't set at the moment.
};

/// An undefined day removes the date.
class MONDRELKERNEL_EXPORT ModifyCalendarDayCmd : public NamedCommand
{
public:
    ModifyCalendarDayCmd(Calendar *calendar, const CalendarDay &day, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    Calendar *m_calendar;
    CalendarDay m_day; ///< The one that isn't set at the moment.
};
}
