// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CostBreakdownItemModel.h"

#include "Account.h"
#include "Accounts.h"
#include "Cell.h"
#include "Project.h"

namespace Mondrel
{
namespace
{
// Shows the planned and actual cost of each account, including the accounts below it. Totals are
// summed recursively at each request and never stored, so a change in the project only has to
// announce the rows as changed. No line of the column table has a setter, which makes the model
// read-only.
template<auto total>
double sum(const Account &account, long schedule)
{
    // An account without a list adds nothing of its own, but its children still count. With 10 of
    // its own and children of 20 and 5, the sum is 35.
    double cost = account.list() ? (account.list()->*total)(account, schedule) : 0;
    for (int i = 0; i < account.childCount(); ++i)
        cost += sum<total>(*account.childAt(i), schedule);
    return cost;
}
}

const QVector<ColumnOf<Account>> &CostBreakdownItemModel::columns() const
{
    static const QVector<ColumnOf<Account>> columns{
        {ki18n("Name"), CellKind::Text, get<&Account::name>},
        {ki18n("Planned"), CellKind::Money, [](const Account &account, long schedule) -> QVariant { return sum<&Accounts::plannedTotal>(account, schedule); }},
        {ki18n("Actual"), CellKind::Money, [](const Account &account, long schedule) -> QVariant { return sum<&Accounts::actualTotal>(account, schedule); }},
        {ki18n("Description"), CellKind::Text, get<&Account::description>},
    };
    return columns;
}

const QMetaEnum CostBreakdownItemModel::columnMap() const
{
    return QMetaEnum::fromType<Properties>();
}

void CostBreakdownItemModel::connectProject(Project &project)
{
    AccountTreeModel::connectProject(project);
    connect(&project, &Project::projectChanged, this, &CostBreakdownItemModel::scheduleChanged); // anything may cost something
}

// Besides project changes, the base class calls this when another schedule manager is set, since
// both sums are taken for the schedule shown.
void CostBreakdownItemModel::scheduleChanged()
{
    allRowsChanged(Planned);
}
}
