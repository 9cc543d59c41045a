// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AccountTreeModel.h"
#include "ColumnModel.h"

namespace Mondrel
{
/// What is planned and what is spent on each account, with those below it.
class MONDRELMODELS_EXPORT CostBreakdownItemModel : public ColumnModel<AccountTreeModel, Account>
{
    Q_OBJECT
public:
    enum Properties {
        Name = 0,
        Planned,
        Actual,
        Description,
    };
    Q_ENUM(Properties)

    using ColumnModel::ColumnModel;

    const QMetaEnum columnMap() const override;

protected:
    const QVector<ColumnOf<Account>> &columns() const override;
    Account *object(const QModelIndex &index) const override { return account(index); }
    void connectProject(Project &project) override;
    void scheduleChanged() override;
};
}
