// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellViewPrivate.h"
#include "SheetView.h"

#include <FusionStorage.h>
#include <PointStorage.h>
#include <VyViewConverter.h>

#include <QCache>
#include <QHash>

namespace Orvanta::Abacon
{
// Holds what a SheetView remembers of its sheet: the cells laid out last, the notes made while
// laying them out, and what a search has found.
struct SheetView::Private {
    explicit Private(const Sheet *sheet)
        : sheet(sheet) { }

    const Sheet *const sheet;
    const VyViewConverter *converter = nullptr;
    const VyViewConverter plainConverter;
    bool hasFilterButtons = true;
    bool isOnPaper = false;
    // Empty and thus invalid until it is set, so paintCells() without cells paints nothing.
    QRect paintCellRange{1, 1, 0, 0};
    QSize accessedRange;

    QCache<quint64, CellView> cells{10000}; ///< by column and row
    std::unique_ptr<CellView> defaultCell;
    QHash<QFont, CellFont> fonts;
    FusionStorage blocks;
    QHash<quint64, QRectF> slantedTexts; ///< those that leave their cells, from the corner of these
    QSize obscuredRange{0, 0};

    PointStorage<bool> highlights;
    QPoint activeHighlight;
    QColor highlightColor;
    QColor maskColor{0, 0, 0, 128};
    QColor activeColor{255, 127, 0, 128};

    QRect block(const QPoint &cell) const
    {
        const QRectF block = blocks.containedPair(cell).first;
        // A cell in no block counts as a block of its own, so callers needn't ask whether one was
        // found.
        return block.isNull() ? QRect(cell, QSize(1, 1)) : block.toRect();
    }
};
}
