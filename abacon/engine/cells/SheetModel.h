// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QAbstractTableModel>

// Declares the table model through which item views and other Qt code read and write a sheet's
// cells, one at a time by index or many at once by range.
class QItemSelectionRange;

namespace Orvanta::Abacon
{
class Sheet;

/// The cells of a sheet as an item model; row 0, column 0 is A1.
class ABACONODF_EXPORT SheetModel : public QAbstractTableModel
{
public:
    explicit SheetModel(Sheet *sheet);

    QModelIndex index(int row, int column, const QModelIndex &parent = QModelIndex()) const override;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    int columnCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    // Name the role when calling this: EditRole, the default, is not among those a range accepts,
    // so leaving it out returns false.
    bool setData(const QItemSelectionRange &range, const QVariant &value, int role = Qt::EditRole);
    bool setData(const QModelIndex &topLeft, const QModelIndex &bottomRight, const QVariant &value, int role = Qt::EditRole);

protected:
    Sheet *sheet() const { return m_sheet; }

private:
    bool isForeign(const QModelIndex &parent) const;
    bool isOwn(const QModelIndex &index) const;

    // Also the QObject parent, which deletes this model along with itself. Every index carries
    // this pointer, and isOwn() compares it.
    Sheet *m_sheet;
};
}
