// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskCompleteDelegate.h"

#include <QSpinBox>

namespace Mondrel
{
QWidget *TaskCompleteDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const
{
    auto *box = new QSpinBox(parent);
    box->setRange(0, 100);
    return box;
}
}
