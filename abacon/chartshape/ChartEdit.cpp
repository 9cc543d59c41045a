// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartEdit.h"

#include "Chart.h"

#include <algorithm>
#include <Cell.h>
#include <QtMath>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

namespace
{
// Reads and rewrites the cell ranges, kind, title, legend and styles of a chart in an OpenDocument
// XML tree. The constructor parses the bytes once, the editing methods work on that one shared
// tree, and content() turns it back into bytes. Ranges pass through ChartSource: source() flattens
// the series into lines, and setSource() lays them out again as the present chart class needs
// them, so setKind() reads under the old class and writes under the new one. takeFormatsAlong()
// has to run before takeCellsAlong(), which replaces the workbook addresses that the former looks
// up.
constexpr const char *lineWidth = "0.08cm";

// Qt's node list follows the tree live, so the matches are copied into a vector first; callers can
// then remove or insert elements while going through them. They come from any depth, in document
// order.
QVector<QDomElement> descendants(const QDomElement &parent, const QString &ns, const QString &name)
{
    const QDomNodeList nodes = parent.elementsByTagNameNS(ns, name);
    QVector<QDomElement> elements;
    for (int i = 0; i < nodes.count(); ++i)
        elements.append(nodes.at(i).toElement());
    return elements;
}

// Looks at direct children only, unlike descendants(), so the title of an axis is not taken for
// that of the chart. Without a match the result is a null element, whose attributes read as empty
// strings.
QDomElement child(const QDomElement &parent, const QString &ns, const QString &name)
{
    QDomElement child = parent.firstChildElement();
    while (!child.isNull() && (child.namespaceURI() != ns || child.localName() != name))
        child = child.nextSiblingElement();
    return child;
}

// A null element has a null parent, which removes nothing, so callers need not check first whether
// a title or legend exists.
void removeAll(const QVector<QDomElement> &elements)
{
    for (const QDomElement &element : elements)
        element.parentNode().removeChild(element);
}

// The prefix only selects the namespace: "table:" the table one, anything else the chart one. The
// lookup then goes by namespace and local name, so the document may use other prefixes.
QString attribute(const QDomElement &element, const char *name)
{
    const QString ns = QString(name).startsWith("table:") ? VyXmlNS::table : VyXmlNS::chart;
    return element.attributeNS(ns, QString(name).section(':', 1));
}

/// An empty value takes the attribute away.
void setAttribute(QDomElement element, const char *name, const QString &value)
{
    const QString ns = QString(name).startsWith("table:") ? VyXmlNS::table : VyXmlNS::chart;
    const QString localName = QString(name).section(':', 1);
    // An attribute that is there keeps its node and only gets a new value, so it stays written
    // with the prefix it had. The element comes by value, but it is a handle to the same node, so
    // the change reaches the document.
    QDomAttr present = element.attributeNodeNS(ns, localName);
    if (value.isEmpty())
        element.removeAttributeNS(ns, localName);
    else if (!present.isNull())
        present.setValue(value);
    else
        element.setAttributeNS(ns, name, value);
}

constexpr const char *values = "chart:values-cell-range-address";
constexpr const char *label = "chart:label-cell-address";
constexpr const char *range = "table:cell-range-address";
constexpr const char *chartClass = "chart:class";

/// "bar" of "chart:bar".
QString wordOf(const QDomElement &element)
{
    return attribute(element, chartClass).section(':', -1);
}

/// What stands there has to make room for something else, or gets some.
void forgetPlace(QDomElement element)
{
    for (const char *place : {"x", "y", "width", "height"})
        element.removeAttributeNS(VyXmlNS::svg, place);
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        // The return right after the removal matters, as a removed child has no next sibling from
        // which the loop could go on.
        if (child.localName() == "coordinate-region")
            return removeAll({child});
    }
}

