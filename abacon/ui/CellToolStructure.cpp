// SPDX-License-Identifier: LGPL-2.0-or-later
// What the cell tool does to columns, rows and blocks of cells.
#include "CellToolBasePrivate.h"

#include "AdjustColumnRowManipulator.h"
#include "HideShowManipulator.h"
#include "InsertDeleteColumnManipulator.h"
#include "InsertDeleteRowManipulator.h"
#include "InsertDialog.h"
#include "LineRuns.h"
#include "PageBreakCommand.h"

#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <VyAsk.h>
#include <VyCanvasBase.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Orvanta::Abacon;

void CellToolBase::insertColumn() { run(std::make_unique<InsertDeleteColumnManipulator>()); }
void CellToolBase::deleteColumn() { run(with<InsertDeleteColumnManipulator>(&AbstractRegionCommand::setReverse, true)); }
void CellToolBase::insertRow() { run(std::make_unique<InsertDeleteRowManipulator>()); }
void CellToolBase::deleteRow() { run(with<InsertDeleteRowManipulator>(&AbstractRegionCommand::setReverse, true)); }

void CellToolBase::adjust()
{
    auto command = std::make_unique<AdjustColumnRowManipulator>();
    command->setFitColumns(true);
    command->setFitRows(true);
    run(std::move(command));
}

void CellToolBase::adjustColumn() { run(with<AdjustColumnRowManipulator>(&AdjustColumnRowManipulator::setFitColumns, true)); }
void CellToolBase::adjustRow() { run(with<AdjustColumnRowManipulator>(&AdjustColumnRowManipulator::setFitRows, true)); }

/// Whole rows have all columns, and the other way round: hiding them would hide the sheet.
bool CellToolBase::areLinesMarked(Qt::Orientation lines) const
{
    const Region marked = cellSelection()->marked();
    if (lines == Qt::Horizontal ? !marked.isRowSelected() : !marked.isColumnSelected())
        return true;
    VyAsk::tell(VyAsk::Error, i18n("Area is too large."), canvas()->canvasWidget());
    return false;
}

void CellToolBase::changeHidden(Qt::Orientation lines, bool hide)
{
    if (!areLinesMarked(lines))
        return;
    auto command = std::make_unique<HideShowManipulator>();
    command->setColumns(lines == Qt::Horizontal);
    command->setRows(lines == Qt::Vertical);
    command->setReverse(!hide);
    run(std::move(command));
}

void CellToolBase::hideColumn() { changeHidden(Qt::Horizontal, true); }
void CellToolBase::hideRow() { changeHidden(Qt::Vertical, true); }
void CellToolBase::showColumn() { changeHidden(Qt::Horizontal, false); }
void CellToolBase::showRow() { changeHidden(Qt::Vertical, false); }

void CellToolBase::equalizeColumn()
{
    const Region marked = cellSelection()->marked();
    const QRect range = Region::normalized(marked.lastRange());
    if (!areLinesMarked(Qt::Horizontal) || range.width() == 1)
        return;
    double width = 0;
    for (int column = range.left(); column <= range.right(); ++column)
        width = std::max(width, marked.firstSheet()->columnFormat(column)->width());
    run(std::unique_ptr<AbstractRegionCommand>(sizing(Qt::Horizontal, width)));
}

void CellToolBase::equalizeRow()
{
    const Region marked = cellSelection()->marked();
    const QRect range = Region::normalized(marked.lastRange());
    if (!areLinesMarked(Qt::Vertical) || range.height() == 1)
        return;
    double height = 0;
    int last;
    for (int row = range.top(); row <= range.bottom(); row = last + 1)
        height = std::max(height, marked.firstSheet()->rowFormats()->rowHeight(row, &last));
    run(std::unique_ptr<AbstractRegionCommand>(sizing(Qt::Vertical, height)));
}

void CellToolBase::insertCells()
{
    enterFormula();
    InsertDialog(canvas()->canvasWidget(), cellSelection(), InsertDialog::InsertCells).exec();
}

void CellToolBase::deleteCells()
{
    enterFormula();
    InsertDialog(canvas()->canvasWidget(), cellSelection(), InsertDialog::RemoveCells).exec();
}

static std::unique_ptr<PageBreakCommand> pageBreak(PageBreakCommand::Mode mode, bool on)
{
    auto command = with<PageBreakCommand>(&PageBreakCommand::setMode, mode);
    command->setReverse(!on);
    return command;
}

void CellToolBase::breakBeforeColumn(bool on) { run(pageBreak(PageBreakCommand::ColumnBreak, on)); }
void CellToolBase::breakBeforeRow(bool on) { run(pageBreak(PageBreakCommand::RowBreak, on)); }
