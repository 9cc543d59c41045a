// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LineRuns.h"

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
