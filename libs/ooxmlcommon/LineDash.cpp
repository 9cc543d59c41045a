// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LineDash.h"

#include <QXmlStreamReader>
#include <VyGenStyles.h>

namespace REVAZIV
{
// Gets the dashes of a line from a preset name or from custom XML, and writes them as an ODF
// stroke style. Both sources give lengths in line widths; write() multiplies them by the real
// width. A LineDash without dashes counts as solid, which is also the answer to an unknown name.
LineDash LineDash::named(const QString &kind)
{
    // The numbers follow the fields of LineDash: "dashDot" is one dash of 4 widths, one of 1, and
    // gaps of 3.
    struct Named {
        const char *kind;
        LineDash dash;
    };
    // clang-format off
    static constexpr Named dashes[] = {
        {"dash", {1, 4, 0, 0, 2}},      {"dot", {1, 1, 0, 0, 3}},          {"lgDash", {1, 8, 0, 0, 3}},  {"dashDot", {1, 4, 1, 1, 3}},
        {"lgDashDot", {1, 8, 1, 1, 3}}, {"lgDashDotDot", {1, 8, 2, 1, 3}}, {"sysDash", {1, 3, 0, 0, 1}}, {"sysDot", {1, 1, 0, 0, 1}},
        {"sysDashDot", {1, 3, 1, 1, 1}}, {"sysDashDotDot", {1, 3, 2, 1, 1}},
    };
    // clang-format on
    for (const Named &known : dashes) {
        if (kind == QLatin1String(known.kind))
            return known.dash;
    }
    return LineDash();
}

/// ODF has dashes of two lengths, and one distance between all.
LineDash LineDash::readCustom(QXmlStreamReader &reader)
{
    // The value of d or sp that makes one line width: d="400000" gives a length of 4.
    constexpr double lineWidth = 100000;
    LineDash dash;
    while (reader.readNextStartElement()) {
        const double length = reader.attributes().value("d").toDouble() / lineWidth;
        // The first dash sets length1 and the distance for all.
        if (dash.count1 == 0) {
            dash.length1 = length;
            dash.distance = reader.attributes().value("sp").toDouble() / lineWidth;
        } else if (length != dash.length1) {
            dash.length2 = length;
        }
        // Lengths of 4, 1 and 1 give count1 = 1 and count2 = 2.
        ++(dash.length2 == 0 ? dash.count1 : dash.count2);
        reader.skipCurrentElement();
    }
    return dash;
}

void LineDash::write(VyGenStyle &target, VyGenStyles &styles, double lineWidth, VyGenStyle::PropertyType type) const
{
    target.addProperty("draw:stroke", isSolid() ? "solid" : "dash", type);
    if (isSolid())
        return;
    VyGenStyle dash(VyGenStyle::StrokeDashStyle);
    dash.addAttribute("draw:style", "rect");
    dash.addAttribute("draw:dots1", count1);
    // A length of 4 on a line of 1.5 pt gives 6 pt.
    dash.addAttributePt("draw:dots1-length", length1 * lineWidth);
    if (count2 > 0) {
        dash.addAttribute("draw:dots2", count2);
        dash.addAttributePt("draw:dots2-length", length2 * lineWidth);
    }
    dash.addAttributePt("draw:distance", distance * lineWidth);
    target.addProperty("draw:stroke-dash", styles.insert(dash, "dash"), type);
    target.removeProperty("svg:stroke-linecap", type); // caps would fill the gaps
}
}
