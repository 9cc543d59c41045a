// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ColumnModel.h"
#include "ObjectTreeModel.h"

namespace Mondrel
{
/// The project's schedules. While one is calculated, it can only be renamed.
class MONDRELMODELS_EXPORT ScheduleItemModel : public ColumnModel<ObjectTreeModel, ScheduleManager>
{
    Q_OBJECT
public:
    enum Properties {
        // clang-format off
        ScheduleName = 0, ScheduleState, ScheduleDirection, ScheduleEstimate, ScheduleOverbooking, ScheduleRecalculate,
        ScheduleScheduler, ScheduleStart, ScheduleFinish, ScheduleScheduled, ScheduleGranularity, ScheduleProgress,
    };
    // clang-format on
    Q_ENUM(Properties)

    using ColumnModel::ColumnModel;

    using ObjectTreeModel::index;
    QModelIndex index(const ScheduleManager *manager) const;
    ScheduleManager *manager(const QModelIndex &index) const;

    const QMetaEnum columnMap() const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override;

Q_SIGNALS:
    void scheduleManagerAdded(ScheduleManager *manager);

protected:
    const QVector<ColumnOf<ScheduleManager>> &columns() const override;
    ScheduleManager *object(const QModelIndex &index) const override { return manager(index); }
    bool isEditable(const QModelIndex &index) const override;
    void connectProject(Project &project) override;
    void scheduleChanged() override { allRowsChanged(); }
    int childCount(const QObject *parent) const override;
    QObject *childAt(const QObject *parent, int row) const override;
    QObject *parentOf(const QObject *object) const override;
    int rowOf(const QObject *object) const override;

private:
    void progressed();
    void watchProgress(ScheduleManager *manager);
};
}
