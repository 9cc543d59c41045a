// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QPoint>
#include <QRect>

#include <vector>

namespace Orvanta::Abacon
{
/**
 * Cells that come one after the other, as few rectangles.
 *
 * Commands walk along rows or columns, and undoing walks them backwards: each
 * cell mostly continues the rectangle of the one before it.
 */
class ABACONODF_EXPORT CellRuns
{
public:
    void add(const QPoint &cell) { add(QRect(cell, QSize(1, 1))); }
    void add(const QRect &cells);
    const std::vector<QRect> &rects() const { return m_rects; }

private:
    std::vector<QRect> m_rects;
};
}