/// Of a style, which gets them if it has none.
QDomElement properties(QDomElement style, const char *group, const QDomNode &before = QDomNode())
{
    const QDomElement present = child(style, VyXmlNS::style, group);
    if (!present.isNull())
        return present;
    const QDomElement created = style.ownerDocument().createElementNS(VyXmlNS::style, QString("style:") + group);
    // Without a given node the new group becomes the first child of the style, otherwise it
    // follows that node. setLook() uses this to put the graphic properties behind those of the
    // chart.
    return (before.isNull() ? style.insertBefore(created, style.firstChild()) : style.insertAfter(created, before)).toElement();
}

/// A column of a table is a column of cells: "local-table.$C$2:.$C$9".
QString localAddress(int column, int first, int last)
{
    // Columns and rows count from 1. Column 2 with 1 as first and last row gives
    // "local-table.$B$1", a single cell without a colon.
    const QString letters = Orvanta::Abacon::Cell::columnName(column), begin = "local-table.$" + letters + '$' + QString::number(first);
    return first == last ? begin : begin + ":.$" + letters + '$' + QString::number(last);
}
}

ChartEdit::ChartEdit(const QByteArray &content)
    : m_original(content)
{
    VyXmlDocument document;
    document.setContent(content, true);
    m_document = VyXml::toDom(document.documentElement());
    // Without a chart in the document this stays null; design() then finds nothing and setSource()
    // returns false.
    m_chart = descendants(m_document.documentElement(), VyXmlNS::chart, "chart").value(0);
    // Comes from the same writer as the text in content(), so other quotes or spacing in the
    // original do not count as a change.
    m_begin = VyXml::toXml(m_document.documentElement());
}

QByteArray ChartEdit::content() const
{
    const QByteArray now = VyXml::toXml(m_document.documentElement());
    // Compares text instead of keeping a flag, so an edit that was taken back also gives the
    // original bytes. The writer gets only the root element, hence the declaration in front.
    return now == m_begin ? m_original : "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n" + now;
}

QDomElement ChartEdit::plotArea() const
{
    return child(m_chart, VyXmlNS::chart, "plot-area");
}

QString ChartEdit::kind() const
{
    return wordOf(m_chart);
}

// ---- Cells

void ChartEdit::moveRanges(const QHash<QString, QString> &moved)
{
    // The area as a whole is only a summary, which readers prefer to the series if it is there.
    setAttribute(plotArea(), range, QString());
    for (const QDomElement &series : descendants(m_chart, VyXmlNS::chart, "series")) {
        // Each attribute is looked up once, by the address it has on entry. With A to B and B to C
        // in the same hash, a series on A ends at B and not at C. The whole address must match;
        // parts of a range are not moved.
        for (const char *name : {values, label}) {
            const QString address = attribute(series, name);
            if (moved.contains(address))
                setAttribute(series, name, moved[address]);
        }
        // A series that lost only its label stays, without a name. One without values is taken out
        // together with its domains, so the loop below no longer meets those.
        if (attribute(series, values).isEmpty())
            removeAll({series});
    }
    // Domains are the x places (and the heights of bubbles) within a series, categories belong to
    // an axis; both keep their range in the same attribute.
    for (const char *name : {"domain", "categories"}) {
        for (const QDomElement &element : descendants(m_chart, VyXmlNS::chart, name)) {
            const QString address = attribute(element, range);
            if (moved.contains(address))
                setAttribute(element, range, moved[address]);
            if (attribute(element, range).isEmpty())
                removeAll({element});
        }
    }
}

ChartSource ChartEdit::source() const
{
    ChartSource source;
    source.categories = attribute(descendants(plotArea(), VyXmlNS::chart, "categories").value(0), range);
    for (const QDomElement &series : descendants(plotArea(), VyXmlNS::chart, "series")) {
        const QVector<QDomElement> domains = descendants(series, VyXmlNS::chart, "domain");
        // Without categories, the x places of the first series that has some stand for them. They
        // are in the last domain. A bubble series with a single domain has only its heights there,
        // so that one must not be taken.
        if (!domains.isEmpty() && source.categories.isEmpty())
            source.categories = kind() == "bubble" && domains.size() < 2 ? QString() : attribute(domains.last(), range);
        // A bubble series becomes two lines: first the heights from its first domain, with the
        // name, then the sizes from its values, without one. Two bubble series thus give four
        // lines, which setSource() pairs again.
        if (kind() == "bubble" && !domains.isEmpty())
            source.lines.append({attribute(domains.first(), range), attribute(series, label)});
        source.lines.append({attribute(series, values), kind() == "bubble" ? QString() : attribute(series, label)});
    }
    return source;
}

