// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrintSettings.h"

#include "Global.h"

#include <VyGenStyle.h>

#include <cmath>

using namespace Orvanta::Abacon;

PrintSettings::PrintSettings()
    : m_printRegion(wholeSheet())
    , m_pageLimits(-1, -1)
{
}

void PrintSettings::setPageFormat(int format)
{
    m_pageLayout.format = VyPageFormat::Format(format);
    adaptPageSize();
}

void PrintSettings::setPageOrientation(int orientation)
{
    m_pageLayout.orientation = VyPageFormat::Orientation(orientation);
    adaptPageSize();
}

void PrintSettings::adaptPageSize()
{
    if (m_pageLayout.format == VyPageFormat::Custom)
        return;
    m_pageLayout.width = VyPageFormat::width(m_pageLayout.format, m_pageLayout.orientation) * pointsPerMillimetre;
    m_pageLayout.height = VyPageFormat::height(m_pageLayout.format, m_pageLayout.orientation) * pointsPerMillimetre;
}

QString PrintSettings::paperFormatString() const
{
    if (m_pageLayout.format == VyPageFormat::Custom)
        return QString("%1x%2").arg(m_pageLayout.width, 0, 'f', 6).arg(m_pageLayout.height, 0, 'f', 6);
    return VyPageFormat::formatString(m_pageLayout.format);
}

QString PrintSettings::orientationString() const
{
    return m_pageLayout.orientation == VyPageFormat::Landscape ? "Landscape" : "Portrait";
}

double PrintSettings::printWidth() const
{
    return m_pageLayout.width - m_pageLayout.leftMargin - m_pageLayout.rightMargin;
}

double PrintSettings::printHeight() const
{
    const double headings = m_printHeaders ? m_headerHeight + m_footerHeight : 0;
    return m_pageLayout.height - m_pageLayout.topMargin - m_pageLayout.bottomMargin - headings;
}

void PrintSettings::addPrintRange(const QRect &range)
{
    m_printRegion.add(range);
}

void PrintSettings::removePrintRange(const QRect &range)
{
    m_printRegion.sub(range, nullptr);
}

bool PrintSettings::operator==(const PrintSettings &other) const
{
    return m_pageLayout == other.m_pageLayout && m_printGrid == other.m_printGrid && m_printCharts == other.m_printCharts
        && m_printObjects == other.m_printObjects && m_printGraphics == other.m_printGraphics
        && m_printCommentIndicator == other.m_printCommentIndicator && m_printFormulaIndicator == other.m_printFormulaIndicator
        && m_printHeaders == other.m_printHeaders && m_printZeroValues == other.m_printZeroValues
        && m_headerHeight == other.m_headerHeight && m_footerHeight == other.m_footerHeight
        && m_centerHorizontally == other.m_centerHorizontally && m_centerVertically == other.m_centerVertically
        && m_pageOrder == other.m_pageOrder && m_printRegion == other.m_printRegion && m_zoom == other.m_zoom
        && m_pageLimits == other.m_pageLimits && m_mostPages == other.m_mostPages && m_repeatedColumns == other.m_repeatedColumns && m_repeatedRows == other.m_repeatedRows;
}

/// The value of "style:print"; empty when nothing but cells is printed.
static QString printedParts(const PrintSettings &settings, bool formulas)
{
    QStringList names;
    const struct {
        bool printed;
        const char *name;
    } parts[] = {
        {settings.printHeaders(), "headers"},
        {settings.printGrid(), "grid"},
        {settings.printObjects(), "objects"},
        {settings.printCharts(), "charts"},
        {settings.printGraphics(), "drawings"},
        {formulas, "formulas"},
        {settings.printZeroValues(), "zero-values"},
    };
    for (const auto &part : parts) {
        if (part.printed)
            names += part.name;
    }
    return names.join(' ');
}

static const char *centering(const PrintSettings &settings)
{
    if (settings.centerHorizontally())
        return settings.centerVertically() ? "both" : "horizontal";
    return settings.centerVertically() ? "vertical" : "none";
}

VyGenStyle PrintSettings::odfPageLayout(bool formulas) const
{
    VyGenStyle style = m_pageLayout.saveOdf();
    style.addProperty("style:print", printedParts(*this, formulas));
    style.addProperty("style:print-page-order", m_pageOrder == LeftToRight ? "ltr" : "ttb");
    const bool isOnePage = m_pageLimits == QSize(1, 1); // other limits only stand in later versions of the format
    if (isOnePage)
        style.addProperty("style:scale-to-pages", 1);
    else if (m_mostPages > 0)
        style.addProperty("style:scale-to-pages", m_mostPages);
    if (m_pageLimits.width() > 0 && !isOnePage)
        style.addProperty("style:scale-to-X", m_pageLimits.width());
    if (m_pageLimits.height() > 0 && !isOnePage)
        style.addProperty("style:scale-to-Y", m_pageLimits.height());
    if (!isLimited() && m_zoom != 1.0)
        style.addProperty("style:scale-to", QString("%1%").arg(int(std::floor(m_zoom * 100 + 0.5))));
    style.addProperty("style:table-centering", centering(*this));
    return style;
}
