// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RemoveSheetCommand.h"

#include <Map.h>
#include <ReferenceEdit.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

RemoveSheetCommand::RemoveSheetCommand(Sheet *sheet)
    : VyUndoCommand(i18nc("(qtundo-format)", "Remove Sheet"))
    , m_sheet(sheet)
{
}

void RemoveSheetCommand::redo()
{
    Map *const map = m_sheet->map();
    if (m_isFirstRun) {
        map->startUndoRecording();
        ReferenceEdit(m_sheet).apply(map);
        map->stopUndoRecording(this);
        m_isFirstRun = false;
    } else {
        VyUndoCommand::redo();
    }
    map->removeSheet(m_sheet);
}

void RemoveSheetCommand::undo()
{
    m_sheet->map()->reviveSheet(m_sheet);
    VyUndoCommand::undo();
}
