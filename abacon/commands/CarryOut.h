// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <memory>

class VyUndoCommand;

namespace Orvanta::Abacon
{
class AbstractRegionCommand;
class Map;
class Region;

// The gate through which people change a workbook. What moves cells, or changes whole sheets, first has all windows enter what is
// being typed; then the commands are asked whether their cells may change. False if nothing was done.

/// Works on what is marked.
ABACONCOMMON_EXPORT bool carryOut(std::unique_ptr<AbstractRegionCommand> command, const Region &marked);
/// A command that knows its cells, or a group of them, becomes one step that can be taken back.
ABACONCOMMON_EXPORT bool carryOut(std::unique_ptr<VyUndoCommand> change, Map *map);
}
