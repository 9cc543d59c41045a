// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NumberDelegate.h"

#include "ItemModelBase.h"
#include "NumberField.h"

namespace Mondrel
{
// Gives a cell a number field within the cell's own limits, or a billion either way where it has
// none.
QWidget *NumberDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const
{
    constexpr int most = 1000000000;
    const auto bound = [&](int role, double otherwise) { return index.data(role).isValid() ? index.data(role).toDouble() : otherwise; };
    auto *field = new NumberField(parent);
    field->fitIntoCell();
    field->setRange(bound(Role::Minimum, -most), bound(Role::Maximum, most));
    // The type decides, not the number: 3 as a double keeps its decimals.
    if (index.data(Qt::EditRole).type() == QVariant::Int)
        field->setDecimals(0);
    return field;
}
}
