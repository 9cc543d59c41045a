// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GanttRowsModel.h"

#include "ItemModelBase.h"

#include <KGanttGlobal>

namespace Mondrel
{
// Presents chosen rows of a tree as a flat list and translates their times and types into KGantt's
// roles. Other roles go straight to the tree's model. The reset makes views drop what they knew of
// the former rows.
void GanttRowsModel::setRows(const QVector<QPersistentModelIndex> &rows)
{
    beginResetModel();
    m_rows = rows;
    endResetModel();
}

int GanttRowsModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_rows.count();
}

QVariant GanttRowsModel::data(const QModelIndex &index, int role) const
{
    // Out of range, or once the tree has lost the row, this is an invalid index and the answer is
    // empty.
    const QPersistentModelIndex row = m_rows.value(index.row());
    if (!row.isValid())
        return QVariant();
    // Models may also speak KGantt's own roles.
    const auto either = [&row](int ours, int theirs) { return row.data(ours).isValid() ? row.data(ours) : row.data(theirs); };
    switch (role) {
    case TreeIndex:
        return QModelIndex(row);
    case KGantt::StartTimeRole:
        return either(Role::StartTime, role);
    case KGantt::EndTimeRole:
        return either(Role::EndTime, role);
    case KGantt::ItemTypeRole: {
        // Without children KGantt gives summaries no length: they are a type of ours.
        const int type = either(Role::ItemType, role).toInt();
        return type == KGantt::TypeSummary ? int(KGantt::TypeUser) : type;
    }
    }
    return row.data(role);
}
}
