// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DoubleTreeViewBase.h"
#include "ViewBase.h"

#include <QTimer>

namespace Mondrel
{
/**
 * A view that is one tree over one model.
 *
 * It keeps the tree's columns in the settings, prints all its rows, copies
 * the selected ones and lets the user choose columns.
 */
class MONDRELUI_EXPORT TreePage : public ViewBase
{
    Q_OBJECT
public:
    TreePage(VyPart *part, VyDocument *document, QWidget *parent);

    void updateReadWrite(bool readWrite) override;
    VyPrintJob *createPrintJob() override;
    using ViewBase::loadContext;
    bool loadContext(const VyXmlElement &settings) override;
    void saveContext(QDomElement &settings) const override;
    void slotEditCopy() override;

    DoubleTreeViewBase *doubleTree() const { return m_double; } ///< Null in a view with a single tree.
    TreeViewBase *tree() const { return m_tree; } ///< The left one of two.

protected:
    // One of these is called by the constructor of a derived view.
    void showTree(ItemModelBase *model, const QList<int> &columns);
    void showDoubleTree(ItemModelBase *model, const QList<int> &left, const QList<int> &right);

    void updateModels() override;
    virtual void updateActions() { } ///< Enables them, by what is selected and whether it can be changed.
    virtual QString popupMenuFor(const QModelIndex &index) const; ///< Its name; empty for none.
    QModelIndexList selectedRows() const { return m_tree->selectedRows(); }
    QModelIndex currentRow() const; ///< Column 0 of the only selected row.
    void select(const QModelIndex &index);
    void edit(const QModelIndex &index); ///< Selects the row and lets the user type its name.
    void fitColumns();

private:
    void setModel(ItemModelBase *model);
    void configure();

    ItemModelBase *m_model = nullptr;
    TreeViewBase *m_tree = nullptr;
    DoubleTreeViewBase *m_double = nullptr;
    QTimer m_actionsTimer, m_fitTimer; ///< Many rows may change at once.
};
}