bool ChartEdit::setSource(const ChartSource &source)
{
    QDomElement plotArea = this->plotArea();
    // Has to stand before the first change, as the caller is promised an untouched document if
    // this returns false.
    if (plotArea.isNull() || source.lines.isEmpty())
        return false;
    ChartSource shown = source;
    const bool hasPlaces = kind() == "scatter" || kind() == "bubble";
    // Points need places along the x axis, if there is anything besides their heights.
    if (hasPlaces && shown.categories.isEmpty() && shown.lines.size() > 1)
        shown.categories = shown.lines.takeFirst().values;

    // The series keep their looks as far as there are any.
    const QVector<QDomElement> former = descendants(plotArea, VyXmlNS::chart, "series");
    const QVector<QDomElement> axes = descendants(plotArea, VyXmlNS::chart, "axis");
    // New series go behind the last one, or behind the last axis if there is none yet, so that
    // they stay in front of what follows, such as a wall.
    QDomNode last = former.isEmpty() ? axes.value(axes.size() - 1) : former.last();
    // Bubbles need two lines each, rounded up: four lines give two series, and three also give
    // two, the second of which has no line for its sizes.
    const int count = kind() == "bubble" ? (shown.lines.size() + 1) / 2 : shown.lines.size();
    for (int i = 0; i < count; ++i) {
        QDomElement series = former.value(i);
        if (series.isNull()) {
            series = m_document.createElementNS(VyXmlNS::chart, "chart:series");
            last = plotArea.insertAfter(series, last);
            // Only new series get a look here, numbered by position to pick their colour. Former
            // ones keep their style.
            setLook(series, i);
        }
        writeSeries(series, shown, i);
    }
    // Takes out the series that are left over. With four former ones and a count of two, the third
    // and fourth go.
    removeAll(former.mid(qMin(count, former.size())));
    // Scatter and bubble charts have their x places as domains in the series, so an empty address
    // clears the categories from the axis.
    writeCategories(hasPlaces ? QString() : shown.categories);
    // The summary range would still name the former cells, and readers would prefer it to the
    // series just written.
    setAttribute(plotArea, range, QString());
    // The data are those of the workbook around the chart; a table that it brought along holds others.
    setDataPlace("..");
    removeAll(descendants(m_chart, VyXmlNS::table, "table"));
    return true;
}

/// ".." are the cells around the chart, "." those of its own table.
void ChartEdit::setDataPlace(const QString &place)
{
    m_chart.setAttributeNS(VyXmlNS::xlink, "xlink:href", place);
    m_chart.setAttributeNS(VyXmlNS::xlink, "xlink:type", "simple");
}

/// Of bubbles every second line holds the sizes.
void ChartEdit::writeSeries(QDomElement series, const ChartSource &source, int number)
{
    const bool isBubble = kind() == "bubble";
    const ChartSource::Line line = source.lines[isBubble ? 2 * number : number];
    // Has to be read before the next line overwrites it, as the check below compares old and new
    // cells.
    const QString formerValues = attribute(series, values);
    setAttribute(series, values, isBubble ? source.lines.value(2 * number + 1, line).values : line.values);
    setAttribute(series, label, line.name);
    if (!line.name.isEmpty() || attribute(series, values) != formerValues) // a typed name was for what stood here
        series.removeAttributeNS(*VyXmlNS::uri("loext"), "label-string");
    // Domains are written anew each time, so a change from bubble to bar leaves none behind.
    removeAll(descendants(series, VyXmlNS::chart, "domain"));
    const auto addDomain = [&](const QString &address) { // in front of the others
        QDomElement domain = m_document.createElementNS(VyXmlNS::chart, "chart:domain");
        setAttribute(domain, range, address);
        series.insertBefore(domain, series.firstChild());
    };
    // Each domain is put in front, so the x places go in first and the heights of bubbles after
    // them. The result is heights first and x places last, the order in which source() reads them.
    if ((isBubble || kind() == "scatter") && !source.categories.isEmpty())
        addDomain(source.categories);
    if (isBubble)
        addDomain(line.values);
}

