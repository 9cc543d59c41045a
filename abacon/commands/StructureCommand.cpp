// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StructureCommand.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Limits.h>
#include <Sheet.h>

#include <VyAsk.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Orvanta::Abacon;

bool StructureCommand::isApproved() const
{
    if (sheet() && sheet()->isProtected()) {
        VyAsk::ask({VyAsk::Notice, i18n("Processing is not possible, because some cells are protected.")});
        return false;
    }
    if (!AbstractRegionCommand::isApproved())
        return false;
    const QVector<QRect> all = blocks();
    return std::all_of(all.begin(), all.end(), [this](const QRect &cells) { return keepsWhole(sheet(), cells, direction(), isReverse()); });
}

/// The last cell with content among those that would be pushed off the sheet.
static Cell lastPushedOff(const Sheet *sheet, const QRect &inserted, Qt::Orientation direction)
{
    const QRect used = sheet->usedArea(true);
    if (direction == Qt::Vertical) {
        for (int row = used.bottom(); row > lastRow - inserted.height(); --row) {
            const Cell cell = sheet->cellStorage()->prevInRow(inserted.right() + 1, row);
            if (!cell.isNull() && cell.column() >= inserted.left())
                return cell;
        }
    } else {
        for (int column = used.right(); column > lastColumn - inserted.width(); --column) {
            const Cell cell = sheet->cellStorage()->prevInColumn(column, inserted.bottom() + 1);
            if (!cell.isNull() && cell.row() >= inserted.top())
                return cell;
        }
    }
    return Cell();
}

bool StructureCommand::keepsWhole(const Sheet *sheet, const QRect &cells, Qt::Orientation direction, bool isRemoval)
{
    const Cell lost = isRemoval ? Cell() : lastPushedOff(sheet, cells, direction);
    if (!lost.isNull()) {
        VyAsk::ask({VyAsk::Notice, direction == Qt::Vertical ? i18n("Nothing can be inserted here, because the sheet is filled to its last row, at %1.", lost.name()) : i18n("Nothing can be inserted here, because the sheet is filled to its last column, at %1.", lost.name())});
        return false;
    }
    const bool tearsMerged = sheet->cellStorage()->tearsMerged(cells, direction);
    if (!tearsMerged && !sheet->cellStorage()->tearsResults(cells, direction, isRemoval))
        return true;
    const QString text = tearsMerged ? i18n("Processing is not possible, because some cells are merged with others that stay where they are.")
                                     : i18n("Processing is not possible, because some cells are locked as elements of a matrix.");
    VyAsk::ask({VyAsk::Notice, text});
    return false;
}
