// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ItemModelBase.h"

namespace Mondrel
{
/**
 * A model whose rows are objects of the project, in a tree.
 *
 * Derived classes say how the objects hang together, and connect the
 * project's signals to the functions that announce rows. "Null" is the top.
 */
class MONDRELMODELS_EXPORT ObjectTreeModel : public ItemModelBase
{
    Q_OBJECT
public:
    using ItemModelBase::ItemModelBase;

    QModelIndex index(int row, int column, const QModelIndex &parent = QModelIndex()) const override;
    QModelIndex parent(const QModelIndex &index) const override;
    using QObject::parent;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;

protected:
    virtual int childCount(const QObject *parent) const = 0;
    virtual QObject *childAt(const QObject *parent, int row) const = 0;
    virtual QObject *parentOf(const QObject *object) const = 0;
    virtual int rowOf(const QObject *object) const = 0; ///< Below its parent; -1 for what isn't shown.

    static QObject *objectAt(const QModelIndex &index) { return static_cast<QObject *>(index.internalPointer()); }
    QModelIndex indexOf(const QObject *object, int column = 0) const; ///< Invalid for null and what isn't shown.

    void beginAdd(const QObject *parent, int row) { beginInsertRows(indexOf(parent), row, row); }
    void beginRemove(const QObject *object);
    void beginMove(const QObject *object, const QObject *newParent, int row); ///< The row it has afterwards.
    void endMove();
    void rowChanged(const QObject *object);
    void allRowsChanged(int firstColumn = 0);
    void refresh() override { allRowsChanged(); }

private:
    bool m_moving = false;
};
}
