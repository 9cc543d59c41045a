// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>

class QMimeData;

namespace Orvanta::Abacon
{
class CopiedCells;
class Map;

// Cells that another office program has copied: it hands over a whole spreadsheet file that holds only them.

bool hasOfficeCells(const QMimeData *data);
/// With their looks. Null when they can't be read, or somebody stops the reading; `map`, which may be null, shows how far it is.
std::shared_ptr<const CopiedCells> readOfficeCells(const QMimeData *data, Map *map);
}
