// SPDX-License-Identifier: LGPL-2.0-or-later
// What people report of their tasks, as commands. Null where there is nothing to do.
#pragma once

#include "DateTime.h"

class VyUndoCommand;

namespace Mondrel
{
class Task;

VyUndoCommand *percentCommand(Task &task, int percent, long schedule);
VyUndoCommand *startedCommand(Task &task, bool started, long schedule, const QString &undoText);
VyUndoCommand *finishedCommand(Task &task, bool finished, long schedule, const QString &undoText);
VyUndoCommand *actualStartCommand(Task &task, const DateTime &time, long schedule, const QString &undoText);
VyUndoCommand *actualFinishCommand(Task &task, const DateTime &time, long schedule, const QString &undoText);
VyUndoCommand *actualEffortCommand(Task &task, const Duration &effort, long schedule); ///< All until today.
VyUndoCommand *remainingEffortCommand(Task &task, const Duration &effort, long schedule);
VyUndoCommand *noteCommand(Task &task, const QString &note, long schedule, const QString &undoText);
}
