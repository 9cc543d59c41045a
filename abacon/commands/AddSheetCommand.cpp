// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AddSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <utility>

using namespace Orvanta::Abacon;

AddSheetCommand::AddSheetCommand(Sheet *sheet)
    : VyUndoCommand(i18nc("(qtundo-format)", "Add Sheet"))
    , m_sheet(sheet)
{
}

void AddSheetCommand::redo()
{
    if (std::exchange(m_isFirstRun, false))
        m_sheet->map()->addSheet(m_sheet);
    else
        m_sheet->map()->reviveSheet(m_sheet);
}

void AddSheetCommand::undo()
{
    m_sheet->map()->removeSheet(m_sheet);
}
