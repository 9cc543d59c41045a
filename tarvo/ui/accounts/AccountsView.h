// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CostBreakdownItemModel.h"
#include "TreePage.h"

namespace Mondrel
{
/// What is planned and spent on each account.
class MONDRELUI_EXPORT AccountsView : public TreePage
{
    Q_OBJECT
public:
    AccountsView(VyPart *part, Project *project, VyDocument *document, QWidget *parent);

private:
    CostBreakdownItemModel m_costs;
};
}
