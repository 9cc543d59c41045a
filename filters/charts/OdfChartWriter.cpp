// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdfChartWriter.h"

#include "ChartColors.h"
#include "Charting.h"
#include "ChartRanges.h"
#include "NumberFormatConverter.h"

#include <algorithm>
#include <DrawingMLTheme.h>
#include <memory>
#include <numeric>
#include <QMimeDatabase>
#include <VyGenStyles.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyStoreDevice.h>
#include <VyXmlWriter.h>

using namespace Charting;

/// What is needed while the object's files are being written.
struct OdfChartWriter::Object {
    VyXmlWriter &body;
    ChartColors colors;
    // What chartClass() found for the whole chart. A single series may be of another class, so its
    // own format goes by classOf instead.
    QByteArray chartClass;
    // Fills up while the body is written and is saved by writeObject afterwards. A style inserted
    // later than that would be named in the body but defined nowhere.
    VyGenStyles contentStyles = {};
    VyGenStyles commonStyles = {}; // gradients and pictures, which content.xml can only name
    // Offsets of slices are divided by this. Starting at 100 leaves smaller ones as they are: 50
    // gives 100 * 50 / 100 = 50. With a longest one of 400, 400 becomes 100 and 200 becomes 50.
    int longestExplosion = 100;

    // Adds an attribute to the element that was started last, so it has to be called before that
    // element gets a child or text.
    void addStyle(const VyGenStyle &style) { body.addAttribute("chart:style-name", contentStyles.insert(style, "ch")); }
};

namespace
{
// address() puts this name in place of the sheet's, writeLocalTable() gives it to the table and
// hasLocalTable() looks for it in the ranges. The three must agree, or the ranges lead nowhere.
const QString localTable = QStringLiteral("local");
constexpr char stockClass[] = "stock";
constexpr const char *chartExtension = "http://openoffice.org/2010/chart";
constexpr const char *curve = "cubic-spline";
constexpr int longestPie = 32000; // more points than any chart can have

VyGenStyle chartStyle()
{
    return VyGenStyle(VyGenStyle::ChartAutoStyle, "chart");
}

bool isRound(const QByteArray &chartClass)
{
    return chartClass == "circle" || chartClass == "ring";
}

bool takesMarkers(const QByteArray &chartClass)
{
    // The ending covers both "radar" and "filled-radar".
    return chartClass == "line" || chartClass == "scatter" || chartClass.endsWith("radar");
}

QString separatorMarkup(const QString &separator)
{
    // Escaping comes first, since it would otherwise turn the new element into plain text. "&" and
    // a line break become "&amp;<text:line-break/>".
    return separator.toHtmlEscaped().replace('\n', "<text:line-break/>"); // readers lose blanks that are elements
}

void addLine(VyGenStyle &style, const LineFormat &line, const ChartColors &colors, VyGenStyles &common)
{
    const QColor color = line.color.isValid() ? line.color : colors.line();
    // An invalid colour is how this file asks for no stroke at all. Where the line is wanted but
    // neither it nor the chart has a valid colour, nothing is set and readers choose.
    if (line.style == LineFormat::None)
        ChartColors::setStroke(style, QColor());
    else if (color.isValid())
        ChartColors::setStroke(style, color);
    // A width in points goes before the weight. Weights 0, 1 and 2 give 1, 2 and 3 points; others,
    // like the hairline 0xFFFF, give 0, which fails the test and leaves the width out.
    if (const double width = line.points > 0 ? line.points : LineFormat::width(line.weight))
        style.addPropertyPt("svg:stroke-width", width, VyGenStyle::GraphicType);
    ChartColors::addDash(style, line.dash, common);
}

void addNumberFormat(VyGenStyle &style, const QString &code, VyGenStyles &styles)
{
    if (code.isEmpty())
        return;
    // The conversion gets the same collection that the result goes into, so whatever else it adds
    // there is saved along with the format. A code that gives no number style leaves the chart's
    // style untouched.
    const VyGenStyle format = NumberFormatConverter::convert(code, &styles);
    if (format.type() == NumberFormatConverter::noNumberStyle)
        return;
    const QString name = styles.insert(format, "ds");
    style.addAttribute("style:data-style-name", name);
    if (format.type() == VyGenStyle::PercentageStyle) // also where a slice shows its share, not its value
        style.addAttribute("style:percentage-data-style-name", name);
    // Tells readers to use this format and not the one of the cells that the values come from.
    style.addProperty("chart:link-data-style-to-source", "false", VyGenStyle::ChartType);
}

const char *markerSymbol(int kind, int series)
{
    constexpr const char *automatic[] = {"diamond", "square", "arrow-up", "x", "star", "circle", "plus", "horizontal-bar"};
    // Indexed by MarkerKind, so the order must follow that enum. The two nulls stand for NoMarker
    // and AutoMarker, which have no symbol of their own.
    constexpr const char *symbols[] = {nullptr, nullptr, "square", "diamond", "star", "dot",
                                       "horizontal-bar", "plus", "circle", "x", "arrow-up"};
    // Automatic symbols start again after the eighth: series 9 gives 9 % 8 = 1, a square. The
    // number must not be negative, or the index would fall before the table.
    if (kind == AutoMarker)
        return automatic[series % int(std::size(automatic))];
    // The bounds keep unknown kinds out of the table. Null means no symbol, and addSeriesFormat
    // then writes "none" where the chart could have one.
    return kind > AutoMarker && kind <= TriangleMarker ? symbols[kind] : nullptr;
}

/// Only slices are shares of a whole.
Labels labelsOf(Labels labels, const QByteArray &chartClass)
{
    labels.percent = labels.percent && isRound(chartClass);
    return labels;
}

/// `isPoint`: also what is off, since the series may have it.
void addLabels(VyGenStyle &style, const Labels &labels, const QByteArray &usualPosition, bool isPoint = false)
{
    // Value and percentage share one property, so having both needs a word of its own.
    const char *number = labels.value && labels.percent ? "value-and-percentage"
        : labels.value                                  ? "value"
        : labels.percent                                ? "percentage"
                                                        : nullptr;
    if (number || isPoint)
        style.addProperty("chart:data-label-number", number ? number : "none", VyGenStyle::ChartType);
    const std::pair<const char *, bool> parts[] = {{"chart:data-label-text", labels.category},
                                                   {"chart:data-label-series", labels.seriesName},
                                                   {"chart:data-label-symbol", labels.symbol}};
    for (const auto &[property, isShown] : parts) {
        if (isShown || isPoint)
            style.addProperty(property, isShown ? "true" : "false", VyGenStyle::ChartType);
    }
    // A number counts once in the sum, even when it is value and percentage together; the second
    // condition catches that pair. Value with category gives 1 + 1 and needs a separator, a
    // category alone does not.
    const bool hasSeveral = (number != nullptr) + labels.category + labels.seriesName > 1 || (labels.value && labels.percent);
    // The separator is an element inside the style's properties, not an attribute. It is put in as
    // finished markup, which is why its text has to be escaped beforehand.
    if (hasSeveral && !labels.separator.isEmpty())
        style.addProperty("chart:label-separator", "<chart:label-separator><text:p>" + separatorMarkup(labels.separator) + "</text:p></chart:label-separator>", VyGenStyle::ChildElement);
    // The usual place is used only when some text is shown. A symbol alone does not count for
    // that, but a position that the labels bring themselves is written in any case.
    const QByteArray position = labels.position.isEmpty() && labels.isShown() ? usualPosition : labels.position;
    if (!position.isEmpty())
        style.addProperty("chart:label-position", QString::fromLatin1(position), VyGenStyle::ChartType);
}

/// Without it programs show the colours of deep charts much darker. The first lamp makes them glossy: it is off.
/// Workbooks of the older format look darker.
void writeLight(VyXmlWriter &body, bool isOldWorkbook)
{
    // These two are attributes of the plot area, so they must be written before the first light is
    // started as its child.
    body.addAttribute("dr3d:ambient-color", isOldWorkbook ? "#b3b3b3" : "#cccccc");
    body.addAttribute("dr3d:lighting-mode", "true");
    for (const char *isOn : {"false", "true"}) {
        body.startElement("dr3d:light");
        body.addAttribute("dr3d:diffuse-color", isOldWorkbook ? "#4c4c4c" : "#666666");
        body.addAttribute("dr3d:direction", "(0.2 0.4 1)");
        body.addAttribute("dr3d:enabled", isOn);
        body.endElement();
    }
}

QString officeValueAttribute(const QString &type)
{
    static const QStringList ownAttribute{"string", "boolean", "date", "time"};
    // ODF has separate attributes for these four types, such as office:date-value for "date".
    // Numbers of other types, "float" or "percentage" for instance, share office:value.
    return ownAttribute.contains(type) ? "office:" + type + "-value" : QStringLiteral("office:value");
}
}

