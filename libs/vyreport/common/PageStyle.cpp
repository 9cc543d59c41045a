// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageStyle.h"

#include "ReportPageOptions.h"
#include "ScreenConverter.h"
#include "VyReportDesignerItemBase.h"
#include "VyUnit.h"

#include <QDomDocument>

namespace
{
/// The text of the element says which kind it is.
constexpr char predefined[] = "predefined";
constexpr char custom[] = "custom";
constexpr char label[] = "label";

// Pairs an attribute with the field it fills, so that `read` and `write` walk the same tables and
// use the same names.
struct Length {
    const char *name;
    qreal PageStyle::*points;
};
constexpr Length margins[] = {
    {"fo:margin-top", &PageStyle::marginTop},
    {"fo:margin-bottom", &PageStyle::marginBottom},
    {"fo:margin-right", &PageStyle::marginRight},
    {"fo:margin-left", &PageStyle::marginLeft},
};
constexpr Length customSize[] = {
    {"report:custom-page-width", &PageStyle::customWidth},
    {"report:custom-page-height", &PageStyle::customHeight},
};
}

PageStyle PageStyle::read(const QDomElement &element)
{
    PageStyle style;
    // The kind is the text in the first child node; without one it is empty and matches none of
    // the three.
    const QString kind = element.firstChild().nodeValue();
    if (kind == predefined) {
        style.size = element.attribute("report:page-size", "A4");
    } else if (kind == custom) {
        style.size = "Custom";
        for (const Length &length : customSize)
            style.*length.points = VyUnit::parseValue(element.attribute(length.name));
    } else if (kind == label) {
        style.size = "Labels";
        style.labelType = element.attribute("report:page-label-type");
    }
    // Read for every kind of paper. A margin that is missing counts as 1 cm, about 28.3 points.
    for (const Length &margin : margins)
        style.*margin.points = VyUnit::parseValue(element.attribute(margin.name, "1.0cm"));
    style.orientation = element.attribute("report:print-orientation", "portrait");
    return style;
}

QDomElement PageStyle::write(QDomDocument &document) const
{
    QDomElement element = document.createElement("report:page-style");
    // Whatever is neither "Custom" nor "Labels" is taken for the name of a page format, so `read`
    // must set exactly these two words.
    const char *kind = predefined;
    if (size == "Custom") {
        kind = custom;
        for (const Length &length : customSize)
            VyReportDesignerItemBase::setPointAttribute(element, length.name, this->*length.points);
    } else if (size == "Labels") {
        kind = label;
        element.setAttribute("report:page-label-type", labelType);
    } else {
        element.setAttribute("report:page-size", size);
    }
    element.setAttribute("report:print-orientation", orientation);
    for (const Length &margin : margins)
        VyReportDesignerItemBase::setPointAttribute(element, margin.name, this->*margin.points);
    // `read` looks for this text in the first child, so nothing may be appended before it.
    element.appendChild(document.createTextNode(kind));
    return element;
}

void PageStyle::apply(ReportPageOptions &options) const
{
    const VyViewConverter pixels = screenConverter();
    // Without a size, as after an unknown kind of paper, the options keep the one they had.
    if (!size.isEmpty())
        options.setPageSize(size);
    if (size == "Custom") {
        // Cut before it is turned into pixels: 20000 points count as 14400, which at 96 dpi are
        // 19200 pixels.
        options.setCustomWidth(pixels.documentToViewX(qMin(customWidth, largestPaper)));
        options.setCustomHeight(pixels.documentToViewY(qMin(customHeight, largestPaper)));
    }
    options.setLabelType(labelType);
    options.setMarginLeft(pixels.documentToViewX(marginLeft));
    options.setMarginRight(pixels.documentToViewX(marginRight));
    options.setMarginTop(pixels.documentToViewY(marginTop));
    options.setMarginBottom(pixels.documentToViewY(marginBottom));
    // Any word other than "portrait" gives landscape, and so does an empty one.
    options.setPortrait(orientation == "portrait");
}
