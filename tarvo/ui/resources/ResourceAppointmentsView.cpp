// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceAppointmentsView.h"

namespace Mondrel
{
// Two tree pages show the same kind of appointments model, one with a column for each day and one
// with just names and totals. The day columns depend on the plan, so the first view sets its
// columns again after each model reset and each update, through showDays. The second hides the
// days whenever its models are updated.
ResourceAppointmentsView::ResourceAppointmentsView(VyPart *part, VyDocument *document, QWidget *parent)
    : TreePage(part, document, parent)
{
    showDoubleTree(&m_appointments, {ResourceAppointmentsItemModel::Name, ResourceAppointmentsItemModel::Total}, {});
    doubleTree()->setStretchLastSection(false);
    connect(&m_appointments, &QAbstractItemModel::modelReset, this, &ResourceAppointmentsView::showDays);
}

void ResourceAppointmentsView::updateModels()
{
    TreePage::updateModels();
    showDays();
}

void ResourceAppointmentsView::showDays()
{
    // The days start right behind Total. One side of the double tree hides them, the other hides
    // Name and Total, so no column shows twice.
    constexpr int firstDay = ResourceAppointmentsItemModel::Total + 1;
    // A header that was reset leaves gaps for its hidden columns, until they are hidden anew.
    doubleTree()->slaveView()->hideColumns({});
    doubleTree()->hideColumns({firstDay, -1}, {ResourceAppointmentsItemModel::Name, ResourceAppointmentsItemModel::Total});
    tree()->expandToDepth(0);
}

ResourceAssignmentView::ResourceAssignmentView(VyPart *part, VyDocument *document, QWidget *parent)
    : TreePage(part, document, parent)
{
    showTree(&m_appointments, {ResourceAppointmentsItemModel::Name, ResourceAppointmentsItemModel::Total});
}

void ResourceAssignmentView::updateModels()
{
    TreePage::updateModels();
    tree()->hideColumns({ResourceAppointmentsItemModel::Total + 1, -1});
    tree()->expandAll();
}
}
