// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GanttView.h"

#include "Appointment.h"
#include "GanttTreeView.h"
#include "GanttViewBase.h"
#include "NodePopup.h"
#include "NodeSchedule.h"
#include "Project.h"
#include "Relation.h"

#include <KGanttDateTimeGrid>
#include <KGanttStyleOptionGanttItem>
#include <QPainter>

#include <optional>

namespace Mondrel
{
namespace
{
/// Knows the columns of tasks.
class TaskDelegate : public GanttItemDelegate
{
public:
    // Shows a project's tasks, and on another page its milestones, as a tree beside a chart.
    // TaskDelegate reads a task's facts from the columns of the row that treeIndex() finds; from
    // these it picks the bar's colour and draws float, constraints and work around it, as
    // switched. TaskChart adds the links between tasks. Both keep a reference to the node model,
    // which has to outlive them. The milestone page makes do with a plain GanttViewBase.
    explicit TaskDelegate(const NodeItemModel &nodes)
        : m_nodes(nodes)
    {
    }

    QString itemText(const QModelIndex &index, KGantt::ItemType type) const override
    {
        const QString people = showResources ? value(index, NodeModel::NodeAssignments).toString() : QString();
        const QString name = GanttItemDelegate::itemText(index, type);
        // "Design" with Ann assigned becomes "Design (Ann)"; if one of the two is empty, the other
        // stands alone.
        return people.isEmpty() ? name : (name.isEmpty() ? people : QStringLiteral("%1 (%2)").arg(name, people));
    }

protected:
    static QVariant value(const QModelIndex &index, int column)
    {
        const QModelIndex row = treeIndex(index);
        // The chart's own model is a flat list of one column, so siblings have to be looked up in
        // the tree's model.
        return row.sibling(row.row(), column).data(Qt::EditRole);
    }

    QBrush barBrush(const QModelIndex &index) const override
    {
        // The order ranks the states: an error hides that a task is finished, and a finished task
        // no longer shows as critical.
        if (showErrors && !value(index, NodeModel::NodeErrors).toString().isEmpty())
            return stateBrush(index, Error);
        if (value(index, NodeModel::NodeFinished).toBool())
            return stateBrush(index, Finished);
        return stateBrush(index, showCriticalTasks && value(index, NodeModel::NodeCritical).toBool() ? Critical : Normal);
    }

    int percentFinished(const QModelIndex &index) const override { return value(index, NodeModel::NodeCompleted).toInt(); }

    QPair<double, double> spanBehind(const KGantt::StyleOptionGanttItem &option, const QModelIndex &index) const override
    {
        QPair<double, double> span = GanttItemDelegate::spanBehind(option, index);
        const auto include = [&](bool shown, NodeModel::Properties time) {
            // Widens the span to the left or right as needed; times that are switched off or not
            // set leave it as it is.
            if (const auto x = shown ? position(option, index, time) : std::nullopt)
                span = {qMin(span.first, *x), qMax(span.second, *x)};
        };
        include(showEarlyLate, NodeModel::NodeEarlyStart);
        // Counts for either switch, because paintBehind() draws up to the late finish for both.
        include(showEarlyLate || showFloat, NodeModel::NodeLateFinish);
        include(showConstraints, NodeModel::NodeConstraintStart);
        include(showConstraints, NodeModel::NodeConstraintEnd);
        return span;
    }

    void paintBehind(QPainter *painter, const KGantt::StyleOptionGanttItem &option, const QModelIndex &index) const override
    {
        const QRectF &bar = option.itemRect;
        const auto latest = position(option, index, NodeModel::NodeLateFinish);
        const auto earliest = position(option, index, NodeModel::NodeEarlyStart);
        if (showEarlyLate && earliest && latest)
            painter->fillRect(QRectF(*earliest, bar.bottom(), *latest - *earliest, 2), QColor(80, 120, 200));
        // Drawn from the bar's end to the late finish, so a task that ends at or after its late
        // finish gets no line.
        if (showFloat && latest && *latest > bar.right()) {
            painter->setPen(QPen(QColor(100, 100, 100), 1.5, Qt::DotLine));
            painter->drawLine(QPointF(bar.right(), bar.center().y()), QPointF(*latest, bar.center().y()));
        }
        // Relies on the order of Node's constraint types: those before MustStartOn get no marks,
        // even if times are set.
        if (showConstraints && value(index, NodeModel::NodeConstraint).toInt() >= Node::MustStartOn) {
            painter->setPen(QPen(QColor(150, 60, 160), 2));
            for (auto time : {NodeModel::NodeConstraintStart, NodeModel::NodeConstraintEnd}) {
                if (const auto x = position(option, index, time))
                    painter->drawLine(QPointF(*x, bar.top() - 3), QPointF(*x, bar.bottom() + 3));
            }
        }
        if (showAppointments)
            paintAppointments(painter, option, index);
    }

private:
    /// Where a time lies beside the bar, which begins at the planned start, wherever that is drawn.
    static double position(const KGantt::StyleOptionGanttItem &option, const QModelIndex &index, const QDateTime &time)
    {
        // The cast is unchecked, so whoever paints with this delegate has to put a
        // KGantt::DateTimeGrid into the option, as the printing dialog does.
        const auto *grid = static_cast<const KGantt::DateTimeGrid *>(option.grid);
        // Only the distance from the planned start is taken from the grid. If that start maps to
        // 250 and the time to 330, a bar drawn at 300 puts the time at 380.
        return option.itemRect.left() + grid->mapFromDateTime(time) - grid->mapFromDateTime(value(index, NodeModel::NodeStartTime).toDateTime());
    }

