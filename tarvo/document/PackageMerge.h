// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>

namespace Mondrel
{
struct Package;
class Part;
class Task;
class WorkPackage;

/// Takes over, as one step, what the package's owner has done. False, after a message, if its file is still needed.
bool mergePackage(Part &document, const Package &package);

/// The log's entry of the package; null if it wasn't merged yet.
const WorkPackage *logEntry(const Task *task, const Package &package);

/// Whether nothing is left in its file that exists nowhere else.
bool isTakenOver(const Task *task, const Package &package);
}
