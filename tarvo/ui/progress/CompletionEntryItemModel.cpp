// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CompletionEntryItemModel.h"

#include "ItemModelBase.h"
#include "MainSchedule.h"
#include "ProgressReport.h"
#include "Project.h"
#include "Resource.h"
#include "ScheduleManager.h"
#include "Task.h"

#include <KLocalizedString>
#include <QLocale>

namespace Mondrel
{
namespace
{
/// Also from a list of number and unit, as the duration editor gives it.
Duration readEffort(const QVariant &value)
{
    const QVariantList amount = value.toList();
    return amount.count() == 2 ? Duration(amount.at(0).toDouble(), amount.at(1).toInt()) : Duration(value.toDouble(), Duration::Unit_Hour);
}
}

CompletionEntryItemModel::CompletionEntryItemModel(QObject *parent)
    : QAbstractTableModel(parent)
{
    for (int column : {int(Date), int(Completed), int(UsedEffort), int(RemainingEffort)})
        m_flags[column] = Qt::ItemIsSelectable | Qt::ItemIsEnabled | Qt::ItemIsEditable;
}

CompletionEntryItemModel::~CompletionEntryItemModel() = default;

void CompletionEntryItemModel::setManager(ScheduleManager *manager)
{
    m_manager = manager;
    refresh();
}

void CompletionEntryItemModel::setTask(Task *task)
{
    m_task = task;
    refresh();
}

Task *CompletionEntryItemModel::task() const
{
    return m_task;
}

void CompletionEntryItemModel::refresh()
{
    beginResetModel();
    m_dates = m_completion ? m_completion->entries().keys() : QList<QDate>();
    endResetModel();
}

void CompletionEntryItemModel::showPeople()
{
    if (!m_completion || !m_task)
        return;
    m_people.clear();
    const QList<Resource *> people = report().people();
    for (Resource *person : people) {
        if (people.count() > 1)
            m_people.append(person);
    }
    for (int i = 0; i < m_people.count(); ++i)
        m_flags[PlannedEffort + 1 + i] = m_flags[UsedEffort];
    refresh();
}

void CompletionEntryItemModel::showHoursOf(Resource *person)
{
    m_teller = m_completion && m_task && report().people().count() > 1 ? person : nullptr;
    refresh();
}

Resource *CompletionEntryItemModel::person(int column) const
{
    return m_people.value(column - PlannedEffort - 1);
}

void CompletionEntryItemModel::setFlags(int column, Qt::ItemFlags flags)
{
    m_flags[column] = flags;
}

long CompletionEntryItemModel::scheduleId() const
{
    return shownSchedule(m_manager);
}

ProgressReport CompletionEntryItemModel::report() const
{
    return ProgressReport(*m_completion, PlannedWork(*m_task, scheduleId()));
}

Duration CompletionEntryItemModel::used(const QDate &day) const
{
    const Completion::Entry entry = m_completion->entry(day);
    return m_teller ? entry.hours(m_teller->id()) : entry.hours();
}

// Rows

QModelIndex CompletionEntryItemModel::addRow(const QDate &date)
{
    if (!m_completion || !m_task || !date.isValid() || m_dates.contains(date))
        return QModelIndex();
    const int row = int(std::lower_bound(m_dates.cbegin(), m_dates.cend(), date) - m_dates.cbegin());
    beginInsertRows(QModelIndex(), row, row);
    report().add(date);
    m_dates.insert(row, date);
    endInsertRows();
    othersChanged();
    return index(row, Date);
}

void CompletionEntryItemModel::removeRow(int row)
{
    if (row < 0 || row >= m_dates.count() || !m_task)
        return;
    beginRemoveRows(QModelIndex(), row, row);
    report().remove(m_dates.takeAt(row));
    endRemoveRows();
    othersChanged();
}

/// Whoever edits it goes on in the same row, wherever that is then.
void CompletionEntryItemModel::moveRow(int row, const QDate &date)
{
    const QDate former = m_dates.at(row);
    if (!date.isValid() || m_dates.contains(date))
        return;
    const int before = int(std::lower_bound(m_dates.cbegin(), m_dates.cend(), date) - m_dates.cbegin());
    const bool moves = beginMoveRows(QModelIndex(), row, row, QModelIndex(), before);
    report().move(former, date);
    m_dates = m_completion->entries().keys();
    if (moves)
        endMoveRows();
}

/// What one day says counts for those after it.
void CompletionEntryItemModel::othersChanged()
{
    if (rowCount())
        Q_EMIT dataChanged(index(0, 0), index(rowCount() - 1, columnCount() - 1));
    Q_EMIT changed();
}

QModelIndex CompletionEntryItemModel::rowOf(const QDate &date) const
{
    return index(m_dates.indexOf(date), Date);
}

void CompletionEntryItemModel::setCompletion(Completion *completion)
{
    m_completion = completion;
    const QDate today = QDate::currentDate();
    m_lastTold = completion ? completion->entryDateBefore(today) : QDate();
    refresh();
}

QDate CompletionEntryItemModel::nextDay() const
{
    return m_completion && m_task ? report().nextDay(m_lastTold) : QDate();
}

int CompletionEntryItemModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_dates.count();
}

