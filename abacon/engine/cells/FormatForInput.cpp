// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormatForInput.h"

#include "Cell.h"
#include "CellStorage.h"
#include "Region.h"
#include "Sheet.h"
#include "Style.h"
#include "StyleNumberFormat.h"
#include "StyleStorage.h"
#include "Value.h"

namespace Orvanta::Abacon
{
// Moves a cell's number format aside into its waiting format when that can't show the entered
// value, and puts it back once a value comes that it can show; adaptFormats() does this for cells
// that are already filled, passing an empty value for formulas.
void adaptFormat(const Cell &cell, const Value &entered)
{
    const Style style = cell.style();
    const bool isWaiting = !style.waitingFormat().isEmpty();
    // Goes on in two cases: nothing waits and the present format fails, or one waits and would now
    // fit. Otherwise the cell stays as it is.
    if (canShow(isWaiting ? style.waitingFormat() : style, entered, *cell.locale()) != isWaiting)
        return;
    const Style chosen = formatForInput(style);
    CellStorage *const storage = cell.sheet()->cellStorage();
    const QRect place(cell.cellPosition(), QSize(1, 1));
    Style look = cell.sheet()->styleStorage()->looks(place).constFirst().second;
    takeNumberFormat(look, isWaiting ? chosen : Style());
    if (!isWaiting)
        look.setWaitingFormat(chosen);
    storage->replaceLooks(place, {{place, look}});
}

void adaptFormats(const Region &cells)
{
    const CellStorage *const storage = cells.firstSheet()->cellStorage();
    for (const QRect &rect : cells.rects()) {
        const auto looks = cells.firstSheet()->styleStorage()->looks(rect);
        for (const auto &look : looks) { // most cells have no format of their own
            if (numberFormat(storage->style(look.first.left(), look.first.top())).isEmpty())
                continue;
            storage->visitContent(look.first, [](const Cell &cell) { adaptFormat(cell, cell.isFormula() ? Value() : cell.value()); });
        }
    }
}
}
