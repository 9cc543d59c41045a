// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AccountModel.h"
#include "AccountTreeModel.h"

namespace Mondrel
{
/// Accounts to edit. Names that are empty or taken are refused.
class MONDRELMODELS_EXPORT AccountItemModel : public AccountTreeModel
{
    Q_OBJECT
public:
    using AccountTreeModel::AccountTreeModel;

    const QMetaEnum columnMap() const override { return AccountModel::columnMap(); }
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
};
}
