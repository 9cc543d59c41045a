// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>

namespace Mondrel
{
class Node;
class Project;

/// How far to the right each node stands: as many places as its longest chain of predecessors.
QHash<const Node *, int> networkColumns(const Project &project);
}
