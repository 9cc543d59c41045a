// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NamedCommand.h"

namespace Mondrel
{
NamedCommand::NamedCommand(const QString &text)
    : VyUndoCommand(text)
{
}
}
