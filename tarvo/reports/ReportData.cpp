// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportData.h"

#include "DividedTask.h"
#include "NodeItemModel.h"
#include "ResourceItemModel.h"
#include "ScheduleManager.h"
#include "ValueOrder.h"

#include <KLocalizedString>

#include <algorithm>

namespace Report
{
// Only a model of tasks gets the extra fields Parent and Phase, which is why its type is
// remembered here.
ReportData::ReportData(const QString &name, const QString &caption, Mondrel::ItemModelBase *model, Rows rows, QObject *parent)
    : QObject(parent)
    , m_name(name)
    , m_caption(caption)
    , m_model(model)
    , m_rows(rows)
    , m_hasParents(qobject_cast<Mondrel::NodeItemModel *>(model))
{
}

ReportData::~ReportData() = default;

Mondrel::Project *ReportData::project() const
{
    return m_model->project();
}

// The records are indexes into the model, and only open() collects them, so it has to be called
// again after a change of project.
void ReportData::setProject(Mondrel::Project *project)
{
    m_model->setProject(project);
}

Mondrel::ScheduleManager *ReportData::scheduleManager() const
{
    return m_model->scheduleManager();
}

void ReportData::setScheduleManager(Mondrel::ScheduleManager *manager)
{
    m_model->setScheduleManager(manager);
}

// ---- Records

bool ReportData::open()
{
    m_records.clear();
    m_phases.clear();
    collect(QModelIndex());
    // A stable sort, so records with equal fields, or without any sorting, stay in the order of
    // the tree.
    std::stable_sort(m_records.begin(), m_records.end(), [this](const QModelIndex &a, const QModelIndex &b) { return isBefore(a, b); });
    return moveFirst();
}

bool ReportData::close()
{
    m_records.clear();
    return true;
}

// Walks the tree from the top, each parent before its children, and numbers every index on the
// way: the root is 0, the first task 1, its first child 2. Sorting by Phase uses these numbers and
// so follows the tree, not the alphabet.
void ReportData::collect(const QModelIndex &parent)
{
    m_phases.insert(parent, m_phases.size());
    for (int row = 0; row < m_model->rowCount(parent); ++row) {
        const QModelIndex index = m_model->index(row, 0, parent);
        // With OnlyLeaves a parent is left out unless work was done on it before it was divided,
        // which would otherwise be missing from the report.
        if (m_rows == AllRows || !m_model->hasChildren(index) || hasOwnWork(dividedTask(index)))
            m_records << index;
        collect(index);
    }
}

// Null for leaves, for models without tasks and with AllRows, where a parent is meant to show the
// sums of its parts.
const Mondrel::Node *ReportData::dividedTask(const QModelIndex &record) const
{
    const auto *tasks = m_rows == OnlyLeaves && m_model->hasChildren(record) ? qobject_cast<const Mondrel::NodeItemModel *>(m_model.get()) : nullptr;
    return tasks ? tasks->node(record) : nullptr;
}

// The position is stored even when it is out of range; value() checks it again and then returns
// nothing.
bool ReportData::moveTo(int record)
{
    m_current = record;
    return record >= 0 && record < m_records.size();
}

bool ReportData::isBefore(const QModelIndex &a, const QModelIndex &b) const
{
    // The first field that differs decides. Equal records give false both ways, as the sort
    // requires.
    for (const SortedField &sorted : m_sorting) {
        const unsigned field = fieldNumber(sorted.field);
        const int order = Mondrel::compareValues(value(a, field, Qt::EditRole), value(b, field, Qt::EditRole));
        if (order != 0)
            return sorted.order == Qt::AscendingOrder ? order < 0 : order > 0;
    }
    return false;
}

// ---- Fields

QStringList ReportData::fieldKeys() const
{
    // The position in this list is the field number: the model's columns first, then Parent, then
    // Phase. fieldNames() and value() rely on the same order.
    const QMetaEnum columns = m_model->columnMap();
    QStringList keys;
    for (int i = 0; i < columns.keyCount(); ++i)
        keys << columns.key(i);
    return m_hasParents ? keys << "Parent" << "Phase" : keys;
}

QStringList ReportData::fieldNames() const
{
    QStringList names;
    for (int column = 0; column < m_model->columnMap().keyCount(); ++column)
        names << m_model->headerData(column, Qt::Horizontal, Qt::DisplayRole).toString();
    return m_hasParents ? names << i18n("Parent") << i18n("Phase") : names;
}

unsigned ReportData::fieldNumber(const QString &field) const
{
    const int number = fieldKeys().indexOf(field);
    // UINT_MAX lies beyond all fields, so value() answers an unknown name with an empty value.
    return number < 0 ? UINT_MAX : unsigned(number);
}

QVariant ReportData::value(unsigned field) const
{
    if (m_current < 0 || m_current >= m_records.size())
        return {};
    const QModelIndex &record = m_records.at(m_current);
    // "Yes" is for people; check boxes want to know.
    const QVariant edited = value(record, field, Qt::EditRole);
    // Other types are shown as the model displays them.
    return edited.userType() == QMetaType::Bool ? edited : value(record, field, Qt::DisplayRole);
}

namespace
{
QString phaseName(const QModelIndex &phase)
{
    // Climbs from the phase to the top and puts each name in front. Roof inside House with the
    // code 1.2 becomes "1.2 House / Roof".
    QStringList names;
    for (QModelIndex each = phase; each.isValid(); each = each.parent())
        names.prepend(each.data().toString());
    return phase.isValid() ? phase.siblingAtColumn(Mondrel::NodeModel::NodeWBSCode).data().toString() + ' ' + names.join(" / ") : QString();
}
}

QVariant ReportData::value(const QModelIndex &record, unsigned field, int role) const
{
    // With 10 columns, fields 0 to 9 come from the model, 10 is Parent, 11 is Phase, and 12 or
    // more is empty.
    const unsigned columnCount = unsigned(m_model->columnMap().keyCount());
    if (field < columnCount) {
        const Mondrel::Node *divided = dividedTask(record);
        // A divided task shows its own sums, since its parts have records of their own and would
        // be counted twice.
        const QVariant own = divided ? ownSum(*divided, int(field), Mondrel::shownSchedule(m_model->scheduleManager()), role) : QVariant();
        return own.isValid() ? own : record.siblingAtColumn(int(field)).data(role);
    }
    const QModelIndex parent = record.parent();
    if (field > columnCount + 1 || !m_hasParents)
        return {};
    // The number is for sorting and the name for reading.
    if (field > columnCount)
        return role == Qt::EditRole ? QVariant(m_phases.value(parent)) : phaseName(parent);
    // A task at the top has an empty string as its parent, not an invalid value.
    return parent.isValid() ? parent.data(role) : QVariant(QString());
}

QString ReportData::scriptCode(const QString &script, const QString &) const
{
    return script;
}

// Each report has a model of its own, so a project or schedule set for one doesn't change the
// others.
QList<ReportData *> createBaseReportDataModels(QObject *parent)
{
    using Mondrel::NodeItemModel;
    using Mondrel::ResourceItemModel;
    return {
        new ReportData("tasks", i18n("Tasks"), new NodeItemModel, ReportData::AllRows, parent),
        new ReportData("taskstatus", i18n("Task Status"), new NodeItemModel, ReportData::OnlyLeaves, parent),
        new ReportData("resources", i18n("Resources"), new ResourceItemModel, ReportData::AllRows, parent),
    };
}
}
