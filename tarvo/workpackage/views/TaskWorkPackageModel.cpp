// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskWorkPackageModel.h"

#include "Document.h"
#include "Project.h"
#include "Task.h"
#include "part.h"
#include "workpackage.h"

#include <KLocalizedString>

using Mondrel::Document;
using Mondrel::Node;
using Mondrel::NodeModel;
using Mondrel::Project;

namespace MondrelWork
{
namespace
{
// Presents work packages as a two-level tree: a top row for each package's task, and below it the
// task's documents. A row list kept here, ordered by package id, answers rowCount(); signals of
// the part and of the packages' projects change it between the begin and end calls of Qt's model
// protocol. The index of a document carries its package as internal pointer, that of a task
// carries null, and the lookups tell the two apart by this. Task cells, headers and edits go
// through one column table to NodeModel, except for the two project columns.
constexpr int ofProject = -1;

// An empty header leaves the text to NodeModel; ofProject as property means that NodeModel is not
// asked for the data.
struct Column {
    int property; ///< Of NodeModel.
    bool editable = false; ///< If the task's progress allows it.
    KLocalizedString header = KLocalizedString(); ///< Else that of the property.
};

const Column &columnAt(int column)
{
    // Built once, at the first call; ki18n() leaves the translation to toString(), so the table
    // does not fix the language of that moment.
    static const Column columns[]{
        {NodeModel::NodeName},
        {NodeModel::NodeType, false, ki18n("Type")},
        {NodeModel::NodeResponsible},
        {NodeModel::NodeDescription},
        {NodeModel::NodeStartTime},
        {NodeModel::NodeEndTime},
        {NodeModel::NodeAssignments},
        {NodeModel::NodeCompleted, true},
        {NodeModel::NodeActualEffort, true},
        {NodeModel::NodeRemainingEffort, true},
        {NodeModel::NodePlannedEffort},
        {NodeModel::NodeActualStart, true},
        {NodeModel::NodeStarted},
        {NodeModel::NodeActualFinish, true},
        {NodeModel::NodeFinished},
        {NodeModel::NodeStatus},
        {NodeModel::NodeStatusNote},
        {ofProject, false, ki18n("Project Name")},
        {ofProject, false, ki18n("Project Manager")},
    };
    // This checks only the count, 19 lines for ProjectManager = 18; two swapped lines would
    // compile and show the wrong values. The index itself is not checked, so callers must pass 0
    // to 18.
    static_assert(std::size(columns) == TaskWorkPackageModel::ProjectManager + 1, "Each property has its line here, in the same order.");
    return columns[column];
}

bool isText(int role)
{
    return role == Qt::DisplayRole || role == Qt::ToolTipRole;
}
}

TaskWorkPackageModel::TaskWorkPackageModel(Part *part, QObject *parent)
    : ItemModelBase(parent)
{
    // The signals report later arrivals only, so packages already loaded are added here.
    for (int i = 0; i < part->workPackageCount(); ++i)
        addWorkPackage(part->workPackage(i));
    connect(part, &Part::workPackageAdded, this, &TaskWorkPackageModel::addWorkPackage);
    connect(part, &Part::workPackageRemoved, this, &TaskWorkPackageModel::removeWorkPackage);
}

// ---- Rows. Those of documents carry their package in the index.

int TaskWorkPackageModel::rowOf(const WorkPackage *package) const
{
    const auto row = std::find_if(m_rows.begin(), m_rows.end(), [=](const Row &each) { return each.package == package; });
    return row == m_rows.end() ? -1 : int(row - m_rows.begin());
}

void TaskWorkPackageModel::addWorkPackage(WorkPackage *package)
{
    // Keeps the rows in order of id: between ids A and C, a package B goes to row 1. An equal id
    // goes before the one present.
    int row = 0;
    while (row < m_rows.count() && m_rows.at(row).package->id() < package->id())
        ++row;
    beginInsertRows(QModelIndex(), row, row);
    m_rows.insert(row, {package, package->node()->documents().count()});
    endInsertRows();
    watchProject(package);
}

void TaskWorkPackageModel::removeWorkPackage(const WorkPackage *package)
{
    const int row = rowOf(package);
    if (row < 0)
        return;
    // Cuts the connections made in watchProject(), so that later signals of this project no longer
    // reach the model.
    disconnect(package->project(), nullptr, this, nullptr);
    beginRemoveRows(QModelIndex(), row, row);
    m_rows.removeAt(row);
    endRemoveRows();
}

void TaskWorkPackageModel::watchProject(WorkPackage *package)
{
    const Project *project = package->project();
    connect(project, &Project::nodeChanged, this, [this](Node *node) { rowChanged(indexForNode(node)); });
    // By now the node has the document, but rowCount() still gives the old count from m_rows, as
    // beginInsertRows() requires. The count may change only between the two calls.
    connect(project, &Project::documentAdded, this, [this](Node *node, Document *, int index) {
        const QModelIndex parent = indexForNode(node);
        if (!parent.isValid())
            return;
        beginInsertRows(parent, index, index);
        ++m_rows[parent.row()].documents;
        endInsertRows();
    });
    connect(project, &Project::documentRemoved, this, [this](Node *node, Document *, int index) {
        const QModelIndex parent = indexForNode(node);
        if (!parent.isValid())
            return;
        beginRemoveRows(parent, index, index);
        --m_rows[parent.row()].documents;
        endRemoveRows();
    });
    connect(project, &Project::documentChanged, this, [this](Node *node, Document *, int row) {
        const QModelIndex parent = indexForNode(node);
        if (parent.isValid())
            rowChanged(index(row, 0, parent));
    });
}

void TaskWorkPackageModel::rowChanged(const QModelIndex &index)
{
    // The index is invalid when indexForNode() was given a node that is no package's task.
    // Otherwise the whole row is reported, since one change of a node can alter several columns.
    if (index.isValid())
        Q_EMIT dataChanged(index, index.sibling(index.row(), columnCount() - 1));
}

QModelIndex TaskWorkPackageModel::indexForNode(const Node *node) const
{
    const auto row = std::find_if(m_rows.begin(), m_rows.end(), [=](const Row &each) { return node && each.package->node() == node; });
    return row == m_rows.end() ? QModelIndex() : index(int(row - m_rows.begin()), 0);
}

QModelIndex TaskWorkPackageModel::index(int row, int column, const QModelIndex &parent) const
{
    if (row < 0 || row >= rowCount(parent) || column < 0 || column >= columnCount())
        return QModelIndex();
    // The pointer is the package and not its row number, because rows shift when packages come and
    // go. The third document of package P in row 4 becomes (2, column, P), and parent() searches
    // for P's present row to get back to 4.
    return createIndex(row, column, parent.isValid() ? m_rows.at(parent.row()).package : nullptr);
}

QModelIndex TaskWorkPackageModel::parent(const QModelIndex &index) const
{
    const auto *package = static_cast<const WorkPackage *>(index.internalPointer());
    const int row = package ? rowOf(package) : -1;
    return row < 0 ? QModelIndex() : createIndex(row, 0);
}

int TaskWorkPackageModel::rowCount(const QModelIndex &parent) const
{
    if (!parent.isValid())
        return m_rows.count();
    // Children hang on column 0 of a task only, and documents have none. For a row out of range
    // value() gives a zeroed Row, thus no children.
    return parent.column() == 0 && !parent.internalPointer() ? m_rows.value(parent.row()).documents : 0;
}

WorkPackage *TaskWorkPackageModel::workPackage(const QModelIndex &index) const
{
    if (!index.isValid())
        return nullptr;
    auto *package = static_cast<WorkPackage *>(index.internalPointer());
    return package ? package : m_rows.at(index.row()).package;
}

Node *TaskWorkPackageModel::nodeForIndex(const QModelIndex &index) const
{
    return index.isValid() && !index.internalPointer() ? workPackage(index)->node() : nullptr;
}

Document *TaskWorkPackageModel::documentForIndex(const QModelIndex &index) const
{
    // While a removal is being reported, the node's list can be shorter than the rows counted
    // here; value() then gives null.
    return index.isValid() && index.internalPointer() ? workPackage(index)->node()->documents().value(index.row()) : nullptr;
}

// ---- Cells

const QMetaEnum TaskWorkPackageModel::columnMap() const
{
    return QMetaEnum::fromType<Properties>();
}

QVariant TaskWorkPackageModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (role != Qt::DisplayRole)
        return QVariant();
    if (orientation == Qt::Vertical)
        return section;
    if (section < 0 || section >= columnCount())
        return QVariant();
    const Column &column = columnAt(section);
    return column.header.isEmpty() ? NodeModel::headerData(column.property, role) : column.header.toString();
}

