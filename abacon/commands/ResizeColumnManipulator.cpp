// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResizeColumnManipulator.h"

#include "LineRuns.h"

#include <Damages.h>
#include <Limits.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Orvanta::Abacon;

ResizeColumnManipulator::ResizeColumnManipulator(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
    setText(i18nc("(qtundo-format)", "Resize Column"));
}

bool ResizeColumnManipulator::mainProcessing()
{
    sheet()->recordLines();
    const double width = std::max(2.0, m_size);
    for (const LineRun &run : lineRuns(*this, Qt::Horizontal)) {
        for (int column = run.last; column >= run.first; --column) {
            ColumnFormat *const format = sheet()->nonDefaultColumnFormat(column);
            const double grown = width - format->width();
            if (!format->isHiddenOrFiltered())
                sheet()->adjustCellAnchoredShapesX(grown, column + 1, lastColumn);
            format->setWidth(width);
        }
    }
    sheet()->map()->addDamage(new SheetDamage(sheet(), SheetDamage::Content | SheetDamage::Columns));
    return true;
}
