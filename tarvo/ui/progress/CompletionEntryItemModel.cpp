// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CompletionEntryItemModel.h"

#include "Completion.h"
#include "ItemModelBase.h"
#include "MainSchedule.h"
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

void CompletionEntryItemModel::setCompletion(Completion *completion)
{
    m_completion = completion;
    refresh();
}

void CompletionEntryItemModel::refresh()
{
    beginResetModel();
    m_dates = m_completion ? m_completion->entries().keys() : QList<QDate>();
    endResetModel();
}

void CompletionEntryItemModel::setFlags(int column, Qt::ItemFlags flags)
{
    m_flags[column] = flags;
}

long CompletionEntryItemModel::scheduleId() const
{
    if (!m_manager)
        return -1;
    return m_manager->expected() ? m_manager->expected()->id() : -2;
}

Duration CompletionEntryItemModel::plannedEffort() const
{
    return m_task ? m_task->plannedEffort(scheduleId()) : Duration();
}

// Rows

QModelIndex CompletionEntryItemModel::addRow(const QDate &date)
{
    if (!m_completion || !date.isValid() || m_dates.contains(date))
        return QModelIndex();
    const int row = int(std::lower_bound(m_dates.cbegin(), m_dates.cend(), date) - m_dates.cbegin());
    Completion::Entry entry = row ? m_completion->entry(m_dates.at(row - 1)) : Completion::Entry();
    if (!row)
        entry.remainingEffort = plannedEffort();
    entry.note.clear();
    beginInsertRows(QModelIndex(), row, row);
    m_completion->addEntry(date, entry);
    m_dates.insert(row, date);
    endInsertRows();
    m_calculate = true;
    Q_EMIT changed();
    return index(row, Date);
}

void CompletionEntryItemModel::removeRow(int row)
{
    if (row < 0 || row >= m_dates.count())
        return;
    beginRemoveRows(QModelIndex(), row, row);
    m_completion->takeEntry(m_dates.takeAt(row));
    endRemoveRows();
    Q_EMIT changed();
}

int CompletionEntryItemModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_dates.count();
}

int CompletionEntryItemModel::columnCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : PlannedEffort + 1;
}

// Cells

Duration CompletionEntryItemModel::usedEffort(int row) const
{
    const Duration before = row ? m_completion->entry(date(row - 1)).totalPerformed : Duration();
    return m_completion->entry(date(row)).totalPerformed - before;
}

QVariant CompletionEntryItemModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid() || !m_completion)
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
        return effort(usedEffort(index.row()));
    case RemainingEffort:
        return effort(entry.remainingEffort);
    case PlannedEffort:
        return effort(plannedEffort());
    }
    return QVariant();
}

bool CompletionEntryItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (role != Qt::EditRole || !index.isValid() || !m_completion || value == data(index, role))
        return false;
    const int row = index.row();
    bool isSet = false;
    switch (index.column()) {
    case Date:
        isSet = setDate(row, value.toDate());
        break;
    case Completed:
        isSet = setPercent(row, qBound(0, value.toInt(), 100));
        break;
    case UsedEffort:
        isSet = setUsedEffort(row, std::max(readEffort(value), Duration()));
        break;
    case RemainingEffort:
        isSet = setRemainingEffort(row, std::max(readEffort(value), Duration()));
        break;
    }
    if (!isSet)
        return false;
    Q_EMIT dataChanged(this->index(0, 0), this->index(rowCount() - 1, columnCount() - 1));
    Q_EMIT changed();
    return true;
}

bool CompletionEntryItemModel::setDate(int row, const QDate &date)
{
    if (!date.isValid() || m_dates.contains(date))
        return false; // it would swallow another day's entry
    const QDate former = m_dates.at(row);
    const Duration used = usedEffort(row);
    Completion::Entry moved = m_completion->entry(former);
    m_completion->takeEntry(former);
    // Entries hold running totals, which those that it passes gain or lose.
    for (const QDate &passed : qAsConst(m_dates)) {
        const bool isEarlierNow = passed < former && passed > date, isLaterNow = passed > former && passed < date;
        if (!isEarlierNow && !isLaterNow)
            continue;
        Completion::Entry entry = m_completion->entry(passed);
        entry.totalPerformed = isEarlierNow ? entry.totalPerformed + used : entry.totalPerformed - used;
        m_completion->addEntry(passed, entry);
    }
    moved.totalPerformed = m_completion->actualEffort(date) + used;
    m_completion->addEntry(date, moved);
    m_calculate = true;
    refresh();
    return true;
}

bool CompletionEntryItemModel::setPercent(int row, int percent)
{
    Completion::Entry entry = m_completion->entry(date(row));
    if (entry.percentFinished == percent)
        return false;
    entry.percentFinished = percent;
    if (m_calculate && row == m_dates.count() - 1) {
        const Duration before = row ? m_completion->entry(date(row - 1)).totalPerformed : Duration();
        entry.totalPerformed = std::max(plannedEffort() * (percent / 100.0), before);
        entry.remainingEffort = std::max(plannedEffort() - entry.totalPerformed, Duration());
    }
    if (percent == 100)
        entry.remainingEffort = Duration();
    m_completion->addEntry(date(row), entry);
    return true;
}

bool CompletionEntryItemModel::setUsedEffort(int row, const Duration &effort)
{
    const Duration growth = effort - usedEffort(row);
    if (growth == Duration())
        return false;
    for (int later = row; later < m_dates.count(); ++later) {
        Completion::Entry entry = m_completion->entry(date(later));
        entry.totalPerformed += growth;
        m_completion->addEntry(date(later), entry);
    }
    m_calculate = false;
    return true;
}

bool CompletionEntryItemModel::setRemainingEffort(int row, const Duration &effort)
{
    Completion::Entry entry = m_completion->entry(date(row));
    if (entry.remainingEffort == effort)
        return false;
    entry.remainingEffort = effort;
    m_completion->addEntry(date(row), entry);
    m_calculate = false;
    return true;
}

QVariant CompletionEntryItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical || role != Qt::DisplayRole)
        return QAbstractTableModel::headerData(section, orientation, role);
    const QStringList headers{i18n("Date"), i18n("Completion"), i18n("Used Effort"), i18n("Remaining Effort"), i18n("Planned Effort")};
    return headers.value(section);
}

Qt::ItemFlags CompletionEntryItemModel::flags(const QModelIndex &index) const
{
    return index.isValid() ? m_flags.value(index.column(), Qt::ItemIsSelectable | Qt::ItemIsEnabled) : Qt::NoItemFlags;
}
}
