// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DefinePrintRangeCommand.h"

#include <CellStorage.h>
#include <PrintSettings.h>
#include <Sheet.h>

#include <KLocalizedString>

namespace Orvanta::Abacon
{
static void setPrintRange(Sheet *sheet, const Region &range)
{
    PrintSettings settings = *sheet->printSettings();
    sheet->cellStorage()->recordStep([sheet, former = settings.printRegion()] { setPrintRange(sheet, former); });
    settings.setPrintRegion(range);
    sheet->setPrintSettings(settings);
}

DefinePrintRangeCommand::DefinePrintRangeCommand()
{
    setText(i18nc("(qtundo-format)", "Define Print Range"));
}

bool DefinePrintRangeCommand::mainProcessing()
{
    setPrintRange(sheet(), *this);
    return true;
}
}
