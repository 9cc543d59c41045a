// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartCells.h"

#include <Cell.h>
#include <HeaderCells.h>
#include <Map.h>
#include <Sheet.h>
#include <Value.h>

#include <algorithm>
#include <cmath>

using namespace Orvanta::Abacon;

namespace
{
/// Rows where series run in rows, else columns; each one cell wide.
QVector<QRect> linesOf(const Region &area, Qt::Orientation direction)
{
    QVector<QRect> lines;
    const QRect used = area.firstSheet()->usedArea(true);
    // The used area limits how many lines there are, but first + 1 leaves at least two where the
    // block has them: rows 10 to 20 with nothing used below row 4 give rows 10 and 11.
    const auto last = [](int first, int last, int lastUsed) { return std::min(last, std::max(first + 1, lastUsed)); }; // or there would be a million
    for (const QRect &range : area.rects()) {
        if (direction == Qt::Horizontal) {
            for (int row = range.top(); row <= last(range.top(), range.bottom(), used.bottom()); ++row)
                lines.append(QRect(range.left(), row, range.width(), 1));
        } else {
            for (int column = range.left(); column <= last(range.left(), range.right(), used.right()); ++column)
                lines.append(QRect(column, range.top(), 1, range.height()));
        }
    }
    return lines;
}

// Where a line begins and ends along its series. Lines that differ here can't form one table, so
// joined() and source() both compare it.
QPair<int, int> extent(const QRect &line, Qt::Orientation direction)
{
    return direction == Qt::Horizontal ? qMakePair(line.left(), line.right()) : qMakePair(line.top(), line.bottom());
}

/// As few blocks as there can be.
Region joined(const QVector<QRect> &lines, Qt::Orientation direction, Sheet *sheet)
{
    // Compares each line with the last block only, so the lines must come in order: columns A, C
    // and D of equal height give the blocks A and C:D.
    QVector<QRect> blocks;
    for (const QRect &line : lines) {
        const bool isNext = !blocks.isEmpty() && extent(blocks.last(), direction) == extent(line, direction)
            && (direction == Qt::Horizontal ? blocks.last().bottom() + 1 == line.top() : blocks.last().right() + 1 == line.left());
        if (isNext)
            blocks.last() |= line;
        else
            blocks.append(line);
    }
    Region area;
    for (const QRect &block : qAsConst(blocks))
        area.add(block, sheet);
    return area;
}

using Cells = QVector<QPoint>;

/// In a row, as people write them above columns and beside rows. As amounts they would make no sense.
bool areYears(const Sheet *sheet, const Cells &cells)
{
    double former = 0;
    for (const QPoint &cell : cells) {
        const Value value = Cell(sheet, cell).value();
        const double year = value.isNumber() ? double(value.asFloat()) : 0;
        // Whole numbers from 1800 to 2200, each one more or one less than the former: 2023, 2024
        // pass, 2021, 2023 do not. former is 0 for the first cell, which has nothing to compare
        // with.
        if (year < 1800 || year > 2200 || year != std::floor(year) || (former > 0 && std::abs(year - former) != 1))
            return false;
        former = year;
    }
    return cells.size() > 1;
}

/// What stands above the columns of a table, or beside its rows: texts, dates or years. The corner tells nothing.
bool areLabels(const Sheet *sheet, Cells cells)
{
    constexpr int enough = 100;
    if (cells.size() > 1)
        cells = cells.mid(1, enough);
    const auto isText = [sheet](const QPoint &cell) { return looksLikeHeader(sheet, QRect(cell, QSize(1, 1))); };
    const auto isDate = [sheet](const QPoint &cell) { return Cell(sheet, cell).isDate() || Cell(sheet, cell).isTime(); };
    return std::all_of(cells.begin(), cells.end(), isText) || std::all_of(cells.begin(), cells.end(), isDate) || areYears(sheet, cells);
}

/// The table around a cell, up to the empty cells around it.
QRect blockAround(const Sheet *sheet, const QPoint &cell)
{
    // Widens the block by one row or column at a time and begins again with the four sides after
    // each step. The tested edge reaches one cell past both corners, so cells that touch only
    // diagonally join too. Clipping to the used area makes the loop end.
    const QRect used = sheet->usedArea(true);
    const auto hasContent = [&](const QRect &cells) { return !cells.isEmpty() && !sheet->areaIsEmpty(Region(cells)); };
    QRect block(cell, QSize(1, 1));
    for (bool hasGrown = true; hasGrown;) {
        hasGrown = false;
        for (const QRect &wider : {block.adjusted(-1, 0, 0, 0), block.adjusted(0, -1, 0, 0), block.adjusted(0, 0, 1, 0), block.adjusted(0, 0, 0, 1)}) {
            const QRect edge = wider.width() > block.width()
                ? QRect(wider.left() < block.left() ? wider.left() : wider.right(), block.top() - 1, 1, block.height() + 2)
                : QRect(block.left() - 1, wider.top() < block.top() ? wider.top() : wider.bottom(), block.width() + 2, 1);
            if (!hasContent(edge & used))
                continue;
            block = wider & used;
            hasGrown = true;
            break;
        }
    }
    return block;
}

bool hasNumbers(const Sheet *sheet, const QRect &cells)
{
    for (int row = cells.top(); row <= cells.bottom(); ++row) {
        for (int column = cells.left(); column <= cells.right(); ++column) {
            if (Cell(sheet, column, row).value().isNumber())
                return true;
        }
    }
    return false;
}
}

