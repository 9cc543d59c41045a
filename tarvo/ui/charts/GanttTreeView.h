// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TreeViewBase.h"

namespace Mondrel
{
/// The tree at the left of a chart. Its header is as high as a time scale of two lines.
class MONDRELUI_EXPORT GanttTreeView : public TreeViewBase
{
    Q_OBJECT
public:
    explicit GanttTreeView(QWidget *parent = nullptr);

    int rowTop(const QModelIndex &index) const; ///< From the top of the first row; -1 in closed branches.
    int rowHeight() const;
    int contentHeight() const;
    QModelIndexList rowsOnScreen() const;
};
}
