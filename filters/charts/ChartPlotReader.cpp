// SPDX-License-Identifier: LGPL-2.0-or-later
#include "XlsxXmlChartReader.h"

using namespace Charting;

namespace
{
constexpr int mostPoints = 32000; // that a series can have
constexpr int usualMarkerSize = 5;

// Ties an element to the maker of its chart type. Plain function pointers allow the table to be
// constexpr.
struct ChartType {
    const char *element;
    std::unique_ptr<ChartImpl> (*create)();
    bool is3d;
};

template<class Impl>
std::unique_ptr<ChartImpl> create()
{
    return std::make_unique<Impl>();
}

// clang-format off
constexpr ChartType chartTypes[] = {
    {"c:areaChart", create<AreaImpl>, false},      {"c:area3DChart", create<AreaImpl>, true},
    {"c:barChart", create<BarImpl>, false},        {"c:bar3DChart", create<BarImpl>, true},
    {"c:bubbleChart", create<BubbleImpl>, false},  {"c:doughnutChart", create<RingImpl>, false},
    {"c:lineChart", create<LineImpl>, false},      {"c:line3DChart", create<LineImpl>, true},
    {"c:ofPieChart", create<PieImpl>, false},      {"c:pieChart", create<PieImpl>, false},
    {"c:pie3DChart", create<PieImpl>, true},       {"c:radarChart", create<RadarImpl>, false},
    {"c:scatterChart", create<ScatterImpl>, false}, {"c:stockChart", create<StockImpl>, false},
    {"c:surfaceChart", create<SurfaceImpl>, false}, {"c:surface3DChart", create<SurfaceImpl>, true},
};
// clang-format on

int tickMarks(const QString &name)
{
    static const QHash<QString, int> places{{"none", Axis::NoTickMarks}, {"in", Axis::InnerTickMarks}, {"out", Axis::OuterTickMarks}};
    return places.value(name, Axis::InnerTickMarks | Axis::OuterTickMarks);
}

// Any other name, such as nextTo, puts the labels beside the axis.
int labelPlace(const QString &name)
{
    static const QHash<QString, int> places{{"none", Axis::NoLabels}, {"low", Axis::LabelsAtStart}, {"high", Axis::LabelsAtEnd}};
    return places.value(name, Axis::LabelsAtAxis);
}

// An unknown name gives an empty position.
QByteArray positionOfLabels(const QString &name)
{
    // clang-format off
    static const QHash<QString, QByteArray> places{{"ctr", "center"}, {"inEnd", "inside"},  {"inBase", "near-origin"}, {"outEnd", "outside"},       {"t", "top"},
                                                   {"b", "bottom"},   {"l", "left"},        {"r", "right"},            {"bestFit", "avoid-overlap"}};
    // clang-format on
    return places.value(name);
}

// Names that are not listed, among them none and picture, give no marker; only auto leaves the
// choice open.
int markerType(const QString &name)
{
    // clang-format off
    static const QHash<QString, int> kinds{{"star", StarMarker},       {"dash", DashMarker},       {"dot", DotMarker},
                                           {"plus", PlusMarker},       {"circle", CircleMarker},   {"x", SymbolXMarker},
                                           {"triangle", TriangleMarker}, {"square", SquareMarker}, {"diamond", DiamondMarker}};
    // clang-format on
    return kinds.value(name.toLower(), name == "auto" ? AutoMarker : NoMarker);
}
}

// Reads charts and axes in the order of the file. Series are filled in before the axes that name
// them, so dates can be put back when a c:dateAx is met, and the series are tied to a second scale
// only after the whole element.
XlsxXmlChartReader::Status XlsxXmlChartReader::read_plotArea()
{
    if (!m_chart->plotArea)
        m_chart->plotArea = std::make_unique<PlotArea>();
    const auto readChild = [this] {
        // Stands apart from the chain below, since the same element is also read as an axis there.
        if (isElement("c:dateAx"))
            writeDates();
        if (isElement("c:spPr"))
            readAreaFormat(*m_chart->plotArea, m_chart->plotAreaFillGradient, m_chart->plotAreaFillPicture);
        else if (isElement("c:layout"))
            readPlace(m_chart->plotArea->place, &m_chart->plotArea->placeHasAxes);
        else if (isElement("c:catAx") || isElement("c:dateAx"))
            read_axis(Axis::Category);
        else if (isElement("c:valAx"))
            read_axis(Axis::Value);
        else
            read_chartType();
    };
    const Status status = readElement("c:plotArea", readChild);
    attachToAxes();
    return status;
}

