// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

#include <QSizeF>

namespace Orvanta::Abacon
{
class Map;

/// Gives another width and height to the columns and rows of all sheets that have none of their own.
class ABACONCOMMON_EXPORT DefaultSizesCommand : public VyUndoCommand
{
public:
    DefaultSizesCommand(Map *map, const QSizeF &size);

    void redo() override { apply(m_new); }
    void undo() override { apply(m_old); }

private:
    void apply(const QSizeF &size);

    Map *const m_map;
    const QSizeF m_old;
    const QSizeF m_new;
};
}