OdfChartWriter::OdfChartWriter(Chart *chart, const REVAZIV::DrawingMLTheme *theme)
    : m_chart(chart)
    , m_theme(theme)
{
}

void OdfChartWriter::setPalette(const QList<QColor> &palette)
{
    m_palette = palette;
    // Kept apart from the list, so that an empty palette still counts as set. Without this call
    // writeObject hands null to ChartColors.
    m_paletteSet = true;
}

bool OdfChartWriter::writeFrame(VyXmlWriter *drawing)
{
    // Tested before anything is written, so a caller that gets false has no half-written frame in
    // its document.
    if (!m_chart || objectName.isEmpty())
        return false;
    // Without a frame only draw:object is written; position, size and style are then left to the
    // element that the caller has open. The same test below decides whether a frame is closed.
    if (!withoutFrame) {
        drawing->startElement("draw:frame");
        if (!frameStyle.isEmpty())
            drawing->addAttribute("draw:style-name", frameStyle);
        if (!endCellAddress.isEmpty()) {
            drawing->addAttribute("table:end-cell-address", endCellAddress);
            drawing->addAttributePt("table:end-x", endX);
            drawing->addAttributePt("table:end-y", endY);
        }
        drawing->addAttributePt("svg:x", x);
        drawing->addAttributePt("svg:y", y);
        if (width > 0)
            drawing->addAttributePt("svg:width", width);
        if (height > 0)
            drawing->addAttributePt("svg:height", height);
    }
    drawing->startElement("draw:object");
    // Ranges set from outside count first. Otherwise the chart's own addresses are used, but not
    // with a local table: its cells lie inside the object, so there is nothing in the surrounding
    // document to watch.
    const QString ranges = notifyOnUpdateOfRanges.isEmpty() && !hasLocalTable() ? addresses().join(' ') : notifyOnUpdateOfRanges;
    if (!ranges.isEmpty())
        drawing->addAttribute("draw:notify-on-update-of-ranges", ranges);
    // Leads to the directory that writeObject fills, so objectName must be the same for both
    // calls.
    drawing->addAttribute("xlink:href", "./" + objectName);
    drawing->addAttribute("xlink:type", "simple");
    drawing->addAttribute("xlink:show", "embed");
    drawing->addAttribute("xlink:actuate", "onLoad");
    drawing->endElement();
    if (!withoutFrame)
        drawing->endElement();
    return true;
}

bool OdfChartWriter::writeObject(VyStore *store, VyXmlWriter *manifest)
{
    // The type of the chart is needed here, unlike in writeFrame, because chartClass() and
    // classOf() ask it for its name.
    if (!m_chart || !m_chart->impl || objectName.isEmpty())
        return false;

    store->pushDirectory();
    // The lambda gives each early return the same way out: popDirectory below runs after success
    // and failure alike, so the store is back in the caller's directory. When the directory can't
    // be entered, the lambda isn't run at all.
    const bool written = store->enterDirectory(objectName) && [&] {
        VyOdfWriteStore files(store);
        VyXmlWriter *body = files.bodyWriter();
        VyXmlWriter *content = files.contentWriter();
        if (!body || !content)
            return false;
        // The values follow the order of the fields in Object. The palette is passed only if
        // setPalette was called, and the class is found once here for the whole run.
        Object object{*body, ChartColors(*m_chart, m_theme, m_paletteSet ? &m_palette : nullptr), chartClass()};
        writeChart(object);
        // The styles are complete only after writeChart, which collects them while it writes the
        // body. That is why they go to the content writer last.
        object.contentStyles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, content);
        // The order matters: the content is closed before pictures and styles.xml are added to the
        // same store. The first step that fails ends the chain, and those after it aren't tried.
        if (!files.closeContentWriter() || !writePictures(store, manifest) || !store->open(QStringLiteral("styles.xml")))
            return false;
        {
            // Writer and device live in this block, so that the writer goes first, then the
            // device, and both are gone before the store closes the file.
            VyStoreDevice device(store);
            const std::unique_ptr<VyXmlWriter> styles(
                VyOdfWriteStore::createOasisXmlWriter(&device, "office:document-styles"));
            for (int place : {VyGenStyles::DocumentStyles, VyGenStyles::ContentAutomaticStyles, VyGenStyles::MasterStyles})
                object.commonStyles.saveOdfStyles(place, styles.get());
            styles->endElement();
            styles->endDocument();
        }
        return store->close();
    }();
    store->popDirectory();
    if (!written)
        return false;

    // Reached only when all files were written, so the manifest doesn't list an object whose
    // writing failed. These paths start at the root of the document, not at the object's
    // directory.
    manifest->addManifestEntry(objectName + '/', "application/vnd.oasis.opendocument.chart");
    manifest->addManifestEntry(objectName + "/styles.xml", "text/xml");
    manifest->addManifestEntry(objectName + "/content.xml", "text/xml");
    return true;
}

bool OdfChartWriter::writePictures(VyStore *store, VyXmlWriter *manifest) const
{
    QStringList written;
    for (const std::optional<Picture> &picture : {m_chart->fillPicture, m_chart->plotAreaFillPicture}) {
        // Chart and plot area may be filled with the same picture. It is known by its name alone,
        // so the second one of that name is neither stored nor listed again.
        if (!picture || written.contains(picture->name))
            continue;
        const QString path = "Pictures/" + picture->name;
        if (!store->addDataToFile(picture->data, path))
            return false;
        // The store is inside the object's directory, the manifest counts from the root; hence the
        // prefix here and not in the path above. The type is judged by the file's ending, "a.png"
        // giving image/png, without a look at the data.
        manifest->addManifestEntry(objectName + '/' + path, QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name());
        written << picture->name;
    }
    return true;
}