/// On an axis of dates the categories stand as far apart as their days, which are numbers there.
void XlsxXmlChartReader::writeDates()
{
    for (auto date = m_dates.begin(); date != m_dates.end(); ++date) {
        // The key is the row in the table and column 1 holds the categories. This replaces the
        // readable text that read_ser put there by the number it kept aside; cells that do not
        // exist are not created.
        if (DataTableCell *cell = m_chart->dataTable.cell(1, date.key(), false)) {
            cell->valueType = "float";
            cell->value = *date;
        }
    }
}

/// Combined charts may have a second scale, for values of another size.
void XlsxXmlChartReader::attachToAxes()
{
    // The ids of value axes are in the order of the file, and the second one is the secondary
    // scale. With a single value axis the id is empty.
    for (Series *series : m_seriesOfAxis.values(m_valueAxes.value(1)))
        series->secondaryAxis = true;
}

// Reads one chart of the plot area with its series. Labels, axis ids and options apply to the
// series added here, which are those from firstSeries on; earlier ones belong to charts read
// before.
XlsxXmlChartReader::Status XlsxXmlChartReader::read_chartType()
{
    const ChartType *type = nullptr;
    for (const ChartType &known : chartTypes) {
        if (isElement(known.element))
            type = &known;
    }
    if (!type)
        return VyFilter::StatusOk;

    std::unique_ptr<ChartImpl> impl = type->create();
    const size_t firstSeries = m_chart->series.size();
    Labels labels;
    QStringList axes;
    const auto readChild = [&] {
        if (isElement("c:axId"))
            axes << value();
        else if (isElement("c:ser"))
            read_ser(impl->name());
        else if (isElement("c:dLbls"))
            read_dLbls(labels);
        else
            readTypeOption(*impl);
    };
    const Status status = readElement(type->element, readChild);
    // Labels of the whole chart may come after its series, so they are handed out at the end, and
    // only to series without labels of their own.
    for (size_t i = firstSeries; labels.given && i < m_chart->series.size(); ++i) {
        if (!m_seriesWithLabels.contains(m_chart->series[i].get()))
            setLabels(*m_chart->series[i], labels);
    }

    // The axes themselves are read later, so for now each series is noted under each id the chart
    // names. attachToAxes looks them up.
    for (const QString &axis : qAsConst(axes)) {
        for (size_t i = firstSeries; i < m_chart->series.size(); ++i)
            m_seriesOfAxis.insert(axis, m_chart->series[i].get());
    }

    // Where charts are combined, the first gives the whole its type, unless one needs axes of its own.
    const bool needsOwnAxes = dynamic_cast<ScatterImpl *>(impl.get()) || dynamic_cast<RadarImpl *>(impl.get());
    if (!m_chart->impl) {
        m_chart->is3d = m_chart->is3d || type->is3d;
        m_chart->impl = std::move(impl);
    } else if (needsOwnAxes && impl->name() != m_chart->impl->name()) {
        // Bars followed by lines stay a bar chart, whose line series keep their own chartClass;
        // bars followed by a scatter chart become a scatter chart.
        m_chart->impl = std::move(impl);
    }
    return status;
}

