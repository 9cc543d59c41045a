// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceModel.h"

#include "Account.h"
#include "Calendar.h"
#include "Cell.h"
#include "Project.h"
#include "ResourceCommands.h"

#include <map>

namespace Mondrel
{
namespace
{
QStringList types(const Resource &)
{
    return {i18n("Work"), i18n("Material"), i18n("Team")};
}

QStringList groupTypes(const ResourceGroup &)
{
    return {i18n("Work"), i18n("Material")};
}

QStringList calendarNames(const Resource &resource)
{
    return calendarChoices(resource.project());
}

QVariant calendarNumber(const Resource &resource, long)
{
    Calendar *const calendar = resource.calendar(true);
    return calendar && resource.project() ? resource.project()->allCalendars().indexOf(calendar) + 1 : 0;
}

VyUndoCommand *setCalendar(Resource &resource, const QVariant &number, const QString &undoText, long)
{
    return new ModifyResourceCalendarCmd(&resource, resource.project()->allCalendars().value(number.toInt() - 1), undoText);
}

QStringList accountNames(const Resource &resource)
{
    return withNone(resource.project() ? resource.project()->accounts().accountNames() : QStringList());
}

QVariant accountNumber(const Resource &resource, long)
{
    return resource.account() && resource.project() ? resource.project()->accounts().allAccounts().indexOf(resource.account()) + 1 : 0;
}

VyUndoCommand *setAccount(Resource &resource, const QVariant &number, const QString &undoText, long)
{
    Account *const account = resource.project()->accounts().allAccounts().value(number.toInt() - 1);
    return new SetValueCmd(&resource, &Resource::account, &Resource::setAccount, account, undoText);
}

const QVector<ColumnOf<Resource>> &resourceColumns()
{
    using Kind = CellKind;
    static const QVector<ColumnOf<Resource>> columns{
        {ki18n("Name"), Kind::Text, get<&Resource::name>, set<&Resource::name, &Resource::setName>},
        {ki18n("Type"), Kind::Choice, get<&Resource::type>, set<&Resource::type, &Resource::setType>, types},
        {ki18n("Initials"), Kind::Text, get<&Resource::initials>, set<&Resource::initials, &Resource::setInitials>},
        {ki18n("Email"), Kind::Text, get<&Resource::email>, set<&Resource::email, &Resource::setEmail>},
        {ki18n("Calendar"), Kind::Choice, calendarNumber, setCalendar, calendarNames},
        {ki18n("Limit (%)"), Kind::Number, get<&Resource::units>, set<&Resource::units, &Resource::setUnits>},
        {ki18n("Available From"), Kind::Time, get<&Resource::availableFrom>, set<&Resource::availableFrom, &Resource::setAvailableFrom>},
        {ki18n("Available Until"), Kind::Time, get<&Resource::availableUntil>, set<&Resource::availableUntil, &Resource::setAvailableUntil>},
        {ki18n("Normal Rate"), Kind::Money, get<&Resource::normalRate>, set<&Resource::normalRate, &Resource::setNormalRate>},
        {ki18n("Overtime Rate"), Kind::Money, get<&Resource::overtimeRate>, set<&Resource::overtimeRate, &Resource::setOvertimeRate>},
        {ki18n("Account"), Kind::Choice, accountNumber, setAccount, accountNames},
    };
    return columns;
}

/// Groups stand in the columns of resources. Null for those that they leave empty.
const ColumnOf<ResourceGroup> *groupColumn(int property)
{
    using Model = ResourceModel;
    static const std::map<int, ColumnOf<ResourceGroup>> columns{
        {Model::ResourceName, {ki18n("Name"), CellKind::Text, get<&ResourceGroup::name>, set<&ResourceGroup::name, &ResourceGroup::setName>}},
        {Model::ResourceType, {ki18n("Type"), CellKind::Choice, get<&ResourceGroup::type>, set<&ResourceGroup::type, &ResourceGroup::setType>, groupTypes}},
    };
    const auto found = columns.find(property);
    return found == columns.end() ? nullptr : &found->second;
}

bool isIn(int column, int count)
{
    return column >= 0 && column < count;
}
}

ResourceModel::ResourceModel(QObject *parent)
    : QObject(parent)
{
}

const QMetaEnum ResourceModel::columnMap()
{
    return QMetaEnum::fromType<Properties>();
}

QVariant ResourceModel::headerData(int property, int role)
{
    return columnHeader(resourceColumns(), property, role);
}

QVariant ResourceModel::data(const Resource *resource, int property, int role)
{
    if (!resource || !isIn(property, resourceColumns().count()))
        return QVariant();
    return resourceColumns().at(property).data(*resource, resource->project(), ScheduleId::Current, role);
}

QVariant ResourceModel::data(const ResourceGroup *group, int property, int role)
{
    const auto *column = groupColumn(property);
    return group && column ? column->data(*group, group->project(), ScheduleId::Current, role) : QVariant();
}

bool ResourceModel::isEditable(int property)
{
    return isIn(property, resourceColumns().count()) && resourceColumns().at(property).edit;
}

bool ResourceModel::isGroupEditable(int property)
{
    const auto *column = groupColumn(property);
    return column && column->edit;
}

VyUndoCommand *ResourceModel::setData(Resource *resource, int property, const QVariant &value, int role)
{
    if (!resource || !resource->project() || role != Qt::EditRole || !isIn(property, resourceColumns().count()))
        return nullptr;
    return resourceColumns().at(property).setData(*resource, value, ScheduleId::Current);
}

VyUndoCommand *ResourceModel::setData(ResourceGroup *group, int property, const QVariant &value, int role)
{
    const auto *column = groupColumn(property);
    return group && column && role == Qt::EditRole ? column->setData(*group, value, ScheduleId::Current) : nullptr;
}

QAbstractItemDelegate *ResourceModel::createDelegate(int property, QWidget *parent)
{
    return isIn(property, resourceColumns().count()) ? createCellDelegate(resourceColumns().at(property).kind, parent) : nullptr;
}
}
