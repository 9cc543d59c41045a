// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResizeRowManipulator.h"

#include "LineRuns.h"

#include <Limits.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

ResizeRowManipulator::ResizeRowManipulator(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
    setText(i18nc("(qtundo-format)", "Resize Row"));
}

bool ResizeRowManipulator::mainProcessing()
{
    sheet()->resizeLines([this] {
        for (const LineRun &run : lineRuns(*this, Qt::Vertical))
            sheet()->rowFormats()->setRowHeight(run.first, run.last, m_size);
    });
    return true;
}
