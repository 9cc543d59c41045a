// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ItemModelBase.h"

namespace Mondrel
{
// Offers the week of one calendar as a flat table, with a column for each weekday and a row only
// while a calendar is set. setCalendar() chooses what is shown, data() and setData() exchange the
// hours as text, and edits leave through the base class as commands.
class Calendar;

/// The working hours of one calendar's week, in one row.
class MONDRELMODELS_EXPORT CalendarDayItemModel : public ItemModelBase
{
    Q_OBJECT
public:
    // Each value is one less than the number of the weekday in Calendar, so Monday has to stay
    // first and the order without gaps.
    enum Properties {
        Monday = 0,
        Tuesday,
        Wednesday,
        Thursday,
        Friday,
        Saturday,
        Sunday,
    };
    Q_ENUM(Properties)

    using ItemModelBase::ItemModelBase;

    Calendar *calendar() const { return m_calendar; }
    void setCalendar(Calendar *calendar);

    QModelIndex index(int row, int column, const QModelIndex &parent = QModelIndex()) const override;
    QModelIndex parent(const QModelIndex &) const override { return QModelIndex(); }
    using QObject::parent;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;

    const QMetaEnum columnMap() const override;
    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

protected:
    void connectProject(Project &project) override;
    void resetRows() override { m_calendar = nullptr; }

private:
    // Null while none is chosen, and again after the calendar has left the project or the rows
    // were reset.
    Calendar *m_calendar = nullptr;
};
}
