// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVariant>

namespace Mondrel
{
class Node;
}

// What was done of a task before it was divided belongs to none of its parts.

namespace Report
{
bool hasOwnWork(const Mondrel::Node *node);
/// Without what its parts have; invalid for properties that aren't sums.
QVariant ownSum(const Mondrel::Node &node, int property, long schedule, int role);
}
