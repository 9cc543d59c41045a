// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <KActionSelector>

namespace Mondrel
{
class TreeViewBase;

/// The columns of a tree, shown ones at the right, in their order.
class ColumnSelector : public KActionSelector
{
    Q_OBJECT
public:
    explicit ColumnSelector(TreeViewBase *tree, int firstColumn = 0, QWidget *parent = nullptr);

    void showDefaults();
    void apply() const;

Q_SIGNALS:
    void changed();

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void show(const QList<int> &columns);

    TreeViewBase *m_tree;
    int m_firstColumn; ///< What stands before it is always shown.
};
}
