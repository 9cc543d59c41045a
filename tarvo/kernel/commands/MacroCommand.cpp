// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MacroCommand.h"

namespace Mondrel
{
MacroCommand::MacroCommand(const QString &text)
    : NamedCommand(text)
{
}

MacroCommand::~MacroCommand() = default;

void MacroCommand::addCommand(VyUndoCommand *command)
{
    m_commands.emplace_back(command);
}

void MacroCommand::execute()
{
    for (const auto &command : m_commands)
        command->redo();
}

void MacroCommand::unexecute()
{
    for (auto command = m_commands.rbegin(); command != m_commands.rend(); ++command)
        (*command)->undo();
}
}
