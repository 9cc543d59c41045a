// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "EarnedValue.h"

#include <QAbstractTableModel>
#include <QDate>
#include <QPointer>
#include <QVector>

namespace Mondrel
{
class Node;
class Project;

/// Earned value of a node, week by week: totals up to the end of each week.
class WeeklyStatusModel : public QAbstractTableModel
{
    Q_OBJECT
public:
    enum {
        Week = 0,
        Scheduled,
        Performed,
        Actual,
        SchedulePerformance,
        CostPerformance,
        ColumnCount,
    };

    using QAbstractTableModel::QAbstractTableModel;

    void show(const Node *node, long schedule); ///< As it is now; null for nothing.

    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    int columnCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

private:
    struct Row {
        QDate monday;
        EarnedValue::Sums sums; ///< Up to its end
        std::optional<double> schedulePerformance; ///< Of this week, up to today
        bool isTold; ///< Else only what is scheduled is known.
    };
    QVector<Row> m_rows;
    QPointer<const Project> m_project; ///< Which knows its currency.
};
}
