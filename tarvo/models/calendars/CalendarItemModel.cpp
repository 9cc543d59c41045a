// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalendarItemModel.h"

#include "CalendarCommands.h"
#include "EnumDelegate.h"
#include "Project.h"

namespace Mondrel
{
namespace
{
// Presents the project's calendars as a tree with their names and time zones, and a check mark at
// the default one. The table in columns() describes the plain cells for ColumnModel, while data()
// and setData() treat the check mark themselves. Edits leave as commands. The project's signals
// bring the changes back in pairs: the one before a change opens the insertion or removal of rows,
// the one after it closes it.
const QStringList &zoneNames()
{
    // Filled at the first call and then kept. A name's position here is the number that setZone()
    // accepts, so both have to use this one list.
    static const QStringList names = [] {
        QStringList names;
        const auto ids = QTimeZone::availableTimeZoneIds();
        for (const QByteArray &id : ids)
            names << QString::fromLatin1(id);
        return names;
    }();
    return names;
}

QVariant zone(const Calendar &calendar, long)
{
    return QString::fromLatin1(calendar.timeZone().id());
}

/// By its name, or its number among all.
VyUndoCommand *setZone(Calendar &calendar, const QVariant &value, const QString &undoText, long)
{
    bool isNumber = false;
    const int number = value.toInt(&isNumber);
    // A value that converts to an int, even if it is text, is taken as a position in zoneNames();
    // anything else as the id of the zone.
    const QTimeZone zone((isNumber ? zoneNames().value(number) : value.toString()).toLatin1());
    // Null stands for "nothing to do": the zone is unknown, or it is the one already set.
    if (!zone.isValid() || zone == calendar.timeZone())
        return nullptr;
    return new SetValueCmd(&calendar, &Calendar::timeZone, &Calendar::setTimeZone, zone, undoText);
}
}

const QVector<ColumnOf<Calendar>> &CalendarItemModel::columns() const
{
    // The entries stand in the order of Properties, so a new column needs the same place in both.
    static const QVector<ColumnOf<Calendar>> columns{
        {ki18n("Name"), CellKind::Text, get<&Calendar::name>, set<&Calendar::name, &Calendar::setName>},
        {ki18n("Timezone"), CellKind::Text, zone, setZone, [](const Calendar &) -> QStringList { return zoneNames(); }},
    };
    return columns;
}

QModelIndex CalendarItemModel::index(const Calendar *calendar, int column) const
{
    return indexOf(calendar, column);
}

Calendar *CalendarItemModel::calendar(const QModelIndex &index) const
{
    // The cast relies on childAt() and indexOf() putting only calendars into the indexes of this
    // model; don't pass an index of another one. The invalid index gives null.
    return static_cast<Calendar *>(objectAt(index));
}

void CalendarItemModel::insertCalendar(Calendar *calendar, int position, Calendar *parent)
{
    // Inserts no row itself. The row is announced by the project's signals when the command runs.
    execute(new AddCalendarCmd(project(), calendar, position, parent, i18nc("(qtundo-format)", "Add calendar")));
}

int CalendarItemModel::childCount(const QObject *parent) const
{
    // The project needs no check for null here: rowCount() asks only if there is one, and index()
    // gets to childAt() only for rows that rowCount() has reported.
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
    // A calendar at the top has no parent to count it, so its row is its position in the project's
    // own list.
    return calendar->parentCalendar() ? calendar->parentCalendar()->indexOf(calendar) : project()->indexOf(calendar);
}

void CalendarItemModel::connectProject(Project &project)
{
    ObjectTreeModel::connectProject(project);
    connect(&project, &Project::calendarToBeAdded, this, [this](Calendar *parent, int row) { beginAdd(parent, row); });
    connect(&project, &Project::calendarAdded, this, [this] { endInsertRows(); });
    // beginRemove() asks for the calendar's row and parent, so this signal has to come while the
    // calendar is still in its place.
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
    if (calendar && role == Qt::CheckStateRole && index.column() == Name)
        return project()->defaultCalendar() == calendar ? Qt::Checked : Qt::Unchecked;
    return calendar && role == Role::Object ? calendar->id() : ColumnModel::data(index, role);
}

bool CalendarItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    // Only the check mark of an editable name is treated below. Everything else goes on to
    // ColumnModel, including attempts to check a name that can't be edited.
    if (role != Qt::CheckStateRole || index.column() != Name || !(flags(index) & Qt::ItemIsEditable))
        return ColumnModel::setData(index, value, role);
    // Without one, nobody who has no calendar of his own would ever work.
    if (value.toInt() != Qt::Checked || project()->defaultCalendar() == calendar(index))
        return false;
    return execute(new SetValueCmd(project(), &Project::defaultCalendar, &Project::setDefaultCalendar, calendar(index),
                                   i18nc("(qtundo-format)", "Modify default calendar")));
}

Qt::ItemFlags CalendarItemModel::flags(const QModelIndex &index) const
{
    Qt::ItemFlags flags = ColumnModel::flags(index);
    // The mark can be clicked only where the name can be edited. Otherwise data() still shows
    // which calendar is the default.
    if (index.column() == Name && flags & Qt::ItemIsEditable)
        flags |= Qt::ItemIsUserCheckable;
    return flags;
}

QAbstractItemDelegate *CalendarItemModel::createDelegate(int column, QWidget *parent) const
{
    return column == TimeZone ? new EnumDelegate(parent) : nullptr;
}
}
