// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StructureCommand.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Limits.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Orvanta::Abacon;

/// The last cell with content among those that would be pushed off the sheet.
static Cell lastPushedOff(const Sheet *sheet, const QRect &inserted, Qt::Orientation direction)
{
    const int used = direction == Qt::Vertical ? sheet->cellStorage()->rows(false) : sheet->cellStorage()->columns(false);
    if (direction == Qt::Vertical) {
        for (int row = used; row > lastRow - inserted.height(); --row) {
            const Cell cell = sheet->cellStorage()->prevInRow(inserted.right() + 1, row);
            if (!cell.isNull() && cell.column() >= inserted.left())
                return cell;
        }
    } else {
        for (int column = used; column > lastColumn - inserted.width(); --column) {
            const Cell cell = sheet->cellStorage()->prevInColumn(column, inserted.bottom() + 1);
            if (!cell.isNull() && cell.row() >= inserted.top())
                return cell;
        }
    }
    return Cell();
}

bool StructureCommand::staysOnSheet(const Sheet *sheet, const QRect &inserted, Qt::Orientation direction)
{
    const Cell lost = lastPushedOff(sheet, inserted, direction);
    if (lost.isNull())
        return true;
    return refuse(direction == Qt::Vertical ? i18n("Nothing can be inserted here, because the sheet is filled to its last row, at %1.", lost.name())
                                            : i18n("Nothing can be inserted here, because the sheet is filled to its last column, at %1.", lost.name()));
}

/// Blocks of the same columns, or rows, as one: together they push cells further than each of them does. Null if there is only one.
static QRect joined(const QVector<QRect> &blocks, Qt::Orientation direction)
{
    QRect sum = blocks.value(0);
    for (int i = 1; i < blocks.size(); ++i) {
        const QRect &block = blocks.at(i);
        const bool isAlike = direction == Qt::Vertical ? block.left() == sum.left() && block.right() == sum.right() : block.top() == sum.top() && block.bottom() == sum.bottom();
        if (!isAlike)
            return QRect();
        direction == Qt::Vertical ? sum.setHeight(sum.height() + block.height()) : sum.setWidth(sum.width() + block.width());
    }
    return blocks.size() > 1 ? sum : QRect();
}

bool StructureCommand::isApproved() const
{
    if (sheet() && sheet()->isProtected())
        return refuse(i18n("Processing is not possible, because some cells are protected."));
    if (!AbstractRegionCommand::isApproved())
        return false;
    const QVector<QRect> all = blocks();
    const QRect together = isReverse() ? QRect() : joined(all, direction());
    if (!together.isNull() && !staysOnSheet(sheet(), together, direction()))
        return false;
    return std::all_of(all.begin(), all.end(), [this](const QRect &cells) { return keepsWhole(sheet(), cells, direction(), isReverse()); });
}

bool StructureCommand::keepsWhole(const Sheet *sheet, const QRect &cells, Qt::Orientation direction, bool isRemoval)
{
    if (!isRemoval && !staysOnSheet(sheet, cells, direction))
        return false;
    const bool tearsMerged = sheet->cellStorage()->tearsMerged(cells, direction);
    if (!tearsMerged && !sheet->cellStorage()->tearsResults(cells, direction, isRemoval))
        return true;
    return refuse(tearsMerged ? i18n("Processing is not possible, because some cells are merged with others that stay where they are.")
                              : i18n("Processing is not possible, because some cells are locked as elements of a matrix."));
}
