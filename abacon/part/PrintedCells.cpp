// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrintedCells.h"

#include "CellText.h"
#include "SheetView.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Condition.h>
#include <ConditionsStorage.h>
#include <Region.h>
#include <RowColumnFormat.h>
#include <Sheet.h>
#include <SheetPrint.h>
#include <Style.h>
#include <StyleStorage.h>
#include <Value.h>

#include <VyShape.h>

#include <algorithm>
#include <numeric>

namespace Orvanta::Abacon
{
/// Lists are often framed and coloured far beyond their last entry.
static bool isForLaterEntries(const QRect &cells)
{
    constexpr int mostRows = 84; // as others have it
    return cells.height() > mostRows;
}

static QPoint beyond(const QPoint &end, const QRect &cells)
{
    return QPoint(std::max(end.x(), cells.right()), std::max(end.y(), cells.bottom()));
}

PrintedCells::PrintedCells(SheetView *view, const QRect &range)
    : m_view(view)
{
    const Sheet *const sheet = view->sheet();
    sheet->cellStorage()->visitContent(range, [this](const Cell &cell) { addContent(cell); });
    for (const VyShape *shape : sheet->shapes())
        m_blocks.append(sheet->documentToCellCoordinates(shape->boundingRect()));
    QPoint end = std::accumulate(m_blocks.cbegin(), m_blocks.cend(), QPoint(), beyond);

    const QRect contents = range & QRect(QPoint(1, 1), end);
    for (const auto &[area, conditions] : sheet->conditionsStorage()->intersectingPairs(Region(contents))) {
        if (!SheetPrint::endsWithSheet(area.toRect()))
            m_conditionalBlocks.append(area.toRect() & contents);
    }
    for (const QRect &cells : sheet->styleStorage()->cellsLike(range, isSeen)) {
        if (SheetPrint::endsWithSheet(cells))
            continue;
        m_blocks.append(cells);
        if (!isForLaterEntries(cells))
            end = beyond(end, cells);
    }

    m_range = SheetPrint::withoutEmptyEnd(range, end);
    for (QRect &block : m_blocks)
        block &= m_range;
    m_blocks.erase(std::remove_if(m_blocks.begin(), m_blocks.end(), [](const QRect &block) { return block.isEmpty(); }), m_blocks.end());
}

/// Most texts end there, and need not be laid out to know that.
bool PrintedCells::mayLeaveItsCell(const Cell &cell)
{
    if (!cell.value().isString() || !Cell(cell.sheet(), cell.column() + 1, cell.row()).isEmpty())
        return false;
    const QString text = cell.value().asString();
    const Style style = cell.style();
    constexpr double margins = 2;
    const double room = cell.sheet()->columnFormat(cell.column())->visibleWidth() - margins;
    if (text.size() * style.fontSize() <= room) // letters are at most as wide as high
        return false;
    const QFont font = style.font();
    auto widths = m_textWidths.find(font);
    if (widths == m_textWidths.end())
        widths = m_textWidths.emplace(font, CellFont(font)).first;
    const double width = widths->second.width(text);
    return width < 0 || width > room || cell.richText();
}

void PrintedCells::addContent(const Cell &cell)
{
    const QPoint place = cell.cellPosition();
    QRect cells(place, QSize(1 + cell.mergedXCells(), 1 + cell.mergedYCells()));
    if (mayLeaveItsCell(cell)) {
        m_view->cellView(place); // now it is known how far its text reaches
        cells |= m_view->obscuredArea(place);
    }
    const bool goesOn = !m_blocks.isEmpty() && m_blocks.last().top() == cells.top() && m_blocks.last().bottom() == cells.bottom() && m_blocks.last().right() + 1 == cells.left();
    if (goesOn)
        m_blocks.last().setRight(cells.right());
    else
        m_blocks.append(cells);
}

bool PrintedCells::isColoured(const QRect &page) const
{
    const Sheet *const sheet = m_view->sheet();
    for (const QRect &block : m_conditionalBlocks) {
        const QRect cells = block & page;
        for (int row = cells.top(); row <= cells.bottom(); ++row) {
            for (int column = cells.left(); column <= cells.right(); ++column) {
                if (isSeen(Cell(sheet, column, row).effectiveStyle()))
                    return true;
            }
        }
    }
    return false;
}

bool PrintedCells::isSeen(const Style &style)
{
    return style.leftPenValue() || style.rightPenValue() || style.topPenValue() || style.bottomPenValue() || style.backgroundColor().isValid();
}
}
