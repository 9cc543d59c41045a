// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CutCells.h"

#include "Sheet.h"

#include <optional>

using namespace Orvanta::Abacon;

void CutCells::follow(const QString &sheetName, const LineChange &change, const QPair<int, int> &cross)
{
    const bool isRows = change.orientation == Qt::Vertical;
    Region moved;
    std::optional<QPoint> distance; // the same for all, or they fall apart
    for (const Region::Element &element : qAsConst(m_cells)) {
        const QRect before = element.rect();
        QRect cells = before;
        const int first = isRows ? before.left() : before.top(), last = isRows ? before.right() : before.bottom();
        const bool isMet = element.sheet()->sheetName() == sheetName && first <= cross.second && last >= cross.first;
        const bool isWhole = first >= cross.first && last <= cross.second;
        const bool isLost = isMet && (!isWhole || !change.apply(cells) || cells.size() != before.size());
        if (isLost || distance.value_or(cells.topLeft() - before.topLeft()) != cells.topLeft() - before.topLeft()) {
            m_cells = Region();
            return;
        }
        distance = cells.topLeft() - before.topLeft();
        moved.add(cells, element.sheet());
    }
    m_cells = moved;
}
