// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeItemModel.h"

#include <KDialog>

class QSortFilterProxyModel;
class QTreeView;

namespace Mondrel
{
/// Chooses a task that another one can wait for.
class PredecessorDialog : public KDialog
{
    Q_OBJECT
public:
    PredecessorDialog(Project &project, const Node &successor, QWidget *parent);

    Node *predecessor() const; ///< Null if the selected one can't be.

private:
    void find(const QString &text);
    Node *predecessorAt(const QModelIndex &row) const;

    Project &m_project;
    const Node &m_successor;
    NodeItemModel m_nodes;
    QSortFilterProxyModel *m_found;
    QTreeView *m_tree;
};
}
