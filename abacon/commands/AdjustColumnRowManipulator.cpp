// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AdjustColumnRowManipulator.h"

#include "CellText.h"
#include "NeededSizes.h"

#include <Cell.h>
#include <CellContents.h>
#include <CellStorage.h>
#include <CustomStyle.h>
#include <Damages.h>
#include <FusionStorage.h>
#include <Limits.h>
#include <LineRun.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <ShownCells.h>
#include <StyleManager.h>
#include <StyleStorage.h>
#include <Value.h>
#include <ValueStorage.h>

#include <KLocalizedString>

#include <algorithm>
#include <cmath>
#include <vector>

using namespace Orvanta::Abacon;

namespace
{
constexpr double noSize = NeededSizes::nothing;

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

void setWidths(Sheet *sheet, const Sizes &widths)
{
    sheet->resizeLines([&] {
        for (int column = 1; column < int(widths.size()); ++column) {
            if (widths[std::size_t(column)] != noSize)
                sheet->nonDefaultColumnFormat(column)->setWidth(std::max(widths[std::size_t(column)], 2.0));
        }
    });
}

void setHeights(Sheet *sheet, const Sizes &heights)
{
    if (!heights.empty()) // there is no row 0
        sheet->resizeLines([&] { sheet->rowFormats()->setOptimalHeights(1, {heights.begin() + 1, heights.end()}); });
}

constexpr double margins = 2; // above and below a text; other programs do with less

/// Whether the usual rows were made for the usual font.
bool areUsualRowsRoomy(const Map *map)
{
    constexpr double lineHeight = 1.25; // of most fonts, by their size
    return map->styleManager()->defaultStyle()->fontSize() * lineHeight <= map->defaultRowFormat()->height();
}

/// The most that a text may need to do with a usual row. Where another font stands in for that of the file, each line needs more
/// than the rows have; they would grow one by one, as people type.
double enoughForUsualRow(const Map *map)
{
    const double usual = map->defaultRowFormat()->height();
    if (!areUsualRowsRoomy(map))
        return usual;
    const CellFont font(map->styleManager()->defaultStyle()->font());
    return std::max(usual, font.ascent + font.descent + font.leading + margins);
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
    if (m_fitColumns)
        fitColumns();
    if (m_fitRows)
        fitRows(); // wrapped texts lie in the new widths
    return true;
}

void AdjustColumnRowManipulator::fitColumns()
{
    NeededSizes cells(sheet());
    Sizes widths;
    visitCells(sheet(), rects(), [&](const Cell &cell) { enlarge(widths, cell.column(), cells.width(cell)); });
    setWidths(sheet(), widths);
}

void AdjustColumnRowManipulator::fitRows()
{
    NeededSizes cells(sheet());
    Sizes heights;
    visitCells(sheet(), rects(), [&](const Cell &cell) { enlarge(heights, cell.row(), cells.height(cell)); });
    std::replace(heights.begin(), heights.end(), 0.0, noSize);
    setHeights(sheet(), heights);
}

/// Whether there is more room than a usual text needs, be it that a row has grown or that somebody has made it higher.
static bool hasHighRows(const Sheet *sheet, const QRect &cells)
{
    const double usual = sheet->map()->defaultRowFormat()->height();
    for (int row = cells.top(), last = 0; row <= cells.bottom(); row = last + 1) {
        if (sheet->rowFormats()->rowHeight(row, &last) > usual + margins)
            return true;
    }
    return false;
}

/// The rows that have grown with a text, if there are any.
static QVector<LineRun> grownRows(const Sheet *sheet, const QRect &cells)
{
    const double usual = sheet->map()->defaultRowFormat()->height();
    const RowFormatStorage *const rows = sheet->rowFormats();
    QVector<LineRun> grown;
    for (int row = cells.top(), last = 0; row <= cells.bottom(); row = last + 1) {
        int lastAlike = 0;
        const bool follows = rows->hasOptimalHeight(row, &lastAlike);
        const double height = rows->rowHeight(row, &last);
        last = std::min({last, lastAlike, cells.bottom()});
        if (follows && height > usual + margins)
            grown.append({row, last});
    }
    return grown;
}

void AdjustColumnRowManipulator::followText(Sheet *sheet, const Region &changed)
{
    const RowFormatStorage *const rows = sheet->rowFormats();
    const double usual = sheet->map()->defaultRowFormat()->height();
    NeededSizes cells(sheet);
    Sizes needed;
    int known = 0; // the last row that was looked at
    bool follows = false;
    visitCells(sheet, changed.rects(), [&](const Cell &cell) {
        if (cell.row() != known) {
            known = cell.row();
            follows = rows->rowHeight(known) == usual || rows->hasOptimalHeight(known);
        }
        if (follows)
            enlarge(needed, known, std::max(cells.height(cell), 0.0));
    });

    for (const QRect &cells : changed.rects()) { // nothing may be left in them
        for (const LineRun &run : grownRows(sheet, cells)) {
            for (int row = run.first; row <= run.last; ++row)
                enlarge(needed, row, 0);
        }
    }

    Sizes heights;
    const double enough = enoughForUsualRow(sheet->map());
    for (int row = 1; row < int(needed.size()); ++row) {
        if (needed[std::size_t(row)] == noSize)
            continue;
        const double present = rows->rowHeight(row);
        double height = std::max(needed[std::size_t(row)], std::min(usual, present)); // other programs make lower rows
        if (height < present) { // unless another of its cells needs that
            visitCells(sheet, {QRect(1, row, lastColumn, 1)}, [&](const Cell &cell) { height = std::max(height, cells.height(cell)); });
        }
        if (height <= enough)
            height = present > enough ? usual : std::max(present, std::min(height, usual));
        if (std::abs(height - present) > margins)
            enlarge(heights, row, height);
    }
    setHeights(sheet, heights);
}

void AdjustColumnRowManipulator::followMovedText(Sheet *sheet, const QRect &cells)
{
    if (hasHighRows(sheet, cells))
        followText(sheet, Region(cells, sheet));
}

/// Whether texts with one of these looks may need more than a usual row.
static bool hasHighLooks(const Sheet *sheet, const QRect &cells)
{
    const double usual = sheet->map()->styleManager()->defaultStyle()->fontSize();
    const auto looks = sheet->styleStorage()->looks(cells);
    return std::any_of(looks.begin(), looks.end(), [&](const auto &piece) {
        const Style look = sheet->cellStorage()->style(piece.first.left(), piece.first.top());
        return look.wrapText() || look.verticalText() || look.angle() != 0 || look.fontSize() > usual + 1;
    });
}

/// Whether some of the texts have several lines, or letters of their own sizes.
static bool hasHighTexts(const Sheet *sheet, const QRect &cells)
{
    const CellContents contents = sheet->cellStorage()->contents();
    if (contents.richTexts.subStorage(QVector<QRect>{cells}).count() > 0)
        return true;
    bool hasLines = false;
    contents.values.subStorage(QVector<QRect>{cells}).forEachCell([&](int, int, const Value &value) { hasLines = hasLines || (value.isString() && value.asString().contains('\n')); });
    return hasLines;
}

/// Other processes don't say how high the rows were.
void AdjustColumnRowManipulator::followPastedText(Sheet *sheet, const QRect &cells, const Region &source)
{
    const QVector<QRect> copied = source.rects();
    const bool wasHigh = std::any_of(copied.begin(), copied.end(), [&](const QRect &rect) { return hasHighRows(source.firstSheet(), rect) || hasHighTexts(source.firstSheet(), rect); });
    if (wasHigh || hasHighRows(sheet, cells) || hasHighLooks(sheet, cells))
        followText(sheet, ShownCells(cells, sheet).region());
}

void AdjustColumnRowManipulator::fitUnsaidRows(Sheet *sheet)
{
    const RowFormatStorage *const rows = sheet->rowFormats();
    const double usual = sheet->map()->defaultRowFormat()->height();
    const QRect used = sheet->usedArea(true);
    Region unsaid;
    for (int row = 1, last = 0; row <= used.bottom(); row = last + 1) {
        int lastAlike = 0;
        const bool isSaid = rows->hasOptimalHeight(row, &lastAlike);
        const double height = rows->rowHeight(row, &last);
        last = std::min({last, lastAlike, used.bottom()});
        if (!isSaid && height == usual)
            unsaid.add(QRect(QPoint(1, row), QPoint(used.right(), last)), sheet);
    }
    if (!unsaid.isEmpty() && (!areUsualRowsRoomy(sheet->map()) || hasHighLooks(sheet, used) || hasHighTexts(sheet, used))) // most lists have neither
        followText(sheet, unsaid);
}

bool AdjustColumnRowManipulator::concernsHeights(const Style &changes)
{
    constexpr Style::Key keys[] = {Style::NamedStyleKey, Style::FontSize, Style::FontFamily, Style::WrapText, Style::VerticalText, Style::Angle};
    return changes.isWholeLook() || std::any_of(std::begin(keys), std::end(keys), [&](Style::Key key) { return changes.hasAttribute(key); });
}

/// Cells keep the looks that they once had from named styles, so that these needn't be put together each time.
void AdjustColumnRowManipulator::followStyles(Map *map, const Style &changes)
{
    const QList<Sheet *> sheets = map->findChildren<Sheet *>(QString(), Qt::FindDirectChildrenOnly); // removed ones may come back
    for (Sheet *sheet : sheets) {
        sheet->cellStorage()->invalidateStyleCache();
        if (concernsHeights(changes))
            map->withoutStop([sheet] { followText(sheet, Region(sheet->usedArea(), sheet)); });
        map->addDamage(new SheetDamage(sheet, SheetDamage::Content));
    }
}

void AdjustColumnRowManipulator::showMoments(Sheet *sheet, const Region &typed)
{
    const double usual = sheet->map()->defaultColumnFormat()->width();
    NeededSizes cells(sheet);
    Sizes widths;
    visitCells(sheet, typed.rects(), [&](const Cell &cell) {
        if (cell.value().format() != Value::Format::DateTime || sheet->columnFormat(cell.column())->width() != usual)
            return;
        if (const double width = cells.width(cell); width > usual)
            enlarge(widths, cell.column(), width);
    });
    if (!widths.empty())
        setWidths(sheet, widths);
}
