// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalendarCommands.h"

#include "Estimate.h"
#include "Project.h"
#include "ResourceCommands.h"
#include "SetValueCmd.h"

namespace Mondrel
{
AddCalendarCmd::AddCalendarCmd(Project *project, Calendar *calendar, int index, Calendar *parent, const QString &text)
    : ObjectCmd(calendar, Adds, text)
    , m_project(project)
    , m_parent(parent)
    , m_index(index)
{
}

bool AddCalendarCmd::insert()
{
    m_project->addCalendar(m_object, m_parent, m_index);
    return true;
}

bool AddCalendarCmd::take()
{
    m_project->takeCalendar(m_object);
    return true;
}

RemoveCalendarCmd::RemoveCalendarCmd(Project *project, Calendar *calendar, const QString &text)
    : ObjectCmd(calendar, Removes, text)
    , m_project(project)
{
}

bool RemoveCalendarCmd::insert()
{
    m_project->addCalendar(m_object, m_parent, m_index);
    return true;
}

bool RemoveCalendarCmd::take()
{
    if (m_object->project() != m_project)
        return false;
    m_parent = m_object->parentCalendar();
    m_index = m_parent ? m_parent->indexOf(m_object) : m_project->indexOf(m_object);
    m_project->takeCalendar(m_object);
    return true;
}

QList<const Calendar *> RemoveCalendarCmd::gone() const
{
    QList<const Calendar *> gone{m_object};
    for (int i = 0; i < gone.count(); ++i) {
        for (int child = 0; child < gone.at(i)->childCount(); ++child)
            gone << gone.at(i)->childAt(child);
    }
    return gone;
}

int RemoveCalendarCmd::peopleCount() const
{
    const QList<const Calendar *> gone = this->gone();
    const QList<Resource *> people = m_project->resourceList();
    return int(std::count_if(people.cbegin(), people.cend(), [&gone](const Resource *each) { return each->type() == Resource::Type_Work && gone.contains(each->calendar()); }));
}

int RemoveCalendarCmd::taskCount() const
{
    const QList<const Calendar *> gone = this->gone();
    const QList<Node *> tasks = m_project->allNodes();
    return int(std::count_if(tasks.cbegin(), tasks.cend(), [&gone](const Node *each) { return each->estimate()->type() == Estimate::Type_Duration && gone.contains(each->estimate()->calendar()); }));
}

void RemoveCalendarCmd::collectUses(MacroCommand &uses)
{
    const QList<const Calendar *> gone = this->gone();
    if (gone.contains(m_project->defaultCalendar()))
        uses.addCommand(new SetValueCmd(m_project, &Project::defaultCalendar, &Project::setDefaultCalendar, nullptr));
    const auto resources = m_project->resourceList();
    for (Resource *resource : resources) {
        if (gone.contains(resource->calendar(true)))
            uses.addCommand(new ModifyResourceCalendarCmd(resource, nullptr));
    }
    const auto nodes = m_project->allNodes();
    for (const Node *node : nodes) {
        if (gone.contains(node->estimate()->calendar()))
            uses.addCommand(new SetValueCmd(node->estimate(), &Estimate::calendar, &Estimate::setCalendar, nullptr));
    }
}

ModifyCalendarWeekdayCmd::ModifyCalendarWeekdayCmd(Calendar *calendar, int day, const CalendarDay &hours, const QString &text)
    : NamedCommand(text)
    , m_calendar(calendar)
    , m_day(day)
    , m_hours(hours)
{
}

void ModifyCalendarWeekdayCmd::execute()
{
    const CalendarDay former = m_calendar->weekday(m_day);
    m_calendar->setWeekday(m_day, m_hours);
    m_hours = former;
}

void ModifyCalendarWeekdayCmd::unexecute()
{
    execute();
}

ModifyCalendarDayCmd::ModifyCalendarDayCmd(Calendar *calendar, const CalendarDay &day, const QString &text)
    : NamedCommand(text)
    , m_calendar(calendar)
    , m_day(day)
{
}

void ModifyCalendarDayCmd::execute()
{
    CalendarDay former(m_day.date(), CalendarDay::Undefined);
    const auto days = m_calendar->days();
    for (const CalendarDay &day : days) {
        if (day.date() == m_day.date())
            former = day;
    }
    m_calendar->setDay(m_day);
    m_day = former;
}

void ModifyCalendarDayCmd::unexecute()
{
    execute();
}
}