void OdfChartWriter::writeChart(Object &object)
{
    VyXmlWriter &body = object.body;
    body.startElement("office:body");
    body.startElement("office:chart");
    body.startElement("chart:chart");
    // Tells readers whose cells the ranges mean: the object's own or those of the document around it.
    body.addAttribute("xlink:href", hasLocalTable() ? "." : "..");
    body.addAttribute("xlink:type", "simple");
    if (!object.chartClass.isEmpty())
        body.addAttribute("chart:class", "chart:" + object.chartClass);
    if (width > 0)
        body.addAttributePt("svg:width", width);
    if (height > 0)
        body.addAttributePt("svg:height", height);
    // The style of the chart itself has to be added before the title, which is the first child
    // element.
    VyGenStyle area = chartStyle();
    object.colors.fillChart(area, object.commonStyles);
    if (m_chart->border.isSet)
        ChartColors::setLine(area, m_chart->border, object.commonStyles);
    object.addStyle(area);

    constexpr double titleScale = 1.2;
    // A title without a size of its own is a fifth larger than the chart's text: 10 points give
    // 12. The order of title, legend, plot area and table is the one ODF prescribes.
    writeTitle(object, m_chart->title, m_chart->titleFont, titleScale * m_chart->font.size, m_chart->titlePlace);
    if (m_chart->legend)
        writeLegend(object, *m_chart->legend);
    writePlotArea(object);
    if (hasLocalTable())
        writeLocalTable(body);
    body.endElement();
    body.endElement();
    body.endElement();
}

void OdfChartWriter::writeLegend(Object &object, const Legend &legend) const
{
    VyXmlWriter &body = object.body;
    body.startElement("chart:legend");
    body.addAttribute("chart:legend-position", legend.position);
    // The place is given in shares of the chart, which mean nothing without its size. It is then
    // dropped, and only the side named in legend.position remains.
    const std::optional<QRectF> place = width > 0 && height > 0 ? legend.place : std::nullopt;
    if (place && !place->isEmpty()) {
        body.addAttribute("style:legend-expansion", "custom");
        // Shares become lengths first, as the chart needn't be square. A legend of 0.2 by 0.5 in a
        // chart of 400 by 300 points is 80 by 150, a ratio of about 0.53.
        body.addAttribute("style:legend-expansion-aspect-ratio", place->width() * width / (place->height() * height));
        body.addAttribute("xmlns:chartooo", chartExtension);
    }
    // The prefix of these names is declared only for a place that isn't empty, and writePlace
    // leaves out the size of an empty one. Both conditions have to stay alike, or the prefix would
    // be used undeclared.
    if (place)
        writePlace(body, *place, "chartooo:width", "chartooo:height");
    VyGenStyle style = chartStyle();
    addFont(object, style, legend.font);
    if (legend.border.isSet || !object.colors.hasPalette()) // workbooks frame theirs unless told otherwise
        ChartColors::setLine(style, legend.border, object.commonStyles);
    body.addAttribute("chart:style-name", object.contentStyles.insert(style, "lg"));
    body.endElement();
}

void OdfChartWriter::writePlace(VyXmlWriter &body, const QRectF &place, const char *widthName, const char *heightName) const
{
    // Callers make sure that width and height are above zero; otherwise all places would collapse
    // into the corner. A share of 0.25 in a width of 400 points gives 100.
    body.addAttributePt("svg:x", place.x() * width);
    body.addAttributePt("svg:y", place.y() * height);
    // An empty rectangle means that only the corner is known. Titles come this way on purpose,
    // with a size that was never set.
    if (place.isEmpty())
        return;
    body.addAttributePt(widthName, place.width() * width);
    body.addAttributePt(heightName, place.height() * height);
}

/// The chart's own font counts where a part has none.
void OdfChartWriter::addFont(const Object &object, VyGenStyle &style, const Font &font) const
{
    const Font &common = m_chart->font;
    QString family = font.family.isEmpty() ? common.family : font.family;
    // The theme is asked last: after the part's own font and that of the chart.
    if (family.isEmpty() && m_theme)
        family = m_theme->fontScheme.minor.latin;
    const double size = font.size > 0 ? font.size : common.size;
    // Takes a pointer to the member, so one rule serves bold, italic and underlined. A negative
    // value falls back to the chart's font, while 0 switches the look off even if the chart's text
    // has it. Where neither says anything, nothing is written.
    const auto has = [&](int Font::*look) { return (font.*look < 0 ? common.*look : font.*look) > 0; };
    if (!family.isEmpty())
        style.addProperty("fo:font-family", family, VyGenStyle::TextType);
    for (const char *name : {"fo:font-size", "style:font-size-asian", "style:font-size-complex"}) // each script has its own
        style.addPropertyPt(name, size, VyGenStyle::TextType);
    for (const char *name : {"fo:font-weight", "style:font-weight-asian", "style:font-weight-complex"}) {
        if (has(&Font::bold))
            style.addProperty(name, "bold", VyGenStyle::TextType);
    }
    for (const char *name : {"fo:font-style", "style:font-style-asian", "style:font-style-complex"}) {
        if (has(&Font::italic))
            style.addProperty(name, "italic", VyGenStyle::TextType);
    }
    if (has(&Font::underlined))
        style.addProperty("style:text-underline-style", "solid", VyGenStyle::TextType);
    // The same order as for the family, ending with the text colour that ChartColors knows. If
    // that is invalid too, readers choose.
    const QColor color = font.color.isValid() ? font.color : (common.color.isValid() ? common.color : object.colors.text());
    if (color.isValid())
        style.addProperty("fo:color", color.name(), VyGenStyle::TextType);
    // The angle isn't taken over from the chart's font: only the part's own counts.
    if (font.angle)
        style.addProperty("style:rotation-angle", *font.angle, VyGenStyle::ChartType);
}

void OdfChartWriter::writeTitle(Object &object, const QString &text, const Font &font, double size, const std::optional<QPointF> &place) const
{
    // No element at all for an empty text, so callers may pass titles that don't exist.
    if (text.isEmpty())
        return;
    object.body.startElement("chart:title");
    if (place && width > 0 && height > 0)
        writePlace(object.body, QRectF(*place, QSizeF()));
    VyGenStyle style = chartStyle();
    Font sized = font;
    // The size is filled in before addFont sees the font, which would otherwise fall back to the
    // chart's plain size and ignore the one the caller asked for.
    sized.size = font.size > 0 ? font.size : size;
    addFont(object, style, sized);
    object.addStyle(style);
    object.body.startElement("text:p");
    object.body.addTextSpan(text);
    object.body.endElement();
    object.body.endElement();
}

