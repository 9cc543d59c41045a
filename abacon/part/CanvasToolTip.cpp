// SPDX-License-Identifier: LGPL-2.0-or-later
// What a canvas tells of the cell under the pointer
#include "CanvasBase.h"

#include "CellView.h"
#include "SheetView.h"

#include <Cell.h>
#include <Sheet.h>

#include <VyZoomHandler.h>

#include <KLocalizedString>

#include <QToolTip>

namespace Orvanta::Abacon
{
/// What the cell itself can't show, at most so much of it.
static QString hiddenText(const Cell &cell, const CellView &view)
{
    constexpr int longest = 256;
    QString text = view.dimensionFits() ? QString() : cell.displayText();
    if (text.isEmpty())
        text = cell.link();
    if (text.length() > longest)
        text = text.left(longest) + "...";
    return text.toHtmlEscaped();
}

void CanvasBase::showToolTip(const QPoint &viewPoint) const
{
    const Sheet *sheet = activeSheet();
    if (!sheet)
        return;
    const QPointF place = viewToDocument(viewPoint);
    double left = 0;
    double top = 0;
    const QPoint position(sheet->leftColumn(place.x(), left), sheet->topRow(place.y(), top));

    // A text that runs on into empty neighbours is told over these, too.
    SheetView *view = sheetView(sheet);
    Cell cell = Cell(sheet, position).masterCell();
    if (view->isObscured(cell.cellPosition()))
        cell = Cell(sheet, view->obscuringCell(cell.cellPosition()));
    const CellView cellView = view->cellView(cell.cellPosition());

    QString text = hiddenText(cell, cellView);
    const QString comment = cell.comment().toHtmlEscaped();
    if (text.isEmpty())
        text = comment;
    else if (!comment.isEmpty())
        text += "</p><h4>" + i18n("Comment:") + "</h4><p>" + comment;
    if (text.isEmpty())
        return;

    const QRectF area(sheet->columnPosition(cell.column()), sheet->rowPosition(cell.row()), cellView.cellWidth(), cellView.cellHeight());
    QRectF marker = viewConverter()->documentToView(area.translated(-offset()));
    if (isMirrored())
        marker.moveLeft(width() - marker.right());
    if (marker.contains(viewPoint))
        QToolTip::showText(mapToGlobal(marker.bottomRight()), "<p>" + text.replace('\n', "<br>") + "</p>");
}
}
