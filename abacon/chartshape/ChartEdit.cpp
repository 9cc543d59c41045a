// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartEdit.h"

#include <Region.h>
#include <Sheet.h>
#include <VyXmlNS.h>

using namespace Orvanta::Abacon;

namespace
{
QVector<QDomElement> descendants(const QDomElement &parent, const QString &ns, const QString &name)
{
    const QDomNodeList nodes = parent.elementsByTagNameNS(ns, name);
    QVector<QDomElement> elements;
    for (int i = 0; i < nodes.count(); ++i)
        elements.append(nodes.at(i).toElement());
    return elements;
}

void removeAll(const QVector<QDomElement> &elements)
{
    for (const QDomElement &element : elements)
        element.parentNode().removeChild(element);
}
}

ChartEdit::ChartEdit(const QByteArray &content)
{
    m_document.setContent(content, true);
    m_chart = descendants(m_document.documentElement(), VyXmlNS::chart, "chart").value(0);
}

QByteArray ChartEdit::content() const
{
    return m_document.toByteArray(-1);
}

void ChartEdit::moveRanges(const QHash<QString, QString> &moved)
{
    const auto move = [&](QDomElement element, const QString &ns, const QString &name) {
        const QString address = element.attributeNS(ns, name);
        if (moved.contains(address))
            element.setAttributeNS(ns, element.attributeNodeNS(ns, name).nodeName(), moved[address]);
    };
    for (const QDomElement &series : descendants(m_chart, VyXmlNS::chart, "series")) {
        move(series, VyXmlNS::chart, "values-cell-range-address");
        move(series, VyXmlNS::chart, "label-cell-address");
    }
    for (const char *name : {"domain", "categories"}) {
        for (const QDomElement &element : descendants(m_chart, VyXmlNS::chart, name))
            move(element, VyXmlNS::table, "cell-range-address");
    }
    // The area as a whole is only a summary, which readers prefer to the series if it is there.
    for (QDomElement plotArea : descendants(m_chart, VyXmlNS::chart, "plot-area"))
        plotArea.removeAttributeNS(VyXmlNS::table, "cell-range-address");
}

bool ChartEdit::setDataArea(const Region &area, bool firstRowIsLabel, bool firstColumnIsLabel, Qt::Orientation direction)
{
    QDomElement plotArea = descendants(m_chart, VyXmlNS::chart, "plot-area").value(0);
    if (plotArea.isNull())
        return false;
    QRect cells = area.firstRange();
    // Whole rows and columns are as long as what is in them, or there would be a million series.
    const QRect used = cells & area.firstSheet()->usedArea(true);
    if (direction == Qt::Horizontal)
        cells.setBottom(qMax(used.bottom(), cells.top() + firstRowIsLabel));
    else
        cells.setRight(qMax(used.right(), cells.left() + firstColumnIsLabel));
    cells &= area.firstRange();
    const QRect values = cells.adjusted(firstColumnIsLabel ? 1 : 0, firstRowIsLabel ? 1 : 0, 0, 0);
    if (!values.isValid())
        return false;
    const auto address = [&](const QRect &range) { return Region(range, area.firstSheet()).saveOdf(); };
    const bool isInRows = direction == Qt::Horizontal;
    const bool hasNames = isInRows ? firstColumnIsLabel : firstRowIsLabel;
    const bool hasCategories = isInRows ? firstRowIsLabel : firstColumnIsLabel;
    const QRect categories = isInRows ? QRect(QPoint(values.left(), cells.top()), QPoint(values.right(), cells.top()))
                                      : QRect(QPoint(cells.left(), values.top()), QPoint(cells.left(), values.bottom()));
    const bool hasDomains = QStringList{"chart:scatter", "chart:bubble"}.contains(m_chart.attributeNS(VyXmlNS::chart, "class"));

    // The series keep their looks as far as there are any.
    const QVector<QDomElement> former = descendants(plotArea, VyXmlNS::chart, "series");
    QDomNode last = former.isEmpty() ? descendants(plotArea, VyXmlNS::chart, "axis").value(0) : former.last();
    const int count = isInRows ? values.height() : values.width();
    for (int i = 0; i < count; ++i) {
        QDomElement series = i < former.size() ? former[i] : m_document.createElementNS(VyXmlNS::chart, "chart:series");
        if (i >= former.size())
            last = plotArea.insertAfter(series, last);
        const QRect range = isInRows ? QRect(values.left(), values.top() + i, values.width(), 1)
                                     : QRect(values.left() + i, values.top(), 1, values.height());
        const QPoint name = isInRows ? QPoint(cells.left(), range.top()) : QPoint(range.left(), cells.top());
        series.setAttributeNS(VyXmlNS::chart, "chart:values-cell-range-address", address(range));
        series.removeAttributeNS(VyXmlNS::chart, "label-cell-address");
        if (hasNames)
            series.setAttributeNS(VyXmlNS::chart, "chart:label-cell-address", address(QRect(name, name)));
        removeAll(descendants(series, VyXmlNS::chart, "domain"));
        if (hasDomains && hasCategories) {
            QDomElement domain = m_document.createElementNS(VyXmlNS::chart, "chart:domain");
            domain.setAttributeNS(VyXmlNS::table, "table:cell-range-address", address(categories));
            series.insertBefore(domain, series.firstChild());
        }
    }
    removeAll(former.mid(qMin(count, former.size())));

    removeAll(descendants(plotArea, VyXmlNS::chart, "categories"));
    QDomElement axis = descendants(plotArea, VyXmlNS::chart, "axis").value(0);
    if (hasCategories && !hasDomains && !axis.isNull()) {
        QDomElement element = m_document.createElementNS(VyXmlNS::chart, "chart:categories");
        element.setAttributeNS(VyXmlNS::table, "table:cell-range-address", address(categories));
        const QDomElement title = descendants(axis, VyXmlNS::chart, "title").value(0);
        title.isNull() ? axis.insertBefore(element, axis.firstChild()) : axis.insertAfter(element, title);
    }
    plotArea.removeAttributeNS(VyXmlNS::table, "cell-range-address");
    // The data are those of the workbook around the chart; a table that it brought along holds others.
    m_chart.setAttributeNS("http://www.w3.org/1999/xlink", "xlink:href", "..");
    m_chart.setAttributeNS("http://www.w3.org/1999/xlink", "xlink:type", "simple");
    removeAll(descendants(m_chart, VyXmlNS::table, "table"));
    return true;
}
