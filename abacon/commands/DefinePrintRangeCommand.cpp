// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DefinePrintRangeCommand.h"

#include <PrintSettings.h>
#include <Sheet.h>

#include <KLocalizedString>

namespace Orvanta::Abacon
{
static void setPrintRange(Sheet *sheet, const Region &range)
{
    PrintSettings settings = *sheet->printSettings();
    settings.setPrintRegion(range);
    sheet->setPrintSettings(settings);
}

DefinePrintRangeCommand::DefinePrintRangeCommand()
{
    setText(i18nc("(qtundo-format)", "Define Print Range"));
}

void DefinePrintRangeCommand::redo()
{
    m_former = sheet()->printSettings()->printRegion();
    setPrintRange(sheet(), *this);
}

void DefinePrintRangeCommand::undo()
{
    setPrintRange(sheet(), m_former);
}
}
