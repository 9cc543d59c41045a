// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LinkCommand.h"

#include <Damages.h>
#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <utility>

using namespace Orvanta::Abacon;

LinkCommand::LinkCommand(const Cell &cell, const QString &text, const QString &link)
    : m_cell(cell)
    , m_text(text)
    , m_link(link)
{
    setText(link.isEmpty() ? i18n("Remove Link") : i18n("Set Link"));
}

void LinkCommand::redo()
{
    if (m_cell.isNull())
        return;
    Map *const map = m_cell.sheet()->map();
    if (std::exchange(m_isFirstRun, false)) {
        map->startUndoRecording();
        if (!m_text.isEmpty())
            m_cell.parseUserInput(m_text, false);
        m_cell.setLink(m_link);
        map->stopUndoRecording(this);
    } else {
        VyUndoCommand::redo();
    }
    map->addDamage(new CellDamage(m_cell, CellDamage::Appearance));
}

void LinkCommand::undo()
{
    if (m_cell.isNull())
        return;
    VyUndoCommand::undo();
    m_cell.sheet()->map()->addDamage(new CellDamage(m_cell, CellDamage::Appearance));
}
