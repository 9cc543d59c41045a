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

    /// How the sheet is shown; copied as a whole.
    struct Display {
        Qt::LayoutDirection layoutDirection;
        bool hidden = false;
        bool showGrid = true;
        bool showFormula = false;
        bool showFormulaIndicator = false;
        bool showCommentIndicator = true;
        bool autoCalc = true;
        bool lcMode = false;
        bool showColumnNumber = false;
        bool hideZero = false;
        bool firstLetterUpper = false;
        bool showPageBorders = false;
    } display;

    std::unique_ptr<CellStorage> cellStorage;
    ColumnCluster columns;
    RowFormatStorage rows;
    LineGroups columnGroups;
    LineGroups rowGroups;
    QSizeF documentSize;
    std::unique_ptr<SheetPrint> print;

    QList<VyShape *> shapes;
    QImage backgroundImage;
    BackgroundImageProperties backgroundImageProperties;
    NamedExpressions names;
    SheetOdfExtras odfExtras;
};
}
