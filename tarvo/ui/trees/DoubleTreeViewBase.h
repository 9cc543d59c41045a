// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TreeViewBase.h"

#include <QSplitter>

namespace Mondrel
{
/**
 * A tree in two parts that scroll up and down together.
 *
 * They share model, selection and open branches. Joined, the left one is as
 * wide as its columns; split, there is a handle between them, and each
 * scrolls sideways by itself.
 */
class MONDRELUI_EXPORT DoubleTreeViewBase : public QSplitter
{
    Q_OBJECT
public:
    explicit DoubleTreeViewBase(QWidget *parent = nullptr);

    TreeViewBase *masterView() const { return m_master; }
    TreeViewBase *slaveView() const { return m_slave; }

    void setModel(QAbstractItemModel *model);
    QAbstractItemModel *model() const { return m_master->model(); }
    QItemSelectionModel *selectionModel() const { return m_master->selectionModel(); }
    void setSelectionMode(QAbstractItemView::SelectionMode mode);
    void setStretchLastSection(bool stretch);
    void createItemDelegates(ItemModelBase *model);
    void hideColumns(const QList<int> &master, const QList<int> &slave = QList<int>());
    void setReadWrite(bool readWrite);

    void setViewSplitMode(bool split);
    bool isViewSplit() const { return m_split; }
    QAction *actionSplitView() const { return m_splitAction; }

    bool loadContext(const QMetaEnum &columns, const VyXmlElement &settings);
    void saveContext(const QMetaEnum &columns, QDomElement &settings) const;
    QString selectedText() const;

Q_SIGNALS:
    void contextMenuRequested(const QModelIndex &index, const QPoint &position);
    void headerContextMenuRequested(const QPoint &position);
    void selectionChanged(const QModelIndexList &indexes);
    void columnsDragged();

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void join(TreeViewBase *view, TreeViewBase *other);
    void fitMaster(); ///< To the width of its columns, while both are joined.

    TreeViewBase *m_master, *m_slave;
    QAction *m_splitAction;
    bool m_split = false;
};
}
