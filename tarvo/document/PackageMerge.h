// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>

namespace Mondrel
{
struct Package;
class Part;
class Task;

/// Takes over, as one step, what the package's owner has done. False, after a message, if its file is still needed.
bool mergePackage(Part &document, const Package &package);

/// Documents of the package that the project's task doesn't have. They exist nowhere else.
QStringList foreignDocuments(const Task *task, const Package &package);
}
