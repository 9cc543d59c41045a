// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportPageOptions.h"

#include "LabelSizeInfo.h"
#include "VyDpi.h"
#include "VyPageFormat.h"
#include "VyUnit.h"

#include <cmath>

namespace
{
/// Cut in each step, so that a page never gets a pixel more than fits on its paper.
int toPixels(double millimeters, int dpi)
{
    // At 96 dpi, 215.9 mm count as 215, which are about 8.464 inches or 812.6 pixels, and the
    // result is 812.
    const double points = VyUnit(VyUnit::Millimeter).fromUserValue(std::floor(millimeters));
    const double inches = std::floor(points / 72 * 100000) / 100000;
    return int(inches * dpi);
}
}

ReportPageOptions::ReportPageOptions(QObject *parent)
    : QObject(parent)
{
}

// A `QObject` cannot be copied, so only the values are taken; the copy has no parent and no
// connections.
ReportPageOptions::ReportPageOptions(const ReportPageOptions &other)
    : QObject()
    , m_values(other.m_values)
{
}

ReportPageOptions &ReportPageOptions::operator=(const ReportPageOptions &other)
{
    // Goes past `change`, so `pageOptionsChanged` is not emitted; parent and connections stay as
    // they are.
    m_values = other.m_values;
    return *this;
}

QString ReportPageOptions::paper() const
{
    return m_values.pageSize == "Labels" ? LabelSizeInfo::find(m_values.labelType).paper() : m_values.pageSize;
}

double ReportPageOptions::widthPx() const
{
    // Custom sizes are not converted here and stand for portrait: 600 x 800 in landscape gives a
    // width of 800.
    if (m_values.pageSize == "Custom")
        return isPortrait() ? m_values.customWidth : m_values.customHeight;
    const auto orientation = isPortrait() ? VyPageFormat::Portrait : VyPageFormat::Landscape;
    return toPixels(VyPageFormat::width(VyPageFormat::formatFromString(paper()), orientation), VyDpi::self()->dpiX());
}

double ReportPageOptions::heightPx() const
{
    if (m_values.pageSize == "Custom")
        return isPortrait() ? m_values.customHeight : m_values.customWidth;
    const auto orientation = isPortrait() ? VyPageFormat::Portrait : VyPageFormat::Landscape;
    return toPixels(VyPageFormat::height(VyPageFormat::formatFromString(paper()), orientation), VyDpi::self()->dpiY());
}
