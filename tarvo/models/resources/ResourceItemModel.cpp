// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceItemModel.h"

#include "Account.h"
#include "Calendar.h"
#include "Project.h"
#include "Resource.h"
#include "ResourceGroup.h"

namespace Mondrel
{
QModelIndex ResourceItemModel::index(const Resource *resource, int column) const
{
    return indexOf(resource, column);
}

QModelIndex ResourceItemModel::index(const ResourceGroup *group, int column) const
{
    return indexOf(group, column);
}

Resource *ResourceItemModel::resource(const QModelIndex &index) const
{
    return qobject_cast<Resource *>(objectAt(index));
}

ResourceGroup *ResourceItemModel::group(const QModelIndex &index) const
{
    return qobject_cast<ResourceGroup *>(objectAt(index));
}

int ResourceItemModel::childCount(const QObject *parent) const
{
    if (!parent)
        return project()->resourceGroupCount();
    const auto *group = qobject_cast<const ResourceGroup *>(parent);
    return group ? group->numResources() : 0;
}

QObject *ResourceItemModel::childAt(const QObject *parent, int row) const
{
    if (parent)
        return static_cast<const ResourceGroup *>(parent)->resourceAt(row);
    return project()->resourceGroupAt(row);
}

QObject *ResourceItemModel::parentOf(const QObject *object) const
{
    const auto *resource = qobject_cast<const Resource *>(object);
    return resource ? resource->parentGroup() : nullptr;
}

int ResourceItemModel::rowOf(const QObject *object) const
{
    if (const auto *resource = qobject_cast<const Resource *>(object))
        return resource->parentGroup() ? resource->parentGroup()->indexOf(resource) : -1;
    return project()->indexOf(static_cast<const ResourceGroup *>(object));
}

void ResourceItemModel::connectProject(Project &project)
{
    ObjectTreeModel::connectProject(project);
    connect(&project, &Project::resourceGroupToBeAdded, this, [this](ResourceGroup *, int row) { beginAdd(nullptr, row); });
    connect(&project, &Project::resourceGroupAdded, this, [this] { endInsertRows(); });
    connect(&project, &Project::resourceGroupToBeRemoved, this, [this](ResourceGroup *group) { beginRemove(group); });
    connect(&project, &Project::resourceGroupRemoved, this, [this] { endRemoveRows(); });
    connect(&project, &Project::resourceGroupChanged, this, [this](ResourceGroup *group) { rowChanged(group); });
    connect(&project, &Project::resourceToBeAdded, this, [this](ResourceGroup *group, int row) { beginAdd(group, row); });
    connect(&project, &Project::resourceAdded, this, [this] { endInsertRows(); });
    connect(&project, &Project::resourceToBeRemoved, this, [this](Resource *resource) { beginRemove(resource); });
    connect(&project, &Project::resourceRemoved, this, [this] { endRemoveRows(); });
    connect(&project, &Project::resourceChanged, this, [this](Resource *resource) { rowChanged(resource); });
    connect(&project, &Project::calendarChanged, this, [this] { allRowsChanged(); });
    connect(&project, &Project::accountChanged, this, [this] { allRowsChanged(); });
}

QVariant ResourceItemModel::data(const QModelIndex &index, int role) const
{
    if (const Resource *resource = this->resource(index))
        return role == Role::Object ? resource->id() : ResourceModel::data(resource, index.column(), role);
    const ResourceGroup *group = this->group(index);
    return group && role == Role::Object ? group->id() : ResourceModel::data(group, index.column(), role);
}

bool ResourceItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (!(flags(index) & Qt::ItemIsEditable))
        return false;
    if (Resource *resource = this->resource(index))
        return execute(ResourceModel::setData(resource, index.column(), value, role));
    return execute(ResourceModel::setData(group(index), index.column(), value, role));
}

QVariant ResourceItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical)
        return ObjectTreeModel::headerData(section, orientation, role);
    return ResourceModel::headerData(section, role);
}

bool ResourceItemModel::isEditable(const QModelIndex &index) const
{
    return group(index) ? ResourceModel::isGroupEditable(index.column()) : ResourceModel::isEditable(index.column());
}

QAbstractItemDelegate *ResourceItemModel::createDelegate(int column, QWidget *parent) const
{
    return ResourceModel::createDelegate(column, parent);
}
}
