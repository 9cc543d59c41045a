// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemLine.h"

#include "OROPage.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "Set.h"
#include "VyReportDesignerItemBase.h"

#include <QDomElement>

// Keeps a report line as two end points, stores them in XML as svg attributes, and draws them.
// Both constructors run through the default one, which registers the points with the base before
// read() fills them in. Rendering makes one primitive for the page and another for the section, so
// the two outputs share no object.
VyReportItemLine::VyReportItemLine()
    : VyReportItemBase("Line")
    , m_start(VyUnit(VyUnit::Centimeter))
    , m_end(VyUnit(VyUnit::Centimeter))
{
    m_start.setName("Start");
    m_end.setName("End");
    addGeometry(m_start);
    addGeometry(m_end);
    addLine(Qt::SolidLine);
}

VyReportItemLine::VyReportItemLine(const QDomNode &element)
    : VyReportItemLine()
{
    read(element.toElement());
}

void VyReportItemLine::read(const QDomElement &element)
{
    VyReportItemBase::read(element);
    // Each attribute has a default, so an element without any of them gives a line from (1cm, 1cm)
    // to (1cm, 2cm), upright and one centimetre long.
    const auto length = [&](const char *name, const char *missing) { return VyUnit::parseValue(element.attribute(name, missing)); };
    m_start.setPointPos({length("svg:x1", "1cm"), length("svg:y1", "1cm")});
    m_end.setPointPos({length("svg:x2", "1cm"), length("svg:y2", "2cm")});
}

void VyReportItemLine::write(QDomElement &element) const
{
    VyReportItemBase::write(element);
    VyReportDesignerItemBase::setPointAttribute(element, "svg:x1", m_start.toPoint().x());
    VyReportDesignerItemBase::setPointAttribute(element, "svg:y1", m_start.toPoint().y());
    VyReportDesignerItemBase::setPointAttribute(element, "svg:x2", m_end.toPoint().x());
    VyReportDesignerItemBase::setPointAttribute(element, "svg:y2", m_end.toPoint().y());
}

void VyReportItemLine::setUnit(const VyUnit &unit)
{
    m_start.setUnit(unit);
    m_end.setUnit(unit);
}

int VyReportItemLine::weight() const
{
    return lineStyle().weight;
}

void VyReportItemLine::setWeight(int weight)
{
    propertySet()->property("line-weight").setValue(weight);
}

// Either target may be null and is then skipped. The result is 0 because callers take the maximum
// with the section's own height, so a line doesn't make its section grow.
int VyReportItemLine::render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &, ZpScriptHandler *)
{
    const auto line = [this](const QPointF &start, const QPointF &end) {
        const auto primitive = new OROLine;
        primitive->setStartPoint(start);
        primitive->setEndPoint(end);
        primitive->setLineStyle(lineStyle());
        return primitive;
    };
    if (page)
        page->addPrimitive(line(m_start.toScene() + offset, m_end.toScene() + offset));
    // Without the offset: this copy is placed relative to its section, not to the page.
    if (section)
        section->addPrimitive(line(m_start.toPoint(), m_end.toPoint()));
    return 0;
}
