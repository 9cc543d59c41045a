// SPDX-License-Identifier: LGPL-2.0-or-later
// What the cell tool does to columns, rows and blocks of cells.
#include "CellToolBasePrivate.h"

#include "AdjustColumnRowManipulator.h"
#include "HideShowManipulator.h"
#include "InsertDeleteColumnManipulator.h"
#include "InsertDeleteRowManipulator.h"
#include "InsertDialog.h"
#include "PageBreakCommand.h"
#include "ResizeColumnManipulator.h"
#include "ResizeRowManipulator.h"

#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <VyAsk.h>
#include <VyCanvasBase.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Orvanta::Abacon;

void CellToolBase::insertColumn()
{
    run(begin<InsertDeleteColumnManipulator>());
}

void CellToolBase::deleteColumn()
{
    auto *const command = begin<InsertDeleteColumnManipulator>();
    command->setReverse(true);
    run(command);
}

void CellToolBase::insertRow()
{
    run(begin<InsertDeleteRowManipulator>());
}

void CellToolBase::deleteRow()
{
    auto *const command = begin<InsertDeleteRowManipulator>();
    command->setReverse(true);
    run(command);
}

void CellToolBase::adjust()
{
    auto *const command = begin<AdjustColumnRowManipulator>();
    command->setFitColumns(true);
    command->setFitRows(true);
    run(command);
}

void CellToolBase::adjustColumn()
{
    auto *const command = begin<AdjustColumnRowManipulator>();
    command->setFitColumns(true);
    run(command);
}

void CellToolBase::adjustRow()
{
    auto *const command = begin<AdjustColumnRowManipulator>();
    command->setFitRows(true);
    run(command);
}

/// Whole rows have all columns, and the other way round: hiding them would hide the sheet.
static bool isTooLarge(bool isWhole, QWidget *window)
{
    if (!isWhole)
        return false;
    VyAsk::tell(VyAsk::Error, i18n("Area is too large."), window);
    return true;
}

void CellToolBase::hideColumn()
{
    finishPicking();
    if (isTooLarge(cellSelection()->isRowSelected(), canvas()->canvasWidget()))
        return;
    auto *const command = begin<HideShowManipulator>();
    command->setColumns(true);
    run(command);
}

void CellToolBase::hideRow()
{
    finishPicking();
    if (isTooLarge(cellSelection()->isColumnSelected(), canvas()->canvasWidget()))
        return;
    auto *const command = begin<HideShowManipulator>();
    command->setRows(true);
    run(command);
}

void CellToolBase::showColumn()
{
    finishPicking();
    if (isTooLarge(cellSelection()->isRowSelected(), canvas()->canvasWidget()))
        return;
    auto *const command = begin<HideShowManipulator>();
    command->setColumns(true);
    command->setReverse(true);
    run(command);
}

void CellToolBase::showRow()
{
    finishPicking();
    if (isTooLarge(cellSelection()->isColumnSelected(), canvas()->canvasWidget()))
        return;
    auto *const command = begin<HideShowManipulator>();
    command->setRows(true);
    command->setReverse(true);
    run(command);
}

void CellToolBase::equalizeColumn()
{
    finishPicking();
    if (isTooLarge(cellSelection()->isRowSelected(), canvas()->canvasWidget()))
        return;
    const Sheet *const sheet = cellSelection()->activeSheet();
    const QRect range = Region::normalized(cellSelection()->lastRange());
    if (range.width() == 1)
        return;
    double width = 0;
    for (int column = range.left(); column <= range.right(); ++column)
        width = std::max(width, sheet->columnFormat(column)->width());
    if (width == 0) {
        hideColumn();
        return;
    }
    auto *const command = begin<ResizeColumnManipulator>();
    command->setSize(std::max(width, 2.0));
    run(command);
}

void CellToolBase::equalizeRow()
{
    finishPicking();
    if (isTooLarge(cellSelection()->isColumnSelected(), canvas()->canvasWidget()))
        return;
    const Sheet *const sheet = cellSelection()->activeSheet();
    const QRect range = Region::normalized(cellSelection()->lastRange());
    if (range.height() == 1)
        return;
    double height = 0;
    int last;
    for (int row = range.top(); row <= range.bottom(); row = last + 1)
        height = std::max(height, sheet->rowFormats()->rowHeight(row, &last));
    if (height == 0) {
        hideRow();
        return;
    }
    auto *const command = begin<ResizeRowManipulator>();
    command->setSize(std::max(height, 2.0));
    run(command);
}

void CellToolBase::insertCells()
{
    finishPicking();
    InsertDialog(canvas()->canvasWidget(), cellSelection(), InsertDialog::InsertCells).exec();
}

void CellToolBase::deleteCells()
{
    finishPicking();
    InsertDialog(canvas()->canvasWidget(), cellSelection(), InsertDialog::RemoveCells).exec();
}

void CellToolBase::breakBeforeColumn(bool on)
{
    auto *const command = begin<PageBreakCommand>();
    command->setMode(PageBreakCommand::ColumnBreak);
    command->setReverse(!on);
    run(command);
}

void CellToolBase::breakBeforeRow(bool on)
{
    auto *const command = begin<PageBreakCommand>();
    command->setMode(PageBreakCommand::RowBreak);
    command->setReverse(!on);
    run(command);
}
