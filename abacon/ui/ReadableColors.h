// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

class QColor;
class QPalette;
class QPen;

namespace Orvanta::Abacon
{
class Style;

bool isReadable(const QColor &text, const QColor &background);

/// The colour, or a lighter or darker one where it would be lost.
QColor readableOn(const QColor &background, const QColor &color);

/// In the colour of texts where a dark screen would hide a line that was drawn for white paper.
QPen visiblePen(const QPen &pen, const QPalette &palette);

/// What a cell of this style is written in, where empty cells look like this.
QColor textColor(const Style &style, const QPalette &palette);
}
