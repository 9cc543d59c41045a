// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QStyledItemDelegate>

namespace Mondrel
{
/// A number within Role::Minimum and Role::Maximum, where the cell has them; a whole one where it holds whole ones.
class MONDRELMODELS_EXPORT NumberDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
};
}
