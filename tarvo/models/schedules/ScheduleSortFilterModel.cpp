// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScheduleSortFilterModel.h"

#include "ScheduleItemModel.h"

namespace Mondrel
{
ScheduleManager *ScheduleSortFilterModel::manager(const QModelIndex &index) const
{
    const auto *schedules = qobject_cast<const ScheduleItemModel *>(sourceModel());
    return schedules ? schedules->manager(mapToSource(index)) : nullptr;
}
}
