// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "Units.h"
#include "Utils.h"

#include <VyGenStyles.h>

namespace REVAZIV
{
namespace
{
constexpr qreal defaultLineWidth = 0.75;
}

DrawingMLReader::Status DrawingMLReader::read_ln(const char *element)
{
    const QXmlStreamAttributes attributes = this->attributes();
    const QString cap = attributeValueString(attributes, "cap"), widthText = attributeValueString(attributes, "w");
    if (cap.isEmpty() || cap == "sq")
        m_currentDrawStyle->addProperty("svg:stroke-linecap", "square");
    else if (cap == "rnd")
        m_currentDrawStyle->addProperty("svg:stroke-linecap", "round");
    else if (cap == "flat")
        m_currentDrawStyle->addProperty("svg:stroke-linecap", "butt");
    qreal width = defaultLineWidth;
    if (!widthText.isEmpty()) {
        width = qMax(0.0, widthText.toDouble() / emuPerPoint);
        m_currentDrawStyle->addPropertyPt("svg:stroke-width", width);
        m_currentDrawStyle->addProperty("draw:stroke", "solid");
    }
    const auto readChild = [&] {
        Status status = VyFilter::StatusOk;
        if (isElement("a:headEnd")) {
            status = read_lineEnd("draw:marker-start", width);
        } else if (isElement("a:tailEnd")) {
            status = read_lineEnd("draw:marker-end", width);
        } else if (isElement("a:bevel") || isElement("a:miter") || isElement("a:round")) {
            m_currentDrawStyle->addProperty("draw:stroke-linejoin", name().toString());
        } else if (isElement("a:solidFill") || isElement("a:gradFill")) { // lines have no gradients
            m_currentColor = QColor();
            m_currentAlpha = -1;
            status = isElement("a:solidFill") ? read_solidFill() : read_runGradFill();
            if (m_currentColor.isValid())
                m_currentDrawStyle->addProperty("svg:stroke-color", m_currentColor.name());
            if (m_currentColor.isValid() && m_currentAlpha >= 0)
                m_currentDrawStyle->addProperty("svg:stroke-opacity", QString::number(m_currentAlpha) + '%');
            m_currentColor = QColor();
        } else if (isElement("a:noFill")) {
            m_currentDrawStyle->addProperty("draw:stroke", "none");
        } else if (isElement("a:prstDash")) {
            setDash(attributeValueString(this->attributes(), "val"), width);
        }
        return status;
    };
    return readElement(element, readChild);
}

void DrawingMLReader::setDash(const QString &kind, qreal lineWidth)
{
    struct Dash {
        const char *kind;
        int count1, length1, count2, length2, distance; // lengths in line widths
    };
    // clang-format off
    constexpr Dash dashes[] = {
        {"dash", 1, 4, 0, 0, 2},       {"dot", 1, 1, 0, 0, 3},        {"lgDash", 1, 8, 0, 0, 3},     {"dashDot", 1, 4, 1, 1, 3},
        {"lgDashDot", 1, 8, 1, 1, 3},  {"lgDashDotDot", 1, 8, 2, 1, 3}, {"sysDash", 1, 3, 0, 0, 1},    {"sysDot", 1, 1, 0, 0, 1},
        {"sysDashDot", 1, 3, 1, 1, 1}, {"sysDashDotDot", 1, 3, 2, 1, 1},
    };
    // clang-format on
    const auto found = std::find_if(std::begin(dashes), std::end(dashes), [&](const Dash &dash) { return kind == QLatin1String(dash.kind); });
    if (found == std::end(dashes))
        return;
    VyGenStyle dash(VyGenStyle::StrokeDashStyle);
    dash.addAttribute("draw:style", "rect");
    dash.addAttribute("draw:dots1", found->count1);
    dash.addAttributePt("draw:dots1-length", found->length1 * lineWidth);
    if (found->count2 > 0) {
        dash.addAttribute("draw:dots2", found->count2);
        dash.addAttributePt("draw:dots2-length", found->length2 * lineWidth);
    }
    dash.addAttributePt("draw:distance", found->distance * lineWidth);
    m_currentDrawStyle->addProperty("draw:stroke", "dash");
    m_currentDrawStyle->addProperty("draw:stroke-dash", m_mainStyles->insert(dash, "dash"));
    m_currentDrawStyle->removeProperty("svg:stroke-linecap");
}

DrawingMLReader::Status DrawingMLReader::read_lineEnd(const QByteArray &marker, qreal lineWidth)
{
    const QString type = attributeValueString(attributes(), "type"), width = attributeValueString(attributes(), "w");
    if (!type.isEmpty() && type != "none") {
        m_currentDrawStyle->addProperty(marker, Utils::defineMarkerStyle(*m_mainStyles, type));
        m_currentDrawStyle->addProperty(marker + "-center", "false");
        m_currentDrawStyle->addPropertyPt(marker + "-width", Utils::defineMarkerWidth(width, lineWidth));
    }
    return VyFilter::StatusOk;
}
}
