// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NamedCommand.h"

#include <memory>
#include <vector>

namespace Mondrel
{
/// Several commands as one step; it runs them in order and takes them back in reverse.
class MONDRELKERNEL_EXPORT MacroCommand : public NamedCommand
{
public:
    explicit MacroCommand(const QString &text = QString());
    ~MacroCommand() override;

    void addCommand(VyUndoCommand *command); ///< Takes it over and does not run it.
    bool isEmpty() const { return m_commands.empty(); }

    void execute() override;
    void unexecute() override;

private:
    std::vector<std::unique_ptr<VyUndoCommand>> m_commands;
};
}