void OdfChartWriter::writePlotArea(Object &object)
{
    VyXmlWriter &body = object.body;
    body.startElement("chart:plot-area");
    VyGenStyle style = chartStyle();
    const std::optional<QRectF> place = m_chart->plotArea ? m_chart->plotArea->place : std::nullopt;
    // A place counts only with an extent and a chart of known size. Both automatic properties
    // below then become false together; otherwise readers lay out the area themselves.
    const bool hasPlace = place && !place->isEmpty() && width > 0 && height > 0;
    for (const char *automatic : {"chart:auto-position", "chart:auto-size"})
        style.addProperty(automatic, hasPlace ? "false" : "true", VyGenStyle::ChartType);
    // Offset 0 gives 450 % 360 = 90, the top; 90 gives 0 and 180 gives 270. For more than 450 the
    // remainder is negative, as with 500: -50, which the added 360 turns into 310.
    if (isRound(object.chartClass)) // clockwise from twelve o'clock there, the other way round from three here
        style.addProperty("chart:angle-offset", ((450 - m_chart->angleOffset()) % 360 + 360) % 360, VyGenStyle::ChartType);
    if (!m_chart->showsHiddenCells)
        style.addProperty("chart:include-hidden-cells", "false", VyGenStyle::ChartType);
    const std::pair<const char *, bool> flags[] = {{"chart:three-dimensional", m_chart->is3d},
                                                   {"chart:right-angled-axes", m_chart->is3d}, // else the bars are seen askew
                                                   {"chart:vertical", m_chart->transposed},
                                                   {"chart:stacked", m_chart->stacked},
                                                   {"chart:percentage", m_chart->percentStacked},
                                                   {"chart:japanese-candle-stick", hasOpeningPrices()}};
    // Only what is on is written; a missing flag counts as off.
    for (const auto &flag : flags) {
        if (flag.second)
            style.addProperty(flag.first, "true", VyGenStyle::ChartType);
    }
    const auto isSmooth = [](const auto &series) { return series->isSmooth; };
    // The test for emptiness is needed because all_of also holds for no series at all, which would
    // make an empty chart smooth.
    if (!m_chart->series.empty() && std::all_of(m_chart->series.begin(), m_chart->series.end(), isSmooth)) // many readers know only one kind of line for all
        style.addProperty("chart:interpolation", curve, VyGenStyle::ChartType);
    object.colors.fillPlotArea(style, object.commonStyles);
    object.addStyle(style);
    // With a local table the ranges of the single series are enough, as they already name it. The
    // overall range is given only for cells of the surrounding document.
    if (!hasLocalTable()) {
        const QStringList cells = addresses();
        if (!cells.isEmpty())
            body.addAttribute("table:cell-range-address", cells.join(' '));
    }
    // Both calls add attributes to the plot area, so they have to stay before the coordinate
    // region and the axes. writeLight goes second because it also starts elements.
    if (hasPlace)
        writePlace(body, *place);
    if (m_chart->is3d)
        writeLight(body, object.colors.hasPalette());
    // The place then means the inner area without the labels of the axes. It is repeated in an
    // element of its own, since the attributes of the plot area alone don't say which of the two
    // is meant.
    if (hasPlace && !m_chart->plotArea->placeHasAxes) {
        body.startElement("chartooo:coordinate-region");
        body.addAttribute("xmlns:chartooo", chartExtension);
        writePlace(body, *place);
        body.endElement();
    }

    writeAxes(object);

    // The longest explosion of all series and points must be known before the first series is
    // written, because each offset is divided by it. Looking for it series by series would give
    // them different scales.
    for (const auto &series : m_chart->series) {
        object.longestExplosion = qMax(object.longestExplosion, series->explosion.value_or(0));
        for (const auto &point : series->dataPoints)
            object.longestExplosion = qMax(object.longestExplosion, point->explosion);
    }
    // The number passed on is the place in the chart's own list, not in the order of writing, as
    // automatic colours and symbols are chosen by it.
    for (const int place : orderOfSeries(object.chartClass)) { // each keeps its colour
        const Series &series = *m_chart->series[place];
        // Where one series has no cells, readers look for other ones for all.
        if (!series.valuesRange.isEmpty() || !series.domainRanges.isEmpty())
            writeSeries(object, series, place);
    }

    // Some readers fill the area behind the series as the wall says, others as the plot area does.
    VyGenStyle wall = chartStyle();
    object.colors.fillPlotArea(wall, object.commonStyles);
    if (m_chart->plotArea && m_chart->plotArea->border.isSet)
        ChartColors::setLine(wall, m_chart->plotArea->border, object.commonStyles);
    body.startElement("chart:wall");
    object.addStyle(wall);
    body.endElement();
    // The floor gets its element in flat charts too, but a style only where there is depth to see
    // it.
    body.startElement("chart:floor");
    if (m_chart->is3d)
        object.addStyle(wall);
    body.endElement();
    body.endElement();
}

/// A chart of several kinds has that of its first series. Only prices want a chart of their own, also behind the volumes that were traded.
QByteArray OdfChartWriter::chartClass() const
{
    // One series of prices is enough, whatever type the chart itself has. Without one, the name of
    // the chart's own type decides, which may be "stock" as well.
    const bool hasPrices = std::any_of(m_chart->series.begin(), m_chart->series.end(), [](const auto &series) { return series->chartClass == stockClass; });
    return hasPrices ? stockClass : m_chart->impl->name();
}

// An empty class means that the series is drawn as the chart's own type. Comparing classes should
// go through here, or such series are missed.
QByteArray OdfChartWriter::classOf(const Series &series) const
{
    return series.chartClass.isEmpty() ? m_chart->impl->name() : series.chartClass;
}

/// Of stocks, before the highest, lowest and last ones.
bool OdfChartWriter::hasOpeningPrices() const
{
    constexpr int openHighLowClose = 4;
    // Exactly four series of prices mean that the opening ones are there; three are only highest,
    // lowest and last. Volumes are of another class and so don't disturb the count.
    return std::count_if(m_chart->series.begin(), m_chart->series.end(), [this](const auto &series) { return classOf(*series) == stockClass; }) == openHighLowClose;
}

std::vector<int> OdfChartWriter::orderOfSeries(const QByteArray &chartClass) const
{
    std::vector<int> order(m_chart->series.size());
    std::iota(order.begin(), order.end(), 0);
    // The first series stands in front there, the last one here; on top of each other they keep their order.
    if ((chartClass == "area" || chartClass == "filled-radar") && !m_chart->stacked && !m_chart->percentStacked)
        std::reverse(order.begin(), order.end());
    // Readers stack bars only when the first series is one of them. The prices of stocks stand last, the lowest ones before the highest.
    const bool hasPrices = chartClass == stockClass;
    // Stable, so that series of one class keep their order. In a bar chart with line, bar, bar the
    // result is 1, 2, 0. For stocks the comparison is turned round, which sends the prices behind
    // the volumes.
    std::stable_partition(order.begin(), order.end(), [&](int place) { return (classOf(*m_chart->series[place]) == chartClass) != hasPrices; });
    // Open, high, low, close become open, low, high, close. This relies on the partition having
    // put the four prices last; four of them also mean that both indexes exist.
    if (hasOpeningPrices())
        std::swap(order[order.size() - 2], order[order.size() - 3]);
    return order;
}

