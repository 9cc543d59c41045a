// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QStyledItemDelegate>

namespace Mondrel
{
// Edits an amount in a number field that takes its currency sign, before or behind, from the
// cell's displayed text.
class MONDRELMODELS_EXPORT MoneyDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
};
}
