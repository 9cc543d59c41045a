// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QStandardItemModel>

namespace Orvanta::Abacon
{
class Damage;
class Map;
class Sheet;

/**
 * Where charts find the sheets: one row, a column for each sheet, in it a `QPointer<QAbstractItemModel>`
 * to the model of the whole sheet. The column headers are the sheets' names.
 */
class ABACONODF_EXPORT SheetAccessModel : public QStandardItemModel
{
    Q_OBJECT

public:
    explicit SheetAccessModel(Map *map);

    /// Under this key the shapes' resource manager holds the model, as `void *`.
    static constexpr int ResourceKey = 75751149;

public Q_SLOTS:
    void slotSheetAdded(Sheet *sheet);
    void slotSheetRemoved(Sheet *sheet);
    void handleDamages(const QList<Damage *> &damages);

private:
    Map *m_map;
    QList<Sheet *> m_sheets; // by column
};
}
