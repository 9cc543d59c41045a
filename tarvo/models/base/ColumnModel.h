// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Cell.h"
#include "ItemModelBase.h"

namespace Mondrel
{
/**
 * A list whose columns are a table with a line for each of its `Properties`, in their order.
 *
 * `Base` knows the rows. Columns without a setter are read-only.
 */
template<class Base, class Object>
class ColumnModel : public Base
{
public:
    using Base::Base;

    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override
    {
        const Object *object = this->object(index);
        return object && isIn(index.column()) ? columns().at(index.column()).data(*object, this->project(), this->id(), role) : QVariant();
    }

    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override
    {
        if (role != Qt::EditRole || !(this->flags(index) & Qt::ItemIsEditable))
            return false;
        return this->execute(columns().at(index.column()).setData(*object(index), value, this->id()));
    }

    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override
    {
        return orientation == Qt::Vertical ? Base::headerData(section, orientation, role) : columnHeader(columns(), section, role);
    }

    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override
    {
        return isIn(column) ? createCellDelegate(columns().at(column).kind, parent) : nullptr;
    }

protected:
    virtual const QVector<ColumnOf<Object>> &columns() const = 0;
    virtual Object *object(const QModelIndex &index) const = 0; ///< That the row shows; null for an invalid index.

    bool isEditable(const QModelIndex &index) const override { return isIn(index.column()) && columns().at(index.column()).edit; }

private:
    bool isIn(int column) const { return column >= 0 && column < columns().count(); }
};
}
