// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
class Sheet;

/// Adds a copy of a sheet.
class ABACONCOMMON_EXPORT DuplicateSheetCommand : public VyUndoCommand
{
public:
    DuplicateSheetCommand();

    void setSheet(Sheet *sheet) { m_source = sheet; }

    void redo() override;
    void undo() override;

private:
    void copyShapes();
    void copyControls();

    Sheet *m_source = nullptr;
    Sheet *m_copy = nullptr;
};
}
