// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CalendarItemModel.h"

namespace Mondrel
{
/**
 * Also answers programs that ask for the hours, in two columns that no view shows.
 *
 * Their edit values are lists of days: number of the weekday or ISO date,
 * state, start, length in milliseconds, start, length … Who writes such a list
 * replaces the days it names.
 */
class MONDRELMODELS_EXPORT CalendarExtendedItemModel : public CalendarItemModel
{
    Q_OBJECT
public:
    using CalendarItemModel::CalendarItemModel;

    QStringList columnNames() const; ///< The two stand behind those that views show.
    int columnNumber(const QString &name) const { return columnNames().indexOf(name); } ///< -1 for another name.
    bool isHours(int column) const { return column >= columnCount(); }

    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

protected:
    bool isEditable(const QModelIndex &index) const override { return isHours(index.column()) || CalendarItemModel::isEditable(index); }
};
}