int CompletionEntryItemModel::columnCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : PlannedEffort + 1 + m_people.count();
}

// Cells

QVariant CompletionEntryItemModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid() || !m_completion || !m_task)
        return QVariant();
    const bool isEffort = index.column() >= UsedEffort;
    if (isEffort && role == Role::DurationUnit)
        return int(Duration::Unit_Hour);
    if (isEffort && role == Role::DurationScales)
        return QVariantList{24, 60, 60, 1000};
    if (isEffort && role == Qt::TextAlignmentRole)
        return int(Qt::AlignRight | Qt::AlignVCenter);
    const bool isText = role == Qt::DisplayRole || role == Qt::ToolTipRole;
    if (!isText && role != Qt::EditRole)
        return QVariant();

    const Completion::Entry entry = m_completion->entry(date(index.row()));
    const auto effort = [isText](const Duration &duration) { return isText ? QVariant(duration.format()) : duration.toDouble(); };
    switch (index.column()) {
    case Date:
        return isText ? QVariant(QLocale().toString(date(index.row()), QLocale::ShortFormat)) : date(index.row());
    case Completed:
        return entry.percentFinished;
    case UsedEffort:
        return effort(used(date(index.row())));
    case RemainingEffort: // by the present estimate
        return effort(m_completion->remaining(PlannedWork(*m_task, scheduleId()).effort(), date(index.row())).effort);
    case PlannedEffort:
        return effort(m_task->plannedEffortCostPrDay(date(index.row()), date(index.row()), scheduleId()).total().effort);
    }
    return person(index.column()) ? effort(entry.hours(person(index.column())->id())) : QVariant();
}

/// Until somebody says the same, it goes with other days.
bool CompletionEntryItemModel::isSuggested(const QModelIndex &index) const
{
    const Completion::Entry entry = m_completion->entry(date(index.row()));
    switch (index.column()) {
    case Date:
    case PlannedEffort:
        return false;
    case Completed:
        return !entry.isPercentTyped;
    case RemainingEffort:
        return !entry.isRestTyped;
    }
    return !entry.areHoursTyped;
}

bool CompletionEntryItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (role != Qt::EditRole || !index.isValid() || !m_completion || !m_task || (value == data(index, role) && !isSuggested(index)))
        return false;
    const QDate day = date(index.row());
    const Completion former(*m_completion);
    switch (index.column()) {
    case Date:
        moveRow(index.row(), value.toDate());
        break;
    case Completed:
        report().setPercent(day, qBound(0, value.toInt(), 100));
        break;
    case UsedEffort:
        if (m_teller)
            report().setUsed(day, std::max(readEffort(value), Duration()), *m_teller);
        else
            report().setUsed(day, std::max(readEffort(value), Duration()));
        break;
    case RemainingEffort:
        report().setRemaining(day, std::max(readEffort(value), Duration()));
        break;
    default:
        if (person(index.column()))
            report().setUsed(day, std::max(readEffort(value), Duration()), *person(index.column()));
    }
    if (*m_completion == former)
        return false;
    if (m_completion->entries().keys() != m_dates)
        refresh();
    othersChanged();
    return true;
}

QVariant CompletionEntryItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical || role != Qt::DisplayRole)
        return QAbstractTableModel::headerData(section, orientation, role);
    const QStringList headers{i18n("Date"), i18n("Completion"), i18n("Used Effort"), i18n("Remaining Effort"), i18n("Planned Effort")};
    return person(section) ? person(section)->name() : headers.value(section);
}

Qt::ItemFlags CompletionEntryItemModel::flags(const QModelIndex &index) const
{
    return index.isValid() ? m_flags.value(index.column(), Qt::ItemIsSelectable | Qt::ItemIsEnabled) : Qt::NoItemFlags;
}
}
