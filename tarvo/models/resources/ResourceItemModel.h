// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ObjectTreeModel.h"
#include "ResourceModel.h"

namespace Mondrel
{
/// Groups, and below them their resources.
class MONDRELMODELS_EXPORT ResourceItemModel : public ObjectTreeModel
{
    Q_OBJECT
public:
    using ObjectTreeModel::ObjectTreeModel;

    using ObjectTreeModel::index;
    QModelIndex index(const Resource *resource, int column = 0) const;
    QModelIndex index(const ResourceGroup *group, int column = 0) const;
    Resource *resource(const QModelIndex &index) const;
    ResourceGroup *group(const QModelIndex &index) const;

    const QMetaEnum columnMap() const override { return ResourceModel::columnMap(); }
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override;

protected:
    bool isEditable(const QModelIndex &index) const override;
    void connectProject(Project &project) override;
    int childCount(const QObject *parent) const override;
    QObject *childAt(const QObject *parent, int row) const override;
    QObject *parentOf(const QObject *object) const override;
    int rowOf(const QObject *object) const override;
};
}
