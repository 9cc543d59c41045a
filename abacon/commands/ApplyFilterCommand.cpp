// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ApplyFilterCommand.h"

#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

ApplyFilterCommand::ApplyFilterCommand(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
    setText(i18nc("(qtundo-format)", "Apply Filter"));
}

bool ApplyFilterCommand::mainProcessing()
{
    sheet()->applyDatabaseFilter(m_database);
    return true;
}
