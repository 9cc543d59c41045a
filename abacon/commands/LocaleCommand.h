// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Localization.h>

#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
class Map;

/// Writes the numbers and dates of a workbook in another way. Formulas that undo brings back are always read as they were written,
/// since this is a step among the others.
class ABACONCOMMON_EXPORT LocaleCommand : public VyUndoCommand
{
public:
    LocaleCommand(Map *map, const Localization &locale);

    void redo() override;
    void undo() override;

private:
    void setLocale(const Localization &locale);

    Map *const m_map;
    const Localization m_former;
    const Localization m_locale;
    bool m_isFirstRun = true;
};
}