    static std::optional<double> position(const KGantt::StyleOptionGanttItem &option, const QModelIndex &index, NodeModel::Properties property)
    {
        const QDateTime time = value(index, property).toDateTime();
        return time.isValid() ? std::optional<double>(position(option, index, time)) : std::nullopt;
    }

    /// When somebody works on it, above the bar.
    void paintAppointments(QPainter *painter, const KGantt::StyleOptionGanttItem &option, const QModelIndex &index) const
    {
        // Without a node, or without a schedule for the model's id, the list stays empty and
        // nothing is drawn.
        const Node *node = m_nodes.node(treeIndex(index));
        const NodeSchedule *schedule = node ? node->nodeSchedule(m_nodes.id()) : nullptr;
        const auto appointments = schedule ? schedule->appointments() : QList<Appointment *>();
        for (const Appointment *appointment : appointments) {
            // Kept in a variable so that the intervals live as long as the loop over them.
            const AppointmentIntervals intervals = appointment->intervals();
            for (const AppointmentInterval &work : intervals.list()) {
                const double left = position(option, index, work.startTime());
                const double right = position(option, index, work.endTime());
                // Two pixels high and three above the bar, which leaves a gap of one pixel.
                painter->fillRect(QRectF(left, option.itemRect.top() - 3, right - left, 2), QColor(60, 140, 60));
            }
        }
    }

    const NodeItemModel &m_nodes;
};

class TaskChart : public GanttViewBase
{
public:
    explicit TaskChart(const NodeItemModel &nodes)
        : GanttViewBase(nullptr, new TaskDelegate(nodes))
        , m_nodes(nodes)
    {
    }

    QVector<Link> links(const QModelIndex &row) const override
    {
        QVector<Link> links;
        const Node *node = m_nodes.node(row);
        // Takes the relations in both directions, so a link is reported by the task at either end.
        // Those who draw the links of several rows have to expect it twice.
        const auto relations = node->dependParentNodes() + node->dependChildNodes();
        // A link is critical if the tasks at both its ends are on the critical path of the
        // schedule that the model shows.
        for (const Relation *relation : relations)
            links.append({m_nodes.index(relation->parent()), m_nodes.index(relation->child()), relation->type(),
                          relation->parent()->inCriticalPath(m_nodes.id()) && relation->child()->inCriticalPath(m_nodes.id())});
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

QList<Node *> GanttView::selectedNodes() const
{
    return m_nodes.nodes(chart()->treeView()->selectedRows());
}

QString GanttView::popupMenuFor(const QModelIndex &index) const
{
    return popupMenuForNode(m_nodes.node(index));
}

MilestoneGanttView::MilestoneGanttView(VyPart *part, VyDocument *document, QWidget *parent, bool readWrite)
    : ChartPage(part, document, parent)
{
    // The plain chart has neither TaskDelegate's additions nor TaskChart's links.
    showChart(new GanttViewBase, &m_milestones, &m_milestones, {NodeModel::NodeName, NodeModel::NodeStartTime});
    // Has to follow showChart(), which provides the chart that is asked for here. Top-level rows
    // then have no handles for opening them.
    chart()->treeView()->setRootIsDecorated(false);
    updateReadWrite(readWrite);
}

QList<Node *> MilestoneGanttView::selectedNodes() const
{
    return m_milestones.nodes(chart()->treeView()->selectedRows());
}

QString MilestoneGanttView::popupMenuFor(const QModelIndex &index) const
{
    return popupMenuForNode(m_milestones.node(index));
}
}
