// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
class Sheet;

/// Adds a sheet that Map::createSheet() has made.
class ABACONCOMMON_EXPORT AddSheetCommand : public VyUndoCommand
{
public:
    explicit AddSheetCommand(Sheet *sheet);

    void redo() override;
    void undo() override;

private:
    Sheet *const m_sheet;
    bool m_isFirstRun = true;
};
}