// Crops the selection to the used area or grows a single cell to its table, then finds the labels,
// the direction and the lines with numbers, in this order because the later steps need the earlier
// ones. A result without an area means there was nothing to show.
ChartCells ChartCells::guess(const Region &selected)
{
    ChartCells cells;
    Sheet *const sheet = selected.firstSheet();
    if (!sheet || !selected.isValid())
        return cells;
    const QRect used = sheet->usedArea(true);
    Region area;
    for (const QRect &range : selected.rects()) {
        if ((range & used).isValid())
            area.add(range & used, sheet);
    }
    if (selected.isSingular())
        area = Region(blockAround(sheet, selected.firstRange().topLeft()), sheet);
    const QVector<QRect> ranges = area.rects();
    // With no ranges left none_of is true as well, so first() below has something to return.
    if (std::none_of(ranges.begin(), ranges.end(), [&](const QRect &range) { return hasNumbers(sheet, range); }))
        return cells;

    const QRect first = ranges.first();
    // Blocks beside each other share their rows, so the top runs across all of them and the side
    // comes from the first; otherwise it is the other way round. For A1:A4 and C1:C4 the top is A1
    // and C1, the side A1 to A4.
    const bool isBesideEachOther = std::all_of(ranges.begin(), ranges.end(), [&](const QRect &range) { return range.top() == first.top() && range.bottom() == first.bottom(); });
    Cells top, side;
    for (const QRect &range : ranges) {
        for (int column = range.left(); column <= range.right() && (isBesideEachOther || range == first); ++column)
            top.append({column, range.top()});
        for (int row = range.top(); row <= range.bottom() && (!isBesideEachOther || range == first); ++row)
            side.append({range.left(), row});
    }
    cells.area = area;
    // A single row can't be labels, since nothing would be left below it; the same holds for a
    // single column.
    cells.firstRowIsLabel = side.size() > 1 && areLabels(sheet, top);
    cells.firstColumnIsLabel = top.size() > 1 && areLabels(sheet, side);
    // Series run along the longer side of the data: five columns and three rows with labels on
    // both sides leave 4 > 2, so they run in rows. A tie gives columns.
    cells.direction = top.size() - cells.firstColumnIsLabel > side.size() - cells.firstRowIsLabel ? Qt::Horizontal : Qt::Vertical;

    // Names and remarks between the numbers are nothing to show.
    const bool hasCategories = cells.direction == Qt::Horizontal ? cells.firstRowIsLabel : cells.firstColumnIsLabel;
    QVector<QRect> lines = linesOf(area, cells.direction);
    // The line of categories is spared, as it may well hold no numbers.
    lines.erase(std::remove_if(lines.begin() + hasCategories, lines.end(), [&](const QRect &line) { return !hasNumbers(sheet, line); }), lines.end());
    cells.area = joined(lines, cells.direction, sheet);
    return cells;
}

