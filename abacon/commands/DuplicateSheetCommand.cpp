// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DuplicateSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

DuplicateSheetCommand::DuplicateSheetCommand()
    : VyUndoCommand(i18nc("(qtundo-format)", "Duplicate Sheet"))
{
}

void DuplicateSheetCommand::redo()
{
    if (m_copy) {
        m_copy->map()->reviveSheet(m_copy);
        return;
    }
    m_copy = new Sheet(*m_source);
    m_copy->map()->addSheet(m_copy);
}

void DuplicateSheetCommand::undo()
{
    m_copy->map()->removeSheet(m_copy);
}
