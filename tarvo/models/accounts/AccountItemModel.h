// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AccountModel.h"
#include "AccountTreeModel.h"
#include "ColumnModel.h"

namespace Mondrel
{
/// Accounts to edit. The default account has its name checked; names that are empty or taken are refused.
class MONDRELMODELS_EXPORT AccountItemModel : public ColumnModel<AccountTreeModel, Account>
{
    Q_OBJECT
public:
    using ColumnModel::ColumnModel;

    const QMetaEnum columnMap() const override { return AccountModel::columnMap(); }
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

protected:
    const QVector<ColumnOf<Account>> &columns() const override { return AccountModel::columns(); }
    Account *object(const QModelIndex &index) const override { return account(index); }
};
}
