// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AccountsView.h"

namespace Mondrel
{
// Shows the costs of a project's accounts, connecting the tree to its model before the project is
// set.
AccountsView::AccountsView(VyPart *part, Project *project, VyDocument *document, QWidget *parent)
    : TreePage(part, document, parent)
{
    using Costs = CostBreakdownItemModel;
    showTree(&m_costs, {Costs::Name, Costs::Planned, Costs::Actual, Costs::Description});
    setProject(project);
}
}