bool ChartCells::operator==(const ChartCells &other) const
{
    return area == other.area && firstRowIsLabel == other.firstRowIsLabel && firstColumnIsLabel == other.firstColumnIsLabel && direction == other.direction;
}

// Splits the area into the addresses of categories, values and names. With labels above and
// beside, A1:C4 in columns gives the categories A2:A4 and the lines B2:B4 and C2:C4, named by B1
// and C1.
ChartSource ChartCells::source() const
{
    ChartSource source;
    if (area.isEmpty() || !area.firstSheet())
        return source;
    const bool isInRows = direction == Qt::Horizontal;
    const bool hasNames = isInRows ? firstColumnIsLabel : firstRowIsLabel;
    const bool hasCategories = isInRows ? firstRowIsLabel : firstColumnIsLabel;
    const QVector<QRect> lines = linesOf(area, direction);
    const auto address = [this](const QRect &range) { return Region(range, area.firstSheet()).saveOdf(); };
    for (const QRect &line : lines) {
        const QRect values = line.adjusted(isInRows && hasNames, !isInRows && hasNames, 0, 0);
        // Either nothing is left beside the name, or the blocks don't begin and end alike: then
        // there is no table and the source is empty.
        if (!values.isValid() || extent(line, direction) != extent(lines.first(), direction))
            return ChartSource();
        if (hasCategories && source.categories.isEmpty())
            source.categories = address(values);
        else
            source.lines.append({address(values), hasNames ? address(QRect(line.topLeft(), QSize(1, 1))) : QString()});
    }
    return source;
}

// Undoes source() by trial: for columns, then rows, it builds the cells, asks source() for their
// ranges and accepts them only if they match. Where both directions would fit, columns win.
ChartCells ChartCells::of(const ChartSource &source, const Map *map)
{
    const auto range = [map](const QString &address) { return Region(Region::loadOdf(address), map).firstRange(); };
    for (Qt::Orientation direction : {Qt::Vertical, Qt::Horizontal}) {
        const bool isInRows = direction == Qt::Horizontal;
        QVector<QRect> lines;
        const bool hasNames = !source.lines.isEmpty() && !source.lines.first().name.isEmpty();
        const auto withName = [&](const QRect &values) { return values.adjusted(isInRows && hasNames ? -1 : 0, !isInRows && hasNames ? -1 : 0, 0, 0); };
        for (const ChartSource::Line &line : source.lines)
            lines.append(withName(range(line.values)));
        if (lines.isEmpty() || !Region::isValid(lines.first()))
            continue;
        ChartCells cells;
        const bool hasCategories = !source.categories.isEmpty();
        (isInRows ? cells.firstColumnIsLabel : cells.firstRowIsLabel) = hasNames;
        (isInRows ? cells.firstRowIsLabel : cells.firstColumnIsLabel) = hasCategories;
        cells.direction = direction;
        // Put in front, because source() takes the first line as the categories.
        if (hasCategories)
            lines.prepend(withName(range(source.categories)));

        cells.area = joined(lines, direction, Region(Region::loadOdf(source.lines.first().values), map).firstSheet());
        const ChartSource expected = cells.source();
        // A series without a name still matches, even if the table has a cell for one. std::equal
        // with both ends given also demands the same number of lines.
        const auto isSame = [](const ChartSource::Line &a, const ChartSource::Line &b) { return a.values == b.values && (a.name == b.name || b.name.isEmpty()); };
        if (expected.categories == source.categories && std::equal(expected.lines.begin(), expected.lines.end(), source.lines.begin(), source.lines.end(), isSame))
            return cells; // or its ranges lie anywhere
    }
    return ChartCells();
}
