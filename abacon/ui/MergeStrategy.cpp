// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MergeStrategy.h"

#include "MergeCommand.h"
#include "Selection.h"

using namespace Orvanta::Abacon;

MergeStrategy::MergeStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers)
    : AbstractSelectionStrategy(cellTool, documentPos, modifiers)
{
    selectFromTopLeft();
    m_start = selection()->lastRange();
}

VyUndoCommand *MergeStrategy::createCommand()
{
    if (selection()->lastRange() == m_start)
        return nullptr;
    auto command = std::make_unique<MergeCommand>();
    command->setSheet(selection()->activeSheet());
    command->setSelection(selection());
    command->add(*selection());
    return command->isApproved() ? command.release() : nullptr;
}
