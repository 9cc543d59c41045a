// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CutCommand.h"

#include <CutCells.h>
#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

CutCommand::CutCommand(const QString &mark)
    : m_mark(mark)
{
    setText(i18nc("(qtundo-format)", "Cut"));
}

bool CutCommand::mainProcessing()
{
    Region cells; // with the hidden ones, which stay: so they were copied
    cells.add(named(), sheet());
    sheet()->map()->setCutCells(CutCells(m_mark, cells, sheet()->map()->referenceEdits()));
    return DeleteCommand::mainProcessing();
}
