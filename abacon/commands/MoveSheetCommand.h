// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
class Sheet;

/// Takes a sheet to another place in the workbook. Formulas that read all from one sheet to another have other results then.
class ABACONCOMMON_EXPORT MoveSheetCommand : public VyUndoCommand
{
public:
    enum Side {
        Before,
        Behind,
    };
    MoveSheetCommand(Sheet *sheet, Side side, const Sheet *neighbour);

    void redo() override;
    void undo() override;

private:
    void move(Side side, const Sheet *neighbour);

    Sheet *const m_sheet;
    const Side m_side;
    const Sheet *const m_neighbour;
    const int m_formerPlace;
};
}
