// SPDX-License-Identifier: LGPL-2.0-or-later
// What a canvas tells of the cell under the pointer
#include "CanvasBase.h"

#include "CellTip.h"
#include "CellView.h"
#include "SheetView.h"

#include <Cell.h>
#include <Sheet.h>

#include <VyZoomHandler.h>

#include <QToolTip>

namespace Orvanta::Abacon
{
void CanvasBase::showToolTip(const QPoint &viewPoint) const
{
    const Sheet *sheet = activeSheet();
    if (!sheet)
        return;
    const QPointF place = viewToDocument(viewPoint);
    double left = 0;
    double top = 0;
    const QPoint position(sheet->leftColumn(place.x(), left), sheet->topRow(place.y(), top));

    SheetView *view = sheetView(sheet);
    const Cell cell = CellTip::cellSeenAt(Cell(sheet, position), view);
    const QString text = CellTip::text(cell, view);
    if (text.isEmpty())
        return;

    const CellView cellView = view->cellView(cell.cellPosition());
    const QRectF area(sheet->columnPosition(cell.column()), sheet->rowPosition(cell.row()), cellView.cellWidth(), cellView.cellHeight());
    QRectF marker = viewConverter()->documentToView(area.translated(-offset()));
    if (isMirrored())
        marker.moveLeft(width() - marker.right());
    if (marker.contains(viewPoint))
        QToolTip::showText(mapToGlobal(marker.bottomRight()), text);
}
}
