// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkbookSteps.h"

#include "Map.h"

#include <VyUndoCommand.h>

using namespace Orvanta::Abacon;

// Carries out each step through run(), which does nothing while the map is asking, forgets an
// earlier stop, and takes the step back if it was stopped.
void WorkbookSteps::run(const std::function<void()> &step, const std::function<void()> &back)
{
    if (m_map->isAsking())
        return;
    m_map->forgetStop();
    step();
    if (m_map->isStopped())
        m_map->withoutStop(back);
}

bool WorkbookSteps::push(VyUndoCommand *command)
{
    // Deletes the command if run() returns before the step.
    std::unique_ptr<VyUndoCommand> owned(command);
    bool isKept = false;
    // Only a command that push() kept can be discarded.
    run([&] { isKept = VyUndoStack::push(owned.release()); }, [&] { isKept ? discard() : void(); });
    return isKept && !m_map->isStopped();
}

void WorkbookSteps::undo()
{
    run([this] { VyUndoStack::undo(); }, [this] { VyUndoStack::redo(); });
}

void WorkbookSteps::redo()
{
    run([this] { VyUndoStack::redo(); }, [this] { VyUndoStack::undo(); });
}
