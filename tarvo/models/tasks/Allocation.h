// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QString>

class VyUndoCommand;

namespace Mondrel
{
class Resource;
class Task;

/// A name that nobody else in the project has: "Ann", but "Ben (Electric)" where another group has a Ben, too.
MONDRELMODELS_EXPORT QString nameAmongAll(const Resource &resource);

/// Who is asked to do a task: "Ann, John [50%]".
MONDRELMODELS_EXPORT QString allocationText(const Task &task);

/**
 * Asks those named in the text, and nobody else.
 *
 * Known names may hold commas. One that several share, without their group, means whoever is asked already, else the first.
 * Who isn't known joins the group "Resources".
 * Null if nothing changes.
 */
MONDRELMODELS_EXPORT VyUndoCommand *allocationCommand(Task &task, const QString &text, const QString &undoText);
}
