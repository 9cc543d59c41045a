// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

class QString;

namespace Orvanta::Abacon
{
class Cell;
class SheetView;

/// What is told of the cell under the pointer
namespace CellTip
{
/// A text that runs on into empty neighbours is told over these, too.
ABACONCOMMON_EXPORT Cell cellSeenAt(const Cell &place, SheetView *view);
/// What the cell itself can't show; empty if there is nothing.
ABACONCOMMON_EXPORT QString text(const Cell &cell, SheetView *view);
}
}
