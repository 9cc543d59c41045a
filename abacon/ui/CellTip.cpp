// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellTip.h"

#include "CellView.h"
#include "SheetView.h"

#include <Cell.h>
#include <Sheet.h>
#include <Style.h>

#include <KLocalizedString>

namespace Orvanta::Abacon
{
Cell CellTip::cellSeenAt(const Cell &place, SheetView *view)
{
    const Cell cell = place.masterCell();
    return view->isObscured(cell.cellPosition()) ? Cell(cell.sheet(), view->obscuringCell(cell.cellPosition())) : cell;
}

QString CellTip::text(const Cell &cell, SheetView *view)
{
    constexpr int longest = 256;
    const bool isHidden = cell.sheet()->isProtected() && cell.effectiveStyle().hideAll();
    QString text = isHidden || view->cellView(cell.cellPosition()).dimensionFits() ? QString() : cell.displayText();
    if (text.isEmpty() && !isHidden)
        text = cell.link();
    if (text.length() > longest)
        text = text.left(longest) + "...";
    text = text.toHtmlEscaped();

    const QString comment = cell.comment().toHtmlEscaped();
    if (text.isEmpty())
        text = comment;
    else if (!comment.isEmpty())
        text += "</p><h4>" + i18n("Comment:") + "</h4><p>" + comment;
    return text.isEmpty() ? QString() : "<p>" + text.replace('\n', "<br>") + "</p>";
}
}
