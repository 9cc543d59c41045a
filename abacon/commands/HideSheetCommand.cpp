// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HideSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

HideSheetCommand::HideSheetCommand(const Sheet *sheet)
    : m_map(sheet->map())
    , m_name(sheet->sheetName())
{
    const QString text = i18n("Hide Sheet %1", m_name);
    setText(text.size() > 64 ? i18n("Hide Sheet") : text);
}

void HideSheetCommand::setHidden(bool on)
{
    if (Sheet *const sheet = m_map->findSheet(m_name))
        sheet->hideSheet(on);
}

void HideSheetCommand::redo()
{
    setHidden(true);
}

void HideSheetCommand::undo()
{
    setHidden(false);
}
