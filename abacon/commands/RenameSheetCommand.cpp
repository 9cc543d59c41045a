// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RenameSheetCommand.h"

#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

RenameSheetCommand::RenameSheetCommand(Sheet *sheet, const QString &name)
    : VyUndoCommand(i18nc("(qtundo-format)", "Rename Sheet"))
    , m_sheet(sheet)
    , m_oldName(sheet ? sheet->sheetName() : QString())
    , m_newName(name)
{
}

void RenameSheetCommand::redo()
{
    if (m_sheet)
        m_sheet->setSheetName(m_newName);
}

void RenameSheetCommand::undo()
{
    if (m_sheet)
        m_sheet->setSheetName(m_oldName);
}
