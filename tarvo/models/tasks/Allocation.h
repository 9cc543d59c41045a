// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

class VyUndoCommand;

namespace Mondrel
{
class Task;

/// Who is asked to do a task: "Ann, John [50%]".
QString allocationText(const Task &task);

/**
 * Asks those named in the text, and nobody else.
 *
 * Known names may hold commas. Who isn't known joins the group "Resources".
 * Null if nothing changes.
 */
VyUndoCommand *allocationCommand(Task &task, const QString &text, const QString &undoText);
}
