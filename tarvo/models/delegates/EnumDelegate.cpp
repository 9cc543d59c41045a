// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EnumDelegate.h"

#include "ItemModelBase.h"

#include <QComboBox>

namespace Mondrel
{
QWidget *EnumDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const
{
    auto *box = new QComboBox(parent);
    box->addItems(index.data(Role::EnumList).toStringList());
    // A choice is made with one click; the cell needs no other to take it.
    connect(box, QOverload<int>::of(&QComboBox::activated), this, [this, box] {
        auto *self = const_cast<EnumDelegate *>(this);
        Q_EMIT self->commitData(box);
        Q_EMIT self->closeEditor(box);
    });
    return box;
}

void EnumDelegate::setEditorData(QWidget *editor, const QModelIndex &index) const
{
    auto *box = static_cast<QComboBox *>(editor);
    const QVariant value = index.data(Qt::EditRole);
    const int choice = value.type() == QVariant::String ? box->findText(value.toString()) : value.toInt();
    box->setCurrentIndex(qMax(0, choice));
}

/// Wide enough to read each choice, however narrow the column is.
void EnumDelegate::updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    QStyledItemDelegate::updateEditorGeometry(editor, option, index);
    editor->resize(qMax(editor->width(), editor->sizeHint().width()), editor->height());
}

void EnumDelegate::setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const
{
    model->setData(index, static_cast<QComboBox *>(editor)->currentIndex(), Qt::EditRole);
}
}
