// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskCompleteDelegate.h"

#include "NumberField.h"

namespace Mondrel
{
QWidget *TaskCompleteDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const
{
    return new NumberField(0, 100, 0, parent);
}
}
