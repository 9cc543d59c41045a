// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShowSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

ShowSheetCommand::ShowSheetCommand(const Sheet *sheet, VyUndoCommand *parent)
    : ShowSheetCommand(sheet, parent, false)
{
}

ShowSheetCommand::ShowSheetCommand(const Sheet *sheet, VyUndoCommand *parent, bool hides)
    : VyUndoCommand(parent)
    , m_map(sheet->map())
    , m_name(sheet->sheetName())
    , m_hides(hides)
{
    const QString text = hides ? i18n("Hide Sheet %1", m_name) : i18n("Show Sheet %1", m_name);
    setText(text.size() <= 64 ? text : (hides ? i18n("Hide Sheet") : i18n("Show Sheet")));
}

/// Undo reaches steps from before the workbook was protected. It still doesn't show what is hidden.
void ShowSheetCommand::setHidden(bool on)
{
    Sheet *const sheet = m_map->findSheet(m_name);
    if (sheet && (on || !m_map->isProtected()))
        sheet->hideSheet(on);
}

void ShowSheetCommand::redo()
{
    setHidden(m_hides);
}

void ShowSheetCommand::undo()
{
    setHidden(!m_hides);
}