void OdfChartWriter::writeAxes(Object &object)
{
    // Indexed by the kind of axis, Category being 0 and Value 1. Axes of other kinds are skipped
    // below, before they could reach past the end.
    int count[2] = {0, 0};
    for (const auto &axis : m_chart->axes) {
        if (axis->kind != Axis::Category && axis->kind != Axis::Value)
            continue;
        // Names count from 1 for each direction: x1, y1, y2. writeSeries attaches series to "y2"
        // by that very name, so a change here has to be made there as well.
        const int number = ++count[axis->kind];
        writeAxis(object, *axis, QString(axis->kind == Axis::Category ? "x%1" : "y%1").arg(number), number == 1);
    }
    // A direction without an axis gets a hidden one. For the categories this also matters because
    // their range is written inside the first x axis and would otherwise be lost.
    const auto writeMissing = [&](Axis::Kind kind, const char *name) {
        Axis axis(kind);
        axis.hidden = true;
        if (count[kind] == 0)
            writeAxis(object, axis, name, true);
    };
    writeMissing(Axis::Category, "primary-x");
    writeMissing(Axis::Value, "primary-y");
}

void OdfChartWriter::writeAxis(Object &object, const Axis &axis, const QString &name, bool isFirst)
{
    VyXmlWriter &body = object.body;
    const bool isX = axis.kind == Axis::Category;
    body.startElement("chart:axis");
    body.addAttribute("chart:dimension", isX ? "x" : "y");
    body.addAttribute("chart:name", name);
    // The prefix is declared on the axis and serves its child date-scale further down, so both
    // conditions must remain the same.
    if (axis.mayBeDates || axis.areDates) {
        body.addAttribute("xmlns:chartooo", chartExtension);
        body.addAttribute("chartooo:axis-type", axis.areDates ? "date" : "auto");
    }

    VyGenStyle style = chartStyle();
    style.addProperty("chart:visible", axis.hidden ? "false" : "true", VyGenStyle::ChartType);
    // Hidden axes show no labels either, even where the labels have a place.
    style.addProperty("chart:display-label", axis.hidden || axis.labels == Axis::NoLabels ? "false" : "true", VyGenStyle::ChartType);
    if (axis.labels != Axis::NoLabels) {
        const char *place = axis.labels == Axis::LabelsAtStart ? "outside-start" : (axis.labels == Axis::LabelsAtEnd ? "outside-end" : "near-axis");
        style.addProperty("chart:axis-label-position", place, VyGenStyle::ChartType);
    }
    style.addProperty("chart:tick-mark-position", "at-axis", VyGenStyle::ChartType);
    if (isFirst) // readers heed the places of labels and marks only where the axis has one
        style.addProperty("chart:axis-position", axis.position, VyGenStyle::ChartType);
    // Angles grow counter-clockwise here, clockwise there.
    const bool runsBackwards = isX ? object.chartClass.endsWith("radar") : isRound(object.chartClass);
    if (axis.reversed || runsBackwards)
        style.addProperty("chart:reverse-direction", "true", VyGenStyle::ChartType);
    else if (isX && object.chartClass == "ring") // else some readers turn the rings inside out
        style.addProperty("chart:reverse-direction", "false", VyGenStyle::ChartType);
    if (axis.logarithmic)
        style.addProperty("chart:logarithmic", "true", VyGenStyle::ChartType);
    // Limits are written only when fixed, so that readers go on adapting the automatic ones to the
    // values.
    if (!axis.autoMinimum)
        style.addProperty("chart:minimum", axis.minimum, VyGenStyle::ChartType);
    if (!axis.autoMaximum)
        style.addProperty("chart:maximum", axis.maximum, VyGenStyle::ChartType);
    // No interval means an automatic one. On a logarithmic axis neither this nor the divisor below
    // is written, as equal steps don't fit its scale.
    if (axis.majorInterval > 0 && !axis.logarithmic)
        style.addProperty("chart:interval-major", axis.majorInterval, VyGenStyle::ChartType);
    constexpr int usualDivisor = 5; // readers have another one
    // Minor marks on the x axis alone don't ask for a divisor, minor grid lines do so on both.
    const bool isDividedFurther = axis.minorGridLines.style != LineFormat::None || (!isX && axis.minorTickMarks != Axis::NoTickMarks);
    if (isDividedFurther && !axis.logarithmic)
        style.addProperty("chart:interval-minor-divisor", usualDivisor, VyGenStyle::ChartType);
    // Major marks outside are what readers draw unasked, so they are the one kind that is switched
    // off; the other three are switched on. With both bits set, 3, only the inner one is written.
    if (!(axis.tickMarks & Axis::OuterTickMarks))
        style.addProperty("chart:tick-marks-major-outer", "false", VyGenStyle::ChartType);
    if (axis.tickMarks & Axis::InnerTickMarks)
        style.addProperty("chart:tick-marks-major-inner", "true", VyGenStyle::ChartType);
    if (axis.minorTickMarks & Axis::OuterTickMarks)
        style.addProperty("chart:tick-marks-minor-outer", "true", VyGenStyle::ChartType);
    if (axis.minorTickMarks & Axis::InnerTickMarks)
        style.addProperty("chart:tick-marks-minor-inner", "true", VyGenStyle::ChartType);
    if (isX && m_chart->hasPointsBetweenTicks && !object.chartClass.endsWith("radar"))
        style.addProperty("loext:major-origin", "0.5", VyGenStyle::ChartType);
    if (isX && !axis.font.angle && !object.colors.hasPalette()) // labels without room are broken, not turned
        style.addProperty("text:line-break", "true", VyGenStyle::ChartType);
    // A gap of -1 was not given, and the overlap is then left out with it. Both belong to the
    // value axis, so each y axis that is written carries them.
    if (!isX && m_chart->gapWidth >= 0) {
        style.addProperty("chart:gap-width", m_chart->gapWidth, VyGenStyle::ChartType);
        style.addProperty("chart:overlap", m_chart->overlap, VyGenStyle::ChartType);
    }
    // Axis sets the style of this line to 0, solid, so an axis without further details is drawn,
    // unlike grid lines, which start as None.
    addLine(style, axis.axisLine, object.colors, object.commonStyles);
    addFont(object, style, axis.font);
    // The format joins the styles of the content, since the axis style that names it is stored
    // there too.
    addNumberFormat(style, axis.numberFormat, object.contentStyles);
    object.addStyle(style);

    // Titles of axes have the plain size of the chart's text when they bring none. As a child
    // element the title has to follow the style.
    writeTitle(object, axis.title, axis.titleFont, m_chart->font.size, axis.titlePlace);
    if (axis.mayBeDates || axis.areDates) {
        body.startElement("chartooo:date-scale"); // without it the type of the axis is not believed
        body.endElement();
    }
    // Only the first x axis names the categories, so they appear once. A scatter chart has none:
    // its x values stand in the domains of each series.
    if (isX && isFirst && object.chartClass != "scatter" && !m_chart->categoriesRange.isEmpty()) {
        body.startElement("chart:categories");
        body.addAttribute("table:cell-range-address", address(m_chart->categoriesRange));
        body.endElement();
    }
    const std::pair<const char *, const LineFormat *> grids[] = {{"major", &axis.majorGridLines},
                                                                 {"minor", &axis.minorGridLines}};
    for (const auto &grid : grids) {
        if (grid.second->style == LineFormat::None)
            continue;
        body.startElement("chart:grid");
        body.addAttribute("chart:class", grid.first);
        VyGenStyle lines = chartStyle();
        addLine(lines, *grid.second, object.colors, object.commonStyles);
        // A grid whose lines have neither colour, width nor dashes leaves the style empty, and it
        // is then drawn as readers like.
        if (!lines.isEmpty())
            object.addStyle(lines);
        body.endElement();
    }
    body.endElement();
}

