// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TypedText.h"
#include "mondrelui_export.h"

#include <QMetaEnum>
#include <QTreeView>

class QDomElement;
class VyXmlElement;

namespace Mondrel
{
class ItemModelBase;

/// A tree of the planner. Settings know its columns by their names.
class MONDRELUI_EXPORT TreeViewBase : public TypingView<QTreeView>
{
    Q_OBJECT
public:
    explicit TreeViewBase(QWidget *parent = nullptr);

    void setDefaultColumns(const QList<int> &columns); ///< Those shown, in this order.
    QList<int> defaultColumns() const { return m_defaultColumns; }
    void showColumns(const QList<int> &columns);
    QList<int> shownColumns() const; ///< In the order in which they stand.
    void hideColumns(const QList<int> &columns); ///< {2, -1}: from 2 to the last.

    void fitColumns(); ///< To what they hold now, later only wider, unless the user has said how wide they are.

    void setLeftHalf(TreeViewBase *left); ///< Its rows go on here.
    void createItemDelegates(ItemModelBase *model);
    void setReadWrite(bool readWrite);
    void scrollTo(const QModelIndex &index, ScrollHint hint = EnsureVisible) override;
    void selectAll() override;
    using QTreeView::edit;

    bool loadContext(const QMetaEnum &columns, const VyXmlElement &settings);
    void saveContext(const QMetaEnum &columns, QDomElement &settings) const;

    /// The rows that are selected, their shown columns separated by tabs.
    QString selectedText() const;
    QModelIndexList selectedRows() const; ///< Column 0, from top to bottom.

Q_SIGNALS:
    void contextMenuRequested(const QModelIndex &index, const QPoint &position);
    void headerContextMenuRequested(const QPoint &position);
    void columnsDragged(); ///< By the user, not by a layout.

protected:
    bool edit(const QModelIndex &index, EditTrigger trigger, QEvent *event) override;
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
    void closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint) override;
    void drawRow(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool viewportEvent(QEvent *event) override;

private:
    int roomToCome(int column) const;
    bool folds(const QEvent *event, const QModelIndex &cell) const;
    void editNext(int step);
    QModelIndex editableIn(const QModelIndex &row, int place, int step) const; ///< The next one from a place on.

    TreeViewBase *m_otherHalf = nullptr;
    bool m_isRightHalf = false;
    QList<int> m_defaultColumns;
    bool m_hasWidths = false; ///< From the user, or from settings.
    bool m_isFitted = false;
    bool m_isArranging = false; ///< Columns are being moved, and not by the user.
};
}
