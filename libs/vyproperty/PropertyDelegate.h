// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStyledItemDelegate>

namespace VyProperty
{
class EditorView;
class PropertyItem;

/// Edits texts, numbers, choices and colours in their place.
class PropertyDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    explicit PropertyDelegate(EditorView *view);

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    /// Also called when the property changes under the open editor.
    void setEditorData(QWidget *editor, const QModelIndex &index) const override;
    /// Writes only what the user has changed: an editor may show less than the value holds.
    void setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const override;
    /// Takes back what the editor has written since it was opened.
    void revert(QWidget *editor, const QModelIndex &index) const;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;

private:
    PropertyItem *itemAt(const QModelIndex &index) const;
    template<class Sender, class Signal> void commitAt(Sender *sender, Signal signal, QWidget *editor) const;
    QWidget *createEditor(const PropertyItem &item, QWidget *parent) const;
    QWidget *createTextEditor(const PropertyItem &item, QWidget *parent) const;
    QWidget *createNumberEditor(const PropertyItem &item, QWidget *parent) const;
    QWidget *createChoiceEditor(const PropertyItem &item, QWidget *parent) const;
    QWidget *createColorEditor(QWidget *parent) const;

    EditorView *m_view;
};
}
