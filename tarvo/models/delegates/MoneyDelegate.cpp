// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MoneyDelegate.h"

#include <QDoubleSpinBox>

namespace Mondrel
{
QWidget *MoneyDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const
{
    auto *box = new QDoubleSpinBox(parent);
    box->setRange(0, 1e9);
    box->setGroupSeparatorShown(true);
    return box;
}
}