void ChartEdit::writeCategories(const QString &address)
{
    // Removal comes before the check of the address, so an empty address means no categories. They
    // are written to the first axis of the plot area, behind its title if it has one.
    removeAll(descendants(plotArea(), VyXmlNS::chart, "categories"));
    QDomElement axis = child(plotArea(), VyXmlNS::chart, "axis");
    if (address.isEmpty() || axis.isNull())
        return;
    QDomElement element = m_document.createElementNS(VyXmlNS::chart, "chart:categories");
    setAttribute(element, range, address);
    const QDomElement title = child(axis, VyXmlNS::chart, "title");
    title.isNull() ? axis.insertBefore(element, axis.firstChild()) : axis.insertAfter(element, title);
}

void ChartEdit::takeCellsAlong(const Cells &cells)
{
    struct Column {
        QVector<QVariant> values, texts;
        QString head;
    };
    QVector<Column> columns;
    int rows = 0;
    // Appends a column and returns its new address. Row 1 is for the head, so three values in the
    // second column get "local-table.$B$2:.$B$4". The lower bound of 2 makes an empty column point
    // at one blank cell instead of back at the head.
    const auto take = [&](const QString &address, const QString &head = QString()) {
        columns.append({cells(address, Qt::EditRole), cells(address, Qt::DisplayRole), head});
        rows = qMax(rows, columns.last().values.size());
        return localAddress(columns.size(), 2, qMax(2, columns.last().values.size() + 1));
    };
    const auto takeIn = [&](const QDomElement &element) {
        const QString address = attribute(element, range);
        if (!address.isEmpty())
            setAttribute(element, range, take(address));
    };
    // Other programs take the first column for the categories, whether there are any or not.
    const QDomElement categories = descendants(plotArea(), VyXmlNS::chart, "categories").value(0);
    // The empty column keeps A free, so the first series starts at B. It also means that there is
    // at least one column when the table is written.
    attribute(categories, range).isEmpty() ? columns.append(Column()) : takeIn(categories);
    for (const QDomElement &series : descendants(plotArea(), VyXmlNS::chart, "series")) {
        for (const QDomElement &domain : descendants(series, VyXmlNS::chart, "domain"))
            takeIn(domain);
        // The name must be fetched while the label still has its workbook address. For a series
        // without a label the callback is asked for an empty address, so it has to cope with that.
        const QVector<QVariant> name = cells(attribute(series, label), Qt::DisplayRole);
        setAttribute(series, values, take(attribute(series, values), name.value(0).toString()));
        // take() has just appended the column of the values, so the size of the list is its number
        // and row 1 of it holds the name.
        if (!attribute(series, label).isEmpty())
            setAttribute(series, label, localAddress(columns.size(), 1, 1));
    }

    // The old tables go only now, after all cells were fetched, and the link turns to the chart
    // itself because the addresses now mean the new table.
    removeAll(descendants(m_chart, VyXmlNS::table, "table"));
    setDataPlace(".");
    const auto add = [&](QDomElement parent, const QString &ns, const char *name) {
        return parent.appendChild(m_document.createElementNS(ns, name)).toElement();
    };
    const auto addCell = [&](const QDomElement &row, const QVariant &value, const QString &text) {
        QDomElement cell = add(row, VyXmlNS::table, "table:table-cell");
        const double number = ChartSeries::number(value);
        if (qIsFinite(number)) {
            cell.setAttributeNS(VyXmlNS::office, "office:value-type", "float");
            // Seventeen significant digits are enough to read back exactly the same double. The
            // text as displayed goes into the paragraph beside it.
            cell.setAttributeNS(VyXmlNS::office, "office:value", QString::number(number, 'g', 17));
        } else if (!text.isEmpty()) {
            cell.setAttributeNS(VyXmlNS::office, "office:value-type", "string");
        }
        if (!text.isEmpty())
            add(cell, VyXmlNS::text, "text:p").appendChild(m_document.createTextNode(text));
    };
    QDomElement table = add(m_chart, VyXmlNS::table, "table:table");
    setAttribute(table, "table:name", "local-table");
    add(add(table, VyXmlNS::table, "table:table-header-columns"), VyXmlNS::table, "table:table-column");
    // The first column is the header column, the others are one element with a repeat count: with
    // three columns it says 2.
    add(add(table, VyXmlNS::table, "table:table-columns"), VyXmlNS::table, "table:table-column")
        .setAttributeNS(VyXmlNS::table, "table:number-columns-repeated", columns.size() - 1);
    QDomElement row = add(add(table, VyXmlNS::table, "table:table-header-rows"), VyXmlNS::table, "table:table-row");
    for (const Column &column : qAsConst(columns))
        addCell(row, QVariant(), column.head);
    const QDomElement body = add(table, VyXmlNS::table, "table:table-rows");
    for (int i = 0; i < rows; ++i) {
        row = add(body, VyXmlNS::table, "table:table-row");
        for (int column = 0; column < columns.size(); ++column) {
            // Columns may differ in length; value(i) gives an empty cell beyond the end of a
            // shorter one.
            const QString text = columns[column].texts.value(i).toString();
            bool isPlain = column > 0; // dates and years as categories look elsewhere as here only if they are texts
            if (!isPlain && (kind() == "scatter" || kind() == "bubble"))
                text.toDouble(&isPlain);
            addCell(row, isPlain ? columns[column].values.value(i) : QVariant(), text);
        }
    }
}

