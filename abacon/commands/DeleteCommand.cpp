// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DeleteCommand.h"

#include "AdjustColumnRowManipulator.h"

#include <Cell.h>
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

bool DeleteCommand::process(const Element &element)
{
    const QRect range = element.rect();
    const Region region(range, sheet());
    CellStorage *const cells = sheet()->cellStorage();
    for (const QRect &results : cells->lockedAreas(range))
        cells->unlockCells(results.left(), results.top());
    cells->take(range);
    cells->setComment(region, QString());
    cells->setConditions(region, Conditions());
    cells->setValidity(region, Validity());
    Style plain;
    plain.setDefault();
    cells->setStyle(region, plain);
    cells->dissolveMerged(range);

    if (m_mode == OnlyCells || !(element.isColumn() || element.isRow())) {
        AdjustColumnRowManipulator::followText(sheet(), region);
        return true;
    }
    sheet()->resizeLines([=] {
        if (element.isRow())
            sheet()->rowFormats()->setDefault(range.top(), range.bottom());
        for (const ColumnFormat *format = element.isColumn() ? sheet()->firstCol() : nullptr; format;) {
            const int column = format->column();
            format = format->next();
            if (column >= range.left() && column <= range.right())
                sheet()->deleteColumnFormat(column);
        }
    });
    return true;
}
