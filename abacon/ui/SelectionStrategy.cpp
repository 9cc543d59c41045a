// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SelectionStrategy.h"

#include "CellEditorBase.h"
#include "CellToolBase.h"
#include "Selection.h"

#include <Cell.h>

using namespace Orvanta::Abacon;

SelectionStrategy::SelectionStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers)
    : AbstractSelectionStrategy(cellTool, documentPos, modifiers)
{
    const QPoint cell = cellTool->cellAt(documentPos);
    Sheet *const sheet = selection()->activeSheet();
    if (cell.isNull())
        return;
    if (selection()->referenceSelectionMode()) {
        pickReference(documentPos, modifiers);
    } else {
        selection()->emitCloseEditor(true);
        if (modifiers & Qt::ControlModifier) {
            selection()->extend(cell, sheet);
            m_isRemoval = !selection()->references().contains(Cell(sheet, cell).masterCell().cellPosition(), sheet);
        } else if (modifiers & Qt::ShiftModifier) {
            selection()->update(cell);
        } else {
            selection()->initialize(cell, sheet);
        }
    }
    cellTool->repaintDecorations();
}

void SelectionStrategy::handleMouseMove(const QPointF &documentPos, Qt::KeyboardModifiers modifiers)
{
    if (!m_isRemoval)
        AbstractSelectionStrategy::handleMouseMove(documentPos, modifiers);
}

void SelectionStrategy::pickReference(const QPointF &point, Qt::KeyboardModifiers modifiers)
{
    Sheet *const sheet = selection()->activeSheet();
    selection()->emitRequestFocusEditor();
    if (isOnReferenceHandle(*cellTool(), point)) {
        const QPoint corner = cellUnder(point);
        const int element = selection()->setActiveElement(Cell(sheet, corner));
        if (element >= 0 && cellTool()->editor())
            cellTool()->editor()->setActiveSubRegion(element);
        selection()->update(corner);
        return;
    }
    const QPoint cell = cellTool()->cellAt(point);
    if (modifiers & Qt::ShiftModifier)
        selection()->update(cell);
    else if (modifiers & Qt::ControlModifier)
        selection()->extend(cell, sheet);
    else
        selection()->initialize(cell, sheet);
}
