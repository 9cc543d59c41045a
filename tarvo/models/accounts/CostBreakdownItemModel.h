// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AccountTreeModel.h"

namespace Mondrel
{
/// What is planned and what is spent on each account, with those below it.
class MONDRELMODELS_EXPORT CostBreakdownItemModel : public AccountTreeModel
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

    using AccountTreeModel::AccountTreeModel;

    const QMetaEnum columnMap() const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

protected:
    void connectProject(Project &project) override;
    void scheduleChanged() override;
};
}
