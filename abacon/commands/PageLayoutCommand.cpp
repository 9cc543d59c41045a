// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageLayoutCommand.h"

#include <Sheet.h>

#include <KLocalizedString>

namespace Orvanta::Abacon
{
PageLayoutCommand::PageLayoutCommand(Sheet *sheet, const PrintSettings &settings, VyUndoCommand *parent)
    : VyUndoCommand(parent)
    , m_sheet(sheet)
    , m_settings(settings)
{
    setText(i18nc("(qtundo-format)", "Set Page Layout"));
}

void PageLayoutCommand::exchange()
{
    const PrintSettings former = *m_sheet->printSettings();
    m_sheet->setPrintSettings(m_settings);
    m_settings = former;
    if (!m_texts)
        return;
    const HeaderFooter texts = *m_sheet->headerFooter();
    m_sheet->headerFooter()->copyTexts(*m_texts);
    m_texts->copyTexts(texts);
}
}
