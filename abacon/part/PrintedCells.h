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

    /// Where conditions may colour empty cells between those. Plans are often drawn that way.
    const QVector<QRect> &conditionalBlocks() const { return m_conditionalBlocks; }
    /// Whether one does so on this page.
    bool isColoured(const QRect &page) const;

    /// Also of a cell without content.
    static bool isSeen(const Style &style);

private:
    void addContent(const Cell &cell);
    bool mayLeaveItsCell(const Cell &cell);

    SheetView *const m_view;
    QRect m_range;
    QVector<QRect> m_blocks;
    QVector<QRect> m_conditionalBlocks;
    std::map<QFont, TextWidths> m_textWidths;
};
}