QAbstractItemDelegate *TaskWorkPackageModel::createDelegate(int column, QWidget *parent) const
{
    return columnAt(column).editable ? NodeModel::createDelegate(columnAt(column).property, parent) : nullptr;
}

QVariant TaskWorkPackageModel::documentData(const Document &document, int column, int role) const
{
    if (role == Qt::ToolTipRole && column == NodeName)
        return Document::typeToString(document.type(), true);
    if (role != Qt::DisplayRole)
        return QVariant();
    switch (column) {
    case NodeName:
        return document.name().isEmpty() ? document.url().fileName() : document.name();
    case NodeType:
        return Document::typeToString(document.type(), true);
    case NodeStatusNote:
        return document.status();
    }
    return QVariant();
}

QVariant TaskWorkPackageModel::data(const QModelIndex &index, int role) const
{
    if (const Document *document = documentForIndex(index))
        return documentData(*document, index.column(), role);
    const Node *node = nodeForIndex(index);
    if (!node)
        return QVariant();
    switch (role) { // what charts ask for
    case Mondrel::Role::Object:
        return node->id();
    case Mondrel::Role::StartTime:
        return m_nodes.data(node, NodeModel::NodeStartTime, Qt::EditRole);
    case Mondrel::Role::EndTime:
        return m_nodes.data(node, NodeModel::NodeEndTime, Qt::EditRole);
    case Mondrel::Role::ItemType:
        // No valid start gives 0, a milestone with a start 1, another node with a start 2.
        return !node->startTime().isValid() ? 0 : (node->type() == Node::Type_Milestone ? 1 : 2);
    }
    if (columnAt(index.column()).property != ofProject) {
        const QVariant value = m_nodes.data(node, columnAt(index.column()).property, role);
        // For an editor, an actual start or finish not yet set is offered as the present moment;
        // other roles give the value as it is. Sorting by EditRole has to allow for this, as the
        // list view does.
        const bool isReported = index.column() == NodeActualStart || index.column() == NodeActualFinish;
        return isReported && role == Qt::EditRole && !value.toDateTime().isValid() ? QDateTime::currentDateTime() : value;
    }
    if (!isText(role) && role != Qt::EditRole)
        return QVariant();
    return index.column() == ProjectName ? node->projectNode()->name() : node->projectNode()->leader();
}

bool TaskWorkPackageModel::isEditable(const QModelIndex &index) const
{
    const Node *node = nodeForIndex(index);
    // The column table and NodeModel must both agree; documents already fail at the null node.
    return node && columnAt(index.column()).editable && NodeModel::isEditable(node, columnAt(index.column()).property);
}

bool TaskWorkPackageModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (!(flags(index) & Qt::ItemIsEditable))
        return false;
    return execute(m_nodes.setData(nodeForIndex(index), columnAt(index.column()).property, value, role));
}
}
