// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPageLayout.h"

#include "VyGenStyle.h"
#include "VyUnit.h"
#include "VyXml.h"
#include "VyXmlNS.h"

#include <cmath>
#include <tuple>

namespace
{
qreal points(qreal millimeters)
{
    return VyUnit(VyUnit::Millimeter).fromUserValue(millimeters);
}

/// The paper of this size, however it lies; programs round in their own ways.
VyPageFormat::Format formatOf(qreal width, qreal height)
{
    constexpr qreal tolerance = 2;
    const int count = VyPageFormat::pageFormatNames().size();
    for (int i = 0; i < count; ++i) {
        const auto format = VyPageFormat::Format(i);
        if (format == VyPageFormat::Custom || format == VyPageFormat::Screen)
            continue;
        if (std::abs(points(VyPageFormat::width(format)) - std::min(width, height)) < tolerance
            && std::abs(points(VyPageFormat::height(format)) - std::max(width, height)) < tolerance)
            return format;
    }
    return VyPageFormat::Custom;
}

auto fields(const VyPageLayout &l)
{
    return std::tie(l.format, l.orientation, l.width, l.height, l.leftMargin, l.rightMargin, l.topMargin, l.bottomMargin);
}
}

VyPageLayout::VyPageLayout()
    : format(VyPageFormat::defaultFormat())
    , orientation(VyPageFormat::Portrait)
    , width(points(VyPageFormat::width(format)))
    , height(points(VyPageFormat::height(format)))
    , leftMargin(points(20))
    , rightMargin(leftMargin)
    , topMargin(leftMargin)
    , bottomMargin(leftMargin)
{
}

bool VyPageLayout::operator==(const VyPageLayout &other) const
{
    return fields(*this) == fields(other);
}

VyGenStyle VyPageLayout::saveOdf() const
{
    VyGenStyle style(VyGenStyle::PageLayoutStyle);
    style.addPropertyPt("fo:page-width", width);
    style.addPropertyPt("fo:page-height", height);
    style.addProperty("style:print-orientation", orientation == VyPageFormat::Landscape ? "landscape" : "portrait");
    style.addPropertyPt("fo:margin-left", leftMargin);
    style.addPropertyPt("fo:margin-right", rightMargin);
    style.addPropertyPt("fo:margin-top", topMargin);
    style.addPropertyPt("fo:margin-bottom", bottomMargin);
    return style;
}

void VyPageLayout::loadOdf(const VyXmlElement &pageLayout)
{
    const VyXmlElement properties = VyXml::namedItemNS(pageLayout, VyXmlNS::style, "page-layout-properties");
    const auto read = [&](const char *name, qreal defaultValue) {
        return VyUnit::parseValue(properties.attributeNS(VyXmlNS::fo, name), defaultValue);
    };
    const qreal newWidth = read("page-width", width);
    const qreal newHeight = read("page-height", height);
    if (newWidth > 0 && newHeight > 0 && (newWidth != width || newHeight != height)) {
        width = newWidth;
        height = newHeight;
        format = formatOf(width, height);
    }
    const QString written = properties.attributeNS(VyXmlNS::style, "print-orientation");
    const bool isLandscape = written.isEmpty() ? width > height : written == "landscape";
    orientation = isLandscape ? VyPageFormat::Landscape : VyPageFormat::Portrait;
    leftMargin = read("margin-left", read("margin", leftMargin));
    rightMargin = read("margin-right", read("margin", rightMargin));
    topMargin = read("margin-top", read("margin", topMargin));
    bottomMargin = read("margin-bottom", read("margin", bottomMargin));
}
