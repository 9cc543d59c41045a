// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Cell.h>
#include <Value.h>

#include <QRect>
#include <QSize>
#include <QVector>

namespace Orvanta::Abacon
{
/// Which cells of several ranges belong together, by their place or by the labels of their rows and columns.
struct ABACONCOMMON_EXPORT Consolidation {
    struct Source {
        const Sheet *sheet;
        QRect range;
    };
    /// A cell of the result: a label, or cells to be combined.
    struct Item {
        QPoint offset;
        Value label;
        QVector<Cell> cells;
    };

    Consolidation(const QVector<Source> &sources, bool hasRowLabels, bool hasColumnLabels);

    QSize size;
    QVector<Item> items;
};
}