QByteArray OdfChartWriter::usualLabelPosition(const QByteArray &chartClass) const
{
    // Stacked bars have no free space outside, because the next one begins there. They get an
    // empty position, as do the classes not named below, and addLabels then writes none.
    if (chartClass == "bar" && !m_chart->stacked && !m_chart->percentStacked)
        return "outside"; // also below those that hang
    return chartClass == "line" || chartClass == "scatter" || chartClass == "bubble" ? "right" : "";
}

void OdfChartWriter::writeSeries(Object &object, const Series &series, int index)
{
    VyXmlWriter &body = object.body;
    const QByteArray chartClass = classOf(series);
    body.startElement("chart:series");
    VyGenStyle style = chartStyle();
    // Format, labels, font and number format go into one style, which is added before the first
    // child element. The order of the calls doesn't matter to the element, only that addStyle
    // comes last.
    addSeriesFormat(object, series, chartClass, index, style);
    addLabels(style, labelsOf(series.labels, chartClass), usualLabelPosition(chartClass));
    if (!object.colors.hasPalette() || series.labels.isShown())
        addFont(object, style, series.font);
    addNumberFormat(style, series.numberFormat, object.contentStyles);
    object.addStyle(style);

    QString values = address(series.valuesRange);
    // A series with domains but no values still needs a range here. The last domain steps in, and
    // it is also written as a domain below.
    if (values.isEmpty() && !series.domainRanges.isEmpty())
        values = address(series.domainRanges.last());
    if (!values.isEmpty())
        body.addAttribute("chart:values-cell-range-address", values);
    // The name from a cell goes before a typed one. Quotes inside a typed name are doubled: the
    // name a"b is written as "a""b", with the outer quotes included.
    const QString name = seriesNameAddress(series);
    if (!name.isEmpty())
        body.addAttribute("chart:label-cell-address", name);
    else if (!series.typedName.isEmpty()) // typed: written as in a formula
        body.addAttribute("loext:label-string", '"' + QString(series.typedName).replace('"', "\"\"") + '"');
    if (!chartClass.isEmpty()) // the series of a ring are circles: as rings some programs don't show them
        body.addAttribute("chart:class", chartClass == "ring" ? QByteArray("chart:circle") : "chart:" + chartClass);
    // Without a second value axis there is no "y2" in the file, and the series stays on the first
    // one.
    if (series.secondaryAxis && hasSecondValueAxis())
        body.addAttribute("chart:attached-axis", "y2");

    // An empty range still gets its element, as domains are told apart by their order alone and
    // the next one would take its place.
    for (const QString &range : series.domainRanges) {
        body.startElement("chart:domain");
        const QString cells = address(range);
        if (!cells.isEmpty())
            body.addAttribute("table:cell-range-address", cells);
        body.endElement();
    }
    for (const TrendLine &trend : series.trendLines)
        writeTrendLine(object, trend);
    for (const ErrorBars &bars : series.errorBars)
        writeErrorBars(object, bars);
    writeDataPoints(object, series, chartClass);
    body.endElement();
}

void OdfChartWriter::writeTrendLine(Object &object, const TrendLine &trend) const
{
    // Indexed by TrendLine::Kind, so the order has to follow the enum.
    constexpr const char *types[] = {"polynomial", "exponential", "logarithmic", "power", "moving-average"};
    // A polynomial of first degree is a straight line, which has a name of its own in ODF and no
    // degree.
    const bool isStraight = trend.kind == TrendLine::Polynomial && trend.order <= 1;
    VyGenStyle style = chartStyle();
    const auto add = [&style](const char *name, const auto &value) { style.addProperty(name, value, VyGenStyle::ChartType); };
    add("chart:regression-type", isStraight ? "linear" : types[trend.kind]);
    if (!trend.name.isEmpty())
        add("chart:regression-name", trend.name);
    if (trend.kind == TrendLine::Polynomial && !isStraight)
        add("chart:regression-max-degree", trend.order);
    // The same field means something else here: how many values each average takes in, not a
    // degree.
    if (trend.kind == TrendLine::MovingAverage)
        add("chart:regression-period", trend.order);
    if (trend.intercept) {
        add("chart:regression-force-intercept", "true");
        // Fifteen digits, because the usual six would turn 1234567.5 into 1.23457e+06 and shift
        // the curve.
        add("chart:regression-intercept-value", QString::number(*trend.intercept, 'g', 15));
    }
    for (const auto &[name, distance] : {std::pair("loext:regression-extrapolate-forward", trend.forward), std::pair("loext:regression-extrapolate-backward", trend.backward)}) {
        if (distance > 0)
            add(name, QString::number(distance));
    }
    if (trend.line.isSet)
        ChartColors::setLine(style, trend.line, object.commonStyles);
    object.body.startElement("chart:regression-curve");
    object.addStyle(style);
    // The element stands for both texts, and each attribute says whether its own is shown. Without
    // either, the element is left out.
    if (trend.showsEquation || trend.showsFit) {
        object.body.startElement("chart:equation");
        object.body.addAttribute("chart:display-equation", trend.showsEquation);
        object.body.addAttribute("chart:display-r-square", trend.showsFit);
        object.body.endElement();
    }
    object.body.endElement();
}

void OdfChartWriter::writeErrorBars(Object &object, const ErrorBars &bars) const
{
    // The kinds count from 1, so "none" only fills place 0 and keeps the others at their index.
    constexpr const char *categories[] = {"none", "percentage", "constant", "standard-deviation", "cell-range", "standard-error"};
    VyGenStyle style = chartStyle();
    const auto add = [&style](const char *name, const QString &value) { style.addProperty(name, value, VyGenStyle::ChartType); };
    const QString amount = QString::number(bars.amount, 'g', 15);
    add("chart:error-category", categories[bars.kind]);
    add("chart:error-upper-indicator", bars.goUp ? "true" : "false");
    add("chart:error-lower-indicator", bars.goDown ? "true" : "false");
    // Standard deviation and standard error have no amount to write, as readers work them out from
    // the values. A constant goes into both limits; the indicators above decide which side is
    // drawn.
    if (bars.kind == ErrorBars::Percentage) {
        add("chart:error-percentage", amount);
    } else if (bars.kind == ErrorBars::Constant) {
        add("chart:error-upper-limit", amount);
        add("chart:error-lower-limit", amount);
    } else if (bars.kind == ErrorBars::FromCells) {
        add("chart:error-upper-range", address(bars.upperRange));
        add("chart:error-lower-range", address(bars.lowerRange));
    }
    style.addPropertyPt("svg:stroke-width", 0, VyGenStyle::GraphicType); // else readers take that of the series
    if (bars.line.isSet)
        ChartColors::setLine(style, bars.line, object.commonStyles);
    object.body.startElement("chart:error-indicator");
    object.body.addAttribute("chart:dimension", bars.isOfX ? "x" : "y");
    object.addStyle(style);
    object.body.endElement();
}

