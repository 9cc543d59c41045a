// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScriptProject.h"

#include "DurationSpinBox.h"
#include "Project.h"
#include "ScriptModule.h"
#include "TypedText.h"
#include "TypedTime.h"

#include <QMetaEnum>
#include <VyUndoCommand.h>

namespace Scripting
{
namespace
{
using Mondrel::NodeModel;
using Mondrel::ResourceModel;

// Lets scripts read and write single cells of the planner's item models by naming an object and a
// property. indexOf() turns that pair into a model index and roleNumber() turns the role name into
// a number; data() and setData() then work on the cell, with value() and entered() translating
// between what the models hold and what scripts use. Edits leave the models as commands and travel
// through addCommand() to the module. The node model keeps the schedule that data() last chose, so
// this state carries over between calls.
constexpr int unknownRole = -1;

int roleNumber(const QString &role, int programRole)
{
    // "ProgramRole" is no key of the enum, so each caller says what it stands for. Another name
    // that is no key gives -1 from keyToValue(), which is unknownRole.
    return role == QLatin1String("ProgramRole") ? programRole : QMetaEnum::fromType<Project::Roles>().keyToValue(role.toLatin1());
}

/// The names of columns may be written without the prefix that they share.
int column(const QMetaEnum &columns, const QString &property, const QString &prefix)
{
    // "Type" and "NodeType" both end up looking for "NodeType"; a name without a match gives -1.
    return columns.keyToValue((property.startsWith(prefix) ? property : prefix + property).toLatin1());
}

QStringList keys(const QMetaEnum &columns, const QString &prefix = QString())
{
    QStringList result;
    for (int i = 0; i < columns.keyCount(); ++i) {
        const QString key = QString::fromLatin1(columns.key(i));
        // An empty prefix cuts nothing off, so account names stay whole, while "NodeType" with the
        // prefix "Node" becomes "Type".
        result << (key.startsWith(prefix) ? key.mid(prefix.length()) : key);
    }
    return result;
}

const QString nodePrefix = QStringLiteral("Node");
const QString resourcePrefix = QStringLiteral("Resource");
}

// The base class gets this as its owner before the members exist, which works because it only
// stores the pointer. The module becomes the parent and so deletes the project object.
Project::Project(Module *module, Mondrel::Project *project)
    : Node(this, project, module)
    , m_module(module)
{
    // The project is a Node to scripts as well, so it needs a row of its own for indexOf() to
    // find.
    m_nodes.setShowProject(true);
    setUp(m_nodes);
    m_nodes.setReadOnly(NodeModel::NodeDescription, false);
    setUp(m_resources);
    setUp(m_accounts);
    setUp(m_calendars);
}

// Without the connection to executeCommand, the commands that a model emits for its edits would
// not reach the module.
void Project::setUp(Mondrel::ItemModelBase &model)
{
    model.setProject(kernelProject());
    model.setReadWrite(true);
    connect(&model, &Mondrel::ItemModelBase::executeCommand, this, &Project::addCommand);
}

// The cast holds because the constructor takes nothing but a Mondrel::Project. The result is null
// once that project is deleted, so callers have to test kernel() before they use it.
Mondrel::Project *Project::kernelProject() const
{
    return static_cast<Mondrel::Project *>(kernel());
}

void Project::addCommand(VyUndoCommand *command)
{
    m_module->addCommand(command);
}

int Project::taskColumn(const QString &property) const
{
    const int exact = m_nodes.columnMap().keyToValue(property.toLatin1());
    // The exact name goes first so that columns whose names lack the prefix can be found. Both 0
    // and -1 go on to the prefixed lookup, which finds column 0 again if its name starts with
    // "Node".
    return exact > 0 ? exact : column(m_nodes.columnMap(), property, nodePrefix);
}

int Project::resourceColumn(const QString &property) const
{
    return column(m_resources.columnMap(), property, resourcePrefix);
}

int Project::accountColumn(const QString &property) const
{
    return m_accounts.columnMap().keyToValue(property.toLatin1());
}

/// Invalid unless the object is one of this project and has such a property.
QModelIndex Project::indexOf(QObject *object, const QString &property) const
{
    // A wrapper of another project fails the owner() test, and isInProject() turns away null
    // kernels and things that are out of the project. The project object itself takes this first
    // branch, being a Node.
    if (const auto *node = qobject_cast<Node *>(object))
        return node->owner() == this && isInProject(node->kernel()) ? m_nodes.index(node->kernel(), taskColumn(property)) : QModelIndex();
    if (const auto *resource = qobject_cast<Resource *>(object))
        return resource->owner() == this && isInProject(resource->kernel()) ? m_resources.index(resource->kernel(), resourceColumn(property)) : QModelIndex();
    if (const auto *group = qobject_cast<ResourceGroup *>(object))
        return group->owner() == this && isInProject(group->kernel()) ? m_resources.index(group->kernel(), resourceColumn(property)) : QModelIndex();
    if (const auto *account = qobject_cast<Account *>(object))
        return account->owner() == this && isInProject(account->kernel()) ? m_accounts.index(account->kernel(), accountColumn(property)) : QModelIndex();
    if (const auto *calendar = qobject_cast<Calendar *>(object))
        return calendar->owner() == this && isInProject(calendar->kernel()) ? m_calendars.index(calendar->kernel(), m_calendars.columnNumber(property)) : QModelIndex();
    return QModelIndex();
}

int Project::programRole(const QModelIndex &index) const
{
    static const QSet<int> nodeColumns{NodeModel::NodeEstimateType, NodeModel::NodeEstimateCalendar, NodeModel::NodeConstraint,
                                       NodeModel::NodeConstraintStart, NodeModel::NodeConstraintEnd, NodeModel::NodeCostAccount,
                                       NodeModel::NodeStartCostAccount, NodeModel::NodeEndCostAccount, NodeModel::NodeDescription};
    static const QSet<int> resourceColumns{ResourceModel::ResourceAvailableFrom, ResourceModel::ResourceAvailableUntil,
                                           ResourceModel::ResourceNormalRate, ResourceModel::ResourceOvertimeRate};
    // Accounts have no columns of this kind, so for them "ProgramRole" is the same as DisplayRole.
    const bool edit = index.model() == &m_nodes ? nodeColumns.contains(index.column())
        : index.model() == &m_resources         ? resourceColumns.contains(index.column())
        : index.model() == &m_calendars         ? m_calendars.isHours(index.column())
                                                : false;
    return edit ? EditRole : DisplayRole;
}

QVariant Project::value(const QModelIndex &index, const QString &roleName) const
{
    int role = roleNumber(roleName, programRole(index));
    if (role == unknownRole)
        return QVariant();
    if (index.model() != &m_nodes)
        return index.data(role);

    // Scripts get the editor's form of a description even when they ask for the displayed one.
    if (index.column() == NodeModel::NodeDescription && role == DisplayRole)
        role = EditRole;
    const QVariant value = index.data(role);
    // The edit values of types and constraints are numbers; scripts get names instead. A
    // constraint of 2 gives the third entry of the list, and a number outside it an empty string.
    if (role == EditRole && index.column() == NodeModel::NodeType)
        return Mondrel::Node::typeToString(value.toInt(), false);
    if (role == EditRole && index.column() == NodeModel::NodeConstraint)
        return Mondrel::Node::constraintList(false).value(value.toInt());
    return value;
}

QVariant Project::data(QObject *object, const QString &property)
{
    return data(object, property, QStringLiteral("DisplayRole"));
}

QVariant Project::data(QObject *object, const QString &property, const QString &role, qlonglong scheduleId)
{
    const QModelIndex index = indexOf(object, property);
    if (!index.isValid())
        return QVariant();
    if (index.model() == &m_nodes) {
        // Only node values are read for a given schedule. The model is switched just when the
        // manager differs, and stays on it afterwards.
        Mondrel::ScheduleManager *const manager = kernelProject()->scheduleManager(long(scheduleId));
        if (manager != m_nodes.scheduleManager())
            m_nodes.setScheduleManager(manager);
    }
    return value(index, role);
}

namespace
{
/// Scripts may give what the cell shows or its editor takes: "6h" and 6 for [6, 4], "5 Jan 2027 08:00", "$ 12.50", and choices by their names.
QVariant entered(const QModelIndex &index, const QVariant &data, const QString &currency)
{
    const QVariant there = index.data(Qt::EditRole);
    // If a cell holds 12.504 and shows "12.50", writing "12.50" back gives 12.504 again, so
    // nothing gets rounded. Text cells are left out, as there the given text is what counts.
    if (there.type() != QVariant::String && data == index.data())
        return there; // also where the text says less than there is
    if (there.type() == QVariant::DateTime && data.type() == QVariant::String && !Mondrel::DateTime::fromString(data.toString()).isValid()) {
        const QDateTime time = Mondrel::typedTime(data.toString(), Mondrel::TimeParts::DateAndTime, there.toDateTime());
        // Text that cannot be read as a time goes on unchanged, and the model decides about it.
        return time.isValid() ? QVariant(time) : data;
    }
    if (there.type() == QVariant::Double && data.type() == QVariant::String) {
        // With "$" as the currency symbol, "$ 12.50" is parsed without the "$".
        const std::optional<double> number = Mondrel::typedNumber(data.toString().remove(currency));
        return number ? QVariant(*number) : data;
    }
    const bool isAmount = there.type() == QVariant::List && index.data(Mondrel::Role::EnumList).isNull();
    if (isAmount && data.type() != QVariant::List) {
        Mondrel::DurationSpinBox editor;
        // A bare number takes the unit that the cell has now: 6 in a cell holding [8, 4] becomes
        // [6, 4].
        editor.setUnit(there.toList().value(1).toInt());
        return editor.amountFromText(data.toString());
    }
    // A choice is stored as its position, so the second name in the list becomes 1. A number given
    // directly is not found among the names and passes through.
    const int choice = index.data(Mondrel::Role::EnumList).toStringList().indexOf(data.toString());
    return choice >= 0 && there.type() == QVariant::Int ? choice : data;
}
}

QVariant Project::setData(QObject *object, const QString &property, const QVariant &data, const QString &roleName)
{
    const QModelIndex index = indexOf(object, property);
    if (!index.isValid())
        return QStringLiteral("Invalid");
    if (!(index.flags() & Qt::ItemIsEditable))
        return QStringLiteral("ReadOnly");
    const int role = roleNumber(roleName, EditRole);
    if (role == unknownRole)
        return QString("Invalid role: " + roleName);
    // Writing back what data() returned succeeds without a command. For EditRole the comparison is
    // with the "ProgramRole" value, since that is the form scripts work with.
    if (this->data(object, property, role == EditRole ? QStringLiteral("ProgramRole") : roleName) == data)
        return QStringLiteral("Success");
    const QVariant value = role == EditRole ? entered(index, data, kernelProject()->currency().symbol) : data;
    // Compares again after the conversion: "6h" differs from the value read above but equals a
    // stored [6, 4].
    if (role == EditRole && value == index.data(EditRole))
        return QStringLiteral("Success");
    auto *const model = const_cast<QAbstractItemModel *>(index.model()); // one of ours
    return model->setData(index, value, role) ? QStringLiteral("Success") : QStringLiteral("Error");
}

QVariant Project::headerData(int objectType, const QString &property, const QString &role)
{
    switch (objectType) {
    case 0:
        return taskHeaderData(property, role);
    case 1:
        return resourceHeaderData(property, role);
    case 2:
        return accountHeaderData(property, role);
    case 3:
        return calendarHeaderData(property, role);
    default:
        return QVariant();
    }
}

// In headers "ProgramRole" means DisplayRole, here and for the other three kinds, whatever the
// column.
QVariant Project::taskHeaderData(const QString &property, const QString &role)
{
    return m_nodes.headerData(taskColumn(property), Qt::Horizontal, roleNumber(role, DisplayRole));
}

QVariant Project::resourceHeaderData(const QString &property, const QString &role)
{
    return m_resources.headerData(resourceColumn(property), Qt::Horizontal, roleNumber(role, DisplayRole));
}

QVariant Project::calendarHeaderData(const QString &property, const QString &role)
{
    return m_calendars.headerData(m_calendars.columnNumber(property), Qt::Horizontal, roleNumber(role, DisplayRole));
}

QVariant Project::accountHeaderData(const QString &property, const QString &role)
{
    return m_accounts.headerData(accountColumn(property), Qt::Horizontal, roleNumber(role, DisplayRole));
}

// The short names can go straight back into data(): taskColumn() turns "Type" into "NodeType"
// again.
QStringList Project::taskPropertyList()
{
    return keys(m_nodes.columnMap(), nodePrefix);
}

QStringList Project::resourcePropertyList()
{
    return keys(m_resources.columnMap(), resourcePrefix);
}

QStringList Project::calendarPropertyList()
{
    return m_calendars.columnNames();
}

QStringList Project::accountPropertyList()
{
    return keys(m_accounts.columnMap());
}
}
