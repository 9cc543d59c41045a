// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResizeColumnManipulator.h"

#include "LineRuns.h"

#include <Limits.h>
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
    sheet()->resizeLines([this] {
        for (const LineRun &run : lineRuns(*this, Qt::Horizontal)) {
            for (int column = run.first; column <= run.last; ++column)
                sheet()->nonDefaultColumnFormat(column)->setWidth(std::max(2.0, m_size));
        }
    });
    return true;
}
