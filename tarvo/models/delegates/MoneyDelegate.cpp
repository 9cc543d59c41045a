// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MoneyDelegate.h"

#include "NumberField.h"

namespace Mondrel
{
QWidget *MoneyDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const
{
    auto *box = new NumberField(parent);
    box->setGroupSeparatorShown(true);
    return box;
}
}
