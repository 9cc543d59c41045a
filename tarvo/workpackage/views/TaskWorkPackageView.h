// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractView.h"

class QSortFilterProxyModel;

namespace Mondrel
{
class DoubleTreeViewBase;
}

namespace MondrelWork
{
/// The user's tasks as a list, in which progress is entered.
class TaskWorkPackageView : public AbstractView
{
    Q_OBJECT
public:
    TaskWorkPackageView(Part *part, QWidget *parent);

    void updateReadWrite(bool readWrite) override;
    Mondrel::Node *currentNode() const override;
    Mondrel::Document *currentDocument() const override;
    QList<Mondrel::Node *> selectedNodes() const override;
    bool loadContext() override;
    void saveContext() override;

private:
    void showColumns();
    void setupGui();
    QModelIndex currentIndex() const; ///< Of the items, not of the sorted rows.

    QSortFilterProxyModel *m_sorted;
    Mondrel::DoubleTreeViewBase *m_tree;
};
}
