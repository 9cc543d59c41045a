// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <LineRun.h>

class VyUndoCommand;

namespace Orvanta::Abacon
{
class AbstractRegionCommand;
class Region;

/// The columns (`Qt::Horizontal`) or rows that a region touches, each once, in ascending order.
QVector<LineRun> lineRuns(const Region &region, Qt::Orientation orientation);

/// Gives columns (`Qt::Horizontal`) or rows this size, but never one that is too small to be seen; 0 hides them. Without a parent
/// the command is the caller's.
AbstractRegionCommand *sizing(Qt::Orientation lines, double size, VyUndoCommand *parent = nullptr);
}
