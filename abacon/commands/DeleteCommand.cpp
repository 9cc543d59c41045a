// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DeleteCommand.h"

#include "AdjustColumnRowManipulator.h"

#include <Cell.h>
#include <CellContents.h>
#include <CellStorage.h>
#include <Condition.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>
#include <Validity.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

DeleteCommand::DeleteCommand(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
    setCheckLock(true);
    setText(i18nc("(qtundo-format)", "Delete"));
}

bool DeleteCommand::mainProcessing()
{
    CellStorage *const cells = sheet()->cellStorage();
    for (const QRect &results : cells->lockedAreas(boundingRect())) {
        if (contains(results.topLeft(), sheet()))
            cells->unlockCells(results.left(), results.top());
    }
    cells->replaceContents(rects(), {});
    cells->setComment(*this, QString());
    cells->setConditions(*this, Conditions());
    cells->setValidity(*this, Validity());
    Style plain;
    plain.setDefault();
    cells->setStyle(*this, plain);
    for (const Cell &master : cells->masterCells(*this))
        cells->mergeCells(master.column(), master.row(), 0, 0);

    Region others;
    for (const Element &element : *this) {
        const bool areLines = m_mode != OnlyCells && (element.isColumn() || element.isRow());
        areLines ? forgetFormats(element) : others.append(Region(element.rect(), sheet()));
    }
    AdjustColumnRowManipulator::followText(sheet(), others);
    return true;
}

void DeleteCommand::forgetFormats(const Element &lines)
{
    const QRect range = lines.rect();
    sheet()->resizeLines([=] {
        if (lines.isRow())
            sheet()->rowFormats()->setDefault(range.top(), range.bottom());
        for (const ColumnFormat *format = lines.isColumn() ? sheet()->firstCol() : nullptr; format;) {
            const int column = format->column();
            format = format->next();
            if (column >= range.left() && column <= range.right())
                sheet()->deleteColumnFormat(column);
        }
    });
}
