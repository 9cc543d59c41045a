// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AdjustColumnRowManipulator.h"

#include "CellView.h"
#include "SheetView.h"
#include "TextWidths.h"

#include <Cell.h>
#include <CellStorage.h>
#include <ConditionsStorage.h>
#include <Damages.h>
#include <Database.h>
#include <FusionStorage.h>
#include <Limits.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleStorage.h>
#include <Value.h>
#include <ValueStorage.h>

#include <KLocalizedString>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <vector>

using namespace Orvanta::Abacon;

namespace
{
constexpr double noSize = -1; // for lines whose cells ask for nothing
constexpr double slack = 1; // points; files round sizes

/// How large lines have to be for what their cells show, as it is painted; by their numbers.
using Sizes = std::vector<double>;

/// Only cells that show something count, so only stored ones are visited, row by row.
template<typename Visit>
void visitCells(const Sheet *sheet, const QVector<QRect> &cells, const Visit &visit)
{
    const bool hasMerged = !sheet->fusionStorage()->usedArea().isEmpty();
    for (const QRect &rect : cells) {
        const ValueStorage held = sheet->valueStorage()->subStorage(QVector<QRect>{rect});
        int visited = 0;
        held.forEachCell([&](int column, int row, const Value &) {
            sheet->map()->mayGoOn(visited++, held.count());
            const Cell cell(sheet, column, row);
            if (!hasMerged || !cell.isPartOfMerged())
                visit(cell);
        });
    }
}

void enlarge(Sizes &sizes, int line, double size)
{
    if (line >= int(sizes.size()))
        sizes.resize(std::size_t(line) + 1, noSize);
    sizes[std::size_t(line)] = std::max(sizes[std::size_t(line)], size);
}

/// The widths that cells need. Most texts are narrower than one that was seen before: only those that may be the widest are laid out.
class Widths
{
public:
    explicit Widths(const Sheet *sheet)
        : m_view(sheet), m_styles(sheet->styleStorage()), m_isByLook(sheet->conditionsStorage()->usedArea().isEmpty() && sheet->fusionStorage()->usedArea().isEmpty() && !sheet->getHideZero())
    {
        for (const auto &[place, database] : sheet->cellStorage()->databases(Region(QRect(1, 1, lastColumn, lastRow)))) {
            if (database.displayFilterButtons())
                m_filtered.append(place.toRect());
        }
    }

    /// Or nothing, if another cell of its column needs more.
    double needed(const Cell &cell)
    {
        const int column = cell.column();
        const int row = cell.row();
        if (!m_isByLook || hasButton({column, row}))
            return measured(cell);
        // Of two borders that touch, the heavier one takes its room.
        const auto look = [&](int column) { return column >= 1 && column <= lastColumn ? m_styles->look(column, row) : -1; };
        const Place place{column, look(column - 1), look(column), look(column + 1)};
        auto widest = m_widest.find(place);
        if (widest == m_widest.end()) {
            const Style style = cell.style();
            const QFont font = style.font();
            const auto widths = m_fonts.insert({font, nullptr}).first;
            if (!widths->second)
                widths->second = std::make_unique<TextWidths>(CellFont(font));
            widest = m_widest.insert({place, {style, widths->second.get(), 0}}).first;
        }
        auto &[style, widths, known] = widest->second;
        if (!CellView::isOneLine(cell, style))
            return measured(cell);
        const double width = widths->width(cell.displayText(style));
        if (width >= 0 && width <= known)
            return noSize;
        known = std::max(known, width);
        return measured(cell);
    }

private:
    using Place = std::array<int, 4>; ///< its column, and the looks before the cell, its own and behind
    struct Widest {
        Style style;
        TextWidths *widths;
        double width;
    };

    bool hasButton(const QPoint &cell) const
    {
        return std::any_of(m_filtered.begin(), m_filtered.end(), [&](const QRect &list) {
            return list.contains(cell) && (list.top() == cell.y() || list.left() == cell.x());
        });
    }
    double measured(const Cell &cell)
    {
        double width = CellView::wantedSize(&m_view, cell).width();
        if (width <= 0)
            return noSize;
        for (int i = 1; i <= cell.mergedXCells(); ++i)
            width -= cell.sheet()->columnFormat(cell.column() + i)->width();
        return width + slack;
    }

    SheetView m_view;
    const StyleStorage *const m_styles;
    const bool m_isByLook;
    QVector<QRect> m_filtered; ///< lists with buttons in their first row or column
    std::map<QFont, std::unique_ptr<TextWidths>> m_fonts;
    std::map<Place, Widest> m_widest;
};

/// How many letters stand one below the other; 0 where that doesn't tell how high they are together.
int lettersBelow(const Cell &cell, const Style &style)
{
    if (!style.verticalText() || style.angle() != 0 || cell.richText())
        return 0;
    const QString text = cell.displayText(style);
    const bool isPlain = std::all_of(text.cbegin(), text.cend(), [](QChar letter) { return letter >= ' ' && letter <= '~'; });
    return isPlain ? text.size() : 0;
}

/// The heights that cells need. Most cells of a long list show a single line: those that look alike are measured once.
class Heights
{
public:
    explicit Heights(const Sheet *sheet)
        : m_view(sheet), m_styles(sheet->styleStorage()), m_isByLook(sheet->conditionsStorage()->usedArea().isEmpty() && sheet->fusionStorage()->usedArea().isEmpty())
    {
    }

