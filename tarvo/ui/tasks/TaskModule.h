// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Mondrel
{
class Node;
class Project;

/// A copy of the project with that task alone, and all below it. The caller derefs it.
Project *copyForModule(const Project &project, const Node &task);
}
