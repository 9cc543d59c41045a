// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetPrint.h"

#include "Global.h"
#include "HeaderFooter.h"
#include "LineChange.h"
#include "PageBands.h"
#include "PrintSettings.h"
#include "RowColumnFormat.h"
#include "RowFormatStorage.h"
#include "Sheet.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <set>
#include <utility>

using namespace Orvanta::Abacon;

struct SheetPrint::Private {
    explicit Private(Sheet *sheet)
        : sheet(sheet), headerFooter(sheet) { }

    PageBands::Lines columnLines() const;
    PageBands::Lines rowLines() const;
    double pageSize(double printable) const;
    struct Page {
        const PageBands::Band *columns;
        const PageBands::Band *rows;
    };
    Page page(int number) const;
    void layOutAll();
    void fitPageLimits();
    void fitIfNeeded();

    Sheet *const sheet;
    PrintSettings settings;
    HeaderFooter headerFooter;
    PageBands columns;
    PageBands rows;
    bool usesColumnBreaks = true; ///< those that people have set, unless they alone make too many pages
    bool usesRowBreaks = true;
    bool isFitted = false; ///< the scale is that of the limits
    QRect fittedArea; ///< that was printed then
    bool hasOtherContent = false; ///< so there may be more or less to print
};

namespace
{
/// How many columns and rows the sheets of programs have, or had. Who prints whole lines names the last one.
constexpr int commonWidths[] = {256, 1024, 16384, lastColumn};
constexpr int commonHeights[] = {16384, 65536, lastRow};

template<typename Sizes>
bool isLast(int line, const Sizes &sizes)
{
    return std::find(std::begin(sizes), std::end(sizes), line) != std::end(sizes);
}
}

/// A page without room, or a scale of 0, can only come from a damaged file; nothing is cut then.
/// Widths that follow from letters differ a little between programs, and what just filled a page there has to fit here.
double SheetPrint::Private::pageSize(double printable) const
{
    constexpr double tolerance = 1.005;
    return printable > 0 && settings.zoom() > 0 ? tolerance * printable / settings.zoom() : std::numeric_limits<double>::infinity();
}

PageBands::Lines SheetPrint::Private::columnLines() const
{
    const QRect range = settings.printRegion().lastRange();
    return {range.left(), range.right(), settings.repeatedColumns(), pageSize(settings.printWidth()),
            [this](int column) { return sheet->columnFormat(column)->visibleWidth(); },
            [this](int column) { return usesColumnBreaks && sheet->columnFormat(column)->hasPageBreak(); }};
}

PageBands::Lines SheetPrint::Private::rowLines() const
{
    const QRect range = settings.printRegion().lastRange();
    return {range.top(), range.bottom(), settings.repeatedRows(), pageSize(settings.printHeight()),
            [this](int row) { return sheet->rowFormats()->visibleHeight(row); },
            [this](int row) { return usesRowBreaks && sheet->rowFormats()->hasPageBreak(row); }};
}

/// All of a range that somebody has chosen, else as far as there is something to print.
void SheetPrint::Private::layOutAll()
{
    const QRect cells = withoutEmptyEnd(settings.printRegion().lastRange(), sheet->printedArea().bottomRight());
    columns.extendTo(cells.right(), columnLines());
    rows.extendTo(cells.bottom(), rowLines());
}

/// The largest scale, in whole percent and not above 100, at which the pages stay within both limits.
void SheetPrint::Private::fitPageLimits()
{
    const QSize limits = settings.pageLimits();
    const auto fits = [&](int percent) {
        settings.setZoom(percent / 100.0);
        columns = {};
        rows = {};
        layOutAll();
        const int most = settings.mostPages();
        return (limits.width() <= 0 || columns.count() <= limits.width()) && (limits.height() <= 0 || rows.count() <= limits.height())
            && (most <= 0 || qint64(columns.count()) * rows.count() <= most);
    };
    int fitting = 1;
    int tooLarge = 101;
    usesColumnBreaks = true;
    usesRowBreaks = true;
    if (!fits(fitting)) {
        const int most = settings.mostPages();
        const bool areTooMany = most > 0 && qint64(columns.count()) * rows.count() > most;
        usesColumnBreaks = !areTooMany && (limits.width() <= 0 || columns.count() <= limits.width());
        usesRowBreaks = !areTooMany && (limits.height() <= 0 || rows.count() <= limits.height());
    }
    while (tooLarge - fitting > 1) {
        const int middle = (fitting + tooLarge) / 2;
        (fits(middle) ? fitting : tooLarge) = middle;
    }
    fits(fitting);
    isFitted = true;
    fittedArea = sheet->printedArea();
}

/// Whoever shows where pages end needs the scale; loading has no cells yet that could tell it.
void SheetPrint::Private::fitIfNeeded()
{
    if (!settings.isLimited())
        return;
    const bool hasOther = std::exchange(hasOtherContent, false);
    if (!isFitted || (hasOther && fittedArea != sheet->printedArea()))
        fitPageLimits();
}

SheetPrint::SheetPrint(Sheet *sheet)
    : d(new Private(sheet))
{
}

SheetPrint::~SheetPrint() = default;

PrintSettings *SheetPrint::settings() const
{
    return &d->settings;
}

HeaderFooter *SheetPrint::headerFooter() const
{
    return &d->headerFooter;
}