    double needed(const Cell &cell)
    {
        if (!m_isByLook)
            return measured(cell);
        // Of two borders that touch, the heavier one takes its room.
        const auto look = [&](int row) { return row >= 1 && row <= lastRow ? m_styles->look(cell.column(), row) : -1; };
        const Looks looks{look(cell.row() - 1), look(cell.row()), look(cell.row() + 1)};
        auto known = m_known.find(looks);
        if (known == m_known.end())
            known = m_known.insert({looks, {cell.style(), {}}}).first;
        auto &[style, heights] = known->second;
        const int letters = lettersBelow(cell, style);
        if (letters == 0 && !CellView::isOneLine(cell, style))
            return measured(cell);
        double &height = heights.insert({letters, noSize}).first->second;
        if (height == noSize)
            height = measured(cell);
        return height;
    }

private:
    using Looks = std::array<int, 3>; ///< above the cell, its own and below
    struct Known {
        Style style;
        std::map<int, double> heights; ///< by the number of letters below each other; 0: a single line
    };

    double measured(const Cell &cell)
    {
        double height = CellView::wantedHeight(&m_view, cell);
        if (height <= 0)
            return noSize;
        for (int i = 1; i <= cell.mergedYCells(); ++i)
            height -= cell.sheet()->rowFormats()->rowHeight(cell.row() + i);
        return height;
    }

    SheetView m_view;
    const StyleStorage *const m_styles;
    const bool m_isByLook;
    std::map<Looks, Known> m_known;
};

void setWidths(Sheet *sheet, const Sizes &widths)
{
    sheet->resizeLines([&] {
        for (int column = 1; column < int(widths.size()); ++column) {
            if (widths[std::size_t(column)] != noSize)
                sheet->nonDefaultColumnFormat(column)->setWidth(std::max(widths[std::size_t(column)], 2.0));
        }
    });
}

void setHeights(Sheet *sheet, const Sizes &heights, bool areOptimal)
{
    if (!heights.empty()) // there is no row 0
        sheet->resizeLines([&] { sheet->rowFormats()->setRowHeights(1, {heights.begin() + 1, heights.end()}, areOptimal); });
}
}

AdjustColumnRowManipulator::AdjustColumnRowManipulator(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
}

bool AdjustColumnRowManipulator::preProcessing()
{
    if (m_fitColumns && m_fitRows)
        setText(i18n("Adjust Columns/Rows"));
    else
        setText(m_fitColumns ? i18n("Adjust Columns") : i18n("Adjust Rows"));
    return m_fitColumns || m_fitRows;
}

bool AdjustColumnRowManipulator::mainProcessing()
{
    sheet()->recordLines();
    if (m_fitColumns)
        fitColumns();
    if (m_fitRows)
        fitRows(); // wrapped texts lie in the new widths
    SheetDamage::Changes changes = SheetDamage::Content;
    if (m_fitColumns)
        changes |= SheetDamage::Columns;
    if (m_fitRows)
        changes |= SheetDamage::Rows;
    sheet()->map()->addDamage(new SheetDamage(sheet(), changes));
    return true;
}

void AdjustColumnRowManipulator::fitColumns()
{
    Widths cells(sheet());
    Sizes widths;
    visitCells(sheet(), rects(), [&](const Cell &cell) { enlarge(widths, cell.column(), cells.needed(cell)); });
    setWidths(sheet(), widths);
}

void AdjustColumnRowManipulator::fitRows()
{
    Heights cells(sheet());
    Sizes heights;
    visitCells(sheet(), rects(), [&](const Cell &cell) { enlarge(heights, cell.row(), cells.needed(cell)); });
    std::replace(heights.begin(), heights.end(), 0.0, noSize);
    setHeights(sheet(), heights, false);
}

void AdjustColumnRowManipulator::followText(Sheet *sheet, const Region &changed)
{
    constexpr double margins = 2; // above and below the text; others do with less
    const RowFormatStorage *const rows = sheet->rowFormats();
    const double usual = sheet->map()->defaultRowFormat()->height();
    Heights cells(sheet);
    Sizes needed;
    int known = 0; // the last row that was looked at
    bool follows = false;
    visitCells(sheet, changed.rects(), [&](const Cell &cell) {
        if (cell.row() != known) {
            known = cell.row();
            follows = rows->rowHeight(known) == usual || rows->hasOptimalHeight(known);
        }
        if (follows)
            enlarge(needed, known, std::max(cells.needed(cell), 0.0));
    });

    Sizes heights;
    for (int row = 1; row < int(needed.size()); ++row) {
        if (needed[std::size_t(row)] == noSize)
            continue;
        const double present = rows->rowHeight(row);
        double height = std::max(needed[std::size_t(row)], usual);
        if (height < present) { // unless another of its cells needs that
            visitCells(sheet, {QRect(1, row, lastColumn, 1)}, [&](const Cell &cell) { height = std::max(height, cells.needed(cell)); });
        }
        if (std::abs(height - present) > margins)
            enlarge(heights, row, height);
    }
    if (heights.empty())
        return;
    sheet->recordLines();
    setHeights(sheet, heights, true);
    sheet->map()->addDamage(new SheetDamage(sheet, SheetDamage::Content | SheetDamage::Rows));
}

void AdjustColumnRowManipulator::showMoments(Sheet *sheet, const Region &typed)
{
    const double usual = sheet->map()->defaultColumnFormat()->width();
    Widths cells(sheet);
    Sizes widths;
    visitCells(sheet, typed.rects(), [&](const Cell &cell) {
        if (cell.value().format() != Value::Format::DateTime || sheet->columnFormat(cell.column())->width() != usual)
            return;
        if (const double width = cells.needed(cell); width > usual)
            enlarge(widths, cell.column(), width);
    });
    if (widths.empty())
        return;
    sheet->recordLines();
    setWidths(sheet, widths);
    sheet->map()->addDamage(new SheetDamage(sheet, SheetDamage::Content | SheetDamage::Columns));
}
