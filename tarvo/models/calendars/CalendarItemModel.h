// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ColumnModel.h"
#include "ObjectTreeModel.h"

namespace Mondrel
{
// Shows a project's calendars as a tree that can be edited. ObjectTreeModel supplies indexes and
// announces rows, and ColumnModel fills the cells from the table that columns() returns. The
// protected overrides tell these two how calendars hang together and which one an index means.
class Calendar;

/// The tree of calendars. The default calendar has its name checked.
class MONDRELMODELS_EXPORT CalendarItemModel : public ColumnModel<ObjectTreeModel, Calendar>
{
    Q_OBJECT
public:
    enum Properties {
        Name = 0,
        TimeZone,
    };
    Q_ENUM(Properties)

    using ColumnModel::ColumnModel;

    using ObjectTreeModel::index;
    // Invalid for null or without a project. The column isn't checked against columnCount(), so a
    // derived class can get indexes for columns behind the visible ones.
    QModelIndex index(const Calendar *calendar, int column = 0) const;
    Calendar *calendar(const QModelIndex &index) const;
    void insertCalendar(Calendar *calendar, int position, Calendar *parent); ///< By a command, as all edits.

    const QMetaEnum columnMap() const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override;

protected:
    const QVector<ColumnOf<Calendar>> &columns() const override;
    // Lets ColumnModel find the calendar of a row by the pointer in the index.
    Calendar *object(const QModelIndex &index) const override { return calendar(index); }
    void connectProject(Project &project) override;
    int childCount(const QObject *parent) const override;
    QObject *childAt(const QObject *parent, int row) const override;
    QObject *parentOf(const QObject *object) const override;
    int rowOf(const QObject *object) const override;
};
}
