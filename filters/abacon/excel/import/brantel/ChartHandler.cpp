// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartHandler.h"

#include "GlobalsHandler.h"
#include "records/RecordTable.h"

#include <algorithm>
#include <ChartRanges.h>
#include <cmath>

using namespace Charting;

namespace Brantel
{
namespace
{
// Limits both the points that a DataFormat can create and the rows of the table, so that one large
// number in a file doesn't fill the memory.
constexpr int mostPoints = 32000;
// wholeSeries stands where a point number is expected, in DataFormat and in ObjectLink.
// groupDefault stands where DataFormat has the number of the look.
constexpr quint32 wholeSeries = 0xFFFF, groupDefault = 0xFFFD;

// clang-format off
constexpr const char *labelPositions[] = {"", "outside", "inside", "center", "near-origin", "top", "bottom", "left", "right", "avoid-overlap"};
// clang-format on

/// Cells that charts can name in ODF: ranges of this workbook, no names and no calculation.
bool areOwnCells(const QString &formula)
{
    // An empty formula has no ranges and fails as well, so callers needn't test for it. A quoted
    // name followed by # is how ODF refers to another document.
    return !cellRangesIn(formula).isEmpty() && !formula.contains("'#") && !formula.contains("#REF!");
}

/// Up to 90 texts rise, up to 180 they fall. What stands letter below letter has no angle.
std::optional<int> angleOf(int rotation)
{
    if (rotation > 180)
        return std::nullopt;
    // A stored 45 stays 45. A stored 135 falls and becomes 450 - 135 = 315, and 180 becomes 270.
    return rotation <= 90 ? rotation : 450 - rotation;
}

/// Those to both sides belong together.
void addErrorBar(std::vector<ErrorBars> &all, const ErrorBars &bar)
{
    // Two bars match if they have the same axis and the same kind, whatever their direction.
    const auto isOther = [&bar](const ErrorBars &other) { return other.isOfX == bar.isOfX && other.kind == bar.kind; };
    const auto other = std::find_if(all.begin(), all.end(), isOther);
    if (other == all.end())
        return all.push_back(bar);
    // Only the directions and the range of the new side are merged in. Amount and line stay those
    // of the bar that came first.
    other->goUp |= bar.goUp;
    other->goDown |= bar.goDown;
    (bar.goUp ? other->upperRange : other->lowerRange) = bar.goUp ? bar.upperRange : bar.lowerRange;
}

QString localRange(int column, int firstRow, int lastRow)
{
    // Columns of the table count from 1 but columnName takes them from 0, hence the subtraction.
    // The name appears twice in the range, the rows once each.
    const QString name = columnName(column - 1);
    return QString("local.%1%2:%1%3").arg(name).arg(firstRow).arg(lastRow);
}
}

ChartHandler::ChartHandler(const Workbook &workbook, const GlobalsHandler &globals, Charting::Chart &chart)
    : m_workbook(workbook)
    , m_globals(globals)
    , m_chart(chart)
{
    // Until a record names something else, formats belong to the chart itself.
    m_current.object = &chart;
}

// The results are complete only after destruction, and the chart must outlive the handler. The
// order matters: finishFormats needs the places of all series, finishDerived reads series that
// finishData then removes, and finishTitle counts those that are left.
ChartHandler::~ChartHandler()
{
    finishFormats();
    finishDerived();
    finishData();
    finishTitle();
    finishFrames();
    finishAxes();
}

void ChartHandler::handleRecord(const Record &record)
{
    // Records say little about what they belong to; that follows from their order. Begin saves
    // m_current and End brings it back, so whatever became current inside a block ends with it.
    // The top of m_stack is the owner of the open block.
    switch (record.type) {
    case BeginRecord::id:
        m_stack.push_back(m_current);
        break;
    case EndRecord::id:
        // An End without its Begin leaves m_current as it is.
        if (!m_stack.empty()) {
            m_current = m_stack.back();
            m_stack.pop_back();
        }
        break;
    case ChartRecord::id: {
        const auto stored = read<ChartRecord>(record);
        m_chart.x1 = stored.x;
        m_chart.y1 = stored.y;
        // x2 and y2 hold the width and the height here, not a second corner. placeOf divides by
        // them.
        m_chart.x2 = stored.width;
        m_chart.y2 = stored.height;
        break;
    }
    case ShtPropsRecord::id:
        m_chart.showsHiddenCells = !read<ShtPropsRecord>(record).fPlotVisOnly;
        // Only remembered; finishFrames decides whether the stored place of the plot area is used.
        m_hasOwnPlotPlace = read<ShtPropsRecord>(record).fAlwaysAutoPlotArea;
        break;
    case SeriesRecord::id:
        return handleSeries(record);
    case SerToCrtRecord::id:
        // The record counts only while a series is current. Series that never get one stay in
        // group 0, where handleSeries put them.
        if (const int series = positionOfSeries(); series >= 0)
            m_groupOfSeries[series] = int(read<SerToCrtRecord>(record).identifier);
        break;
    case SerParentRecord::id:
        return handleParent(record);
    case SerAuxTrendRecord::id:
        return handleTrendLine(record);
    case SerAuxErrBarRecord::id:
        return handleErrorBar(record);
    case DataFormatRecord::id:
        return handleDataFormat(record);
    case BRAIRecord::id:
        return handleDataLink(record);
    case SIIndexRecord::id:
        // Holds for all Number and Label records up to the next SIIndex; handleStoredValue chooses
        // the column by it.
        m_storedKind = int(read<SIIndexRecord>(record).numIndex);
        break;
    case NumberRecord::id:
    case LabelRecord::id:
        return handleStoredValue(record);
    case SeriesTextRecord::id:
        return handleSeriesText(record);
    case AttachedLabelRecord::id:
        return handleLabels(record);
    case AxisParentRecord::id:
        // setKind marks the series of the groups that follow with this flag.
        m_isSecondaryAxis = read<AxisParentRecord>(record).iax == 1;
        // Without an object a Pos record that follows is taken as the place of the axes, see
        // handlePlace.
        m_current = {};
        break;
    case PosRecord::id:
        return handlePlace(record);
    case ChartFormatRecord::id:
        // From here on kinds of charts and default formats go to the series with this number.
        m_group = int(read<ChartFormatRecord>(record).icrt);
        // handleDataFormat recognises a default of the group by there being no current series, so
        // the last one must not linger.
        m_current = {};
        break;
    case BarRecord::id:
    case LineRecord::id:
    case AreaRecord::id:
    case PieRecord::id:
    case BopPopRecord::id:
    case ScatterRecord::id:
    case RadarRecord::id:
    case RadarAreaRecord::id:
    case SurfRecord::id:
        return handleKind(record);
    case CrtLineRecord::id: {
        enum {
            HighLowLines = 1,
        };
        if (read<CrtLineRecord>(record).identifier == HighLowLines)
            makeStocks();
        break;
    }
    case Chart3dRecord::id:
        m_chart.is3d = true;
        break;
    case LineFormatRecord::id:
    case AreaFormatRecord::id:
    case MarkerFormatRecord::id:
    case PieFormatRecord::id:
    case SerFmtRecord::id:
        return handleFormat(record);
    case GelFrameRecord::id:
        return handleFill(record);
    case AxisRecord::id:
    case AxisLineRecord::id:
    case TickRecord::id:
    case CatSerRangeRecord::id:
    case AxcExtRecord::id:
    case IFmtRecord::id:
        return handleAxis(record);
    case ValueRangeRecord::id:
        return handleValueRange(record);
    case LegendRecord::id:
        return handleLegend(record);
    case FrameRecord::id: // stands inside its object, but behind the plot area
        // Behind the End of a neighbour m_current is still that neighbour. The formats in the
        // frame belong to the owner of the open block, so it becomes current again.
        if (!current<PlotArea>() && !m_stack.empty())
            m_current = m_stack.back();
        break;
    case DefaultTextRecord::id:
        // Marks the next font of a text as the font of the whole chart; handleFont clears it.
        m_isDefaultText = true;
        break;
    case FontXRecord::id:
        return handleFont(record);
    case PlotAreaRecord::id:
        // A repeated record replaces the plot area, but m_stack may still point to the old one.
        // m_loose keeps it alive as long as the handler.
        m_loose.push_back(std::exchange(m_chart.plotArea, std::make_unique<PlotArea>()));
        setCurrent(m_chart.plotArea.get());
        break;
    case TextRecord::id:
        return handleText(record);
    case ObjectLinkRecord::id:
        return handleObjectLink(record);
    case DataLabelExtContentsRecord::id:
        // Set by handleObjectLink, and null for texts that aren't labels. Contents are added to
        // what the older record named, while the separator is replaced.
        if (m_linkedLabels) { // of several parts the older record can name only one
            const auto contents = read<DataLabelExtContentsRecord>(record);
            m_linkedLabels->separator = contents.separator;
            m_linkedLabels->seriesName |= contents.fSerName;
            m_linkedLabels->category |= contents.fCatName;
            m_linkedLabels->value |= contents.fValue;
            m_linkedLabels->percent |= contents.fPercent;
        }
        break;
    }
}

// Series and their data

void ChartHandler::handleSeries(const Record &record)
{
    const auto stored = read<SeriesRecord>(record);
    // The series are held by pointer, so m_current, m_stack and the maps stay valid while the
    // vector grows.
    Series *const series = m_chart.series.emplace_back(std::make_unique<Series>()).get();
    series->xDataType = int(stored.dataTypeX);
    series->xValueCount = int(stored.countXValues);
    series->yValueCount = int(stored.countYValues);
    series->bubbleSizeCount = int(stored.countBubbleSizeValues);
    // Must grow with m_chart.series, because the same index is used for both. SerToCrt replaces
    // the 0 later.
    m_groupOfSeries.push_back(0);
    m_current = {series, series, false};
}

void ChartHandler::handleDataFormat(const Record &record)
{
    const auto format = read<DataFormatRecord>(record);
    if (format.iss == groupDefault) { // inside a series it says nothing
        // Within a series the object becomes null, so that the formats in this block reach
        // nothing. Outside of one isGroupDefault turns on and handleFormat spreads them over the
        // group.
        m_current = {nullptr, m_current.series, !m_current.series};
        return;
    }
    // An unknown series leaves no object, and the formats that follow are ignored instead of
    // reaching the previous series.
    Series *const series = format.yi < m_chart.series.size() ? m_chart.series[format.yi].get() : nullptr;
    m_current = {series, series, false};
    if (!series)
        return;
    // Here iss isn't the number of the series, which is yi, but the look from which automatic
    // colours and markers are taken.
    if (format.xi == wholeSeries) {
        series->colorIndex = int(format.iss);
        return;
    }
    // Points before the formatted one are created too, as a point is known by its index: xi 4
    // makes five of them. Beyond the limit the object stays null and its formats are dropped.
    while (series->dataPoints.size() <= format.xi && series->dataPoints.size() < mostPoints)
        series->dataPoints.push_back(std::make_unique<DataPoint>());
    m_current.object = format.xi < series->dataPoints.size() ? series->dataPoints[format.xi].get() : nullptr;
}

void ChartHandler::handleDataLink(const Record &record)
{
    const auto stored = read<BRAIRecord>(record);
    Series *const series = current<Series>();
    // The first link of each kind stays. Anything but a series has no links to store.
    if (!series || series->valuesById.contains(int(stored.dataId)))
        return;
    Charting::Value &value = series->valuesById[int(stored.dataId)];
    value.dataId = int(stored.dataId);
    value.sourceType = int(stored.sourceType);
    value.unlinkedFormat = stored.hasOwnFormat;
    value.numberFormatIndex = int(stored.numberFormat);
    // The formula belongs to no cell, so it is decoded for nowhere. Links to other files or
    // deleted cells are kept as they are; areOwnCells sorts them out in finishData.
    value.formula = FormulaDecoder(m_globals.references(), record.version, m_globals.codec()).decode(stored.tokens, QByteArray(), nowhere);
}

/// Series stand side by side with their names above them, categories before them, and scattered x values behind.
void ChartHandler::handleStoredValue(const Record &record)
{
    const auto place = read<BlankRecord>(record); // how all cells begin
    const int seriesCount = int(m_chart.series.size());
    const int series = int(place.column);
    // With 3 series the values are in columns 2 to 4. Categories of the first series are in 1, the
    // x values of the second in 3 + 3 = 6, and its bubble sizes in 3 + 6 = 9. finishData computes
    // the same columns and must change together with this.
    int column = series + 2;
    if (m_storedKind == Charting::Value::Categories)
        column = series == 0 ? 1 : column + seriesCount;
    else if (m_storedKind == Charting::Value::BubbleSizes)
        column += 2 * seriesCount;
    // Both numbers come from the file. Row 0 of the record becomes row 2 of the table, as the
    // names take row 1.
    if (series >= seriesCount || int(place.row) >= mostPoints)
        return;
    DataTableCell *cell = m_chart.dataTable.cell(column, int(place.row) + 2, true);
    if (!cell)
        return;
    if (record.type == LabelRecord::id) {
        cell->value = read<LabelRecord>(record).label;
        cell->valueType = "string";
    } else {
        // 17 digits are enough to get exactly the same double back from the text.
        cell->value = QString::number(read<NumberRecord>(record).number, 'g', 17);
        cell->valueType = "float";
    }
}

void ChartHandler::handleSeriesText(const Record &record)
{
    const QString text = read<SeriesTextRecord>(record).text;
    // Inside a text this is its content, which handleObjectLink copies to where it belongs.
    // Otherwise it names the series, and only the first one counts.
    if (auto *object = current<Charting::Text>())
        object->text = text;
    else if (auto *series = current<Series>(); series && series->typedName.isEmpty())
        series->typedName = text;
}

/// Of what is stored as one more series.
void ChartHandler::handleParent(const Record &record)
{
    // Parents are counted from 1, so 0 gives -1 and no parent.
    const int parent = int(read<SerParentRecord>(record).series) - 1;
    // An invalid parent is still entered, as null: finishDerived then skips the series, and
    // finishData removes it all the same. The owner comes from the stack, because a DataFormat in
    // the same block may have made something else current.
    if (!m_stack.empty())
        m_derived.insert(m_stack.back().series, parent >= 0 && parent < int(m_chart.series.size()) ? m_chart.series[size_t(parent)].get() : nullptr);
}

void ChartHandler::handleTrendLine(const Record &record)
{
    const auto stored = read<SerAuxTrendRecord>(record);
    // Trend lines that can't be read are dropped here. Their series still counts as derived if it
    // had a SerParent, and so it doesn't show up as data.
    if (m_stack.empty() || !stored.isValid || stored.regt > TrendLine::MovingAverage)
        return;
    TrendLine trend;
    trend.kind = int(stored.regt);
    trend.order = int(stored.ordUser);
    // A number that isn't finite means that no intercept was set.
    if (qIsFinite(stored.numIntercept))
        trend.intercept = stored.numIntercept;
    trend.forward = stored.numForecast;
    trend.backward = stored.numBackcast;
    trend.showsEquation = stored.fEquation;
    trend.showsFit = stored.fRSquared;
    // Name and line are filled in by finishDerived, as their records may come after this one.
    m_trendLines.insert(m_stack.back().series, trend);
}

void ChartHandler::handleErrorBar(const Record &record)
{
    enum Direction {
        Right = 1,
        Left,
        Up,
        Down,
    };
    const auto stored = read<SerAuxErrBarRecord>(record);
    // Directions and kinds outside the known ranges are refused, since the code below would take
    // an unknown direction for one that goes down.
    const bool isKnown = stored.sertm >= Right && stored.sertm <= Down && stored.ebsrc >= ErrorBars::Percentage && stored.ebsrc <= ErrorBars::StandardError;
    if (m_stack.empty() || !stored.isValid || !isKnown)
        return;
    ErrorBars bar;
    // Right and Left are smaller than Up, so they are the bars along x. Left, stored as 2, gives
    // isOfX and goDown.
    bar.isOfX = stored.sertm < Up;
    bar.goUp = stored.sertm == Right || stored.sertm == Up;
    bar.goDown = !bar.goUp;
    bar.kind = int(stored.ebsrc);
    bar.amount = stored.numValue;
    // One stored series describes one direction. addErrorBar joins both sides when all is read.
    m_errorBars.insert(m_stack.back().series, bar);
}

void ChartHandler::handleLabels(const Record &record)
{
    const auto stored = read<AttachedLabelRecord>(record);
    Charting::Labels labels;
    labels.value = stored.fShowValue;
    // One flag can ask for category and percentage together, so it counts for both.
    labels.percent = stored.fShowPercent || stored.fShowLabelAndPerc;
    labels.category = stored.fShowLabel || stored.fShowLabelAndPerc;
    labels.seriesName = stored.fShowSeriesName;
    if (auto *point = current<DataPoint>())
        point->labels = labels;
    else if (auto *series = current<Series>())
        series->labels = labels;
}

// Kinds of charts. A chart may combine several: the first is its own, series of others name theirs.

void ChartHandler::handleKind(const Record &record)
{
    switch (record.type) {
    case BarRecord::id: {
        const auto bar = read<BarRecord>(record);
        // As long as there is no impl this is the first kind, and only that one decides the
        // direction of the chart. Gap and overlap are taken from each bar group, so the last one
        // stays.
        if (!m_chart.impl)
            m_chart.transposed = bar.fTranspose;
        m_chart.gapWidth = qint16(bar.pcGap);
        m_chart.overlap = -bar.pcOverlap;
        // Has to come before setKind, which sets the impl that setStacking uses to recognise later
        // groups.
        setStacking(bar.fStacked, bar.f100);
        return setKind(std::make_unique<BarImpl>());
    }
    case LineRecord::id:
    case AreaRecord::id: {
        const auto line = read<LineRecord>(record); // areas have the same
        setStacking(line.fStacked, line.f100);
        if (record.type == LineRecord::id)
            return setKind(std::make_unique<LineImpl>());
        return setKind(std::make_unique<AreaImpl>());
    }
    case PieRecord::id: {
        const auto pie = read<PieRecord>(record);
        // A hole of any size makes a ring; without one it is a pie.
        if (pie.pcDonut > 0)
            return setKind(std::make_unique<RingImpl>(int(pie.anStart), int(pie.pcDonut)));
        return setKind(std::make_unique<PieImpl>(int(pie.anStart)));
    }
    case BopPopRecord::id: // the second pie shows some of the slices again
        return setKind(std::make_unique<PieImpl>());
    case ScatterRecord::id: {
        const auto scatter = read<ScatterRecord>(record);
        // Bubbles share their record with scattered points and differ only by this flag.
        if (!scatter.fBubbles)
            return setKind(std::make_unique<ScatterImpl>());
        auto bubbles = std::make_unique<BubbleImpl>();
        bubbles->sizeKind = int(scatter.wBubbleSize);
        bubbles->sizeRatio = int(scatter.pcBubbleSizeRatio);
        bubbles->showNegative = scatter.fShowNegBubbles;
        return setKind(std::move(bubbles));
    }
    case SurfRecord::id:
        return setKind(std::make_unique<SurfaceImpl>(read<SurfRecord>(record).fFillSurface));
    default:
        return setKind(std::make_unique<RadarImpl>(record.type == RadarAreaRecord::id));
    }
}

void ChartHandler::setStacking(bool isStacked, bool isPercent)
{
    // In a combined chart the first kind decides about stacking; later groups don't change it.
    if (m_chart.impl)
        return;
    m_chart.stacked = isStacked;
    m_chart.percentStacked = isPercent;
}

void ChartHandler::setKind(std::unique_ptr<ChartImpl> kind)
{
    // Taken before the kind may be moved into the chart.
    const QByteArray name = kind->name();
    for (size_t i = 0; i < m_chart.series.size(); ++i) {
        // Series find their kind through the number of the group, so all Series and SerToCrt
        // records must have been read before.
        if (m_groupOfSeries[i] != m_group)
            continue;
        m_chart.series[i]->secondaryAxis = m_isSecondaryAxis;
        // A class is stored only if it differs from that of the chart. Elsewhere an empty
        // chartClass therefore means the chart's own kind.
        if (m_chart.impl && name != m_chart.impl->name())
            m_chart.series[i]->chartClass = name;
    }
    // Further kinds are discarded after their name has gone to the series.
    if (!m_chart.impl)
        m_chart.impl = std::move(kind);
}

/// Lines between the highest and the lowest one are how stocks are stored, with or without their first prices.
void ChartHandler::makeStocks()
{
    // Three series are highest, lowest and last prices; with four the first prices are there too.
    // Any other number stays a line chart.
    const int prices = int(std::count(m_groupOfSeries.begin(), m_groupOfSeries.end(), m_group));
    if (prices != 3 && prices != 4)
        return;
    // For a chart whose own kind is lines. The loop below is for those that stand in a chart of
    // another kind, where the series carry the class.
    if (dynamic_cast<LineImpl *>(m_chart.impl.get()))
        m_chart.impl = std::make_unique<StockImpl>();
    for (size_t i = 0; i < m_chart.series.size(); ++i) {
        if (m_groupOfSeries[i] == m_group && m_chart.series[i]->chartClass == "line")
            m_chart.series[i]->chartClass = StockImpl().name();
    }
}

// Axes and texts

void ChartHandler::handleAxis(const Record &record)
{
    if (record.type == AxisRecord::id) {
        m_chart.axes.push_back(std::make_unique<Axis>(int(read<AxisRecord>(record).wType)));
        // The records that describe this axis follow and find it through m_current.
        return setCurrent(m_chart.axes.back().get());
    }
    auto *axis = current<Axis>();
    if (!axis)
        return;
    if (record.type == AxisLineRecord::id) {
        // Chooses the line for the next LineFormat, which resets it.
        m_axisLine = int(read<AxisLineRecord>(record).identifier);
    } else if (record.type == TickRecord::id) {
        const auto tick = read<TickRecord>(record);
        axis->tickMarks = int(tick.tktMajor);
        axis->minorTickMarks = int(tick.tktMinor);
        axis->labels = int(tick.tlt);
        // Shorter records end before the rotation. From Biff8 on it is an angle that angleOf
        // understands; older ones have a code that is translated first.
        if (constexpr quint32 withRotation = 26; record.size >= withRotation && !tick.fAutoRot)
            axis->font.angle = angleOf(int(record.version == Biff8 ? tick.trot : oldRotation(tick.rot)));
    } else if (record.type == CatSerRangeRecord::id) {
        const auto categories = read<CatSerRangeRecord>(record);
        axis->reversed = categories.fReverse;
        // For now this says where the other axis stands on this one; finishAxes exchanges the two.
        if (categories.fMaxCross)
            axis->position = "end";
        // One category axis that asks for it is enough for the chart, and a later one can't take
        // it back.
        m_chart.hasPointsBetweenTicks |= categories.fBetween;
    } else if (record.type == AxcExtRecord::id) {
        const auto categories = read<AxcExtRecord>(record);
        axis->mayBeDates = categories.fDateAxis || categories.fAutoDate;
    } else if (record.type == IFmtRecord::id) {
        axis->numberFormat = m_globals.numberFormat(int(read<IFmtRecord>(record).ifmt));
    }
}

void ChartHandler::handleValueRange(const Record &record)
{
    const auto range = read<ValueRangeRecord>(record);
    auto *axis = current<Axis>();
    if (!axis || !range.isValid)
        return;
    // Logarithmic axes store exponents: 3 stands for 1000.
    const auto limit = [&](double stored) { return range.fLog ? std::pow(10, stored) : stored; };
    axis->reversed = range.fReversed;
    axis->logarithmic = range.fLog;
    axis->autoMinimum = range.fAutoMin;
    axis->autoMaximum = range.fAutoMax;
    // Automatic limits become 0, so the number means something only together with its flag.
    axis->minimum = range.fAutoMin ? 0 : limit(range.numMin);
    axis->maximum = range.fAutoMax ? 0 : limit(range.numMax);
    axis->majorInterval = range.fAutoMajor ? 0 : range.numMajor;
    // The end wins over a stored crossing. The test for finite numbers matters for logarithms, as
    // 10 to the power of 400 is infinite. With an automatic crossing the position stays unset.
    if (range.fMaxCross)
        axis->position = "end";
    else if (!range.fAutoCross && qIsFinite(limit(range.numCross)))
        axis->position = QString::number(limit(range.numCross));
}

/// As shares of the chart, of which places have 4000 parts without its margin.
QPointF ChartHandler::placeOf(double x, double y) const
{
    constexpr double parts = 4000, margin = 7; // points
    // For a length of 414 points place 2000 gives (7 + 0.5 * 400) / 414 = 0.5, and place 0 gives 7
    // / 414. A chart that is no longer than both margins is divided without them, which also
    // avoids dividing by 0.
    const auto share = [&](double place, int length) { return length > 2 * margin ? (margin + place / parts * (length - 2 * margin)) / length : place / parts; };
    return {share(x, m_chart.x2), share(y, m_chart.y2)};
}

/// Of the axes with their labels. Of texts it says how far somebody has moved them, which they know themselves.
void ChartHandler::handlePlace(const Record &record)
{
    const auto stored = read<PosRecord>(record);
    if (auto *text = current<Charting::Text>()) {
        // The numbers are only an offset here. If either isn't 0, the text was moved and gets the
        // absolute place that handleText kept from its own record.
        if (stored.x1 != 0 || stored.y1 != 0)
            text->place = m_textPlace;
    } else if (!m_current.object && !m_isSecondaryAxis) {
        // x2 and y2 are width and height, so they are added to the corner before placeOf. The
        // second pair of axes is left out, as it would overwrite the place of the first.
        m_plotPlace = QRectF(placeOf(stored.x1, stored.y1), placeOf(stored.x1 + stored.x2, stored.y1 + stored.y2));
    }
}

/// Of a legend that was moved: the one from which it takes the least of the chart.
static const char *nearestEdge(const QRectF &place)
{
    // Each number is how much of the chart is lost if the legend takes that edge. With left 0.8,
    // right 0.95, top 0.3 and bottom 0.6 the smallest is 1 - 0.8 at the end. If two are equal, the
    // one listed first wins.
    const std::pair<double, const char *> edges[] = {{1 - place.left(), "end"}, {place.right(), "start"}, {1 - place.top(), "bottom"}, {place.bottom(), "top"}};
    return std::min_element(std::begin(edges), std::end(edges), [](const auto &a, const auto &b) { return a.first < b.first; })->second;
}

void ChartHandler::handleLegend(const Record &record)
{
    constexpr const char *places[] = {"bottom", "top-end", "top", "end", "start"};
    m_loose.push_back(std::exchange(m_chart.legend, std::make_unique<Legend>()));
    constexpr quint32 freePlace = 7;
    const auto stored = read<LegendRecord>(record);
    // Other numbers, among them freePlace, keep the position that a new legend has.
    if (stored.place < std::size(places))
        m_chart.legend->position = places[stored.place];
    // The sums are made as double, so that large stored numbers can't overflow before they are
    // divided.
    const QRectF place(placeOf(stored.x, stored.y), placeOf(double(stored.x) + stored.dx, double(stored.y) + stored.dy));
    const bool isMoved = stored.place == freePlace || (!stored.fAutoPosition && stored.dx > 0);
    // A corner outside the chart is ignored, and the legend stays at its named edge.
    if (isMoved && place.left() < 1 && place.top() < 1) {
        // Only the corner is kept; the size is left open.
        m_chart.legend->place = QRectF(place.topLeft(), QSizeF());
        m_chart.legend->position = nearestEdge(place);
    }
    setCurrent(m_chart.legend.get());
}

void ChartHandler::handleFont(const Record &record)
{
    const FontFormat &stored = m_workbook.font(int(read<FontXRecord>(record).font));
    const Charting::Font font{stored.family, stored.size, stored.bold, stored.italic, stored.underline,
                              stored.color.isValid() ? stored.color : QColor(Qt::black)};
    if (m_current.object && (current<Axis>() || current<Charting::Text>())) {
        // The angle came from the Tick or Text record before, and the stored font knows nothing of
        // it. It would be lost with the assignment.
        const std::optional<int> angle = m_current.object->font.angle;
        m_current.object->font = font;
        m_current.object->font.angle = angle;
    }
    if (!current<Charting::Text>())
        return;
    // Only the font of a default text reaches the chart. The flag is cleared after the next font
    // of a text, so that later texts don't change the chart.
    if (m_isDefaultText)
        m_chart.font = font;
    m_isDefaultText = false;
    // The top of the stack is the text whose block is open, and the entry below it is the owner of
    // that text.
    if (m_stack.size() > 1) { // the text of a legend stands inside it
        if (auto *legend = dynamic_cast<Legend *>(m_stack[m_stack.size() - 2].object))
            legend->font = font;
    }
}

void ChartHandler::handleText(const Record &record)
{
    auto text = std::make_unique<Charting::Text>();
    const auto stored = read<TextRecord>(record);
    // The place of the text before must not be used for this one. Without a size there is no place
    // to remember.
    m_textPlace.reset();
    if (stored.dx > 0 && stored.dy > 0)
        m_textPlace = placeOf(qint32(stored.x), qint32(stored.y));
    // Serves as the mark of a deleted text: handleObjectLink takes a negative mode for one.
    text->topLeftMode = stored.fDeleted ? -1 : 0;
    text->font.angle = angleOf(int(record.version == Biff8 ? stored.trot : oldRotation(stored.oldRotation)));
    m_labelPosition = stored.dlp;
    // Otherwise the contents that follow would change the labels of the text before.
    m_linkedLabels = nullptr;
    setCurrent(text.get());
    // The chart doesn't own this text, but m_current and m_stack point to it. Moving the pointer
    // into m_loose leaves the object itself where it is.
    m_loose.push_back(std::move(text));
}

void ChartHandler::handleObjectLink(const Record &record)
{
    enum Target {
        Title = 1,
        ValueAxis = 2,
        CategoryAxis = 3,
        DataLabels = 4,
    };
    // What the text is for is known only here, after its content, font and place were read. They
    // are copied from it now, so later changes to the text don't arrive.
    const auto *text = current<Charting::Text>();
    const auto link = read<ObjectLinkRecord>(record);
    const int target = int(link.wLinkObj);
    if (!text)
        return;
    const bool isDeleted = text->topLeftMode < 0;
    if (target == Title) {
        // Remembered so that finishTitle doesn't put the name of a single series where somebody
        // removed the title.
        m_titleIsDeleted = isDeleted;
        if (!isDeleted) {
            m_chart.title = text->text;
            m_chart.titleFont = text->font;
            m_chart.titlePlace = text->place;
        }
    } else if ((target == ValueAxis || target == CategoryAxis) && !isDeleted) {
        const int kind = target == ValueAxis ? Axis::Value : Axis::Category;
        const auto isKind = [kind](const auto &axis) { return axis->kind == kind; };
        // Searched from the back, so that with two pairs of axes the title goes to the axis of
        // this kind that was read last.
        const auto axis = std::find_if(m_chart.axes.rbegin(), m_chart.axes.rend(), isKind);
        if (axis != m_chart.axes.rend()) {
            (*axis)->title = text->text;
            (*axis)->titleFont = text->font;
            (*axis)->titlePlace = text->place;
        }
    } else if (target == DataLabels && link.wLinkVar1 < m_chart.series.size()) {
        Series &series = *m_chart.series[link.wLinkVar1];
        const QByteArray position = m_labelPosition < std::size(labelPositions) ? labelPositions[m_labelPosition] : "";
        // A point exists only if a DataFormat has created it; otherwise the text has no target.
        DataPoint *const point = link.wLinkVar2 < series.dataPoints.size() ? series.dataPoints[link.wLinkVar2].get() : nullptr;
        if (link.wLinkVar2 == wholeSeries) {
            m_linkedLabels = &series.labels;
            series.font = text->font;
        } else if (point && point->labels) {
            m_linkedLabels = &*point->labels;
            m_linkedLabels->text = text->text;
            point->font = text->font;
        }
        if (m_linkedLabels)
            m_linkedLabels->position = position;
    }
}

// When all is read

/// Trend lines and error bars go to the series that they are for.
void ChartHandler::finishDerived()
{
    for (const auto &own : m_chart.series) {
        // Null for ordinary series as well as for those whose parent is unknown; both are skipped.
        Series *const parent = m_derived.value(own.get());
        if (!parent)
            continue;
        // The look of a trend line or error bar was stored as the line of its own series.
        const Fill line = own->shapeProperties ? own->shapeProperties->line : Fill();
        if (m_trendLines.contains(own.get())) {
            TrendLine trend = m_trendLines.value(own.get());
            trend.name = own->typedName;
            trend.line = line;
            parent->trendLines.push_back(trend);
        } else if (m_errorBars.contains(own.get())) {
            ErrorBars bar = m_errorBars.value(own.get());
            // The values of the derived series are the lengths of the bars.
            const QString cells = own->valuesById.value(Charting::Value::Values).formula;
            // Bars from cells are useless without cells that can be named. The other kinds need
            // none and get by with their amount.
            if (bar.kind == ErrorBars::FromCells && !areOwnCells(cells))
                continue;
            (bar.goUp ? bar.upperRange : bar.lowerRange) = cells;
            bar.line = line;
            addErrorBar(parent->errorBars, bar);
        }
    }
}

/// Where one series has no cells, or the categories were typed, the whole chart shows the stored values.
void ChartHandler::finishData()
{
    using Charting::Value;
    const bool isBubble = dynamic_cast<BubbleImpl *>(m_chart.impl.get());
    // An empty class stands for the kind of the chart, so its impl is asked; otherwise the name
    // decides.
    const auto hasPoints = [&](const Series &series) { // where others have categories
        return isBubble || (series.chartClass.isEmpty() ? bool(dynamic_cast<ScatterImpl *>(m_chart.impl.get())) : series.chartClass == "scatter");
    };
    const auto formula = [](const Series &series, int id) {
        const QString formula = series.valuesById.value(id).formula;
        return areOwnCells(formula) ? formula : QString();
    };
    // Series whose cells were deleted show nothing, unless there is nothing else.
    const auto lostItsCells = [](const auto &series) { return series->valuesById.value(Value::Values).formula == "[#REF!]"; };
    const auto isDerived = [this](const auto &series) { return m_derived.contains(series.get()); };
    std::vector<std::unique_ptr<Series>> &all = m_chart.series;
    // Derived series don't count as something to show; else a single trend line would keep the
    // lost series from appearing with their stored values.
    const bool areAllLost = std::all_of(all.begin(), all.end(), [&](const auto &series) { return isDerived(series) || lostItsCells(series); });
    bool needsTable = false;
    for (const auto &series : all) {
        if (isDerived(series))
            continue;
        // Typed categories count only if a first one was really stored, as the table would have
        // nothing to show for them.
        const bool hasTypedCategories = series->valuesById.value(Value::Categories).sourceType == Value::Literal && m_chart.dataTable.cell(1, 2);
        // One series in need is enough, because all ranges then point into the table. Lost series
        // don't ask for it while there are others.
        needsTable |= (hasTypedCategories || formula(*series, Value::Values).isEmpty()) && (areAllLost || !lostItsCells(series));
    }
    // Row 1 is for names, so a table that ends there has no values.
    needsTable &= m_chart.dataTable.maxRow() > 1;
    // Removed only if the table isn't used, since its columns were counted with these series.
    // Afterwards the indexes of m_groupOfSeries no longer match.
    if (!needsTable && !areAllLost)
        all.erase(std::remove_if(all.begin(), all.end(), lostItsCells), all.end());

    // Counted after the removal. When the table is used nothing was removed, so this is the same
    // count that handleStoredValue used.
    const int seriesCount = int(m_chart.series.size());
    const DataTable &table = m_chart.dataTable;
    const int lastRow = table.maxRow();
    // Looks only at the first and the last row, which is enough to tell a filled column from an
    // unused one. An unused one gives an empty range.
    const auto stored = [&](int column) {
        return table.cell(column, 2) || table.cell(column, lastRow) ? localRange(column, 2, lastRow) : QString();
    };
    const bool isOfPoints = seriesCount > 0 && hasPoints(*all.front());
    // Categories are completed wherever they are missing, x values only if the last one is. Row 4
    // gets "3", as the values begin in row 2.
    if (needsTable && (!isOfPoints || !table.cell(1, lastRow))) { // what lacks a name or x value is counted
        for (int row = 2; row <= lastRow; ++row) {
            if (!table.cell(1, row))
                *m_chart.dataTable.cell(1, row, true) = {1, row, QString::number(row - 1), isOfPoints ? "float" : "string"};
        }
    }
    for (int i = 0; i < seriesCount; ++i) {
        Series *const series = m_chart.series[i].get();
        QString name = formula(*series, Value::Name), values = formula(*series, Value::Values);
        QString categories = formula(*series, Value::Categories), sizes = formula(*series, Value::BubbleSizes);
        if (needsTable) {
            // The same columns as in handleStoredValue. Only the first series has its categories
            // in column 1.
            values = localRange(i + 2, 2, lastRow);
            categories = stored(i == 0 ? 1 : i + 2 + seriesCount);
            sizes = stored(i + 2 + 2 * seriesCount);
            if (const int format = int(series->valuesById.value(Value::Values).numberFormatIndex)) // else that of the cells
                series->numberFormat = m_globals.numberFormat(format);
            // The cell range of the name is given up along with the others, and the typed name
            // goes to row 1 above the values.
            name.clear();
            if (!series->typedName.isEmpty()) {
                if (DataTableCell *cell = m_chart.dataTable.cell(i + 2, 1, true))
                    *cell = {i + 2, 1, series->typedName, "string"};
                // Column i + 2 of the table, with the same shift by one as in localRange.
                name = "local." + columnName(i + 1) + '1';
            }
        }
        series->nameRange = name;
        // Bubbles have their sizes as values; y and x are the domains, in this order.
        if (isBubble) {
            series->valuesRange = sizes;
            series->domainRanges = QStringList{values, categories};
        } else {
            series->valuesRange = values;
            if (hasPoints(*series) && !categories.isEmpty())
                series->domainRanges = QStringList{categories};
        }
        // The chart has one range of categories, and the first series that names one provides it.
        if (!hasPoints(*series) && m_chart.categoriesRange.isEmpty())
            m_chart.categoriesRange = categories;
    }
    // Only now, because the derived series had columns in the table too and the index i counted
    // them.
    all.erase(std::remove_if(all.begin(), all.end(), isDerived), all.end());
}

void ChartHandler::finishFrames()
{
    // The code below uses the plot area without asking whether a record created it.
    if (!m_chart.plotArea)
        m_chart.plotArea = std::make_unique<PlotArea>();
    const bool isPie = dynamic_cast<PieImpl *>(m_chart.impl.get());
    // A place is used only if the sheet says that it is meant and it has an area.
    if (m_hasOwnPlotPlace && !m_plotPlace.isEmpty() && !(isPie && m_chart.is3d)) { // seen from the side, pies are lower there than here
        m_chart.plotArea->place = m_plotPlace;
        m_chart.plotArea->placeHasAxes = !isPie; // its labels stand beside it
    }
    // Charts in three dimensions keep the format of their walls with the axis that stands before them.
    for (const auto &axis : m_chart.axes) {
        // The first category axis with an area format counts. The swap hands it to the plot area
        // and leaves the old one with the axis.
        if (!m_chart.is3d || axis->kind != Axis::Category || !axis->areaFormat)
            continue;
        std::swap(m_chart.plotArea->areaFormat, axis->areaFormat);
        break;
    }
    // Without a LineFormat these two have no border, rather than whatever a renderer takes by
    // default.
    for (Obj *object : {static_cast<Obj *>(&m_chart), static_cast<Obj *>(m_chart.plotArea.get())}) {
        if (!object->border.isSet)
            object->border.setType(Fill::None);
    }
}

/// So far each axis knows where the other one crosses it. From now on it knows where it stands itself.
void ChartHandler::finishAxes()
{
    // Searched from the front, so these are the axes of the first pair; those of a second pair
    // keep their positions.
    const auto first = [this](int kind) {
        const auto isKind = [kind](const auto &axis) { return axis->kind == kind; };
        return std::find_if(m_chart.axes.begin(), m_chart.axes.end(), isKind);
    };
    const auto category = first(Axis::Category), value = first(Axis::Value);
    // With only one of the two there is no partner to exchange with. This must happen exactly
    // once, as a second swap would undo it.
    if (category != m_chart.axes.end() && value != m_chart.axes.end())
        std::swap((*category)->position, (*value)->position);
}

void ChartHandler::finishTitle()
{
    // A chart with one series shows its name as the title. finishData has already removed trend
    // lines and error bars, so they don't count here.
    if (m_chart.title.isEmpty() && !m_titleIsDeleted && m_chart.series.size() == 1)
        m_chart.title = m_chart.series.front()->typedName;
}
}
