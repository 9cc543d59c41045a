// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LinkCommand.h"

#include <Cell.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

LinkCommand::LinkCommand(const Cell &cell, const QString &text, const QString &link)
    : m_text(text == cell.editText() ? QString() : text) // a formula isn't entered anew
    , m_link(link)
{
    setSheet(cell.sheet());
    add(cell.cellPosition(), cell.sheet());
    setCheckLock(!m_text.isEmpty());
    setText(link.isEmpty() ? i18n("Remove Link") : i18n("Set Link"));
}

bool LinkCommand::process(const Element &element)
{
    Cell cell(sheet(), element.rect().topLeft());
    if (!m_text.isEmpty())
        cell.parseUserInput(m_text, false);
    cell.setLink(m_link);
    return true;
}
