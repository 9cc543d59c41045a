// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QRect>
#include <QRectF>
#include <QVector>

#include <memory>
#include <vector>

namespace Orvanta::Abacon
{
class HeaderFooter;
class PrintSettings;
class Sheet;
struct LineChange;

/**
 * Lays a sheet out in pages: bands of columns, one page wide, crossed with bands of rows, one page high.
 *
 * The bands are worked out as far as somebody has asked, and dropped from where something changes.
 * setSettings() with `force` works out all of them.
 */
class ABACONODF_EXPORT SheetPrint
{
public:
    explicit SheetPrint(Sheet *sheet);
    ~SheetPrint();

    PrintSettings *settings() const;
    HeaderFooter *headerFooter() const;
    void setSettings(const PrintSettings &settings, bool force = false);
    /// Prints this sheet as `other` is printed, header and footer included.
    void copySettings(const SheetPrint &other);

    /// Whether a page begins at the column, or has just ended.
    bool isColumnOnNewPage(int column);
    bool isRowOnNewPage(int row);
    /// Widths or breaks have changed from this column (row) on.
    void updateHorizontalPageParameters(int column);
    void updateVerticalPageParameters(int row);

    // Of the pages worked out so far, counted from 1
    int pageCount() const;
    QRect cellRange(int page) const;
    /// Left and top are the space that the repeated columns and rows take; width and height include it.
    QRectF documentArea(int page) const;

    /// The pages, in the order of printing, that have some of these cells. They must lie in the print range.
    std::vector<QRect> pagesWith(const QVector<QRect> &cells);
    /// The range as people mean it who choose whole lines: up to `end`.
    static QRect withoutEmptyEnd(const QRect &range, const QPoint &end);
    /// Whether the cells lie at the last column or row, of this program or another.
    static bool endsWithSheet(const QRect &cells);

    /// The print range and the repeated lines follow the cells.
    void linesChanged(const LineChange &change);
    void contentChanged(); ///< The scale of a sheet that is limited to some pages depends on it.

private:
    struct Private;
    std::unique_ptr<Private> d;
};
}
