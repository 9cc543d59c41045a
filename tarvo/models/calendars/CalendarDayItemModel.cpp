// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalendarDayItemModel.h"

#include "CalendarCommands.h"
#include "Cell.h"
#include "DayHours.h"
#include "HoursField.h"
#include "Project.h"

#include <QLocale>

namespace Mondrel
{
// Shows and edits the week of one calendar as a single row. Hours go out as text by hoursText()
// and come back by readHours(). An edit only sends a command; the cells are announced as changed
// when the project emits calendarChanged. The calendar is dropped once it has left the project.
void CalendarDayItemModel::setCalendar(Calendar *calendar)
{
    if (calendar == m_calendar)
        return;
    beginResetModel();
    m_calendar = calendar;
    endResetModel();
}

void CalendarDayItemModel::connectProject(Project &project)
{
    ItemModelBase::connectProject(project);
    connect(&project, &Project::calendarRemoved, this, [this] {
        // A calendar without a project is one that was removed, so the removal of another calendar
        // leaves this week on display.
        if (m_calendar && !m_calendar->project())
            setCalendar(nullptr);
    });
    connect(&project, &Project::calendarChanged, this, [this](const Calendar *calendar) {
        if (calendar == m_calendar)
            Q_EMIT dataChanged(index(0, Monday), index(0, Sunday));
    });
}

QModelIndex CalendarDayItemModel::index(int row, int column, const QModelIndex &parent) const
{
    return hasIndex(row, column, parent) ? createIndex(row, column) : QModelIndex();
}

int CalendarDayItemModel::rowCount(const QModelIndex &parent) const
{
    // Without a calendar there is no row, so index() gives only invalid indexes and the views stay
    // empty.
    return m_calendar && !parent.isValid() ? 1 : 0;
}

const QMetaEnum CalendarDayItemModel::columnMap() const
{
    return QMetaEnum::fromType<Properties>();
}

QAbstractItemDelegate *CalendarDayItemModel::createDelegate(int, QWidget *parent) const
{
    return new HoursDelegate(parent);
}

QVariant CalendarDayItemModel::data(const QModelIndex &index, int role) const
{
    if (!m_calendar || !index.isValid() || (role != Qt::DisplayRole && role != Qt::EditRole && role != Qt::ToolTipRole))
        return QVariant();
    // Columns count from 0 and weekdays from 1, so column 6, Sunday, asks for day 7. setData() and
    // headerData() add the same 1.
    const CalendarDay day = m_calendar->weekday(index.column() + 1);
    // The cell of such a day is blank, as hoursText() gives an empty text for it. The tooltip says
    // why.
    if (role == Qt::ToolTipRole && day.state() == CalendarDay::Undefined)
        return i18n("The hours of the calendar above hold.");
    return hoursText(day);
}

bool CalendarDayItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (!m_calendar || role != Qt::EditRole || !(flags(index) & Qt::ItemIsEditable))
        return false;
    CalendarDay day;
    // Text that can't be read and hours that are already set both end here, so no command is sent
    // for them.
    if (!readHours(value.toString(), &day) || day == m_calendar->weekday(index.column() + 1))
        return false;
    return execute(new ModifyCalendarWeekdayCmd(m_calendar, index.column() + 1, day, i18nc("(qtundo-format)", "Modify working hours")));
}

QVariant CalendarDayItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical)
        return ItemModelBase::headerData(section, orientation, role);
    const bool isText = role == Qt::DisplayRole || role == Qt::ToolTipRole;
    // The section is checked first because dayName() knows only the days 1 to 7.
    return isText && section >= Monday && section <= Sunday ? QLocale().dayName(section + 1) : QVariant();
}
}
