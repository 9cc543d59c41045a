// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Style.h"

// Styles of cells in tables of drawings: other programs look only at the style itself, neither at its parents nor at the cell's value.
namespace Orvanta::Abacon
{
/// Writes a cell's style with all that its parents say. `alignment` is where the text stands if none of them says it.
QString saveWholeStyle(const Style &style, Style::HAlign alignment, VyGenStyle &target, VyGenStyles &mainStyles, const StyleManager *manager);
/// What the cell had set itself: the rest goes on to follow its parents.
ABACONODF_EXPORT Style ownPartOf(const Style &wholeStyle, const StyleManager *manager);
}
