// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResizeRowManipulator.h"

#include "LineRuns.h"

#include <Damages.h>
#include <Limits.h>
#include <Map.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <limits>

using namespace Orvanta::Abacon;

ResizeRowManipulator::ResizeRowManipulator(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
    setText(i18nc("(qtundo-format)", "Resize Row"));
}

bool ResizeRowManipulator::mainProcessing()
{
    sheet()->recordLines();
    for (const LineRun &run : lineRuns(*this, Qt::Vertical)) {
        RowFormatStorage *const rows = sheet()->rowFormats();
        const double before = rows->totalVisibleRowHeight(run.first, run.last);
        const double behind = sheet()->rowPosition(run.last + 1);
        rows->setRowHeight(run.first, run.last, m_size);
        sheet()->adjustCellAnchoredShapesY(behind, std::numeric_limits<double>::max(), rows->totalVisibleRowHeight(run.first, run.last) - before);
    }
    sheet()->map()->addDamage(new SheetDamage(sheet(), SheetDamage::Content | SheetDamage::Rows));
    return true;
}
