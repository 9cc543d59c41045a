// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GanttView.h"

#include "GanttTreeView.h"
#include "GanttViewBase.h"
#include "NodePopup.h"
#include "Project.h"
#include "Relation.h"

#include <KDescendantsProxyModel>
#include <QSortFilterProxyModel>

namespace Mondrel
{
namespace
{
/// Knows the columns of tasks.
class TaskDelegate : public GanttItemDelegate
{
protected:
    static QVariant value(const QModelIndex &index, int column)
    {
        const QModelIndex row = treeIndex(index);
        return row.sibling(row.row(), column).data(Qt::EditRole);
    }

    QBrush barBrush(const QModelIndex &index) const override
    {
        if (showErrors && !value(index, NodeModel::NodeErrors).toString().isEmpty())
            return m_errorBrush;
        return showCriticalTasks && value(index, NodeModel::NodeCritical).toBool() ? m_criticalBrush : m_normalBrush;
    }

    int percentFinished(const QModelIndex &index) const override { return value(index, NodeModel::NodeCompleted).toInt(); }
};

class TaskChart : public GanttViewBase
{
public:
    explicit TaskChart(const NodeItemModel &nodes)
        : GanttViewBase(nullptr, new TaskDelegate)
        , m_nodes(nodes)
    {
    }

    QVector<Link> links(const QModelIndex &row) const override
    {
        QVector<Link> links;
        const Node *node = m_nodes.node(row);
        const auto relations = node->dependParentNodes() + node->dependChildNodes();
        for (const Relation *relation : relations)
            links.append({m_nodes.index(relation->parent()), m_nodes.index(relation->child()), relation->type()});
        return links;
    }

private:
    const NodeItemModel &m_nodes;
};
}

GanttView::GanttView(VyPart *part, VyDocument *document, QWidget *parent, bool readWrite)
    : ChartPage(part, document, parent)
{
    showChart(new TaskChart(m_nodes), &m_nodes, &m_nodes, {NodeModel::NodeName, NodeModel::NodeEstimate});
    updateReadWrite(readWrite);
}

Node *GanttView::currentNode() const
{
    const QModelIndexList rows = chart()->treeView()->selectedRows();
    return rows.count() == 1 ? m_nodes.node(rows.first()) : nullptr;
}

QString GanttView::popupMenuFor(const QModelIndex &index) const
{
    return popupMenuForNode(m_nodes.node(index));
}

MilestoneGanttView::MilestoneGanttView(VyPart *part, VyDocument *document, QWidget *parent, bool readWrite)
    : ChartPage(part, document, parent)
    , m_milestones(new QSortFilterProxyModel(this))
{
    auto *flat = new KDescendantsProxyModel(this);
    flat->setSourceModel(&m_nodes);
    m_milestones->setSourceModel(flat);
    m_milestones->setFilterKeyColumn(NodeModel::NodeType);
    m_milestones->setFilterRole(Qt::EditRole);
    m_milestones->setFilterRegularExpression(QStringLiteral("^%1$").arg(Node::Type_Milestone));
    showChart(new GanttViewBase, &m_nodes, m_milestones, {NodeModel::NodeName, NodeModel::NodeStartTime});
    chart()->treeView()->setRootIsDecorated(false);
    updateReadWrite(readWrite);
}

Node *MilestoneGanttView::nodeAt(const QModelIndex &index) const
{
    const auto *flat = static_cast<const QAbstractProxyModel *>(m_milestones->sourceModel());
    return m_nodes.node(flat->mapToSource(m_milestones->mapToSource(index)));
}

Node *MilestoneGanttView::currentNode() const
{
    const QModelIndexList rows = chart()->treeView()->selectedRows();
    return rows.count() == 1 ? nodeAt(rows.first()) : nullptr;
}

QString MilestoneGanttView::popupMenuFor(const QModelIndex &index) const
{
    return popupMenuForNode(nodeAt(index));
}
}
