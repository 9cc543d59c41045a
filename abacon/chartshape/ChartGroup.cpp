// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartGroup.h"

#include <QPainter>
#include <VyOdfLoadingContext.h>
#include <VyShapeLoadingContext.h>
#include <VyXml.h>
#include <VyXmlNS.h>

namespace
{
// Shows live charts inside a group of drawings. loadOdf lets the base class read the markup, then
// makes a ChartShape for the chart frames in it and keeps each that loads in m_charts, under the
// link of its object. By the same link paintObject finds the chart to paint, and a change in one
// of the charts repaints the group through the observer.
QString linkOf(const VyXmlElement &frame)
{
    return VyXml::namedItemNS(frame, VyXmlNS::draw, "object").attributeNS(VyXmlNS::xlink, "href");
}
}

QList<VyXmlElement> ChartGroup::chartFrames(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    QList<VyXmlElement> frames;
    if (element.is(VyXmlNS::draw, "frame")) {
        const QString link = linkOf(element);
        // Frames without an object, or with an object of another kind, are passed over.
        if (!link.isEmpty() && context.odfLoadingContext().mimeTypeForPath(link) == "application/vnd.oasis.opendocument.chart")
            frames.append(element);
    } else if (element.is(VyXmlNS::draw, "g")) {
        // Groups may lie in groups, so the search goes down through them; frames come out in
        // document order.
        for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
            frames += chartFrames(child, context);
    }
    return frames;
}

bool ChartGroup::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    if (!VyMarkupShape::loadOdf(element, context))
        return false;
    const QList<VyXmlElement> frames = chartFrames(element, context);
    for (const VyXmlElement &frame : frames) {
        auto chart = std::make_unique<ChartShape>(context.documentResourceManager());
        if (!chart->loadOdf(frame, context))
            continue;
        chart->addObserver(this);
        // Of two frames with the same link, the later chart replaces the earlier one.
        m_charts[linkOf(frame)] = std::move(chart);
    }
    return true;
}

void ChartGroup::saveOdf(VyShapeSavingContext &context) const
{
    std::map<const ChartShape *, QByteArray> asRead;
    // All charts get their content for saving before the base class writes the group, and their
    // own back afterwards.
    for (const auto &chart : m_charts)
        asRead[chart.second.get()] = chart.second->exchangeContent(chart.second->contentFor(context));
    VyMarkupShape::saveOdf(context);
    for (const auto &chart : asRead)
        chart.first->exchangeContent(chart.second);
}

void ChartGroup::changeSheet(const Orvanta::Abacon::Sheet *from, Orvanta::Abacon::Sheet *to)
{
    for (const auto &chart : m_charts)
        chart.second->changeSheet(from, to);
}

bool ChartGroup::paintObject(QPainter &painter, const QString &link, const QRectF &rect) const
{
    const auto chart = m_charts.find(link);
    if (chart == m_charts.end())
        return false;
    painter.save();
    // paintChart paints from the origin, so that is moved to the corner of the object.
    painter.translate(rect.topLeft());
    const bool isPainted = chart->second->paintChart(painter, rect.size());
    painter.restore();
    return isPainted;
}

void ChartGroup::shapeUpdated(const VyShape *)
{
    update();
}

void ChartGroup::shapeDying(VyShape *)
{
}
