// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
class Sheet;

/// Takes a sheet out of the workbook, which keeps it for undo.
class ABACONCOMMON_EXPORT RemoveSheetCommand : public VyUndoCommand
{
public:
    explicit RemoveSheetCommand(Sheet *sheet);

    void redo() override;
    void undo() override;

private:
    Sheet *const m_sheet;
    bool m_isFirstRun = true;
};
}
