// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageBreakCommand.h"

#include <Damages.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <SheetPrint.h>

using namespace Orvanta::Abacon;

PageBreakCommand::PageBreakCommand(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
}

bool PageBreakCommand::mainProcessing()
{
    sheet()->recordLines();
    for (const QRect &range : rects()) {
        if (m_mode == ColumnBreak && range.left() > 1) {
            sheet()->nonDefaultColumnFormat(range.left())->setPageBreak(!isReverse());
            sheet()->print()->updateHorizontalPageParameters(range.left() - 1);
        } else if (m_mode == RowBreak && range.top() > 1) {
            sheet()->rowFormats()->setPageBreak(range.top(), range.top(), !isReverse());
            sheet()->print()->updateVerticalPageParameters(range.top() - 1);
        }
    }
    if (sheet()->isShowPageBorders())
        sheet()->map()->addDamage(new SheetDamage(sheet(), SheetDamage::Content));
    return true;
}
