// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DragAndDropStrategy.h"

#include "CellToolBase.h"
#include "CopiedCellsData.h"
#include "Selection.h"

#include <Sheet.h>

#include <VyCanvasBase.h>

#include <QDrag>
#include <QWidget>

using namespace Orvanta::Abacon;

DragAndDropStrategy::DragAndDropStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers)
    : AbstractSelectionStrategy(cellTool, documentPos, modifiers)
    , m_pressed(cellTool->cellAt(documentPos))
{
}

void DragAndDropStrategy::handleMouseMove(const QPointF &documentPos, Qt::KeyboardModifiers)
{
    const QPoint cell = cellTool()->cellAt(documentPos - cellTool()->offset());
    if (m_started || cell.isNull() || cell == m_pressed)
        return;
    m_started = true;
    const Region marked = selection()->marked();
    auto *const drag = new QDrag(cellTool()->usedCanvas()->canvasWidget());
    drag->setMimeData(new CopiedCellsData(marked.firstSheet()->map(), CopiedCells(marked, CopiedCells::SameCells)));
    drag->exec(Qt::CopyAction); // the cells stay, and the pointer says so
}

VyUndoCommand *DragAndDropStrategy::createCommand()
{
    if (!m_started && !m_pressed.isNull())
        selection()->initialize(m_pressed, selection()->activeSheet());
    return nullptr;
}
