// SPDX-License-Identifier: LGPL-2.0-or-later
// Cells and texts that are dropped on a canvas
#include "CanvasBase.h"

#include "Doc.h"
#include "PasteCommand.h"
#include "Selection.h"

#include <Global.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <QMimeData>

namespace Orvanta::Abacon
{
// Decides whether dragged cells or text may land on the sheet, and pastes them. The checks grow
// stricter on the way: entering looks at the kind of data, moving and dropping also at the sheet,
// the map and the place. A drop runs a PasteCommand and then selects the target.
bool CanvasBase::dragEnter(const QMimeData *data) const
{
    return data->hasText() || data->hasFormat("application/x-tabrix-snippet");
}

bool CanvasBase::dragMove(const QMimeData *data, const QPointF &viewPoint) const
{
    return activeSheet() && dragEnter(data) && takesDrop(data, viewPoint);
}

/// Nothing is dropped on the first of the cells that were dragged away.
bool CanvasBase::takesDrop(const QMimeData *data, const QPointF &viewPoint) const
{
    const Sheet *sheet = activeSheet();
    if (!sheet || sheet->isProtected() || !doc()->map()->isReadWrite() || !PasteCommand::supports(data))
        return false;
    const QPoint first = selection()->boundingRect().topLeft();
    // A little more than the cell: with a column at 100 that is 60 wide, the area runs from 99 to
    // 162.
    const QRectF taken(sheet->columnPosition(first.x()) - 1, sheet->rowPosition(first.y()) - 1,
                       sheet->columnFormat(first.x())->width() + 3, sheet->rowFormats()->rowHeight(first.y()) + 3);
    return !taken.contains(viewToDocument(viewPoint));
}

bool CanvasBase::drop(const QMimeData *data, const QPointF &viewPoint)
{
    if (!takesDrop(data, viewPoint))
        return false;
    Sheet *sheet = activeSheet();
    const QPointF place = viewToDocument(viewPoint);
    double left = 0;
    double top = 0;
    const QPoint target(sheet->leftColumn(place.x(), left), sheet->topRow(place.y(), top));

    auto *command = new PasteCommand;
    command->setSheet(sheet);
    command->add(target, sheet);
    command->setMimeData(data);
    const bool isDone = command->execute();
    // The command is deleted here unless somebody has taken it over, whether or not the paste
    // succeeded.
    if (!command->isHandedOver())
        delete command;
    if (!isDone)
        return false;
    // The new selection has the size of the former one, cut off at the sheet's edges: 2 columns by
    // 3 rows dropped at column 5, row 4 reach to column 6, row 6.
    selection()->initialize(QRect(target, selection()->boundingRect().size()) & wholeSheet(), sheet);
    return true;
}
}
