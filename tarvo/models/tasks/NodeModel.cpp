// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NodeModel.h"

#include "DateTimeCalendarDelegate.h"
#include "Estimate.h"
#include "ItemModelBase.h"
#include "MainSchedule.h"
#include "NodeColumns.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "Task.h"
#include "TaskCompleteDelegate.h"

namespace Mondrel
{
namespace
{
QString statusText(int state)
{
    struct Text {
        int state;
        KLocalizedString text;
    };
    static const Text texts[] = {
        // what matters most comes first
        {Node::State_Finished, ki18n("Finished")},
        {Node::State_NotScheduled, ki18n("Not scheduled")},
        {Node::State_Error, ki18n("Error")},
        {Node::State_Blocked, ki18n("Blocked")},
        {Node::State_Overdue, ki18n("Overdue")},
        {Node::State_Behind, ki18n("Behind schedule")},
        {Node::State_Started, ki18n("Started")},
    };
    for (const Text &text : texts) {
        if (state & text.state)
            return text.text.toString();
    }
    return i18n("Not started");
}

/// Whoever reports a start or a finish mostly means now.
class ReportedTimeDelegate : public DateTimeCalendarDelegate
{
public:
    using DateTimeCalendarDelegate::DateTimeCalendarDelegate;

    void setEditorData(QWidget *editor, const QModelIndex &index) const override
    {
        DateTimeCalendarDelegate::setEditorData(editor, index);
        if (!index.data(Qt::EditRole).toDateTime().isValid())
            editor->metaObject()->userProperty().write(editor, QDateTime::currentDateTime());
    }
};

QVariant scalesOf(const Node &node, int property)
{
    const Project *project = node.projectNode();
    QList<double> scales;
    if (property == NodeModel::NodeEstimate && node.estimate())
        scales = node.estimate()->scales();
    else if (project)
        scales = project->standardWorktime()->scales();
    QVariantList list;
    for (double scale : qAsConst(scales))
        list << scale;
    return list;
}
}

NodeModel::NodeModel(QObject *parent)
    : QObject(parent)
{
}

NodeModel::~NodeModel() = default;

void NodeModel::setProject(Project *project)
{
    m_project = project;
}

void NodeModel::setManager(ScheduleManager *manager)
{
    m_manager = manager;
}

long NodeModel::id() const
{
    return shownSchedule(m_manager);
}

const QMetaEnum NodeModel::columnMap()
{
    return QMetaEnum::fromType<Properties>();
}

QList<int> NodeModel::properties(Origin origin)
{
    QList<int> properties;
    for (const NodeColumn &column : nodeColumns()) {
        if (column.origin == origin)
            properties << column.property;
    }
    return properties;
}

QVariant NodeModel::headerData(int property, int role)
{
    if ((role != Qt::DisplayRole && role != Qt::ToolTipRole) || property < 0 || property >= nodeColumns().count())
        return QVariant();
    return nodeColumns().at(property).column.header.toString();
}

QVariant NodeModel::data(const Node *node, int property, int role) const
{
    if (!node || property < 0 || property >= nodeColumns().count() || !nodeColumns().at(property).appliesTo(*node))
        return QVariant();
    const bool isText = role == Qt::DisplayRole || role == Qt::ToolTipRole;
    if (isText && property == NodeType)
        return node->typeToString(true);
    if (isText && property == NodeStatus)
        return statusText(node->state(id()));
    if (role == Role::DurationScales)
        return scalesOf(*node, property);
    return nodeColumns().at(property).column.data(*node, m_project, id(), role);
}

QVariant NodeModel::startedTime(const Node *node, int role) const
{
    return data(node, NodeActualStart, role);
}

QVariant NodeModel::finishedTime(const Node *node, int role) const
{
    return data(node, NodeActualFinish, role);
}

QVariant NodeModel::status(const Node *node, int role) const
{
    return data(node, NodeStatus, role);
}

bool NodeModel::isEditable(const Node *node, int property)
{
    if (!node || property < 0 || property >= nodeColumns().count())
        return false;
    const NodeColumn &column = nodeColumns().at(property);
    if (!column.column.edit || !column.appliesTo(*node))
        return false;
    if (column.origin != Report || property == NodeStatusNote)
        return true;

    if (node->numChildren() || node->type() == Node::Type_Project)
        return false;
    const Completion &completion = static_cast<const Task *>(node)->completion();
    switch (property) {
    case NodeCompleted:
        return !completion.finished();
    case NodeActualStart:
    case NodeStarted:
        return !completion.started();
    default:
        return completion.started() && !completion.finished();
    }
}

VyUndoCommand *NodeModel::setData(Node *node, int property, const QVariant &value, int role) const
{
    if (role != Qt::EditRole || !isEditable(node, property))
        return nullptr;
    QVariant entered = value;
    if (property == NodeConstraint && value.type() == QVariant::String) {
        const int constraint = Node::constraintList(false).indexOf(value.toString());
        if (constraint >= 0)
            entered = constraint;
    }
    return nodeColumns().at(property).column.setData(*node, entered, id());
}

QAbstractItemDelegate *NodeModel::createDelegate(int property, QWidget *parent)
{
    if (property < 0 || property >= nodeColumns().count())
        return nullptr;
    if (property == NodeCompleted)
        return new TaskCompleteDelegate(parent);
    if (property == NodeActualStart || property == NodeActualFinish)
        return new ReportedTimeDelegate(parent);
    return createCellDelegate(nodeColumns().at(property).column.kind, parent);
}
}
