// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemLine.h"

#include "OROPage.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "ReportLog.h"

#include <KLocalizedString>

#include <QDomElement>

// Draws a straight line between two points that the user can edit as properties. The constructor
// for XML runs this one first, so that all properties exist before it fills them. `render` then
// turns the same two points into one primitive for the page and another for the section.
VyReportItemLine::VyReportItemLine()
    : VyReportItemBase("Line")
    , m_start(VyUnit(VyUnit::Centimeter))
    , m_end(VyUnit(VyUnit::Centimeter))
{
    m_start.setName("Start");
    m_end.setName("End");
    addGeometry(m_start);
    addGeometry(m_end);
    m_lineWeight = addProperty("line-weight", 1, i18n("Line Weight"));
    m_lineColor = addProperty("line-color", QColor(Qt::black), i18n("Line Color"));
    m_lineStyle = addProperty("line-style", int(Qt::SolidLine), i18n("Line Style"), i18n("Line Style"), VyProperty::LineStyle);
}

VyReportItemLine::VyReportItemLine(const QDomNode &node)
    : VyReportItemLine()
{
    const QDomElement element = node.toElement();
    setEntityName(element.attribute("report:name"));
    setZIndex(element.attribute("report:z-index").toDouble());
    // A missing attribute falls back to its default, so a bare element gives a vertical line from
    // (1 cm, 1 cm) to (1 cm, 2 cm), which ends at 56.69 points.
    const auto length = [&](const char *name, const char *missing) { return VyUnit::parseValue(element.attribute(name, missing)); };
    m_start.setPointPos({length("svg:x1", "1cm"), length("svg:y1", "1cm")});
    m_end.setPointPos({length("svg:x2", "1cm"), length("svg:y2", "2cm")});

    for (QDomNode child = element.firstChild(); !child.isNull(); child = child.nextSibling()) {
        ZpLineStyleData style;
        // Unknown children are logged and skipped. A style that cannot be parsed is not applied,
        // which leaves the solid black line of weight 1 from the default constructor.
        if (child.nodeName() != "report:line-style")
            qCDebug(reportLog) << "while parsing line element encountered unknow element: " << child.nodeName();
        else if (parseReportLineStyleData(child.toElement(), style))
            setLineStyle(style);
    }
}

void VyReportItemLine::setUnit(const VyUnit &unit)
{
    // Only the end points follow the unit here; the position and size of the base class are not
    // touched.
    m_start.setUnit(unit);
    m_end.setUnit(unit);
}

ZpLineStyleData VyReportItemLine::lineStyle() const
{
    // The property holds the pen style as an int, as `setLineStyle` stores it, hence the cast
    // back.
    return {weight(), m_lineColor->value().value<QColor>(), Qt::PenStyle(m_lineStyle->value().toInt())};
}

void VyReportItemLine::setLineStyle(const ZpLineStyleData &style)
{
    m_lineWeight->setValue(style.weight);
    m_lineColor->setValue(style.lineColor);
    m_lineStyle->setValue(int(style.style));
}

int VyReportItemLine::weight() const
{
    return m_lineWeight->value().toInt();
}

void VyReportItemLine::setWeight(int weight)
{
    m_lineWeight->setValue(weight);
}

int VyReportItemLine::render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &, ZpScriptHandler *)
{
    // Makes a new primitive at each call, because page and section each keep the one they are
    // given.
    const auto line = [this](const QPointF &start, const QPointF &end) {
        const auto primitive = new OROLine;
        primitive->setStartPoint(start);
        primitive->setEndPoint(end);
        primitive->setLineStyle(lineStyle());
        return primitive;
    };
    // The page wants scene coordinates with the offset of the section on it; the section below
    // gets plain points without any offset.
    if (page)
        page->addPrimitive(line(m_start.toScene() + offset, m_end.toScene() + offset));
    if (section)
        section->addPrimitive(line(m_start.toPoint(), m_end.toPoint()));
    return 0;
}
