// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ObjectTreeModel.h"

namespace Mondrel
{
// Turns what derived classes tell of their objects into Qt indexes, and announces changes of rows.
// An index carries the pointer of its object, so objectAt() needs no search, while indexOf() goes
// the other way by asking rowOf(). The begin functions look up rows and parents as they are before
// the change, so they have to be called while the object still has its old place.
QModelIndex ObjectTreeModel::index(int row, int column, const QModelIndex &parent) const
{
    if (!hasIndex(row, column, parent))
        return QModelIndex();
    return createIndex(row, column, childAt(objectAt(parent), row));
}

QModelIndex ObjectTreeModel::parent(const QModelIndex &index) const
{
    return index.isValid() ? indexOf(parentOf(objectAt(index))) : QModelIndex();
}

int ObjectTreeModel::rowCount(const QModelIndex &parent) const
{
    // Only column 0 has children. The invalid index has column -1 and stands for the top.
    return project() && parent.column() <= 0 ? childCount(objectAt(parent)) : 0;
}

QModelIndex ObjectTreeModel::indexOf(const QObject *object, int column) const
{
    const int row = object && project() ? rowOf(object) : -1;
    return row < 0 ? QModelIndex() : createIndex(row, column, const_cast<QObject *>(object));
}

void ObjectTreeModel::beginRemove(const QObject *object)
{
    const int row = rowOf(object);
    beginRemoveRows(indexOf(parentOf(object)), row, row);
}

void ObjectTreeModel::beginMove(const QObject *object, const QObject *newParent, int row)
{
    // The top is "null" or an object that isn't shown: only the indexes tell whether both are the same.
    const QModelIndex parent = indexOf(parentOf(object)), destination = indexOf(newParent);
    const int from = rowOf(object);
    // Qt counts the destination before the moved row is taken out. Under the same parent, moving
    // row 1 to row 3 therefore passes 4, while moving it up to row 0 passes 0.
    const int before = parent == destination && row > from ? row + 1 : row;
    // Qt refuses a move that would leave the row in its place, and endMoveRows() must not follow
    // then. The result is kept for endMove().
    m_moving = beginMoveRows(parent, from, from, destination, before);
}

void ObjectTreeModel::endMove()
{
    if (m_moving)
        endMoveRows();
    m_moving = false;
}

void ObjectTreeModel::rowChanged(const QObject *object)
{
    const QModelIndex first = indexOf(object);
    if (first.isValid())
        Q_EMIT dataChanged(first, first.sibling(first.row(), columnCount() - 1));
}

void ObjectTreeModel::allRowsChanged(int firstColumn)
{
    // One dataChanged() covers only cells below a common parent, so a stack of parents is worked
    // off, with one signal for each that has rows.
    QList<QModelIndex> parents{QModelIndex()};
    while (!parents.isEmpty()) {
        const QModelIndex parent = parents.takeLast();
        const int rows = rowCount(parent);
        if (!rows)
            continue;
        Q_EMIT dataChanged(index(0, firstColumn, parent), index(rows - 1, columnCount() - 1, parent));
        for (int row = 0; row < rows; ++row)
            parents << index(row, 0, parent);
    }
}
}