bool OdfChartWriter::hasSecondValueAxis() const
{
    // Counts in the same way as writeAxes, which names the second of these axes "y2".
    return std::count_if(m_chart->axes.begin(), m_chart->axes.end(),
                         [](const auto &axis) { return axis->kind == Axis::Value; })
        > 1;
}

/// Line, area and symbol: what the series says itself first, then the palette or the theme.
void OdfChartWriter::addSeriesFormat(Object &object, const Series &series, const QByteArray &chartClass, int index,
                                     VyGenStyle &style) const
{
    const ChartColors &colors = object.colors;
    // An automatic colour that the file names goes before the place in the chart. The same number
    // picks the automatic symbol, so both change together.
    const int color = series.colorIndex >= 0 ? series.colorIndex : index;
    // Null unless the chart itself is a scatter chart. A scatter series in a chart of another type
    // therefore doesn't get the rules for scatter styles below.
    const auto *scatter = dynamic_cast<const ScatterImpl *>(m_chart->impl.get());
    const Fill line = series.shapeProperties ? series.shapeProperties->line : Fill();
    const Fill area = series.shapeProperties ? series.shapeProperties->area : Fill();
    const bool noLine = line.isSet && line.type == Fill::None;
    // showLines decides alone when it is on. Otherwise a line that was switched off stays off, and
    // the scatter style is asked only in charts without a palette.
    const bool hasLines = m_chart->showLines || (!noLine && (!scatter || colors.hasPalette() || scatter->hasLines()));

    int marker = NoMarker;
    if (takesMarkers(chartClass)) {
        // The series goes before the chart. A kind of 0 is a clear "no marker" and remains so;
        // only where the series says nothing, -1, may the scatter style bring in automatic ones.
        marker = series.markerKind >= 0 ? series.markerKind : m_chart->defaultMarkerKind;
        if (series.markerKind < 0 && marker == NoMarker && scatter && scatter->hasMarkers())
            marker = AutoMarker;
    }

    // From the most to the least specific: the series' own line, then a scatter style without
    // lines, then the palette. Themed charts pass through here without a stroke and get theirs
    // further down.
    if (line.isSet)
        ChartColors::setStroke(style, noLine ? QColor() : line.color);
    else if (scatter && !hasLines)
        ChartColors::setStroke(style, QColor());
    else if (colors.hasPalette())
        ChartColors::setStroke(style, takesMarkers(chartClass) ? colors.seriesLine(color) : QColor(Qt::black));

    if (!colors.hasPalette() && !isRound(chartClass) && takesMarkers(chartClass))
        style.addPropertyPt("svg:stroke-width", colors.themeLineWidth(), VyGenStyle::GraphicType);

    // Follows the width of the theme, so that the series' own one has the last word.
    if (line.width > 0)
        style.addPropertyPt("svg:stroke-width", line.width, VyGenStyle::GraphicType);

    // Remembered because a gradient that was applied must not be covered by a plain colour in any
    // of the later steps. An area that is expressly empty still overrules it.
    const bool isShaded = series.shapeProperties && colors.fillWithGradient(series.shapeProperties->gradient, style, object.commonStyles);
    if (area.isSet && area.type == Fill::None)
        style.addProperty("draw:fill", "none", VyGenStyle::GraphicType);
    else if (area.isSet && !isShaded)
        ChartColors::setFill(style, area.color);
    else if (!isShaded && colors.hasPalette() && !isRound(chartClass) && marker == NoMarker)
        ChartColors::setFill(style, colors.seriesFill(color));

    // The index of the colour chooses among the automatic symbols: index 2 gives "arrow-up".
    if (const char *symbol = markerSymbol(marker, color)) {
        style.addProperty("chart:symbol-type", "named-symbol", VyGenStyle::ChartType);
        style.addProperty("chart:symbol-name", symbol, VyGenStyle::ChartType);
        for (const char *side : {"chart:symbol-width", "chart:symbol-height"}) {
            if (series.markerSize > 0)
                style.addPropertyPt(side, series.markerSize, VyGenStyle::ChartType);
        }
    } else if (takesMarkers(chartClass)) {
        style.addProperty("chart:symbol-type", "none", VyGenStyle::ChartType);
    }

    // The theme colours what the series leaves open. Symbols are filled like their line.
    const QColor themed = isRound(chartClass) ? QColor() : colors.themeFill(color, qMax(color, int(m_chart->series.size())));
    // Lets symbols follow a line that the series colours itself, where the theme would give them
    // another colour than their line.
    const bool hasOwnLine = line.isSet && !noLine && takesMarkers(chartClass);
    if (themed.isValid() && !area.isSet && !isShaded) {
        if (takesMarkers(chartClass))
            ChartColors::setFill(style, hasOwnLine ? line.color : themed);
        else
            colors.fillLikeTheme(style, object.commonStyles, themed);
    }
    // No stroke where the series has no lines, or where a gradient fills an area without symbols.
    // Otherwise the line takes the colour of the series' own area, and that of the theme if there
    // is none.
    if (themed.isValid() && !line.isSet)
        ChartColors::setStroke(style, !hasLines || (isShaded && !takesMarkers(chartClass)) ? QColor() : (area.isSet && area.type != Fill::None ? area.color : themed));
    ChartColors::addDash(style, line.dash, object.commonStyles);
    if (series.isSmooth && takesMarkers(chartClass))
        style.addProperty("chart:interpolation", curve, VyGenStyle::ChartType);

    // Scaled by the longest explosion of the whole chart: 30 stays 30 while that is 100, and
    // becomes 15 when it is 200. writeDataPoints does the same for single slices.
    if (const int explosion = series.explosion.value_or(0); explosion > 0)
        style.addProperty("chart:pie-offset", 100 * explosion / object.longestExplosion, VyGenStyle::ChartType);
}

