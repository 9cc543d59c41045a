// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeListModel.h"

namespace Mondrel
{
class Relation;

/// What a node waits for, then what waits for it.
class MONDRELMODELS_EXPORT RelationItemModel : public NodeListModel
{
    Q_OBJECT
public:
    enum Properties {
        Predecessor = 0,
        Successor,
        Type,
        Lag,
    };
    Q_ENUM(Properties)

    using NodeListModel::NodeListModel;

    Relation *relation(const QModelIndex &index) const;

    const QMetaEnum columnMap() const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override;

protected:
    void connectProject(Project &project) override;
    int count() const override { return m_relations.count(); }
    void readNode(const Node *node) override;

private:
    void relationAdded(Relation *relation);
    void relationRemoved(Relation *relation);

    QList<Relation *> m_relations;
};
}
