// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DragAndDropStrategy.h"

#include "CellToolBase.h"
#include "Selection.h"
#include "Snippet.h"

#include <VyCanvasBase.h>

#include <QDrag>
#include <QMimeData>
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
    auto *const data = new QMimeData;
    const Region marked = selection()->marked();
    data->setText(saveRegionAsPlainText(marked));
    data->setData(snippetMimeType, saveRegionAsXml(marked, true));
    auto *const drag = new QDrag(cellTool()->usedCanvas()->canvasWidget());
    drag->setMimeData(data);
    drag->exec(Qt::CopyAction); // the cells stay, and the pointer says so
}

VyUndoCommand *DragAndDropStrategy::createCommand()
{
    if (!m_started && !m_pressed.isNull())
        selection()->initialize(m_pressed, selection()->activeSheet());
    return nullptr;
}
