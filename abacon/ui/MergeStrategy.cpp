// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MergeStrategy.h"

#include "CarryOut.h"
#include "MergeCommand.h"
#include "Selection.h"

using namespace Orvanta::Abacon;

MergeStrategy::MergeStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers)
    : AbstractSelectionStrategy(cellTool, documentPos, modifiers)
{
    selectFromTopLeft();
    m_start = selection()->marked().lastRange();
}

VyUndoCommand *MergeStrategy::createCommand()
{
    if (selection()->marked().lastRange() == m_start)
        return nullptr;
    auto command = std::make_unique<MergeCommand>();
    command->setSelection(selection());
    carryOut(std::move(command), selection()->marked());
    return nullptr;
}
