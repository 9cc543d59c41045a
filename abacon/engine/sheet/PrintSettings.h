// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Region.h"
#include "abaconodf_export.h"

#include <VyPageLayout.h>

#include <QPair>
#include <QSize>

class VyGenStyle;

namespace Orvanta::Abacon
{
/// How a sheet is printed. Change a copy and hand it to Sheet::setPrintSettings().
class ABACONODF_EXPORT PrintSettings
{
public:
    enum PageOrder {
        TopToBottom = 0,
        LeftToRight = 1,
    };

    PrintSettings();

    const VyPageLayout &pageLayout() const { return m_pageLayout; }
    void setPageLayout(const VyPageLayout &layout) { m_pageLayout = layout; }
    void setPageFormat(int format); // a VyPageFormat::Format; the size follows
    void setPageOrientation(int orientation);
    QString paperFormatString() const;
    QString orientationString() const;
    double printWidth() const; // between the margins
    double printHeight() const; // without the room of header and footer

    bool printGrid() const { return m_printGrid; }
    bool printCharts() const { return m_printCharts; }
    bool printObjects() const { return m_printObjects; }
    bool printGraphics() const { return m_printGraphics; }
    bool printCommentIndicator() const { return m_printCommentIndicator; }
    bool printFormulaIndicator() const { return m_printFormulaIndicator; }
    bool printHeaders() const { return m_printHeaders; }
    bool printZeroValues() const { return m_printZeroValues; }
    bool centerHorizontally() const { return m_centerHorizontally; }
    bool centerVertically() const { return m_centerVertically; }
    void setPrintGrid(bool on) { m_printGrid = on; }
    void setPrintCharts(bool on) { m_printCharts = on; }
    void setPrintObjects(bool on) { m_printObjects = on; }
    void setPrintGraphics(bool on) { m_printGraphics = on; }
    void setPrintCommentIndicator(bool on) { m_printCommentIndicator = on; }
    void setPrintFormulaIndicator(bool on) { m_printFormulaIndicator = on; }
    void setPrintHeaders(bool on) { m_printHeaders = on; }
    void setPrintZeroValues(bool on) { m_printZeroValues = on; }
    void setCenterHorizontally(bool on) { m_centerHorizontally = on; }
    void setCenterVertically(bool on) { m_centerVertically = on; }

    PageOrder pageOrder() const { return m_pageOrder; }
    void setPageOrder(PageOrder order) { m_pageOrder = order; }

    /// The room that header and footer have between margin and cells, in points. Without any they stand in the margins.
    double headerHeight() const { return m_headerHeight; }
    double footerHeight() const { return m_footerHeight; }
    void setHeaderHeight(double height) { m_headerHeight = height; }
    void setFooterHeight(double height) { m_footerHeight = height; }

    /// Its last range is what is printed.
    const Region &printRegion() const { return m_printRegion; }
    void setPrintRegion(const Region &region) { m_printRegion = region; }
    void addPrintRange(const QRect &range);
    void removePrintRange(const QRect &range);

    double zoom() const { return m_zoom; }
    void setZoom(double zoom) { m_zoom = zoom; }
    /// The most pages across and down; 0 or less is no limit.
    const QSize &pageLimits() const { return m_pageLimits; }
    void setPageLimits(const QSize &limits) { m_pageLimits = limits; }
    /// The most pages in all, however they lie; 0 is no limit.
    int mostPages() const { return m_mostPages; }
    void setMostPages(int pages) { m_mostPages = pages; }
    bool isLimited() const { return m_pageLimits.width() > 0 || m_pageLimits.height() > 0 || m_mostPages > 0; }

    /// First and last of the columns printed again on every page; 0 is none.
    const QPair<int, int> &repeatedColumns() const { return m_repeatedColumns; }
    void setRepeatedColumns(const QPair<int, int> &columns) { m_repeatedColumns = columns; }
    const QPair<int, int> &repeatedRows() const { return m_repeatedRows; }
    void setRepeatedRows(const QPair<int, int> &rows) { m_repeatedRows = rows; }

    bool operator==(const PrintSettings &other) const;
    bool operator!=(const PrintSettings &other) const { return !(*this == other); }

    VyGenStyle odfPageLayout(bool formulas) const;

private:
    void adaptPageSize();

    VyPageLayout m_pageLayout;
    bool m_printGrid = false;
    bool m_printCharts = true;
    bool m_printObjects = true;
    bool m_printGraphics = true;
    bool m_printCommentIndicator = false;
    bool m_printFormulaIndicator = false;
    bool m_printHeaders = true;
    bool m_printZeroValues = true;
    bool m_centerHorizontally = false;
    bool m_centerVertically = false;
    double m_headerHeight = 0;
    double m_footerHeight = 0;
    PageOrder m_pageOrder = LeftToRight;
    Region m_printRegion;
    double m_zoom = 1.0;
    QSize m_pageLimits;
    int m_mostPages = 0;
    QPair<int, int> m_repeatedColumns;
    QPair<int, int> m_repeatedRows;
};
}
