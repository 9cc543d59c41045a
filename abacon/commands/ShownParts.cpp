// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShownParts.h"

#include "CopiedPlaces.h"

#include <Global.h>
#include <Region.h>
#include <Sheet.h>

namespace Orvanta::Abacon
{
QVector<ShownPart> shownParts(Sheet *sheet, const QRect &area)
{
    const CopiedPlaces places(Region(QRect(area.topLeft(), wholeSheet().bottomRight()), sheet));
    const QRect all(places.cellAt({1, 1}), places.cellAt({area.width(), area.height()}));
    QVector<ShownPart> parts;
    for (const QRect &cells : sheet->unfiltered(Region(all & wholeSheet(), sheet)).rects())
        parts.append({cells, cells.topLeft() - (area.topLeft() + places.place(cells.topLeft()) - QPoint(1, 1))});
    return parts;
}

QRect areaOf(const QVector<ShownPart> &parts)
{
    return parts.isEmpty() ? QRect() : QRect(parts.constFirst().cells.topLeft(), parts.constLast().cells.bottomRight());
}
}