void OdfChartWriter::writeDataPoints(Object &object, const Series &series, const QByteArray &chartClass) const
{
    const bool round = isRound(chartClass);
    const int pointCount = int(series.dataPoints.size());
    // Slices each have their own colour, so all of them are written, not only those with a format.
    // Two points and five values give 5; the list of points is the lower bound. Other charts write
    // just the points they list.
    const int count = round ? qBound(pointCount, series.yValueCount, longestPie) : pointCount;
    QString styleName, text;
    int repeated = 0;
    // Writes the points gathered so far as one element. Nothing has been gathered before the first
    // point or in a series without points, and then it does nothing.
    const auto writeRun = [&] {
        if (repeated == 0)
            return;
        object.body.startElement("chart:data-point");
        if (repeated > 1)
            object.body.addAttribute("chart:repeated", repeated);
        if (!styleName.isEmpty())
            object.body.addAttribute("chart:style-name", styleName);
        if (!text.isEmpty()) {
            // Three nested elements around the typed text, closed by the loop that counts to 3;
            // both must change together.
            for (const char *element : {"chart:data-label", "text:p", "text:span"})
                object.body.startElement(element);
            object.body.addTextNode(text);
            for (int i = 0; i < 3; ++i)
                object.body.endElement();
        }
        object.body.endElement();
    };
    for (int i = 0; i < count; ++i) {
        // Slices beyond the listed points have no data of their own. Null then lets them take the
        // colours by their number alone.
        const DataPoint *point = i < pointCount ? series.dataPoints[i].get() : nullptr;
        VyGenStyle style = chartStyle();
        if (point && object.colors.fillWithGradient(point->gradient, style, object.commonStyles))
            ; // which says all
        else if (point && point->areaFormat && point->areaFormat->foreground.isValid())
            ChartColors::setFill(style, point->areaFormat->foreground);
        else if (round && object.colors.hasPalette())
            ChartColors::setFill(style, object.colors.seriesFill(i));
        else if (round)
            object.colors.fillLikeTheme(style, object.commonStyles, object.colors.themeFill(i, count));
        // A border that the series sets for all its slices must not be removed again by the style
        // of a point, which would count more.
        const bool hasSeriesBorder = series.shapeProperties && series.shapeProperties->line.isSet;
        if (point && point->border.isSet && !takesMarkers(chartClass))
            ChartColors::setLine(style, point->border, object.commonStyles);
        else if (round && !object.colors.hasPalette() && !hasSeriesBorder)
            ChartColors::setStroke(style, QColor());
        if (point && point->explosion > 0)
            style.addProperty("chart:pie-offset", 100 * point->explosion / object.longestExplosion, VyGenStyle::ChartType);
        // The text stands in the element and not in the style. It is therefore compared
        // separately, or neighbours with different texts would be merged.
        const QString typed = point && point->labels ? point->labels->text : QString();
        if (point && point->labels) {
            addLabels(style, labelsOf(*point->labels, chartClass), usualLabelPosition(chartClass), true);
            if (!object.colors.hasPalette() || point->labels->isShown())
                addFont(object, style, point->font);
        }
        // A point without any format gets no style name, but is still counted, because points are
        // found by their position.
        const QString name = style.isEmpty() ? QString() : object.contentStyles.insert(style, "ch");
        // A new run starts when the style or the text changes. Styles a, a, a, b give one element
        // repeated three times and another one for b.
        if (name != styleName || typed != text) {
            writeRun();
            repeated = 0;
            styleName = name;
            text = typed;
        }
        ++repeated;
    }
    // The last run has no successor that would have it written.
    writeRun();
}

QString OdfChartWriter::seriesNameAddress(const Series &series) const
{
    // A series without such an entry yields a default value, whose source is Automatic, and so no
    // address. The formula counts only if it refers to cells; typed names are left to writeSeries.
    const Value name = series.valuesById.value(Value::Name);
    if (!series.nameRange.isEmpty())
        return address(series.nameRange);
    return name.sourceType == Value::CellRange ? address(name.formula) : QString();
}

QString OdfChartWriter::address(const QString &range) const
{
    // All ranges pass through here, so they name the same table everywhere in the object. Names
    // and calculations, which have no cells, come back without a table.
    return chartRangeToOdf(range, m_useLocalTable && !range.isEmpty() ? localTable : QString());
}

/// All cells that the chart shows, each range once.
QStringList OdfChartWriter::addresses() const
{
    QStringList all{address(m_chart->categoriesRange)};
    for (const auto &series : m_chart->series) {
        all << seriesNameAddress(*series) << address(series->valuesRange);
        for (const QString &range : series->domainRanges)
            all << address(range);
    }
    // Missing ranges gave empty texts, which have to go before the list is joined. Categories stay
    // first, and a range that several series share is kept where it appears first.
    all.removeAll(QString());
    all.removeDuplicates();
    return all;
}

bool OdfChartWriter::hasLocalTable() const
{
    const QStringList all = addresses();
    // Ranges may name the local table by themselves, even when its use was not asked for. The dot
    // belongs to the test, or a sheet called "locals" would pass for it.
    return m_useLocalTable || std::any_of(all.begin(), all.end(), [](const QString &range) {
               return range.startsWith(localTable + '.');
           });
}

void OdfChartWriter::writeLocalTable(VyXmlWriter &body) const
{
    const DataTable &table = m_chart->dataTable;
    body.startElement("table:table");
    body.addAttribute("table:name", localTable);
    const auto writeColumns = [&](const char *group, int count) {
        body.startElement(group);
        body.startElement("table:table-column");
        if (count > 1)
            body.addAttribute("table:number-columns-repeated", count);
        body.endElement();
        body.endElement();
    };
    writeColumns("table:table-header-columns", 1);
    // The first column is the header. With one column or none the count is 0 or -1, which leaves a
    // single plain column and no repetition.
    writeColumns("table:table-columns", table.maxColumn() - 1);

    const auto writeRow = [&](int row, int most) {
        int same = 1; // a long gap is one repeated row
        // Stops at the last row that remains, and at the first one with cells. When rows 3 to 9
        // are empty, row 3 is written once as seven rows and the loop goes on at row 10.
        while (same < most && table.maxColumnInRow(row) == 0 && table.maxColumnInRow(row + same) == 0)
            ++same;
        body.startElement("table:table-row");
        if (same > 1)
            body.addAttribute("table:number-rows-repeated", same);
        // An empty row still gets one cell. The others end at their own last column, not at that
        // of the table.
        for (int column = 1; column <= qMax(1, table.maxColumnInRow(row)); ++column) {
            body.startElement("table:table-cell");
            const DataTableCell *cell = table.cell(column, row);
            // Gaps inside a row are written as empty cells, or the values after them would move to
            // the left.
            if (cell && !cell->value.isEmpty()) {
                if (!cell->valueType.isEmpty()) {
                    body.addAttribute("office:value-type", cell->valueType);
                    body.addAttribute(officeValueAttribute(cell->valueType).toLatin1().constData(), cell->value);
                }
                body.startElement("text:p");
                body.addTextSpan(cell->value);
                body.endElement();
            }
            body.endElement();
        }
        body.endElement();
        // How many rows were covered, at least 1; the loop below depends on it to move on.
        return same;
    };
    // Readers take the names of the series from the header rows.
    body.startElement("table:table-header-rows");
    // With room for one row only, the header can't merge with empty rows after it.
    writeRow(1, 1);
    body.endElement();
    body.startElement("table:table-rows");
    const int lastRow = qMax(2, table.maxRow()); // a table without rows is none
    // The number of rows left includes the current one: from row 2 to 5 there are 5 - 2 + 1 = 4.
    for (int row = 2; row <= lastRow;)
        row += writeRow(row, lastRow - row + 1);
    body.endElement();
    body.endElement();
}
