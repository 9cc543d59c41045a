// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

class VyGenStyle;
class VyGenStyles;

namespace Orvanta::Abacon
{
class Style;
class StyleManager;

/// Writes a cell's style with all that its parents say, for tables in drawings: programs look nowhere else there.
QString saveWholeStyle(const Style &style, VyGenStyle &target, VyGenStyles &mainStyles, const StyleManager *manager);
}
