// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LocaleCommand.h"

#include <CalculationSettings.h>
#include <Damages.h>
#include <Global.h>
#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

LocaleCommand::LocaleCommand(Map *map, const Localization &locale)
    : VyUndoCommand(i18nc("(qtundo-format)", "Change Locale"))
    , m_map(map)
    , m_former(*map->calculationSettings()->locale())
    , m_locale(locale)
{
}

void LocaleCommand::redo()
{
    if (!std::exchange(m_isFirstRun, false)) {
        setLocale(m_locale);
        VyUndoCommand::redo();
        return;
    }
    m_map->startUndoRecording();
    m_map->untilStopped([this] { m_map->setLocale(m_locale); });
    m_map->stopUndoRecording(this);
}

void LocaleCommand::undo()
{
    setLocale(m_former);
    VyUndoCommand::undo();
}

/// For cells that come back as they were written.
void LocaleCommand::setLocale(const Localization &locale)
{
    *m_map->calculationSettings()->locale() = locale;
    m_map->addDamage(new WorkbookDamage(m_map, WorkbookDamage::Value));
    for (Sheet *sheet : m_map->sheetList())
        m_map->addDamage(new CellDamage(sheet, Region(wholeSheet(), sheet), CellDamage::Appearance));
}
