// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPainterPath>

namespace SvgPath
{
/// The outline that `svg:d` draws, as far as it can be read.
QPainterPath fromCommands(const QString &commands);
/// The outline that `draw:points` lists.
QPainterPath fromPoints(const QString &points, bool isClosed);
}
