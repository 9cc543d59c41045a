// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MoveSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

MoveSheetCommand::MoveSheetCommand(Sheet *sheet, Side side, const Sheet *neighbour)
    : VyUndoCommand(i18nc("(qtundo-format)", "Move Sheet"))
    , m_sheet(sheet)
    , m_side(side)
    , m_neighbour(neighbour)
    , m_formerPlace(sheet->map()->indexOf(sheet))
{
}

void MoveSheetCommand::move(Side side, const Sheet *neighbour)
{
    m_sheet->map()->moveSheet(m_sheet->sheetName(), neighbour->sheetName(), side == Before);
}

void MoveSheetCommand::redo()
{
    move(m_side, m_neighbour);
}

void MoveSheetCommand::undo()
{
    Map *const map = m_sheet->map();
    move(map->indexOf(m_sheet) > m_formerPlace ? Before : Behind, map->sheet(m_formerPlace));
}
