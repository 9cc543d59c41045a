// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QObject>

class QAbstractItemModel;

namespace Orvanta::Abacon
{
class Cell;
class Map;
class MovedCells;
class Region;

/// Makes the models through which charts read cells, and tells them what has changed.
class ABACONODF_EXPORT BindingManager : public QObject
{
    Q_OBJECT

public:
    explicit BindingManager(const Map *map);

    /// Null when the name isn't that of one range on a sheet.
    virtual const QAbstractItemModel *createModel(const QString &regionName);
    /// A chart gives its model back; the model is deleted.
    virtual bool removeModel(const QAbstractItemModel *model);
    /// Where the cells of a model lie now; empty if they are gone.
    Region region(const QAbstractItemModel *model) const;
    virtual bool isCellRegionValid(const QString &regionName) const;

    void regionChanged(const Region &region);
    /// What charts read in there lies from `destination` on now.
    void regionMoved(const MovedCells &moved);
    void updateAllBindings();

private:
    const Map *m_map;
};
}
