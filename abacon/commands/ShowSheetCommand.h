// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

#include <QString>

namespace Orvanta::Abacon
{
class Map;
class Sheet;

/// Shows a sheet. It is found by its name, since it may have come anew in between.
class ABACONCOMMON_EXPORT ShowSheetCommand : public VyUndoCommand
{
public:
    explicit ShowSheetCommand(const Sheet *sheet, VyUndoCommand *parent = nullptr);

    void redo() override;
    void undo() override;

protected:
    ShowSheetCommand(const Sheet *sheet, VyUndoCommand *parent, bool hides);

private:
    void setHidden(bool on);

    Map *const m_map;
    const QString m_name;
    const bool m_hides;
};
}
