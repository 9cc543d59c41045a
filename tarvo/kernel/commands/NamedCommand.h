// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <VyUndoCommand.h>

namespace Mondrel
{
/// A step of the planner. It reads what it replaces when it first runs: macros are built before they run.
class MONDRELKERNEL_EXPORT NamedCommand : public VyUndoCommand
{
public:
    explicit NamedCommand(const QString &text = QString());

    void redo() override { execute(); }
    void undo() override { unexecute(); }

    virtual void execute() = 0;
    virtual void unexecute() = 0;
};
}
