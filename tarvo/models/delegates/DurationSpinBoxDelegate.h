// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QStyledItemDelegate>

namespace Mondrel
{
/// Edits a list of number and unit, or a bare number in Role::DurationUnit; always gives back a list.
class MONDRELMODELS_EXPORT DurationSpinBoxDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    void setEditorData(QWidget *editor, const QModelIndex &index) const override;
    void setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const override;
};
}
