// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ColumnModel.h"
#include "NodeListModel.h"

namespace Mondrel
{
class Relation;

/// What a node waits for, then what waits for it.
class MONDRELMODELS_EXPORT RelationItemModel : public ColumnModel<NodeListModel, Relation>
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

    using ColumnModel::ColumnModel;

    Relation *relation(const QModelIndex &index) const;

    const QMetaEnum columnMap() const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;

protected:
    const QVector<ColumnOf<Relation>> &columns() const override;
    Relation *object(const QModelIndex &index) const override { return relation(index); }
    void connectProject(Project &project) override;
    int count() const override { return m_relations.count(); }
    void readNode(const Node *node) override;

private:
    void relationAdded(Relation *relation);
    void relationRemoved(Relation *relation);

    QList<Relation *> m_relations;
};
}
