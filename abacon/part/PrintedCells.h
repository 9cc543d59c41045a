// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TextWidths.h"

#include <QFont>
#include <QRect>
#include <QVector>

#include <map>

namespace Orvanta::Abacon
{
class Cell;
class SheetView;
class Style;

/// What there is to print in a range: contents as far as their texts reach, frames, colours and drawings.
class PrintedCells
{
public:
    PrintedCells(SheetView *view, const QRect &range);

    /// The range without empty lines at its end if it has whole ones.
    const QRect &range() const { return m_range; }
    const QVector<QRect> &blocks() const { return m_blocks; }

    /// Also of a cell without content.
    static bool isSeen(const Style &style);

private:
    void addContent(const Cell &cell);
    bool mayLeaveItsCell(const Cell &cell);

    SheetView *const m_view;
    QRect m_range;
    QVector<QRect> m_blocks;
    std::map<QFont, TextWidths> m_textWidths;
};
}
