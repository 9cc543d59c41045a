// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

#include <QString>

namespace Orvanta::Abacon
{
class Sheet;

class ABACONCOMMON_EXPORT RenameSheetCommand : public VyUndoCommand
{
public:
    /// Without a sheet it does nothing.
    RenameSheetCommand(Sheet *sheet, const QString &name);

    /// Other spreadsheets give a sheet with such a name another one when they open the file, and whatever refers to it is lost.
    static bool isLostElsewhere(const QString &sheetName);

    /// Not for a protected sheet, nor if another one has the name.
    bool isPossible() const;

    void redo() override;
    void undo() override;

private:
    void rename(const QString &name);

    Sheet *const m_sheet;
    const QString m_oldName;
    const QString m_newName;
};
}
