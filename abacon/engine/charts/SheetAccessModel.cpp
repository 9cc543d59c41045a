// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetAccessModel.h"

#include "BindingManager.h"
#include "Damages.h"
#include "Global.h"
#include "Map.h"
#include "Region.h"
#include "Sheet.h"

#include <QPointer>

using namespace Orvanta::Abacon;

// Offers the sheets of a map as a model with one row and a column per sheet. A cell holds a
// pointer to the model bound to that whole sheet, and the header holds the sheet's name. The map's
// signals drive it all: adding or reviving a sheet inserts a column, removal takes it out, and
// damages bring new names. Sheets already in the map at construction get no column here.
SheetAccessModel::SheetAccessModel(Map *map)
    : m_map(map)
{
    connect(map, &Map::sheetAdded, this, &SheetAccessModel::slotSheetAdded);
    connect(map, &Map::sheetRevived, this, &SheetAccessModel::slotSheetAdded);
    connect(map, &Map::sheetRemoved, this, &SheetAccessModel::slotSheetRemoved);
    connect(map, &Map::damagesFlushed, this, &SheetAccessModel::handleDamages);
    setRowCount(1);
}

void SheetAccessModel::slotSheetAdded(Sheet *sheet)
{
    const Region everything(wholeSheet(), sheet);
    const QAbstractItemModel *model = m_map->bindingManager()->createModel(everything.name());

    auto *item = new QStandardItem;
    // A QPointer turns null once the model is deleted, so whoever reads it has to check.
    item->setData(QVariant::fromValue(QPointer<QAbstractItemModel>(const_cast<QAbstractItemModel *>(model))), Qt::DisplayRole);
    // The column follows the sheet's place in the map. `m_sheets` and the columns must change at
    // the same position, since later lookups take an index in one for the other.
    const int column = m_map->indexOf(sheet);
    m_sheets.insert(column, sheet);
    insertColumn(column, {item});
    setHeaderData(column, Qt::Horizontal, sheet->sheetName());
}

void SheetAccessModel::slotSheetRemoved(Sheet *sheet)
{
    const int column = m_sheets.indexOf(sheet);
    // A sheet that never got a column is ignored.
    if (column < 0)
        return;
    m_sheets.removeAt(column);
    removeColumn(column);
}

void SheetAccessModel::handleDamages(const QList<Damage *> &damages)
{
    for (const Damage *damage : damages) {
        if (damage->type() != Damage::Sheet)
            continue;
        // The cast relies on the type test above.
        const auto *sheetDamage = static_cast<const SheetDamage *>(damage);
        const int column = m_sheets.indexOf(sheetDamage->sheet());
        // Other changes to a sheet leave the header as it is.
        if (column >= 0 && (sheetDamage->changes() & SheetDamage::Name))
            setHeaderData(column, Qt::Horizontal, sheetDamage->sheet()->sheetName());
    }
}
