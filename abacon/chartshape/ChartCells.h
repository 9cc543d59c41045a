// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ChartSource.h"
#include "abaconcharts_export.h"

#include <Region.h>

/// The cells of a table that a chart shows, and what they mean there.
struct ABACONCHARTS_EXPORT ChartCells {
    Orvanta::Abacon::Region area; ///< One block, or blocks beside each other that begin and end alike.
    bool firstRowIsLabel = false;
    bool firstColumnIsLabel = false;
    Qt::Orientation direction = Qt::Vertical; ///< Of each series.

    /// What people mean who select these cells, or one cell of a table. No area if there are no numbers.
    static ChartCells guess(const Orvanta::Abacon::Region &selected);
    /// Those that somebody would have to name for this chart; no area if there is no such table.
    static ChartCells of(const ChartSource &source, const Orvanta::Abacon::Map *map);

    bool operator==(const ChartCells &other) const;

    /// Without lines if there are no cells for data.
    ChartSource source() const;
};
