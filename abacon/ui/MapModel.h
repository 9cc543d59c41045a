// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QAbstractListModel>

class VyUndoCommand;

namespace Orvanta::Abacon
{
class Map;
class Sheet;

/// The sheets of a workbook, hidden ones included. It changes nothing itself: whoever owns it runs the commands.
class ABACONCOMMON_EXPORT MapModel : public QAbstractListModel
{
    Q_OBJECT

public:
    enum Role {
        VisibleRole = Qt::UserRole, ///< setting true hides the sheet
        ProtectedRole,
        UserRole
    };

    MapModel(Map *map, QObject *parent);

    /// Below a sheet lie its cells, with the indexes of its own model.
    QModelIndex index(int row, int column = 0, const QModelIndex &parent = QModelIndex()) const override;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

public Q_SLOTS:
    /// False if the sheet is so already.
    bool setHidden(Orvanta::Abacon::Sheet *sheet, bool hidden = true);

Q_SIGNALS:
    void addCommandRequested(VyUndoCommand *command); ///< owned by who receives it

protected:
    Map *map() const { return m_map; }
    Sheet *sheetAt(const QModelIndex &index) const; ///< null outside the model
    virtual void addSheet(Sheet *sheet);
    virtual void removeSheet(Sheet *sheet);

private:
    QAbstractItemModel *cellsAt(const QModelIndex &index) const;

    Map *const m_map;
};
}
