// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HeaderCells.h"

#include "Cell.h"
#include "CellStorage.h"
#include "Database.h"
#include "Region.h"
#include "Sheet.h"
#include "Value.h"

bool Orvanta::Abacon::looksLikeHeader(const Sheet *sheet, const QRect &cells)
{
    for (int row = cells.top(); row <= cells.bottom(); ++row) {
        for (int column = cells.left(); column <= cells.right(); ++column) {
            if (!Cell(sheet, column, row).value().isString())
                return false;
        }
    }
    return true;
}

std::optional<bool> Orvanta::Abacon::knownHeader(const Sheet *sheet, const QRect &records, Qt::Orientation orientation)
{
    const bool areRows = orientation == Qt::Vertical;
    const QRect first(records.topLeft(), areRows ? QSize(records.width(), 1) : QSize(1, records.height()));
    std::optional<bool> known;
    for (const auto &[rect, list] : sheet->cellStorage()->databases(Region(first))) {
        if (list.orientation() != orientation)
            continue;
        const QRect range = rect.toRect();
        const bool beginsHere = areRows ? range.top() == first.top() : range.left() == first.left();
        known = known.value_or(false) || (beginsHere && list.containsHeader());
    }
    return known;
}
