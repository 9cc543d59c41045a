// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QSortFilterProxyModel>

namespace Mondrel
{
class ScheduleManager;

/// Sorts and filters a ScheduleItemModel.
class MONDRELMODELS_EXPORT ScheduleSortFilterModel : public QSortFilterProxyModel
{
    Q_OBJECT
public:
    using QSortFilterProxyModel::QSortFilterProxyModel;

    ScheduleManager *manager(const QModelIndex &index) const;
};
}
