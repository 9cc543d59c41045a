// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <HeaderFooter.h>
#include <PrintSettings.h>
#include <VyUndoCommand.h>

#include <optional>

namespace Orvanta::Abacon
{
/// Prints a sheet in another way.
class ABACONCOMMON_EXPORT PageLayoutCommand : public VyUndoCommand
{
public:
    PageLayoutCommand(Sheet *sheet, const PrintSettings &settings, VyUndoCommand *parent = nullptr);

    /// Changes the texts at the top and bottom of the pages, too.
    void setHeaderFooter(const HeaderFooter &texts) { m_texts = texts; }

    void redo() override { exchange(); }
    void undo() override { exchange(); }

private:
    void exchange();

    Sheet *const m_sheet;
    PrintSettings m_settings; // those that the sheet doesn't have
    std::optional<HeaderFooter> m_texts;
};
}
