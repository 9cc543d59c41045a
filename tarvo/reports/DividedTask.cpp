// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DividedTask.h"

#include "Cell.h"
#include "NodeModel.h"
#include "Project.h"
#include "Task.h"

using namespace Mondrel;

namespace Report
{
namespace
{
// Ties a column of the task table to the postings it adds up: which kind, whether cost or effort
// counts, and whether days after today are left out.
struct Sum {
    int property;
    Node::CostKind kind;
    bool isMoney, isUntilToday;
};
constexpr Sum sums[] = {
    {NodeModel::NodeBCWS, Node::Planned, true, true},
    {NodeModel::NodeBCWP, Node::Performed, true, true},
    {NodeModel::NodeACWP, Node::Actual, true, true},
    {NodeModel::NodePlannedEffort, Node::Planned, false, false},
    {NodeModel::NodeActualEffort, Node::Actual, false, false},
    {NodeModel::NodePlannedCost, Node::Planned, true, false},
    {NodeModel::NodeActualCost, Node::Actual, true, false},
};
}

bool hasOwnWork(const Node *node)
{
    // The project's own row is no Task, so it has to be ruled out before the cast.
    return node && node->type() != Node::Type_Project && static_cast<const Task *>(node)->completion().actualEffort() > Duration();
}

QVariant ownSum(const Node &node, int property, long schedule, int role)
{
    // What was done before the division is finished: 100 percent complete, and no effort remaining
    // below.
    if (property == NodeModel::NodeCompleted)
        return cellData(CellKind::Number, 100, {}, node.projectNode(), role);
    if (property == NodeModel::NodeRemainingEffort)
        return cellData(CellKind::Amount, amount(0, Duration::Unit_Hour), {}, node.projectNode(), role);
    // Other columns give an invalid value, which makes ReportData::value() ask the model instead.
    const auto sum = std::find_if(std::begin(sums), std::end(sums), [property](const Sum &each) { return each.property == property; });
    if (sum == std::end(sums))
        return QVariant();
    // Collected by day, so that the sum can stop at today for BCWS, BCWP and ACWP; the planned and
    // actual columns take every day.
    EffortCostMap days;
    const QVector<Node::Posting> postings = node.postings(sum->kind, schedule);
    for (const Node::Posting &posting : postings)
        days.add(posting.date, posting.effort, posting.cost);
    const EffortCost own = sum->isUntilToday ? days.upTo(QDate::currentDate()) : days.total();
    const QVariant value = sum->isMoney ? QVariant(own.cost) : amount(own.effort.toDouble(), Duration::Unit_Hour);
    return cellData(sum->isMoney ? CellKind::Money : CellKind::Amount, value, {}, node.projectNode(), role);
}
}
