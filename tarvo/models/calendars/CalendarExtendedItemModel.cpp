// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalendarExtendedItemModel.h"

#include "CalendarCommands.h"
#include "Cell.h"
#include "DayHours.h"

namespace Mondrel
{
int CalendarExtendedItemModel::columnNumber(const QString &name) const
{
    return QStringList{QStringLiteral("Name"), QStringLiteral("TimeZone"), QStringLiteral("Weekday"), QStringLiteral("Date")}.indexOf(name);
}

QVariant CalendarExtendedItemModel::data(const QModelIndex &index, int role) const
{
    const Calendar *calendar = this->calendar(index);
    if (!calendar || index.column() < Weekday || (role != Qt::EditRole && role != Qt::DisplayRole))
        return CalendarItemModel::data(index, role);
    QVariantList days;
    if (index.column() == Weekday) {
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
    if (index.column() < Weekday)
        return CalendarItemModel::setData(index, value, role);
    if (!(flags(index) & Qt::ItemIsEditable) || role != Qt::EditRole || value == data(index, Qt::EditRole))
        return false;

    Calendar *const calendar = this->calendar(index);
    auto macro = std::make_unique<MacroCommand>(i18nc("(qtundo-format)", "Modify calendar"));
    // One day may also come alone, not in a list of days.
    const QVariantList entered = value.toList();
    const QVariantList days = entered.value(0).type() == QVariant::List ? entered : QVariantList{QVariant(entered)};
    for (const QVariant &entry : days) {
        const QVariantList list = entry.toList();
        CalendarDay day;
        if (!readHours(list, &day))
            return false;
        if (index.column() == Weekday) {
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
    if (orientation == Qt::Horizontal && isText && section >= Weekday)
        return section == Weekday ? i18n("Weekday") : (section == Date ? i18n("Date") : QVariant());
    return CalendarItemModel::headerData(section, orientation, role);
}
}