void SheetPrint::setSettings(const PrintSettings &settings, bool force)
{
    const bool limitsChanged = settings.pageLimits() != d->settings.pageLimits() || settings.mostPages() != d->settings.mostPages();
    d->settings = settings;
    d->usesColumnBreaks = true;
    d->usesRowBreaks = true;
    d->isFitted = false;
    d->columns = {};
    d->rows = {};
    if (settings.isLimited() && (force || limitsChanged))
        d->fitPageLimits();
    else if (force)
        d->layOutAll();
}

void SheetPrint::copySettings(const SheetPrint &other)
{
    PrintSettings settings = *other.settings();
    Region region;
    for (const Region::Element &element : settings.printRegion())
        region.append(Region(element.rect(), element.sheet() ? d->sheet : nullptr));
    settings.setPrintRegion(region);
    setSettings(settings);
    d->headerFooter.copyTexts(*other.headerFooter());
}

void SheetPrint::contentChanged()
{
    d->hasOtherContent = true;
}

bool SheetPrint::isColumnOnNewPage(int column)
{
    d->fitIfNeeded();
    const PageBands::Lines lines = d->columnLines();
    if (column == lines.first || column == lines.last + 1)
        return true;
    if (column < lines.first || column > lines.last)
        return false;
    d->columns.extendTo(column, lines);
    return d->columns.beginsAt(column);
}

bool SheetPrint::isRowOnNewPage(int row)
{
    d->fitIfNeeded();
    const PageBands::Lines lines = d->rowLines();
    if (row == lines.first || row == lines.last + 1)
        return true;
    if (row < lines.first || row > lines.last)
        return false;
    d->rows.extendTo(row, lines);
    return d->rows.beginsAt(row);
}

void SheetPrint::updateHorizontalPageParameters(int column)
{
    d->isFitted = false;
    d->columns.dropFrom(column);
}

void SheetPrint::updateVerticalPageParameters(int row)
{
    d->isFitted = false;
    d->rows.dropFrom(row);
}

int SheetPrint::pageCount() const
{
    return int(std::min<qint64>(qint64(d->columns.count()) * d->rows.count(), std::numeric_limits<int>::max()));
}

/// The bands that cross on a page; null beyond the last page.
SheetPrint::Private::Page SheetPrint::Private::page(int number) const
{
    const int index = number - 1;
    if (index < 0 || index >= qint64(columns.count()) * rows.count())
        return {nullptr, nullptr};
    if (settings.pageOrder() == PrintSettings::LeftToRight)
        return {&columns.at(index % columns.count()), &rows.at(index / columns.count())};
    return {&columns.at(index / rows.count()), &rows.at(index % rows.count())};
}

QRect SheetPrint::cellRange(int page) const
{
    const auto [columns, rows] = d->page(page);
    return columns ? QRect(QPoint(columns->first, rows->first), QPoint(columns->last, rows->last)) : QRect();
}

QRectF SheetPrint::documentArea(int page) const
{
    const auto [columns, rows] = d->page(page);
    return columns ? QRectF(columns->offset, rows->offset, columns->extent, rows->extent) : QRectF();
}

std::vector<QRect> SheetPrint::pagesWith(const QVector<QRect> &cells)
{
    const bool goesAcross = d->settings.pageOrder() == PrintSettings::LeftToRight;
    const PageBands::Lines columnLines = d->columnLines(), rowLines = d->rowLines();
    std::set<std::pair<int, int>> pages; // by the indexes of their bands
    for (const QRect &block : cells) {
        d->columns.extendTo(block.right(), columnLines);
        d->rows.extendTo(block.bottom(), rowLines);
        const int lastColumn = d->columns.indexOf(block.right()), lastRow = d->rows.indexOf(block.bottom());
        for (int column = d->columns.indexOf(block.left()); column <= lastColumn; ++column) {
            for (int row = d->rows.indexOf(block.top()); row <= lastRow; ++row)
                pages.insert(goesAcross ? std::pair(row, column) : std::pair(column, row));
        }
    }
    std::vector<QRect> result;
    result.reserve(pages.size());
    for (const auto &[outer, inner] : pages) {
        const PageBands::Band &columns = d->columns.at(goesAcross ? inner : outer), &rows = d->rows.at(goesAcross ? outer : inner);
        result.emplace_back(QPoint(columns.first, rows.first), QPoint(columns.last, rows.last));
    }
    return result;
}

QRect SheetPrint::withoutEmptyEnd(const QRect &range, const QPoint &end)
{
    const bool areWholeRows = range.right() == lastColumn || (range.left() == 1 && isLast(range.right(), commonWidths));
    const bool areWholeColumns = range.bottom() == lastRow || (range.top() == 1 && isLast(range.bottom(), commonHeights));
    return QRect(range.topLeft(), QPoint(areWholeRows ? std::min(end.x(), range.right()) : range.right(), areWholeColumns ? std::min(end.y(), range.bottom()) : range.bottom()));
}

bool SheetPrint::endsWithSheet(const QRect &cells)
{
    return isLast(cells.right(), commonWidths) || isLast(cells.bottom(), commonHeights);
}

void SheetPrint::linesChanged(const LineChange &change)
{
    PrintSettings settings = d->settings;
    const bool isColumns = change.orientation == Qt::Horizontal;
    QPair<int, int> repeated = isColumns ? settings.repeatedColumns() : settings.repeatedRows();
    if (repeated.first > 0 && !change.apply(repeated.first, repeated.second))
        repeated = {change.position, change.position}; // where another heading may come
    if (isColumns)
        settings.setRepeatedColumns(repeated);
    else
        settings.setRepeatedRows(repeated);
    setSettings(settings);
}
