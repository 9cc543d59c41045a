// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <VyUndoStack.h>

#include <functional>

namespace Orvanta::Abacon
{
class Map;

/// The steps of a workbook. One that somebody stops half way leaves nothing behind, whether it is new, undone or redone.
class ABACONODF_EXPORT WorkbookSteps : public VyUndoStack
{
public:
    void setMap(Map *map) { m_map = map; }

    /// In the middle of another step it does nothing, nor do the others: scripts may come at any time.
    bool push(VyUndoCommand *command) override;
    void undo() override;
    void redo() override;

private:
    void run(const std::function<void()> &step, const std::function<void()> &back);

    Map *m_map = nullptr;
};
}
