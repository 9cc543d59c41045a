// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartReader.h"

#include <SvgPicture.h>
#include <VyUnit.h>
#include <VyXml.h>
#include <VyXmlNS.h>

namespace
{
// Turns the content and styles documents of a chart into a Chart. The constructor collects named
// styles, gradients, dashes, hatches, pictures and number formats in hashes, from which style()
// puts together the look of an element. read() then walks through the chart element and fills
// m_chart. Later elements look back at earlier ones there: a series looks for the secondary y axis
// by name, so axes have to come before series. Cell ranges are kept as addresses only; their cells
// are not read here.
template<typename Visit> void forEachChild(const VyXmlElement &parent, Visit visit)
{
    for (VyXmlElement child = parent.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        visit(child);
}

QRectF area(const VyXmlElement &element)
{
    const auto length = [&](const char *name) { return VyUnit::parseValue(element.attributeNS(VyXmlNS::svg, name)); };
    // An area without width or height counts as none, even if it has a position.
    const QRectF area(length("x"), length("y"), length("width"), length("height"));
    return area.isEmpty() ? QRectF() : area;
}

std::optional<QPointF> place(const VyXmlElement &element)
{
    // Both coordinates are needed. No place is something else than a place at 0, 0: the painter
    // then chooses one itself.
    if (!element.hasAttributeNS(VyXmlNS::svg, "x") || !element.hasAttributeNS(VyXmlNS::svg, "y"))
        return std::nullopt;
    return QPointF(VyUnit::parseValue(element.attributeNS(VyXmlNS::svg, "x")), VyUnit::parseValue(element.attributeNS(VyXmlNS::svg, "y")));
}

/// With its line breaks.
QString paragraphText(const VyXmlNode &paragraph)
{
    QString text;
    // Elements such as spans are entered in turn, so their text and line breaks come out in
    // reading order.
    for (VyXmlNode child = paragraph.firstChild(); !child.isNull(); child = child.nextSibling())
        text += child.isText() ? child.text() : (child.toElement().is(VyXmlNS::text, "line-break") ? QString('\n') : paragraphText(child));
    return text;
}

/// "bar" of "chart:bar".
QString chartClass(const VyXmlElement &element)
{
    // A value without a prefix is taken whole. A missing one stays empty, and readSeries then
    // falls back on the class of the chart.
    return element.attributeNS(VyXmlNS::chart, "class").section(':', -1);
}
}

ChartReader::ChartReader(const VyXmlDocument &content, const VyXmlDocument &styles, const std::function<QByteArray(const QString &)> &file)
    : m_file(file)
{
    // Automatic styles are read second, so that they replace a common style of the same name.
    readStyles(VyXml::namedItemNS(styles.documentElement(), VyXmlNS::office, "styles"));
    readStyles(VyXml::namedItemNS(content.documentElement(), VyXmlNS::office, "automatic-styles"));
    const VyXmlElement body = VyXml::namedItemNS(content.documentElement(), VyXmlNS::office, "body");
    m_chartElement = VyXml::namedItemNS(VyXml::namedItemNS(body, VyXmlNS::office, "chart"), VyXmlNS::chart, "chart");
}

void ChartReader::readStyles(const VyXmlElement &styles)
{
    forEachChild(styles, [&](const VyXmlElement &style) {
        // All kinds are kept by name in hashes of their own, so a gradient and a hatch may share a
        // name. Number formats are told by their namespace alone, as each kind of format has its
        // own element.
        if (style.is(VyXmlNS::draw, "gradient"))
            m_gradients.insert(style.attributeNS(VyXmlNS::draw, "name"), style);
        else if (style.is(VyXmlNS::draw, "stroke-dash"))
            m_dashes.insert(style.attributeNS(VyXmlNS::draw, "name"), style);
        else if (style.is(VyXmlNS::draw, "hatch"))
            m_hatches.insert(style.attributeNS(VyXmlNS::draw, "name"), style);
        else if (style.is(VyXmlNS::draw, "fill-image"))
            m_pictures.insert(style.attributeNS(VyXmlNS::draw, "name"), QImage::fromData(selfContained(m_file(style.attributeNS(VyXmlNS::xlink, "href")))));
        else if (style.namespaceURI() == VyXmlNS::number)
            m_numberFormats.insert(style.attributeNS(VyXmlNS::style, "name"), style);
        else if (style.is(VyXmlNS::style, "style"))
            m_styles.insert(style.attributeNS(VyXmlNS::style, "name"), style);
    });
}

ChartStyle ChartReader::style(const VyXmlElement &element, const ChartStyle *series) const
{
    const VyXmlElement written = m_styles.value(element.attributeNS(VyXmlNS::chart, "style-name"));
    // A data point is given the style of its series too; other elements stand alone.
    ChartStyle style = series ? ChartStyle(written, *series) : ChartStyle(written);
    style.setGradient(m_gradients.value(style.graphic("fill-gradient-name")));
    style.setDash(m_dashes.value(style.graphic("stroke-dash")));
    style.setHatch(m_hatches.value(style.graphic("fill-hatch-name")));
    // The picture is looked up only where the fill says bitmap; a picture name beside another fill
    // has no effect.
    const QImage picture = style.graphic("fill") == "bitmap" ? m_pictures.value(style.graphic("fill-image-name")) : QImage();
    if (!picture.isNull())
        style.setPicture(picture);
    // The number format is named by the style element itself, not by the properties in it.
    const VyXmlElement format = m_numberFormats.value(written.attributeNS(VyXmlNS::style, "data-style-name"));
    if (!format.isNull())
        style.setNumberFormat(VyOdfNumberStyles::loadOdfNumberStyle(format));
    return style;
}

ChartText ChartReader::text(const VyXmlElement &element) const
{
    QStringList paragraphs;
    // Two paragraphs, Sales and 2020, become one text with a line break between them.
    forEachChild(element, [&](const VyXmlElement &paragraph) { paragraphs.append(paragraphText(paragraph)); });
    return {paragraphs.join('\n').trimmed(), style(element), place(element)};
}

// To be called once: axes and series are appended to m_chart, so a second call would double them.
Chart ChartReader::read()
{
    // This comes before the children, as series without a class of their own take this one.
    m_chart.chartClass = chartClass(m_chartElement);
    m_chart.size = area(m_chartElement).size();
    m_chart.style = style(m_chartElement);
    forEachChild(m_chartElement, [&](const VyXmlElement &child) {
        if (child.is(VyXmlNS::chart, "title")) {
            m_chart.title = text(child);
        } else if (child.is(VyXmlNS::chart, "subtitle")) {
            m_chart.subtitle = text(child);
        } else if (child.is(VyXmlNS::chart, "footer")) {
            m_chart.footer = text(child);
        } else if (child.is(VyXmlNS::chart, "legend")) {
            // A legend without a position stands at the end. So an empty position tells the
            // painter that the chart has no legend.
            m_chart.legendPosition = child.attributeNS(VyXmlNS::chart, "legend-position", "end");
            m_chart.legendPlace = place(child);
            m_chart.legendStyle = style(child);
        } else if (child.is(VyXmlNS::chart, "plot-area")) {
            readPlotArea(child);
        }
    });
    return m_chart;
}

void ChartReader::readPlotArea(const VyXmlElement &plotArea)
{
    m_chart.plotArea = area(plotArea);
    m_chart.plotStyle = style(plotArea);
    // Children are taken in the order of the document. The coordinate region is known by its local
    // name, whatever namespace it was written in.
    forEachChild(plotArea, [&](const VyXmlElement &child) {
        if (child.is(VyXmlNS::chart, "axis"))
            readAxis(child);
        else if (child.is(VyXmlNS::chart, "series"))
            readSeries(child);
        else if (child.is(VyXmlNS::chart, "wall"))
            m_chart.wallStyle = style(child);
        else if (child.localName() == "coordinate-region")
            m_chart.innerArea = area(child);
    });
}

void ChartReader::readAxis(const VyXmlElement &element)
{
    ChartAxis axis;
    axis.dimension = element.attributeNS(VyXmlNS::chart, "dimension");
    axis.name = element.attributeNS(VyXmlNS::chart, "name");
    // The first axis of a dimension is the primary one, and a second y axis finds the first here.
    // So this has to be asked before the new axis is appended.
    axis.isSecondary = m_chart.axis(axis.dimension);
    axis.style = style(element);
    // A grid counts as major unless it is called minor. Categories stand in an axis but belong to
    // the whole chart.
    forEachChild(element, [&](const VyXmlElement &child) {
        if (child.is(VyXmlNS::chart, "title"))
            axis.title = text(child);
        else if (child.is(VyXmlNS::chart, "grid"))
            (child.attributeNS(VyXmlNS::chart, "class") == "minor" ? axis.minorGrid : axis.majorGrid) = style(child);
        else if (child.is(VyXmlNS::chart, "categories"))
            m_chart.categoriesRange = child.attributeNS(VyXmlNS::table, "cell-range-address");
    });
    m_chart.axes.append(axis);
}

/// A name that was typed stands there as in a formula.
static QString unquoted(const QString &text)
{
    // The outer quotes go and doubled ones become single: "5"" pipe" is read as 5" pipe.
    return text.startsWith('"') && text.endsWith('"') ? text.mid(1, text.size() - 2).replace("\"\"", "\"") : text;
}

void ChartReader::readSeries(const VyXmlElement &element)
{
    ChartSeries series;
    series.chartClass = chartClass(element);
    // In a stock chart, a series written as a line thus becomes a stock series.
    if (series.chartClass.isEmpty() || (m_chart.chartClass == "stock" && series.chartClass != "bar")) // bars are the volumes that were traded
        series.chartClass = m_chart.chartClass;
    // Without a secondary y axis every series belongs to the primary one, whatever axis it names.
    const ChartAxis *const second = m_chart.axis("y", true);
    series.isSecondary = second && second->name == element.attributeNS(VyXmlNS::chart, "attached-axis");
    series.style = style(element);
    series.valuesRange = element.attributeNS(VyXmlNS::chart, "values-cell-range-address");
    series.nameRange = element.attributeNS(VyXmlNS::chart, "label-cell-address");
    series.name = unquoted(element.attributeAnyNS("label-string"));
    // The index of the next data point. Elements without a style only move it on: after one
    // repeated 3 times, the next look is for point 3.
    int point = 0;
    forEachChild(element, [&](const VyXmlElement &child) {
        if (child.is(VyXmlNS::chart, "domain"))
            series.domainRanges.append(child.attributeNS(VyXmlNS::table, "cell-range-address"));
        if (!child.is(VyXmlNS::chart, "data-point"))
            return;
        // A missing or unreadable number gives 0 and counts as one point.
        const int count = qMax(1, child.attributeNS(VyXmlNS::chart, "repeated").toInt());
        if (child.hasAttributeNS(VyXmlNS::chart, "style-name")) {
            const ChartStyle look = style(child, &series.style);
            for (int i = 0; i < qMin(count, 1000); ++i) // a look for each of more points nobody can tell apart
                series.points.insert(point + i, look);
        }
        // The whole count is added, even if fewer looks were stored. The sum stops at INT_MAX
        // instead of overflowing.
        point = qMin(point, INT_MAX - count) + count;
    });
    m_chart.series.append(series);
}
