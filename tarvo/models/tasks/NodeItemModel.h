// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeModel.h"
#include "ObjectTreeModel.h"

namespace Mondrel
{
/// The tree of tasks, with the columns of NodeModel. Those of its results can't be edited unless setReadOnly() opens them.
class MONDRELMODELS_EXPORT NodeItemModel : public ObjectTreeModel
{
    Q_OBJECT
public:
    explicit NodeItemModel(QObject *parent = nullptr);

    using ObjectTreeModel::index;
    QModelIndex index(const Node *node, int column = 0) const;
    Node *node(const QModelIndex &index) const;
    QList<Node *> nodes(const QModelIndexList &rows) const;

    void setShowProject(bool show); ///< As the top row, above all tasks.

    const QMetaEnum columnMap() const override { return NodeModel::columnMap(); }
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override;

    void setProject(Project *project) override;

public Q_SLOTS:
    void setScheduleManager(ScheduleManager *manager) override;

protected:
    bool isEditable(const QModelIndex &index) const override;
    void connectProject(Project &project) override;
    virtual void connectRows(Project &project); ///< Whatever adds, removes or moves rows.
    void scheduleChanged() override;
    int childCount(const QObject *parent) const override;
    QObject *childAt(const QObject *parent, int row) const override;
    QObject *parentOf(const QObject *object) const override;
    int rowOf(const QObject *object) const override;

private:
    const Node *nodeOf(const QObject *parent) const; ///< For the top, the project.
    void nodeChanged(Node *node);

    NodeModel m_nodes;
    bool m_showProject = false;
};
}
