// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QStyledItemDelegate>

namespace Mondrel
{
/// A list of the cell's choices, Role::EnumList.
class MONDRELMODELS_EXPORT EnumDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    // Takes a number as a place in the list and looks up a text; an unknown text is added at the
    // end.
    void setEditorData(QWidget *editor, const QModelIndex &index) const override;
    void updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    // Writes the place, not the text, and only if it differs from that of the cell's value.
    void setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const override;
};
}
