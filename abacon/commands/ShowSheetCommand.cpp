// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShowSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

ShowSheetCommand::ShowSheetCommand(const Sheet *sheet, VyUndoCommand *parent)
    : VyUndoCommand(parent)
    , m_map(sheet->map())
    , m_name(sheet->sheetName())
{
    const QString text = i18n("Show Sheet %1", m_name);
    setText(text.size() > 64 ? i18n("Show Sheet") : text);
}

void ShowSheetCommand::setHidden(bool on)
{
    if (Sheet *const sheet = m_map->findSheet(m_name))
        sheet->hideSheet(on);
}

void ShowSheetCommand::redo()
{
    setHidden(false);
}

void ShowSheetCommand::undo()
{
    setHidden(true);
}
