// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ColumnCluster.h"
#include "LineGroups.h"
#include "NamedExpressions.h"
#include "RowFormatStorage.h"
#include "Sheet.h"
#include "SheetOdfExtras.h"

namespace Orvanta::Abacon
{
class SheetModel;

struct Sheet::Private {
    Private(Sheet *sheet, Map *map, const QString &name);

    Map *const map;
    SheetModel *const model; // a child of the sheet
    QString name;

    SheetDisplay display;
    bool hidden = false;

    std::unique_ptr<CellStorage> cellStorage;
    ColumnCluster columns;
    RowFormatStorage rows;
    LineGroups columnGroups;
    LineGroups rowGroups;
    QSizeF documentSize;
    bool isResizing = false; ///< lines, and tells of the new size at the end
    std::unique_ptr<SheetPrint> print;

    QList<VyShape *> shapes;
    QImage backgroundImage;
    BackgroundImageProperties backgroundImageProperties;
    NamedExpressions names;
    SheetOdfExtras odfExtras;
};
}
