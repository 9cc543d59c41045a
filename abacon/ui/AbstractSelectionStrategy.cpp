// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AbstractSelectionStrategy.h"

#include "CellToolBase.h"
#include "Selection.h"

#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <VyCanvasBase.h>
#include <VyViewConverter.h>

#include <iterator>

using namespace Orvanta::Abacon;

/// So many pixels in the document, both ways.
static QPointF pixels(const CellToolBase &tool, double count)
{
    // Converting from view to document keeps a length constant on the screen: at twice the zoom, 3
    // pixels are half as long in the document.
    const VyViewConverter *const converter = tool.usedCanvas()->viewConverter();
    return {converter->viewToDocumentX(count), converter->viewToDocumentY(count)};
}

AbstractSelectionStrategy::AbstractSelectionStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers)
    : VyInteractionStrategy(cellTool)
    , m_cellTool(cellTool)
{
    // Decided once, where the drag begins, and kept until it ends. Drags that begin elsewhere keep
    // an overlap of zero.
    if (isOnSelectionHandle(*cellTool, documentPos) || isOnReferenceHandle(*cellTool, documentPos))
        m_overlap = pixels(*cellTool, 3);
}

Selection *AbstractSelectionStrategy::selection() const
{
    return m_cellTool->cellSelection();
}

QPoint AbstractSelectionStrategy::cellUnder(const QPointF &point) const
{
    // Moving the point up and left by the overlap makes a press slightly outside the corner still
    // count for the cell that has the corner.
    return m_cellTool->cellAt(point - m_overlap);
}

bool AbstractSelectionStrategy::isOnSelectionHandle(const CellToolBase &tool, const QPointF &point)
{
    const Selection &selection = *tool.cellSelection();
    const Sheet *const sheet = selection.activeSheet();
    if (!sheet || selection.referenceSelection())
        return false;
    const Region &marked = selection.references();
    if (!marked.isValid())
        return false;
    // Whole columns or rows have their handle at the marker; otherwise it is at the last range's
    // bottom right cell.
    const QPoint corner = marked.isColumnOrRowSelected() ? selection.marker() : selection.shownArea(*std::prev(marked.end())).bottomRight();
    const QPointF place(sheet->columnPosition(corner.x()) + sheet->columnFormat(corner.x())->visibleWidth(),
                        sheet->rowPosition(corner.y()) + sheet->rowFormats()->visibleHeight(corner.y()));
    // From 2 pixels before the corner to 3 behind it, so the square is 5 pixels wide and lies
    // mostly over the neighbours.
    return QRectF(place - pixels(tool, 2), place + pixels(tool, 3)).contains(point);
}

bool AbstractSelectionStrategy::isOnReferenceHandle(const CellToolBase &tool, const QPointF &point)
{
    const Selection &selection = *tool.cellSelection();
    const Sheet *const sheet = selection.activeSheet();
    if (!sheet || !selection.referenceSelectionMode())
        return false;
    const QPointF reach = pixels(tool, 3);
    for (const Region::Element &element : selection.references()) {
        // The coordinates are worked out on the active sheet, so they count only for an element of
        // that sheet, which the next condition checks.
        const QPointF corner = sheet->cellCoordinatesToDocument(selection.shownArea(element)).bottomRight();
        if (element.sheet() == sheet && QRectF(corner - reach, corner + reach).contains(point))
            return true;
    }
    return false;
}

void AbstractSelectionStrategy::selectFromTopLeft()
{
    const Region marked = selection()->marked();
    if (marked.isColumnOrRowSelected())
        return;
    // A range dragged from D5 up to B2 becomes B2:D5: B2 is then the fixed corner and D5 the one
    // that update() moves.
    const QRect range = Region::normalized(marked.lastRange());
    selection()->initialize(range.topLeft(), selection()->activeSheet());
    selection()->update(range.bottomRight());
}

void AbstractSelectionStrategy::handleMouseMove(const QPointF &documentPos, Qt::KeyboardModifiers)
{
    const QPoint cell = cellUnder(documentPos - m_cellTool->offset());
    // No cell was found, as rows and columns count from 1; the selection keeps its last extent.
    if (cell.isNull())
        return;
    selection()->update(cell);
    m_cellTool->repaintDecorations();
}

VyUndoCommand *AbstractSelectionStrategy::createCommand()
{
    // Marking cells leaves nothing to undo. A strategy that changes cells, such as
    // AutoFillStrategy, overrides this.
    return nullptr;
}

void AbstractSelectionStrategy::endInteraction(Qt::KeyboardModifiers)
{
    m_cellTool->repaintDecorations();
}
