// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MoneyDelegate.h"

#include "NumberField.h"

#include <QRegularExpression>

namespace Mondrel
{
QWidget *MoneyDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const
{
    auto *box = new NumberField(parent);
    box->fitIntoCell();
    // The sign of the currency stands where the cell has it.
    static const QRegularExpression amount(QStringLiteral("^([^\\d-]*)-?\\d(?:.*\\d)?(\\D*)$"));
    const QRegularExpressionMatch shown = amount.match(index.data().toString());
    box->setPrefix(shown.captured(1));
    box->setSuffix(shown.captured(2));
    box->setGroupSeparatorShown(true);
    return box;
}
}
