// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AutoFillStrategy.h"

#include "AutoFillCommand.h"
#include "Selection.h"

using namespace Orvanta::Abacon;

AutoFillStrategy::AutoFillStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers)
    : AbstractSelectionStrategy(cellTool, documentPos, modifiers)
{
    selectFromTopLeft();
    m_source = selection()->lastRange();
}

VyUndoCommand *AutoFillStrategy::createCommand()
{
    if (selection()->lastRange() == m_source)
        return nullptr;
    auto command = std::make_unique<AutoFillCommand>();
    command->setSheet(selection()->activeSheet());
    command->setSourceRange(m_source);
    command->setTargetRange(selection()->lastRange());
    return command->isApproved() ? command.release() : nullptr;
}