void ChartEdit::takeFormatsAlong(const std::function<QDomDocument(const QString &address)> &dataStyles)
{
    const QVector<QDomElement> allSeries = descendants(plotArea(), VyXmlNS::chart, "series");
    int count = 0;
    // Gives one axis or series a style of its own and copies the data styles for the address into
    // the document. A null document from the callback leaves the part as it is.
    const auto format = [&](const QDomElement &part, const QString &address) {
        const QDomDocument source = dataStyles(address);
        if (source.isNull())
            return;
        // Every part gets another prefix, so a data style "N1" becomes "cells1-N1" for one part
        // and "cells2-N1" for the next.
        const QString prefix = QString("cells%1-").arg(++count); // the document has data styles, too
        QDomElement style = ownStyle(part, "formatted");
        QDomElement chart = properties(style, "chart-properties");
        // A number format that the chart sets itself, without a link to the source, wins over that
        // of the cells.
        const bool hasOwn = style.hasAttributeNS(VyXmlNS::style, "data-style-name") && chart.attributeNS(VyXmlNS::chart, "link-data-style-to-source") != "true";
        for (QDomElement from = source.documentElement().firstChildElement(); !from.isNull() && !hasOwn; from = from.nextSiblingElement()) {
            // Imported as a deep copy, since a node of another document cannot be moved in as it
            // is, and placed in front of the style that refers to it.
            const QDomElement dataStyle = style.parentNode().insertBefore(m_document.importNode(from, true), style).toElement();
            const QString name = prefix + from.attributeNS(VyXmlNS::style, "name");
            QDomElement(dataStyle).setAttributeNS(VyXmlNS::style, "style:name", name);
            // Conditions within a data style refer to others by name, so these references need the
            // same prefix as the copies.
            for (QDomElement map : descendants(dataStyle, VyXmlNS::style, "map"))
                map.setAttributeNS(VyXmlNS::style, "style:apply-style-name", prefix + map.attributeNS(VyXmlNS::style, "apply-style-name"));
            // Written for each data style in turn, so the last one in the source is what the part
            // uses; those before it can be the targets of its conditions.
            style.setAttributeNS(VyXmlNS::style, "style:data-style-name", name);
            chart.setAttributeNS(VyXmlNS::chart, "chart:link-data-style-to-source", "false");
        }
    };
    for (const QDomElement &axis : descendants(plotArea(), VyXmlNS::chart, "axis")) {
        const QString name = attribute(axis, "chart:name"), dimension = attribute(axis, "chart:dimension");
        // Every series is on the x axis. On the others it is the attached name that counts, and a
        // series that names no axis belongs to those other than "secondary-y".
        const auto isOnAxis = [&](const QDomElement &series) {
            const QString attached = attribute(series, "chart:attached-axis");
            return dimension == "x" || attached == name || (attached.isEmpty() && name != "secondary-y");
        };
        const auto first = std::find_if(allSeries.begin(), allSeries.end(), isOnAxis);
        if (first == allSeries.end() || dimension == "z")
            continue;
        const QVector<QDomElement> domains = descendants(*first, VyXmlNS::chart, "domain");
        // The y axis follows the values of its first series, the x axis the last domain. If the x
        // axis has only categories, the callback gets an empty address.
        format(axis, dimension == "y" ? attribute(*first, values) : domains.isEmpty() ? QString()
                                                                                      : attribute(domains.last(), range));
    }
    for (const QDomElement &series : allSeries)
        format(series, attribute(series, values));
}

