// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GanttTreeView.h"

#include <QHeaderView>

namespace Mondrel
{
// Gives a chart the geometry of the tree beside it: where a row lies, how high the rows are
// together, and which of them are on screen.
GanttTreeView::GanttTreeView(QWidget *parent)
    : TreeViewBase(parent)
{
    setVerticalScrollMode(ScrollPerPixel);
    setFrameShape(QFrame::NoFrame);
    header()->setFixedHeight(2 * (fontMetrics().height() + 6));
}

int GanttTreeView::rowTop(const QModelIndex &index) const
{
    const QRect rect = visualRect(index.sibling(index.row(), 0));
    // Scrolled down by 100, a row seen at -30 has its top at 70.
    return rect.isValid() ? rect.top() + verticalOffset() : -1;
}

int GanttTreeView::rowHeight() const
{
    return model() && model()->rowCount() ? TreeViewBase::rowHeight(model()->index(0, 0)) : fontMetrics().height();
}

int GanttTreeView::contentHeight() const
{
    QModelIndex last;
    // Goes down from the last top-level row to the last child for as long as branches are open.
    while (const int rows = model() && (!last.isValid() || isExpanded(last)) ? model()->rowCount(last) : 0)
        last = model()->index(rows - 1, 0, last);
    return last.isValid() ? rowTop(last) + rowHeight() : 0;
}

QModelIndexList GanttTreeView::rowsOnScreen() const
{
    QModelIndexList rows;
    QModelIndex row = indexAt(QPoint(1, 0));
    while (row.isValid() && visualRect(row).top() < viewport()->height()) {
        rows << row.sibling(row.row(), 0);
        row = indexBelow(row);
    }
    return rows;
}
}
