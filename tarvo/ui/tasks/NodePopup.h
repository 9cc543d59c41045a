// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

namespace Mondrel
{
class Node;

/// The name of the menu that the window has for such a node; empty for null.
QString popupMenuForNode(const Node *node);
}
