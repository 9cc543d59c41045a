// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HeaderCells.h"

#include "Cell.h"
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
