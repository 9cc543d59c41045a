// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ObjectTreeModel.h"

namespace Mondrel
{
// Declares the rows of the account tree, on which models with different columns are built; they
// get from an index to its account and back through it.
class Account;

/// The tree of accounts, whatever its columns say of them.
class MONDRELMODELS_EXPORT AccountTreeModel : public ObjectTreeModel
{
    Q_OBJECT
public:
    using ObjectTreeModel::ObjectTreeModel;

    using ObjectTreeModel::index;
    // Would hide the inherited index() functions if the using line above were missing.
    QModelIndex index(const Account *account, int column = 0) const;
    Account *account(const QModelIndex &index) const;

protected:
    void connectProject(Project &project) override;
    // A null parent means the top level, here and in childAt().
    int childCount(const QObject *parent) const override;
    QObject *childAt(const QObject *parent, int row) const override;
    QObject *parentOf(const QObject *object) const override;
    int rowOf(const QObject *object) const override;
};
}