// ---- Look

ChartDesign ChartEdit::design() const
{
    QStringList title;
    const QDomElement element = child(m_chart, VyXmlNS::chart, "title");
    for (QDomElement paragraph = element.firstChildElement(); !paragraph.isNull(); paragraph = paragraph.nextSiblingElement())
        title.append(paragraph.text());
    const QDomElement legend = child(m_chart, VyXmlNS::chart, "legend");
    const QString position = attribute(legend, "chart:legend-position");
    // A legend without a position counts as "end", so that it differs from no legend at all, which
    // is the empty string.
    return {kind(), title.join('\n'), legend.isNull() ? QString() : (position.isEmpty() ? "end" : position)};
}

void ChartEdit::setDesign(const ChartDesign &wanted)
{
    const ChartDesign present = design();
    if (wanted.kind != present.kind)
        setKind(wanted.kind);
    if (wanted.title != present.title)
        setTitle(wanted.title);
    if (wanted.legend != present.legend)
        setLegend(wanted.legend);
}

void ChartEdit::setKind(const QString &kind)
{
    // Must be read before the class changes, because source() unpacks bubbles differently from
    // other kinds.
    const ChartSource source = this->source();
    setAttribute(m_chart, chartClass, "chart:" + kind);
    const QVector<QDomElement> all = descendants(plotArea(), VyXmlNS::chart, "series");
    for (int i = 0; i < all.size(); ++i) {
        // Only series that have a class of their own need the new one; the others follow the
        // chart.
        if (!attribute(all[i], chartClass).isEmpty())
            setAttribute(all[i], chartClass, "chart:" + kind);
        setLook(all[i], i);
    }
    // Arranges the same lines for the new kind: four bars become two bubble series, and back again
    // four, of which the missing two are created.
    setSource(source);
    forgetPlace(plotArea());
}

void ChartEdit::setTitle(const QString &text)
{
    QDomElement title = child(m_chart, VyXmlNS::chart, "title");
    // Only a title that appears or goes away changes the room for the plot area. Other words in a
    // present title leave its place alone.
    if (text.isEmpty() != title.isNull())
        forgetPlace(plotArea());
    if (text.isEmpty()) {
        removeAll({title});
        return;
    }
    if (title.isNull())
        title = m_chart.insertBefore(m_document.createElementNS(VyXmlNS::chart, "chart:title"), m_chart.firstChild()).toElement();
    // Takes out the children only, so attributes of the title, such as its place and style,
    // survive.
    while (title.hasChildNodes())
        title.removeChild(title.firstChild());
    const QStringList lines = text.split('\n');
    for (const QString &line : lines)
        title.appendChild(m_document.createElementNS(VyXmlNS::text, "text:p")).appendChild(m_document.createTextNode(line));
}

