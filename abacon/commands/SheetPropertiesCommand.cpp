// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetPropertiesCommand.h"

#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

SheetPropertiesCommand::SheetPropertiesCommand(Sheet *sheet)
    : VyUndoCommand(i18nc("(qtundo-format)", "Change Sheet Properties"))
    , m_sheet(sheet)
    , m_old(sheet->display())
    , m_new(m_old)
{
}

void SheetPropertiesCommand::redo()
{
    m_sheet->setDisplay(m_new);
}

void SheetPropertiesCommand::undo()
{
    m_sheet->setDisplay(m_old);
}
