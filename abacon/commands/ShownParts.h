// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPoint>
#include <QRect>
#include <QVector>

namespace Orvanta::Abacon
{
class Sheet;

/// A part of what fills an area, which goes on behind the records that a filter hides.
struct ShownPart {
    QRect cells;
    QPoint distance; ///< from where it would lie without a filter
};

/// From the area's first cell on, so many columns and rows as it has, counted without the hidden ones.
QVector<ShownPart> shownParts(Sheet *sheet, const QRect &area);
/// All that lies between them, too.
QRect areaOf(const QVector<ShownPart> &parts);
}