void ChartEdit::setLegend(const QString &position)
{
    QDomElement legend = child(m_chart, VyXmlNS::chart, "legend");
    forgetPlace(plotArea());
    if (position.isEmpty()) {
        removeAll({legend});
        return;
    }
    if (legend.isNull())
        legend = m_chart.insertBefore(m_document.createElementNS(VyXmlNS::chart, "chart:legend"), plotArea()).toElement();
    setAttribute(legend, "chart:legend-position", position);
    forgetPlace(legend);
    legend.removeAttributeNS(VyXmlNS::style, "legend-expansion"); // beside the data it was high, below them it is wide
}

/// A copy of the one that it has, which nobody else uses.
QDomElement ChartEdit::ownStyle(QDomElement part, const QString &baseName)
{
    const QDomElement styles = child(m_document.documentElement(), VyXmlNS::office, "automatic-styles");
    const QVector<QDomElement> all = descendants(styles, VyXmlNS::style, "style");
    const auto find = [&](const QString &name) {
        const auto style = std::find_if(all.begin(), all.end(), [&](const QDomElement &style) { return style.attributeNS(VyXmlNS::style, "name") == name; });
        return style == all.end() ? QDomElement() : *style;
    };
    QString name;
    // Tries baseName with 1, 2 and so on until no automatic style has that name; the empty name
    // makes the loop run at least once.
    for (int i = 1; name.isEmpty() || !find(name).isNull(); ++i)
        name = baseName + QString::number(i);
    // The former style itself stays, as other parts may refer to it. If the part has none, the
    // clone is null and a blank chart style takes its place.
    QDomElement style = find(attribute(part, "chart:style-name")).cloneNode().toElement();
    if (style.isNull()) {
        style = m_document.createElementNS(VyXmlNS::style, "style:style");
        style.setAttributeNS(VyXmlNS::style, "style:family", "chart");
    }
    style.setAttributeNS(VyXmlNS::style, "style:name", name);
    QDomElement(styles).appendChild(style);
    setAttribute(part, "chart:style-name", name);
    return style;
}

/// Each series gets a style of its own: other programs have other colours, and lines are no outlines.
void ChartEdit::setLook(QDomElement series, int number)
{
    const QDomElement style = ownStyle(series, "series");
    const ChartKind *const kind = ChartKind::find(this->kind());
    const bool isLine = kind && kind->isDrawnInLines;
    QDomElement chart = properties(style, "chart-properties");
    chart.setAttributeNS(VyXmlNS::chart, "chart:symbol-type", this->kind() == "scatter" ? "automatic" : "none");
    QDomElement look = properties(style, "graphic-properties", chart);
    // The fill colour is written for lines too, so a series keeps its colour when it changes from
    // line to bar and back. Only without one does the number of the series decide.
    QString colour = look.attributeNS(VyXmlNS::draw, "fill-color");
    if (colour.isEmpty())
        colour = Chart::color(number).name();
    look.setAttributeNS(VyXmlNS::draw, "draw:fill", "solid");
    look.setAttributeNS(VyXmlNS::draw, "draw:fill-color", colour);
    // What is not drawn in lines gets no stroke, which also clears the one left from a former line
    // chart. An unknown kind counts as not drawn in lines.
    look.setAttributeNS(VyXmlNS::draw, "draw:stroke", isLine ? "solid" : "none");
    if (!isLine)
        return;
    look.setAttributeNS(VyXmlNS::svg, "svg:stroke-color", colour);
    look.setAttributeNS(VyXmlNS::svg, "svg:stroke-width", lineWidth);
}
