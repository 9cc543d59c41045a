// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalendarExtendedItemModel.h"

#include "CalendarCommands.h"
#include "Cell.h"
#include "DayHours.h"

namespace Mondrel
{
// Adds two columns for programs behind those that views show: the weekdays at columnCount() and
// the dated days one further. columnCount() itself isn't raised, and other columns are left to
// CalendarItemModel. data() writes each day as a list by hoursList(), and setData() reads the same
// form by readHours() and gathers one command per day into a macro.
QStringList CalendarExtendedItemModel::columnNames() const
{
    QStringList names;
    for (int column = 0; column < columnCount(); ++column)
        names << columnMap().key(column);
    return names << "Weekday" << "Date";
}

QVariant CalendarExtendedItemModel::data(const QModelIndex &index, int role) const
{
    // The index of an hours column comes from index(calendar, column), which doesn't check the
    // column. The one that takes a row refuses columns from columnCount() on.
    const Calendar *calendar = this->calendar(index);
    if (!calendar || !isHours(index.column()) || (role != Qt::EditRole && role != Qt::DisplayRole))
        return CalendarItemModel::data(index, role);
    QVariantList days;
    if (index.column() == columnCount()) {
        // Each list is wrapped in a QVariant, because appending a bare list would add its elements
        // one by one instead of nesting it.
        for (int day = 1; day <= 7; ++day)
            days << QVariant(hoursList(day, calendar->weekday(day)));
    } else {
        const auto dated = calendar->days();
        for (const CalendarDay &day : dated)
            days << QVariant(hoursList(day.date().toString(Qt::ISODate), day));
    }
    return days;
}

bool CalendarExtendedItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (!isHours(index.column()))
        return CalendarItemModel::setData(index, value, role);
    if (!(flags(index) & Qt::ItemIsEditable) || role != Qt::EditRole || value == data(index, Qt::EditRole))
        return false;

    Calendar *const calendar = this->calendar(index);
    // Returning early at a bad entry frees the macro. Nothing has been executed by then, so either
    // all the days are sent or none.
    auto macro = std::make_unique<MacroCommand>(i18nc("(qtundo-format)", "Modify calendar"));
    // One day may also come alone, not in a list of days.
    const QVariantList entered = value.toList();
    // The type of the first element decides. A single day such as (3, state, "08:00:00", 14400000)
    // starts with a number and is put into a list of its own. An empty value becomes one empty
    // day, which readHours() refuses.
    const QVariantList days = entered.value(0).type() == QVariant::List ? entered : QVariantList{QVariant(entered)};
    for (const QVariant &entry : days) {
        const QVariantList list = entry.toList();
        CalendarDay day;
        if (!readHours(list, &day))
            return false;
        if (index.column() == columnCount()) {
            const int number = list.at(0).toInt();
            if (number < 1 || number > 7)
                return false;
            macro->addCommand(new ModifyCalendarWeekdayCmd(calendar, number, day));
        } else {
            day.setDate(QDate::fromString(list.at(0).toString(), Qt::ISODate));
            if (!day.date().isValid())
                return false;
            macro->addCommand(new ModifyCalendarDayCmd(calendar, day));
        }
    }
    return execute(macro.release());
}

QVariant CalendarExtendedItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    const bool isText = role == Qt::DisplayRole || role == Qt::ToolTipRole;
    if (orientation == Qt::Horizontal && isText && isHours(section))
        return section == columnCount() ? i18n("Weekday") : i18n("Date");
    return CalendarItemModel::headerData(section, orientation, role);
}
}
