// SPDX-License-Identifier: LGPL-2.0-or-later
// What people report of their tasks, as commands. Null where there is nothing to do.
#pragma once

#include "DateTime.h"

class VyUndoCommand;

namespace Mondrel
{
class Task;

/// Starts the task if it wasn't, and finishes it at 100.
VyUndoCommand *percentCommand(Task &task, int percent, long schedule);
VyUndoCommand *startedCommand(Task &task, bool started, const QString &undoText);
VyUndoCommand *finishedCommand(Task &task, bool finished, const QString &undoText);
VyUndoCommand *actualStartCommand(Task &task, const DateTime &time, const QString &undoText);
VyUndoCommand *actualFinishCommand(Task &task, const DateTime &time, const QString &undoText);
VyUndoCommand *actualEffortCommand(Task &task, const Duration &effort);
VyUndoCommand *remainingEffortCommand(Task &task, const Duration &effort);
VyUndoCommand *noteCommand(Task &task, const QString &note, const QString &undoText);
}
