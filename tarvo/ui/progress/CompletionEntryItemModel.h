// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DateTime.h"
#include "mondrelui_export.h"

#include <QAbstractTableModel>
#include <QMap>
#include <QPointer>

namespace Mondrel
{
class Completion;
class ProgressReport;
class Resource;
class ScheduleManager;
class Task;

/**
 * What has been reported of a task, day by day; edits a completion directly, usually a copy.
 *
 * Its hours are those of single days.
 */
class MONDRELUI_EXPORT CompletionEntryItemModel : public QAbstractTableModel
{
    Q_OBJECT
public:
    enum {
        Date = 0,
        Completed,
        UsedEffort,
        RemainingEffort,
        PlannedEffort,
    };

    explicit CompletionEntryItemModel(QObject *parent = nullptr);
    ~CompletionEntryItemModel() override;

    void setManager(ScheduleManager *manager);
    void setTask(Task *task);
    Task *task() const;
    void setCompletion(Completion *completion);
    Completion *completion() const { return m_completion; }
    void refresh(); ///< After changes from outside.
    void showPeople(); ///< Where several do the task, each has a column behind the others.
    void showHoursOf(Resource *person); ///< Where several do the task, used effort is his alone.

    QDate date(int row) const { return m_dates.value(row); }
    QModelIndex rowOf(const QDate &date) const;
    QDate nextDay() const; ///< Of which somebody is likely to tell next.
    QModelIndex addRow(const QDate &date); ///< Invalid if there is one of that date.
    void removeRow(int row);
    void setFlags(int column, Qt::ItemFlags flags);

    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    int columnCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

Q_SIGNALS:
    void changed();

protected:
    long scheduleId() const;
    Duration used(const QDate &day) const; ///< By whoever tells, on that day alone.

private:
    ProgressReport report() const;
    Resource *person(int column) const;
    void moveRow(int row, const QDate &date);
    bool isSuggested(const QModelIndex &index) const;
    void othersChanged();

    QPointer<ScheduleManager> m_manager;
    QPointer<Task> m_task;
    Completion *m_completion = nullptr;
    QList<QDate> m_dates;
    QDate m_lastTold; ///< Before today, when editing began.
    QMap<int, Qt::ItemFlags> m_flags;
    QList<QPointer<Resource>> m_people; ///< Who have columns.
    QPointer<Resource> m_teller; ///< Whose hours are told, if not those of all.
};
}
