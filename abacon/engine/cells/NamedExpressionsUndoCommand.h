// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Map.h"
#include "NamedAreaManager.h"
#include "NamedExpressions.h"

#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
/// Gives names back what they stood for before their cells went.
class NamedExpressionsUndoCommand : public VyUndoCommand
{
public:
    NamedExpressionsUndoCommand(const Map *map, NamedExpressions &names, const NamedExpressions &former, VyUndoCommand *parent)
        : VyUndoCommand(parent), m_map(map), m_names(names), m_former(former)
    {
    }

    void undo() override
    {
        for (const QString &name : m_names.restore(m_former))
            Q_EMIT m_map->namedAreaManager()->namedAreaModified(name);
        VyUndoCommand::undo();
    }

private:
    const Map *m_map;
    NamedExpressions &m_names; // of the workbook or a sheet
    const NamedExpressions m_former;
};
}