// Takes the options of a chart that are not series, labels or axis ids. Options of one type only
// count if impl is of that type, so a c:holeSize outside a ring chart has no effect.
void XlsxXmlChartReader::readTypeOption(ChartImpl &impl)
{
    QString value = this->value();
    if (isElement("c:barDir")) {
        constexpr int usualGapWidth = 150;
        m_chart->transposed = value == "bar";
        m_chart->gapWidth = usualGapWidth; // unless it says more
    } else if (isElement("c:grouping")) {
        // Once set by one of several combined charts, stacking is not taken back by the next.
        // Stacking to 100 percent sets both flags.
        m_chart->percentStacked = m_chart->percentStacked || value == "percentStacked";
        m_chart->stacked = m_chart->stacked || value == "stacked" || value == "percentStacked";
    } else if (isElement("c:marker")) {
        m_chart->defaultMarkerKind = flag() ? AutoMarker : NoMarker;
    } else if (isElement("c:gapWidth")) {
        // The number may be written with or without a percent sign, as 150% or 150.
        m_chart->gapWidth = value.remove('%').toInt();
    } else if (isElement("c:overlap")) {
        m_chart->overlap = value.remove('%').toInt();
    } else if (isElement("c:bubble3D")) {
        m_chart->is3d = flag();
    } else if (auto *ring = dynamic_cast<RingImpl *>(&impl); ring && isElement("c:holeSize")) {
        ring->holeSize = value.toInt();
    } else if (auto *pie = dynamic_cast<PieImpl *>(&impl); pie && isElement("c:firstSliceAng")) {
        pie->startAngle = value.toInt();
    } else if (auto *radar = dynamic_cast<RadarImpl *>(&impl); radar && isElement("c:radarStyle")) {
        radar->filled = value == "filled";
    } else if (auto *scatter = dynamic_cast<ScatterImpl *>(&impl); scatter && isElement("c:scatterStyle")) {
        static const QStringList styles{"none", "line", "lineMarker", "marker", "smooth", "smoothMarker"};
        // The place in the list is the number that is stored, 2 for lineMarker, so the order of
        // the list matters. An unknown name keeps the style the chart had.
        const int style = styles.indexOf(value);
        scatter->style = style < 0 ? scatter->style : style;
    } else if (auto *bubble = dynamic_cast<BubbleImpl *>(&impl); bubble && isElement("c:bubbleScale")) {
        bool isNumber = false;
        const int ratio = value.toInt(&isNumber);
        bubble->sizeRatio = isNumber ? ratio : bubble->sizeRatio;
    }
}

// Collects the parts of a series first and works them out after the element has ended, because
// they depend on each other. The data goes into the chart's table: categories to column 1, and x
// values, y values and sizes to the next free columns, with names in row 1. The series then refers
// to it by ranges.
XlsxXmlChartReader::Status XlsxXmlChartReader::read_ser(const QByteArray &chartClass)
{
    // The series is held by a unique_ptr, so this address stays good while the list grows. The
    // maps of axes and labels keep it too.
    Series *const series = m_chart->series.emplace_back(std::make_unique<Series>()).get();
    series->chartClass = chartClass;
    series->markerSize = usualMarkerSize;
    ChartData name, categories, values, xValues, yValues, sizes;
    Labels labels;
    Fill markerFill;
    int explosion = 0;
    const struct {
        const char *element;
        ChartData &data;
    } lists[] = {{"c:tx", name}, {"c:cat", categories}, {"c:val", values}, {"c:xVal", xValues}, {"c:yVal", yValues}, {"c:bubbleSize", sizes}};
    const auto readChild = [&] {
        // Each list is filled by the same read_data; they are sorted out only below, once it is
        // known which of them the file has.
        for (const auto &list : lists) {
            if (isElement(list.element))
                read_data(list.data);
        }
        if (isElement("c:marker")) {
            read_marker(*series, markerFill);
        } else if (isElement("c:dLbls")) {
            read_dLbls(labels);
        } else if (isElement("c:dPt")) {
            read_dPt(*series);
        } else if (isElement("c:spPr")) {
            ShapeFill fill;
            read_spPr(fill);
            series->shapeProperties = ShapeProperties{fill.line, fill.area};
            if (!fill.gradient.isNull())
                series->shapeProperties->gradient = fill.gradient;
        } else if (isElement("c:idx")) {
            series->colorIndex = qMin(value().toInt(), mostPoints);
        } else if (isElement("c:explosion")) {
            explosion = value().toInt();
        } else if (isElement("c:smooth")) {
            series->isSmooth = flag();
        }
    };
    const Status status = readElement("c:ser", readChild);
    std::optional<ShapeProperties> &look = series->shapeProperties;
    // Waits until here because the marker and the line's own properties are separate elements.
    if (look && look->line.isSet && !look->area.isSet) // a line has no other area than its symbols
        look->area = markerFill;
    // Noted so that read_chartType does not replace these labels by those of the whole chart.
    if (labels.given) {
        setLabels(*series, labels);
        m_seriesWithLabels << series;
    }
    // Comes after setLabels: a format given with the labels goes before that of the values.
    // General is not worth keeping.
    const QString &format = values.points.isEmpty() ? yValues.format : values.format;
    if (series->numberFormat.isEmpty() && format != "General")
        series->numberFormat = format;
    if (explosion != 0)
        series->explosion = explosion;
    if (m_chart->series.size() == 1)
        m_firstSeriesName = name.firstValue();

    DataTable &table = m_chart->dataTable;
    constexpr int firstRow = 2;
    for (ChartData::Point &point : categories.points) {
        // The plain number is kept before text turns it into a readable date. Only categories that
        // are about to be written count, under the same row that writeDataTable gives them, so
        // index 0 is row 2.
        if (categories.isNumeric && m_chart->categoriesRange.isEmpty())
            m_dates.insert(point.index + firstRow, point.value);
        point.value = categories.text(point);
    }
    categories.isNumeric = false; // years would be taken for dates
    // All series share the categories of the first one that has points. Without points the range
    // stays empty and the next series gets its turn.
    if (m_chart->categoriesRange.isEmpty())
        m_chart->categoriesRange = categories.writeDataTable(table, 1);
    for (ChartData::Point &point : xValues.points) {
        // A text at index 0 becomes 1, the next one 2, so the points can still be placed on an
        // axis of numbers.
        if (!xValues.isNumeric) // texts stand side by side
            point.value = QString::number(point.index + 1);
    }
    xValues.isNumeric = true;
    // A column is used up only if there are x values. If the next free one is 2, a scatter series
    // gets x in B and its values in C.
    const QString xRange = xValues.points.isEmpty() ? QString() : xValues.writeDataTable(table, m_nextColumn++);
    // In a bubble chart the values are the sizes, while y and x become domains, in this order.
    if (chartClass == "bubble") {
        series->domainRanges << yValues.writeDataTable(table, m_nextColumn++);
        if (!xRange.isEmpty())
            series->domainRanges << xRange;
        values = sizes;
    } else if (!xRange.isEmpty()) {
        series->xValueCount = xValues.count;
        series->domainRanges << xRange;
    }
    // Scatter series have c:yVal in place of c:val. A bubble series without sizes also falls back
    // to its y values here.
    if (values.points.isEmpty())
        values = yValues;
    const int column = m_nextColumn++;
    series->yValueCount = qBound(0, values.count, mostPoints);
    series->valuesRange = values.writeDataTable(table, column);
    // Row 1 is left free by writeDataTable for the name, which for column C is referred to as
    // local!$C$1. A series without a name gets no range.
    if (DataTableCell *cell = name.points.isEmpty() ? nullptr : table.cell(column, 1, true)) {
        cell->value = name.firstValue();
        series->nameRange = "local!$" + columnNumberToName(column) + "$1";
    }
    return status;
}

