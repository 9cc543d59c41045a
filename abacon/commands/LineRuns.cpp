// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LineRuns.h"

#include "HideShowManipulator.h"
#include "ResizeColumnManipulator.h"
#include "ResizeRowManipulator.h"

#include <Region.h>

#include <algorithm>

using namespace Orvanta::Abacon;

QVector<LineRun> Orvanta::Abacon::lineRuns(const Region &region, Qt::Orientation orientation)
{
    QVector<LineRun> all;
    for (const QRect &rect : region.rects())
        all.append(orientation == Qt::Horizontal ? LineRun{rect.left(), rect.right()} : LineRun{rect.top(), rect.bottom()});
    std::sort(all.begin(), all.end(), [](const LineRun &a, const LineRun &b) { return a.first < b.first; });
    QVector<LineRun> runs;
    for (const LineRun &run : qAsConst(all)) {
        if (!runs.isEmpty() && run.first <= runs.constLast().last + 1)
            runs.last().last = std::max(runs.constLast().last, run.last);
        else
            runs.append(run);
    }
    return runs;
}

AbstractRegionCommand *Orvanta::Abacon::sizing(Qt::Orientation lines, double size, VyUndoCommand *parent)
{
    constexpr double smallest = 2;
    if (size == 0) {
        auto *const hiding = new HideShowManipulator(parent);
        hiding->setColumns(lines == Qt::Horizontal);
        hiding->setRows(lines == Qt::Vertical);
        return hiding;
    }
    if (lines == Qt::Horizontal) {
        auto *const columns = new ResizeColumnManipulator(parent);
        columns->setSize(std::max(size, smallest));
        return columns;
    }
    auto *const rows = new ResizeRowManipulator(parent);
    rows->setSize(std::max(size, smallest));
    return rows;
}
