// SPDX-License-Identifier: LGPL-2.0-or-later
// What undo needs to know of a sheet's columns and rows.
#include "SheetPrivate.h"

#include "CellStorage.h"
#include "Damages.h"
#include "Map.h"
#include "PrintSettings.h"
#include "SheetPrint.h"

#include <VyShape.h>

using namespace Orvanta::Abacon;

/// How the columns and rows were, and what keeps to them.
struct Sheet::Lines {
    explicit Lines(Sheet *sheet)
        : rows(sheet) { }

    std::vector<ColumnFormat> columns;
    RowFormatStorage rows;
    LineGroups columnGroups;
    LineGroups rowGroups;
    QSizeF documentSize;
    Region printRegion;
    QPair<int, int> repeatedColumns;
    QPair<int, int> repeatedRows;
    QVector<QPair<VyShape *, QPointF>> shapes;
};

void Sheet::recordLines()
{
    if (!d->cellStorage->isRecording())
        return;
    const auto lines = std::make_shared<Lines>(this);
    for (const ColumnFormat *format = firstCol(); format; format = format->next())
        lines->columns.push_back(*format);
    lines->rows = d->rows;
    lines->columnGroups = d->columnGroups;
    lines->rowGroups = d->rowGroups;
    lines->documentSize = d->documentSize;
    lines->printRegion = printSettings()->printRegion();
    lines->repeatedColumns = printSettings()->repeatedColumns();
    lines->repeatedRows = printSettings()->repeatedRows();
    for (VyShape *shape : qAsConst(d->shapes))
        lines->shapes.append({shape, shape->position()});
    d->cellStorage->recordStep([this, lines] { restoreLines(*lines); });
}

void Sheet::restoreLines(const Lines &former)
{
    recordLines();
    d->columns = ColumnCluster();
    for (const ColumnFormat &format : former.columns)
        d->columns.insertElement(new ColumnFormat(format));
    d->rows = former.rows;
    d->columnGroups = former.columnGroups;
    d->rowGroups = former.rowGroups;
    d->documentSize = former.documentSize;
    emit documentSizeChanged(d->documentSize);

    PrintSettings *const settings = printSettings();
    settings->setPrintRegion(former.printRegion);
    settings->setRepeatedColumns(former.repeatedColumns);
    settings->setRepeatedRows(former.repeatedRows);
    d->print->updateHorizontalPageParameters(1);
    d->print->updateVerticalPageParameters(1);

    for (const auto &[shape, position] : former.shapes) {
        if (d->shapes.contains(shape) && shape->position() != position)
            shape->setPosition(position);
    }
    d->map->addDamage(new SheetDamage(this, SheetDamage::Columns | SheetDamage::Rows));
}
