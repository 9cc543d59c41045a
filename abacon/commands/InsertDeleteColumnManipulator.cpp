// SPDX-License-Identifier: LGPL-2.0-or-later
#include "InsertDeleteColumnManipulator.h"

#include "LineRuns.h"

#include <Limits.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Orvanta::Abacon;

InsertDeleteColumnManipulator::InsertDeleteColumnManipulator(VyUndoCommand *parent)
    : StructureCommand(parent)
{
    setReverse(false);
}

void InsertDeleteColumnManipulator::setReverse(bool reverse)
{
    StructureCommand::setReverse(reverse);
    setText(reverse ? i18nc("(qtundo-format)", "Remove Columns") : i18nc("(qtundo-format)", "Insert Columns"));
}

QVector<QRect> InsertDeleteColumnManipulator::blocks() const
{
    QVector<QRect> blocks;
    for (const LineRun &run : lineRuns(*this, Qt::Horizontal))
        blocks.append(QRect(run.first, 1, run.count(), lastRow));
    return blocks;
}

bool InsertDeleteColumnManipulator::mainProcessing()
{
    QVector<LineRun> runs = lineRuns(*this, Qt::Horizontal);
    if (isReverse()) // from the far end, or the others would have moved
        std::reverse(runs.begin(), runs.end());
    for (const LineRun &run : qAsConst(runs))
        isReverse() ? sheet()->removeColumns(run.first, run.count()) : sheet()->insertColumns(run.first, run.count());
    return true;
}
