// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalendarItemModel.h"

#include "CalendarCommands.h"
#include "Cell.h"
#include "EnumDelegate.h"
#include "Project.h"

namespace Mondrel
{
namespace
{
QStringList zoneNames()
{
    QStringList names;
    const auto ids = QTimeZone::availableTimeZoneIds();
    for (const QByteArray &id : ids)
        names << QString::fromLatin1(id);
    return names;
}
}

QModelIndex CalendarItemModel::index(const Calendar *calendar, int column) const
{
    return indexOf(calendar, column);
}

Calendar *CalendarItemModel::calendar(const QModelIndex &index) const
{
    return static_cast<Calendar *>(objectAt(index));
}

void CalendarItemModel::insertCalendar(Calendar *calendar, int position, Calendar *parent)
{
    execute(new AddCalendarCmd(project(), calendar, position, parent, i18nc("(qtundo-format)", "Add calendar")));
}

int CalendarItemModel::childCount(const QObject *parent) const
{
    return parent ? static_cast<const Calendar *>(parent)->childCount() : project()->calendarCount();
}

QObject *CalendarItemModel::childAt(const QObject *parent, int row) const
{
    return parent ? static_cast<const Calendar *>(parent)->childAt(row) : project()->calendarAt(row);
}

QObject *CalendarItemModel::parentOf(const QObject *object) const
{
    return static_cast<const Calendar *>(object)->parentCalendar();
}

int CalendarItemModel::rowOf(const QObject *object) const
{
    const auto *calendar = static_cast<const Calendar *>(object);
    return calendar->parentCalendar() ? calendar->parentCalendar()->indexOf(calendar) : project()->indexOf(calendar);
}

void CalendarItemModel::connectProject(Project &project)
{
    ObjectTreeModel::connectProject(project);
    connect(&project, &Project::calendarToBeAdded, this, [this](Calendar *parent, int row) { beginAdd(parent, row); });
    connect(&project, &Project::calendarAdded, this, [this] { endInsertRows(); });
    connect(&project, &Project::calendarToBeRemoved, this, [this](Calendar *calendar) { beginRemove(calendar); });
    connect(&project, &Project::calendarRemoved, this, [this] { endRemoveRows(); });
    connect(&project, &Project::calendarChanged, this, [this](Calendar *calendar) { rowChanged(calendar); });
}

const QMetaEnum CalendarItemModel::columnMap() const
{
    return QMetaEnum::fromType<Properties>();
}

QVariant CalendarItemModel::data(const QModelIndex &index, int role) const
{
    const Calendar *calendar = this->calendar(index);
    if (!calendar || index.column() > TimeZone)
        return QVariant();
    if (role == Qt::CheckStateRole && index.column() == Name)
        return project()->defaultCalendar() == calendar ? Qt::Checked : Qt::Unchecked;
    if (role == Role::EnumList && index.column() == TimeZone)
        return zoneNames();
    if (role == Role::Object)
        return calendar->id();
    if (role != Qt::DisplayRole && role != Qt::EditRole && role != Qt::ToolTipRole)
        return QVariant();
    return index.column() == Name ? calendar->name() : QString::fromLatin1(calendar->timeZone().id());
}

bool CalendarItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (!(flags(index) & Qt::ItemIsEditable))
        return false;
    Calendar *const calendar = this->calendar(index);
    if (role == Qt::CheckStateRole && index.column() == Name) {
        // Without one, nobody who has no calendar of his own would ever work.
        if (value.toInt() != Qt::Checked || project()->defaultCalendar() == calendar)
            return false;
        return execute(new SetValueCmd(project(), &Project::defaultCalendar, &Project::setDefaultCalendar, calendar,
                                       i18nc("(qtundo-format)", "Modify default calendar")));
    }
    if (role != Qt::EditRole)
        return false;
    if (index.column() == Name)
        return value.toString() != calendar->name()
            && execute(new SetValueCmd(calendar, &Calendar::name, &Calendar::setName, value.toString(), undoTextFor(ki18n("Name"))));
    if (index.column() != TimeZone)
        return false;

    const QString id = value.type() == QVariant::Int ? zoneNames().value(value.toInt()) : value.toString();
    const QTimeZone zone(id.toLatin1());
    if (!zone.isValid() || zone == calendar->timeZone())
        return false;
    return execute(new SetValueCmd(calendar, &Calendar::timeZone, &Calendar::setTimeZone, zone, undoTextFor(ki18n("Timezone"))));
}

QVariant CalendarItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical)
        return ObjectTreeModel::headerData(section, orientation, role);
    if (role != Qt::DisplayRole && role != Qt::ToolTipRole)
        return QVariant();
    return section == Name ? i18n("Name") : (section == TimeZone ? i18n("Timezone") : QVariant());
}

Qt::ItemFlags CalendarItemModel::flags(const QModelIndex &index) const
{
    Qt::ItemFlags flags = ObjectTreeModel::flags(index);
    if (index.column() == Name && flags & Qt::ItemIsEditable)
        flags |= Qt::ItemIsUserCheckable;
    return flags;
}

QAbstractItemDelegate *CalendarItemModel::createDelegate(int column, QWidget *parent) const
{
    return column == TimeZone ? new EnumDelegate(parent) : nullptr;
}
}
