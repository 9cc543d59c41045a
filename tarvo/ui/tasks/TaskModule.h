// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Mondrel
{
class Node;
class Project;

/// The whole project, written and read again, of whose tasks that one is left, and all below it. The caller derefs it.
Project *copyForModule(const Project &project, const Node &task);
}
