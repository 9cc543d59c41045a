// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

#include <QString>

namespace Orvanta::Abacon
{
class Map;
class Sheet;

/// Hides a sheet. It is found by its name, since it may have come anew in between.
class ABACONCOMMON_EXPORT HideSheetCommand : public VyUndoCommand
{
public:
    explicit HideSheetCommand(const Sheet *sheet);

    void redo() override;
    void undo() override;

private:
    void setHidden(bool on);

    Map *const m_map;
    const QString m_name;
};
}
