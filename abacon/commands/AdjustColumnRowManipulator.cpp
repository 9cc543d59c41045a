// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AdjustColumnRowManipulator.h"

#include "CellView.h"
#include "SheetView.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Damages.h>
#include <Limits.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Value.h>
#include <ValueStorage.h>

#include <KLocalizedString>

#include <QMap>

#include <algorithm>
#include <limits>

using namespace Orvanta::Abacon;

namespace
{
constexpr double noSize = -1; // for lines whose cells ask for nothing
constexpr double slack = 1; // points; files round sizes

/// How large lines have to be for what their cells show, as it is painted.
using Sizes = QMap<int, double>;

/// Only cells that show something count, so only stored ones are visited.
template<typename Visit>
void visitCells(const Sheet *sheet, const QVector<QRect> &cells, const Visit &visit)
{
    for (const QRect &rect : cells) {
        const auto held = sheet->valueStorage()->subStorage(QVector<QRect>{rect});
        for (int i = 0; i < held.count(); ++i) {
            const Cell cell(sheet, held.col(i), held.row(i));
            if (!cell.isPartOfMerged())
                visit(cell);
        }
    }
}

void enlarge(Sizes &sizes, int line, double size)
{
    double &known = sizes.insert(line, sizes.value(line, noSize)).value();
    known = std::max(known, size);
}

double neededWidth(SheetView &view, const Cell &cell)
{
    double width = CellView::wantedSize(&view, cell).width();
    if (width <= 0)
        return noSize;
    for (int i = 1; i <= cell.mergedXCells(); ++i)
        width -= cell.sheet()->columnFormat(cell.column() + i)->width();
    return width + slack;
}

double neededHeight(SheetView &view, const Cell &cell)
{
    double height = CellView::wantedHeight(&view, cell);
    if (height <= 0)
        return noSize;
    for (int i = 1; i <= cell.mergedYCells(); ++i)
        height -= cell.sheet()->rowFormats()->rowHeight(cell.row() + i);
    return height;
}

void setWidths(Sheet *sheet, const Sizes &widths)
{
    for (auto column = widths.cbegin(); column != widths.cend(); ++column) {
        if (column.value() == noSize)
            continue;
        ColumnFormat *const format = sheet->nonDefaultColumnFormat(column.key());
        const double behind = sheet->columnPosition(column.key() + 1);
        const double before = format->visibleWidth();
        format->setWidth(std::max(column.value(), 2.0));
        sheet->adjustCellAnchoredShapesX(behind, std::numeric_limits<double>::max(), format->visibleWidth() - before);
    }
}

void setHeights(Sheet *sheet, const Sizes &heights, bool areOptimal)
{
    RowFormatStorage *const rows = sheet->rowFormats();
    const bool hasShapes = !sheet->shapes().isEmpty(); // which move with the row that they begin in
    for (auto row = heights.cbegin(); row != heights.cend();) {
        const int first = row.key();
        const double height = row.value();
        int last = first;
        for (++row; !hasShapes && row != heights.cend() && row.key() == last + 1 && row.value() == height; ++row)
            ++last;
        const double behind = hasShapes ? sheet->rowPosition(last + 1) : 0;
        const double before = rows->rowHeight(first);
        rows->setRowHeight(first, last, height);
        if (areOptimal)
            rows->setOptimalHeight(first, last, true);
        if (hasShapes && !rows->isHiddenOrFiltered(first))
            sheet->adjustCellAnchoredShapesY(behind, std::numeric_limits<double>::max(), height - before);
    }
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
    SheetView view(sheet());
    Sizes widths;
    visitCells(sheet(), rects(), [&](const Cell &cell) { enlarge(widths, cell.column(), neededWidth(view, cell)); });
    setWidths(sheet(), widths);
}

void AdjustColumnRowManipulator::fitRows()
{
    SheetView view(sheet());
    Sizes heights;
    visitCells(sheet(), rects(), [&](const Cell &cell) { enlarge(heights, cell.row(), neededHeight(view, cell)); });
    for (auto row = heights.begin(); row != heights.end();)
        row = row.value() <= 0 ? heights.erase(row) : std::next(row);
    setHeights(sheet(), heights, false);
}

void AdjustColumnRowManipulator::followText(Sheet *sheet, const Region &changed)
{
    constexpr double margins = 2; // above and below the text; others do with less
    const RowFormatStorage *const rows = sheet->rowFormats();
    const double usual = sheet->map()->defaultRowFormat()->height();
    SheetView view(sheet);
    Sizes needed;
    visitCells(sheet, changed.rects(), [&](const Cell &cell) {
        if (rows->rowHeight(cell.row()) == usual || rows->hasOptimalHeight(cell.row()))
            enlarge(needed, cell.row(), neededHeight(view, cell));
    });

    Sizes heights;
    for (auto row = needed.cbegin(); row != needed.cend(); ++row) {
        const double present = rows->rowHeight(row.key());
        double height = std::max(row.value(), usual);
        if (height < present) { // unless another of its cells needs that
            visitCells(sheet, {QRect(1, row.key(), lastColumn, 1)}, [&](const Cell &cell) { height = std::max(height, neededHeight(view, cell)); });
        }
        if (std::abs(height - present) > margins)
            heights.insert(row.key(), height);
    }
    if (heights.isEmpty())
        return;
    sheet->recordLines();
    setHeights(sheet, heights, true);
    sheet->map()->addDamage(new SheetDamage(sheet, SheetDamage::Content | SheetDamage::Rows));
}

void AdjustColumnRowManipulator::showMoments(Sheet *sheet, const Region &typed)
{
    const double usual = sheet->map()->defaultColumnFormat()->width();
    SheetView view(sheet);
    Sizes widths;
    visitCells(sheet, typed.rects(), [&](const Cell &cell) {
        if (cell.value().format() != Value::Format::DateTime || sheet->columnFormat(cell.column())->width() != usual)
            return;
        if (const double width = neededWidth(view, cell); width > usual)
            enlarge(widths, cell.column(), width);
    });
    if (widths.isEmpty())
        return;
    sheet->recordLines();
    setWidths(sheet, widths);
    sheet->map()->addDamage(new SheetDamage(sheet, SheetDamage::Content | SheetDamage::Columns));
}
