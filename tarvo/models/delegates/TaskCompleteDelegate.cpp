// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskCompleteDelegate.h"

#include "NumberField.h"

namespace Mondrel
{
// Lets the percentage that the base class paints as a bar be edited in a number field from 0 to
// 100, and passes the result on only if there is one.
QWidget *TaskCompleteDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const
{
    auto *field = new NumberField(0, 100, 0, parent);
    field->fitIntoCell();
    return field;
}

void TaskCompleteDelegate::setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const
{
    const auto *field = static_cast<const NumberField *>(editor);
    // Typing 50 over 50 is still written.
    if (field->isTyped() || field->value() != index.data(Qt::EditRole).toDouble()) // whoever only goes through the row has said nothing
        ProgressBarDelegate::setModelData(editor, model, index);
}
}
