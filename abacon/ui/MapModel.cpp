// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MapModel.h"

#include "HideSheetCommand.h"
#include "RenameSheetCommand.h"
#include "ShowSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <QIcon>

#include <algorithm>

namespace Orvanta::Abacon
{
MapModel::MapModel(Map *map, QObject *parent)
    : QAbstractListModel(parent)
    , m_map(map)
{
    connect(map, &Map::sheetAdded, this, [this](Sheet *sheet) { addSheet(sheet); });
    connect(map, &Map::sheetRevived, this, [this](Sheet *sheet) { addSheet(sheet); });
    connect(map, &Map::sheetRemoved, this, [this](Sheet *sheet) { removeSheet(sheet); });
}

Sheet *MapModel::sheetAt(const QModelIndex &index) const
{
    return index.isValid() && index.model() == this && index.row() < m_map->count() ? m_map->sheet(index.row()) : nullptr;
}

/// The model of the sheet whose cell it is. Null for a sheet.
QAbstractItemModel *MapModel::cellsAt(const QModelIndex &index) const
{
    const QList<Sheet *> sheets = m_map->sheetList();
    const auto sheet = std::find_if(sheets.begin(), sheets.end(), [&](const Sheet *each) { return each->model() == index.model(); });
    return index.isValid() && sheet != sheets.end() ? (*sheet)->model() : nullptr;
}

QModelIndex MapModel::index(int row, int column, const QModelIndex &parent) const
{
    if (!parent.isValid())
        return createIndex(row, column, m_map);
    const Sheet *const sheet = sheetAt(parent);
    return sheet ? sheet->model()->index(row, column, parent) : QModelIndex();
}

int MapModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_map->count();
}

QVariant MapModel::data(const QModelIndex &index, int role) const
{
    if (const QAbstractItemModel *const cells = cellsAt(index))
        return cells->data(index, role);
    const Sheet *const sheet = sheetAt(index);
    if (!sheet)
        return QVariant();
    switch (role) {
    case Qt::DisplayRole:
    case Qt::EditRole:
        return sheet->sheetName();
    case Qt::DecorationRole:
        return QIcon::fromTheme("x-office-spreadsheet");
    case VisibleRole:
        return !sheet->isHidden();
    case ProtectedRole:
        return sheet->isProtected();
    default:
        return QVariant();
    }
}

QVariant MapModel::headerData(int section, Qt::Orientation, int role) const
{
    return section == 0 && role == Qt::DisplayRole ? i18n("Sheet name") : QVariant();
}

Qt::ItemFlags MapModel::flags(const QModelIndex &index) const
{
    if (const QAbstractItemModel *const cells = cellsAt(index))
        return cells->flags(index);
    const Sheet *const sheet = sheetAt(index);
    if (!sheet)
        return Qt::NoItemFlags;
    if (m_map->isProtected())
        return Qt::ItemIsEnabled;
    const Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable;
    return sheet->isProtected() ? flags : flags | Qt::ItemIsEditable;
}

bool MapModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (QAbstractItemModel *const cells = cellsAt(index))
        return cells->setData(index, value, role);
    Sheet *const sheet = sheetAt(index);
    if (!sheet)
        return false;
    if (role == VisibleRole)
        setHidden(sheet, value.toBool());
    if (role != Qt::EditRole || value.toString().isEmpty())
        return false;
    emit addCommandRequested(new RenameSheetCommand(sheet, value.toString()));
    emit dataChanged(index, index);
    return true;
}

bool MapModel::setHidden(Sheet *sheet, bool hidden)
{
    if (sheet->isHidden() == hidden)
        return false;
    VyUndoCommand *const command = hidden ? static_cast<VyUndoCommand *>(new HideSheetCommand(sheet)) : new ShowSheetCommand(sheet);
    emit addCommandRequested(command);
    return true;
}

void MapModel::addSheet(Sheet *)
{
    emit layoutChanged();
}

void MapModel::removeSheet(Sheet *)
{
    emit layoutChanged();
}
}
