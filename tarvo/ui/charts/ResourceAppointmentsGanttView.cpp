// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceAppointmentsGanttView.h"

#include "GanttTreeView.h"
#include "GanttViewBase.h"

namespace Mondrel
{
// Shows appointments in a chart page with one model for both tree and bars, and after each reset
// of that model hides columns and opens the branches again.
ResourceAppointmentsGanttView::ResourceAppointmentsGanttView(VyPart *part, VyDocument *document, QWidget *parent, bool readWrite)
    : ChartPage(part, document, parent)
{
    showChart(new GanttViewBase, &m_appointments, &m_appointments, {ResourceAppointmentsItemModel::Name, ResourceAppointmentsItemModel::Total});
    connect(&m_appointments, &QAbstractItemModel::modelReset, this, &ResourceAppointmentsGanttView::showColumns);
    updateReadWrite(readWrite);
}

void ResourceAppointmentsGanttView::showColumns()
{
    chart()->treeView()->hideColumns({ResourceAppointmentsItemModel::Total + 1, -1}); // the chart shows the days
    // Needed after each reset, as QTreeView then forgets which branches were open.
    chart()->treeView()->expandAll();
}
}
