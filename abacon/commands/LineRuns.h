// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVector>
#include <QtGlobal>

namespace Orvanta::Abacon
{
class Region;

/// Neighbouring columns or rows.
struct LineRun {
    int first;
    int last;
    int count() const { return last - first + 1; }
};

/// The columns (`Qt::Horizontal`) or rows that a region touches, each once, in ascending order.
QVector<LineRun> lineRuns(const Region &region, Qt::Orientation orientation);
}