/// c:cat, c:val and the like, and what is in them, down to the points.
XlsxXmlChartReader::Status XlsxXmlChartReader::read_data(ChartData &data)
{
    bool hasLevel = false;
    const auto readChild = [&] {
        if (isElement("c:numRef") || isElement("c:numLit"))
            data.isNumeric = true;
        // exchange returns the old value, so the first level passes and later ones are left out.
        // The flag is local to each call and thus counts the levels of one parent.
        if (isElement("c:lvl") && std::exchange(hasLevel, true)) // only the one next to the values
            return;
        if (isElement("c:pt"))
            read_pt(data);
        else if (isElement("c:formatCode"))
            data.format = readElementText(SkipChildElements);
        else if (isElement("c:ptCount"))
            data.count = value().toInt();
        else if (isElement("c:v"))
            data.points.append({0, readElementText(SkipChildElements)});
        else if (!isElement("c:f") && !isElement("c:extLst"))
            read_data(data);
    };
    return readElement(qualifiedName().toLatin1(), readChild);
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_pt(ChartData &data)
{
    // A missing idx counts as 0. The value stays text, since it may also be an error or a name.
    ChartData::Point point{attributes().value("idx").toInt(), QString()};
    const auto readChild = [&] {
        if (isElement("c:v"))
            point.value = readElementText(SkipChildElements);
    };
    const Status status = readElement("c:pt", readChild);
    data.points << point;
    return status;
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_dPt(Series &series)
{
    // Starts at -1, so that a c:dPt without an index is dropped below.
    int index = -1, explosion = 0;
    ShapeFill fill;
    const auto readChild = [&] {
        if (isElement("c:spPr"))
            read_spPr(fill);
        else if (isElement("c:idx"))
            index = value().toInt();
        else if (isElement("c:explosion"))
            explosion = value().toInt();
    };
    const Status status = readElement("c:dPt", readChild);
    // The upper limit matters because pointOf fills the list up to the index: one huge number in a
    // file would otherwise create as many points. Points with neither colour, line nor explosion
    // are not created.
    if (index < 0 || index >= mostPoints || (!fill.area.color.isValid() && !fill.line.isSet && explosion == 0))
        return status;
    DataPoint &point = pointOf(series, index);
    point.border = fill.line;
    point.explosion = explosion;
    if (fill.area.color.isValid())
        point.areaFormat = AreaFormat{fill.area.color, QColor(), true};
    if (!fill.gradient.isNull())
        point.gradient = fill.gradient;
    return status;
}

// Gives the point at an index and creates those before it as empty ones: index 4 in an empty
// series makes five. The index must not be negative, and callers keep it below mostPoints. Points
// already there keep their address and content, so fills and labels can be added one after the
// other.
DataPoint &XlsxXmlChartReader::pointOf(Series &series, int index)
{
    while (int(series.dataPoints.size()) <= index)
        series.dataPoints.push_back(std::make_unique<DataPoint>());
    return *series.dataPoints[index];
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_marker(Series &series, Fill &fill)
{
    constexpr int largest = 72;
    // Holds for a marker that names no symbol; a c:symbol overrides it.
    series.markerKind = AutoMarker;
    const auto readChild = [&] {
        if (isElement("c:spPr")) {
            ShapeFill look;
            read_spPr(look);
            // Only the area is handed back, which read_ser may use for the series.
            fill = look.area;
        } else if (isElement("c:symbol")) {
            series.markerKind = markerType(value());
        } else if (isElement("c:size")) {
            // Sizes outside 0 to 72 are set to the nearest bound.
            series.markerSize = qBound(0, value().toInt(), largest);
        }
    };
    return readElement("c:marker", readChild);
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_dLbls(Labels &labels)
{
    // Set even if the element turns out to be empty, so an empty c:dLbls still keeps the chart's
    // labels away from a series.
    labels.given = true;
    const auto readChild = [&] {
        if (isElement("c:txPr"))
            read_txPr(labels.font);
        else if (isElement("c:dLbl"))
            read_dLbl(labels);
        else if (isElement("c:numFmt"))
            labels.numberFormat = attributes().value("formatCode").toString();
        else
            readLabelPart(labels);
    };
    return readElement("c:dLbls", readChild);
}

// Reads the label of one point into a record of its own, which setLabels later joins with the
// rest. Without an index, or with one beyond mostPoints, it is dropped.
XlsxXmlChartReader::Status XlsxXmlChartReader::read_dLbl(Labels &labels)
{
    PointLabel own;
    int index = -1;
    bool hasFields = false;
    const auto readChild = [&] {
        if (isElement("c:tx"))
            read_tx(own.text, own.font.emplace(), &hasFields);
        else if (isElement("c:txPr"))
            read_txPr(own.font ? *own.font : own.font.emplace());
        else if (isElement("c:idx"))
            index = value().toInt();
        else
            readLabelPart(own);
    };
    const Status status = readElement("c:dLbl", readChild);
    if (hasFields) // the parts tell the same
        own.text.clear();
    if (index >= 0 && index < mostPoints)
        labels.ofPoints.insert(index, own);
    return status;
}

// Serves both the labels of a series and those of a single point, whose switches are the same
// elements.
void XlsxXmlChartReader::readLabelPart(Charting::Labels &labels)
{
    if (isElement("c:dLblPos"))
        labels.position = positionOfLabels(value());
    else if (isElement("c:showVal"))
        labels.value = flag();
    else if (isElement("c:showPercent"))
        labels.percent = flag();
    else if (isElement("c:showCatName"))
        labels.category = flag();
    else if (isElement("c:showSerName"))
        labels.seriesName = flag();
    else if (isElement("c:showLegendKey"))
        labels.symbol = flag();
    else if (isElement("c:separator"))
        labels.separator = readElementText(SkipChildElements);
}

// Applies to a series what read_dLbls has gathered. Called from read_ser for its own labels, and
// from read_chartType for those of the chart.
void XlsxXmlChartReader::setLabels(Series &series, const Labels &labels)
{
    // Takes the labels by value, so the default separator is filled in on a copy and the labels
    // can be given to several series.
    const auto separated = [](Charting::Labels parts) {
        if (parts.separator.isEmpty())
            parts.separator = QStringLiteral("; ");
        return parts;
    };
    series.labels = separated(labels);
    for (auto label = labels.ofPoints.begin(); label != labels.ofPoints.end(); ++label) {
        DataPoint &point = pointOf(series, label.key());
        point.labels = separated(*label);
        // A point without a font of its own has that of all the labels.
        point.font = label->font.value_or(labels.font);
    }
    series.font = labels.font;
    // An empty format must not erase one that came from the values.
    if (!labels.numberFormat.isEmpty())
        series.numberFormat = labels.numberFormat;
}

// Creates one axis and reads its properties. The kind given by the element is not final for
// scatter and bubble charts, so id and kind are evaluated only after reading.
XlsxXmlChartReader::Status XlsxXmlChartReader::read_axis(int kind)
{
    Axis *const axis = m_chart->axes.emplace_back(std::make_unique<Axis>(kind)).get();
    QString id;
    // Relies on the chart types being read before the axes, as only they set impl.
    const bool hasTwoValueAxes = m_chart->impl && (m_chart->impl->name() == "scatter" || m_chart->impl->name() == "bubble");
    const auto readChild = [&] {
        if (isElement("c:title"))
            read_title(axis->title, axis->titleFont);
        else if (isElement("c:txPr"))
            read_txPr(axis->font);
        else if (isElement("c:spPr"))
            readLine(axis->axisLine);
        else if (isElement("c:scaling"))
            read_scaling(*axis);
        else if (isElement("c:majorGridlines"))
            readGrid(axis->majorGridLines);
        else if (isElement("c:minorGridlines"))
            readGrid(axis->minorGridLines);
        else if (isElement("c:axId"))
            id = value();
        else if (isElement("c:axPos") && hasTwoValueAxes)
            axis->kind = value() == "b" || value() == "t" ? Axis::Category : Axis::Value;
        else if (isElement("c:majorTickMark"))
            axis->tickMarks = tickMarks(value());
        else if (isElement("c:minorTickMark"))
            axis->minorTickMarks = tickMarks(value());
        else if (isElement("c:delete"))
            axis->hidden = flag();
        else if (isElement("c:tickLblPos"))
            axis->labels = labelPlace(value());
        else if (isElement("c:crosses") && value() != "autoZero")
            axis->position = value() == "max" ? "end" : "start";
        else if (isElement("c:crossesAt"))
            axis->position = QString::number(value().toDouble());
        else if (isElement("c:majorUnit") && kind == Axis::Value)
            axis->majorInterval = value().toDouble();
        else if (isElement("c:crossBetween") && !hasTwoValueAxes)
            m_chart->hasPointsBetweenTicks = value() == "between";
        else if (isElement("c:numFmt") && (kind == Axis::Value || axis->areDates))
            axis->numberFormat = attributes().value("formatCode").toString();
    };
    // Must be set before the children are read: the number format depends on it, and the reader
    // still stands on the axis element here.
    axis->areDates = isElement("c:dateAx") && !m_dates.isEmpty();
    const Status status = readElement(qualifiedName().toLatin1(), readChild);
    // The order of this list tells attachToAxes which scale is the second. The x axis of a scatter
    // chart is a category by now and does not count.
    if (axis->kind == Axis::Value)
        m_valueAxes << id;
    return status;
}

void XlsxXmlChartReader::readGrid(LineFormat &lines)
{
    // Set first, so that a c:spPr inside can still change it.
    lines.style = 0;
    const auto readChild = [&] {
        if (isElement("c:spPr"))
            readLine(lines);
    };
    readElement(qualifiedName().toLatin1(), readChild);
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_scaling(Axis &axis)
{
    const auto readChild = [&] {
        const QString value = this->value();
        if (isElement("c:orientation")) {
            axis.reversed = value == "maxMin";
        } else if (isElement("c:logBase")) {
            // Only whether the scale is logarithmic is kept, not the base; a base below 2 or an
            // unreadable one leaves it linear.
            axis.logarithmic = value.toDouble() >= 2;
        } else if (isElement("c:max")) {
            axis.maximum = value.toDouble();
            // A bound from the file only counts once the automatic one is off; a missing c:max or
            // c:min leaves that side automatic.
            axis.autoMaximum = false;
        } else if (isElement("c:min")) {
            axis.minimum = value.toDouble();
            axis.autoMinimum = false;
        }
    };
    return readElement("c:scaling", readChild);
}
