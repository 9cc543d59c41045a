// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Cell.h>
#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
/// Gives a cell a link and, if there is one, a new text. An empty link takes it away.
class ABACONCOMMON_EXPORT LinkCommand : public VyUndoCommand
{
public:
    LinkCommand(const Cell &cell, const QString &text, const QString &link);

    void redo() override;
    void undo() override;

private:
    Cell m_cell;
    const QString m_text;
    const QString m_link;
    bool m_isFirstRun = true;
};
}
