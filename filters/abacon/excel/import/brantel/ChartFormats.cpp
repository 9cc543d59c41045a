// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartHandler.h"

#include "Workbook.h"
#include "records/RecordTable.h"

using namespace Charting;

namespace Brantel
{
namespace
{
// Where the automatic colours begin in the palette
constexpr int areaColors = 16, lineColors = 24;
// Positions wrap after eight colours. Both ranges hold eight entries, 16 to 23 for areas and 24 to
// 31 for lines, so they don't overlap.
constexpr int automaticColors = 8;

// Indexed by the stored number of the marker, so the order is fixed. DashMarker stands twice
// because the stored numbers 6 and 7 both end up there.
constexpr MarkerKind markerKinds[] = {NoMarker, SquareMarker, DiamondMarker, TriangleMarker, SymbolXMarker, StarMarker, DashMarker, DashMarker, CircleMarker, PlusMarker};
constexpr quint32 largestMarker = 72; // points
// The order in which series without a marker of their own get one. It is indexed by the look of
// the series and not by a stored marker number, so it must stay separate from markerKinds.
constexpr MarkerKind automaticMarkers[] = {DiamondMarker, SquareMarker, TriangleMarker, SymbolXMarker, StarMarker, CircleMarker, PlusMarker, DashMarker};

// Starts again after eight series: look 0 is a diamond, look 7 a dash, and look 8 a diamond again.
MarkerKind automaticMarker(int series)
{
    return automaticMarkers[series % std::size(automaticMarkers)];
}

/// Of lines in the styles 1 to 4.
REVAZIV::LineDash dashOf(quint32 style)
{
    // The index is the stored line style, so 3 gives "dashDot". A style of 5 or more has no entry
    // and gets a default LineDash.
    constexpr const char *dashes[] = {"", "dash", "sysDot", "dashDot", "lgDashDotDot"};
    return style < std::size(dashes) ? REVAZIV::LineDash::named(dashes[style]) : REVAZIV::LineDash();
}

/// What fills an area in the styles from 2 on, as newer files call it.
constexpr const char *patterns[] = {"pct50", "pct75", "pct25", "dkHorz", "dkVert", "dkDnDiag", "dkUpDiag", "smCheck", "trellis",
                                    "ltHorz", "ltVert", "ltDnDiag", "ltUpDiag", "smGrid", "diagCross", "pct10", "pct5"};

// Tells handleFormat which series a default of the group must leave alone. It looks at the field
// that the record of this type would fill; what falls to the default branch is the pie format with
// its explosion.
bool hasOwnFormat(const Series &series, quint16 record)
{
    switch (record) {
    case LineFormatRecord::id: return series.shapeProperties && series.shapeProperties->line.isSet;
    case AreaFormatRecord::id: return series.areaFormat.has_value();
    case MarkerFormatRecord::id: return series.markerKind >= 0;
    case SerFmtRecord::id: return series.isSmooth;
    default: return series.explosion.has_value();
    }
}
}

// Takes the colour at the wrapped position behind the start of a range: with first 24 and position
// 9 it is entry 24 + 1 = 25. A position of -1, from a series that wasn't found, counts as 0.
QColor ChartHandler::automaticColor(int first, int position) const
{
    return m_workbook.palette.value(first + qMax(position, 0) % automaticColors);
}

// Compares addresses, because m_current has only a pointer. The result is -1 without a current
// series and also indexes m_groupOfSeries, which grows together with the series.
int ChartHandler::positionOfSeries() const
{
    const auto isCurrent = [this](const auto &series) { return series.get() == m_current.series; };
    const auto found = std::find_if(m_chart.series.cbegin(), m_chart.series.cend(), isCurrent);
    return found == m_chart.series.cend() ? -1 : int(found - m_chart.series.cbegin());
}

// The number that a DataFormat gave to the whole series wins over its place in the chart, so
// colours stay with a series when the order differs. finishFormats repeats this rule for series
// that aren't current.
int ChartHandler::lookOfSeries() const
{
    return m_current.series && m_current.series->colorIndex >= 0 ? m_current.series->colorIndex : positionOfSeries();
}

// Creates the properties on first use. There must be a current series; callers make sure with
// current<Series>() before they come here.
ShapeProperties &ChartHandler::seriesProperties() const
{
    if (!m_current.series->shapeProperties)
        m_current.series->shapeProperties.emplace();
    return *m_current.series->shapeProperties;
}

void ChartHandler::handleFormat(const Record &record)
{
    // A default of the group is replayed for each series of the group that has no such format yet.
    // Each one becomes current with isGroupDefault off, so the inner call goes to the branches
    // below and doesn't recurse again.
    if (m_current.isGroupDefault) {
        const Place group = m_current;
        for (size_t i = 0; i < m_chart.series.size(); ++i) {
            Series *const series = m_chart.series[i].get();
            m_current = {series, series, false};
            if (m_groupOfSeries[i] == m_group && !hasOwnFormat(*series, record.type))
                handleFormat(record);
        }
        // The records that follow may hold more defaults of the same group, so the place from
        // before the loop has to come back.
        m_current = group;
    } else if (record.type == LineFormatRecord::id) {
        handleLineFormat(record);
    } else if (record.type == AreaFormatRecord::id) {
        handleAreaFormat(record);
    } else if (record.type == MarkerFormatRecord::id) {
        handleMarkerFormat(record);
    } else if (record.type == SerFmtRecord::id) {
        // Whether lines are smooth is a matter of whole series; for a single point the record has
        // no effect.
        if (auto *series = current<Series>())
            series->isSmooth = read<SerFmtRecord>(record).fSmoothedLine;
    } else {
        handlePieFormat(record);
    }
}

void ChartHandler::handleLineFormat(const Record &record)
{
    const auto format = read<LineFormatRecord>(record);
    const QColor color(int(format.red), int(format.green), int(format.blue));
    // An axis has three lines, and the AxisLine record before this one has chosen which is meant:
    // 0 for the axis itself, 1 for the major grid and 2 for the minor grid.
    if (auto *axis = current<Axis>()) {
        Charting::LineFormat *const lines[] = {&axis->axisLine, &axis->majorGridLines, &axis->minorGridLines};
        if (m_axisLine >= 0 && m_axisLine < 3) {
            lines[m_axisLine]->style = format.lns;
            lines[m_axisLine]->weight = format.we;
            lines[m_axisLine]->dash = dashOf(format.lns);
            // An automatic line keeps the colour that the axis already has; only style, weight and
            // dash are taken over.
            if (!format.fAuto)
                lines[m_axisLine]->color = color;
            if (m_axisLine == 0)
                axis->hidden = !format.fAxisOn;
        }
        // The choice holds for one LineFormat. Without this reset a later format would change the
        // same line again.
        m_axisLine = -1;
    } else if (current<Series>()) {
        // Whether automatic means a coloured line or the outline of an area depends on the kind of
        // chart. finishFormats decides that from this set; the colour below is for lines.
        if (format.fAuto)
            m_automaticLines.insert(m_current.series);
        Fill &line = seriesProperties().line;
        line.setColor(format.fAuto ? automaticColor(lineColors, lookOfSeries()) : color);
        if (format.lns == Charting::LineFormat::None)
            line.setType(Fill::None);
        line.width = Charting::LineFormat::width(format.we);
        line.dash = dashOf(format.lns);
    } else if (m_current.object) {
        // Other objects, such as the chart or a legend, have no line of their own, so the format
        // describes their border.
        Fill &border = m_current.object->border;
        border.setColor(format.fAuto ? QColor(Qt::black) : color);
        if (format.lns == Charting::LineFormat::None)
            border.setType(Fill::None);
        border.width = Charting::LineFormat::width(format.we);
        border.dash = dashOf(format.lns);
    }
}

void ChartHandler::handleAreaFormat(const Record &record)
{
    const auto format = read<AreaFormatRecord>(record);
    Obj *const object = m_current.object;
    // The first format of an object stays. Without an object there is nothing to fill.
    if (!object || object->areaFormat)
        return;
    bool isFilled = format.fls != 0;
    QColor foreground(int(format.redForeground), int(format.greenForeground), int(format.blueForeground));
    QColor background(int(format.redBackground), int(format.greenBackground), int(format.blueBackground));
    // Series take their colour by their look, points by their place in the series: the third point
    // has index 2 and gets palette entry 16 + 2 = 18. Other objects except the plot area end up
    // unfilled.
    if (format.fAuto) {
        background = QColor();
        if (current<Series>()) {
            foreground = automaticColor(areaColors, lookOfSeries());
        } else if (auto *point = current<DataPoint>()) {
            const auto &points = m_current.series->dataPoints;
            // The place of the point is found by its address, as m_current doesn't hold its
            // number.
            const auto isPoint = [point](const auto &other) { return other.get() == point; };
            foreground = automaticColor(areaColors, int(std::find_if(points.cbegin(), points.cend(), isPoint) - points.cbegin()));
        } else if (!current<PlotArea>()) { // whose record has the colour that the program showed
            foreground = QColor();
            isFilled = false;
        }
    }
    // Kept on the object even for series, since handleFill refuses to refine an object without a
    // filled areaFormat.
    object->areaFormat = Charting::AreaFormat{foreground, background, isFilled};
    if (current<Series>()) {
        Fill &area = seriesProperties().area;
        area.setColor(foreground);
        if (!isFilled)
            area.setType(Fill::None);
    }
    // Styles 0 and 1 are no fill and a plain one. From 2 on they index the table: 5 gives
    // patterns[3], "dkHorz". An unknown style keeps the plain colour.
    constexpr quint32 firstPattern = 2;
    if (!format.fAuto && format.fls >= firstPattern && format.fls < firstPattern + std::size(patterns)) {
        Gradient filling;
        filling.hatching = REVAZIV::Hatching(patterns[format.fls - firstPattern], foreground, background);
        setGradient(filling);
    }
}

/// Or a pattern. Of the object whose format is read.
void ChartHandler::setGradient(const std::optional<Gradient> &gradient)
{
    // An empty gradient is a valid argument and removes what was set before. Objects that aren't
    // named here, such as a legend, ignore the call.
    if (current<Series>())
        seriesProperties().gradient = gradient;
    else if (auto *point = current<DataPoint>())
        point->gradient = gradient;
    else if (current<PlotArea>())
        m_chart.plotAreaFillGradient = gradient;
    else if (m_current.object == &m_chart)
        m_chart.fillGradient = gradient;
}

/// Behind an AreaFormat, which has only the nearest colour of the palette, the fill as it really is.
void ChartHandler::handleFill(const Record &record)
{
    enum Property {
        FillType = 0x0180,
        FillColor = 0x0181,
        BackColor = 0x0183,
        Angle = 0x018B,
        Focus = 0x018C,
        ToLeft = 0x018D,
        ToTop = 0x018E,
    };
    enum Type {
        Solid = 0,
        FirstShade = 4,
        ShadeFromPoint = 5,
        ShadeFromShape = 6,
        LastShade = 8,
    };
    constexpr quint16 propertyTable = 0xF00B;
    constexpr quint32 white = 0xFFFFFF, paletteFlag = 0x08000000;
    constexpr double one = 65536; // of numbers with a fraction
    Obj *const object = m_current.object;
    RecordReader in(record);
    // The upper twelve bits of the first word are the number of properties.
    const int count = in.u16() >> 4;
    // The last operand also moves the reader on to the next word, so it must stay behind the
    // reading of the count. An area that is not filled stays so.
    if (!object || !object->areaFormat || !object->areaFormat->filled || in.u16() != propertyTable)
        return;
    in.skip(4);
    QHash<int, quint32> properties;
    // One property takes six bytes, two for its number and four for its value. The loop ends with
    // the record even when the count promises more, and a repeated property replaces the earlier
    // one.
    for (int i = 0; i < count && in.bytesLeft() >= 6; ++i) {
        const int id = in.u16();
        properties.insert(id, in.u32());
    }
    // Without the palette flag red is the lowest byte, so 0x0000FF is pure red. With the flag the
    // lower 16 bits are a number in the palette. A missing colour is white.
    const auto color = [&](int property) {
        const quint32 stored = properties.value(property, white);
        return stored & paletteFlag ? m_workbook.color(stored & 0xFFFF) : QColor(stored & 0xFF, stored >> 8 & 0xFF, stored >> 16 & 0xFF);
    };
    const quint32 type = properties.value(FillType);
    const bool isShaded = type >= FirstShade && type <= LastShade;
    // A missing type reads as 0 and thus as solid. For types that are neither solid nor shaded the
    // AreaFormat stays as it was read.
    if (type != Solid && !isShaded)
        return;
    object->areaFormat->foreground = color(FillColor);
    std::optional<Gradient> gradient;
    if (isShaded) {
        gradient.emplace();
        gradient->stops = {{0, 0, 0, color(FillColor), QString()}, {100, 0, 0, color(BackColor), QString()}};
        // The first of two possible swaps. With a focus and a shade from a point or shape both
        // happen and cancel each other.
        if (properties.value(Focus) != 0)
            std::swap(gradient->stops.first().color, gradient->stops.last().color);
        // The value has 16 bits of fraction: 5898240 / 65536 is 90 degrees, which gives 360. The
        // cast to qint32 keeps negative angles negative.
        gradient->direction.setAngle(270 + qint32(properties.value(Angle)) / one); // it begins at the lower edge
        if (type == ShadeFromPoint || type == ShadeFromShape) { // it ends there
            const double usual = type == ShadeFromShape ? 0.5 : 0;
            // A stored 32768 is 0.5, the middle. The fallback counts only if the property is
            // missing, not if it is stored as 0.
            const auto share = [&](int property) { return properties.contains(property) ? qint32(properties.value(property)) / one : usual; };
            gradient->direction.setWay(REVAZIV::Gradient::Rectangular);
            gradient->direction.setMiddle({share(ToLeft), share(ToTop)});
            std::swap(gradient->stops.first().color, gradient->stops.last().color);
        }
    }
    if (current<Series>())
        seriesProperties().area.setColor(color(FillColor));
    // For a solid fill this passes an empty gradient, which also removes a pattern that
    // handleAreaFormat set.
    setGradient(gradient);
}

void ChartHandler::handleMarkerFormat(const Record &record)
{
    const auto format = read<MarkerFormatRecord>(record);
    const MarkerKind kind = format.imk < std::size(markerKinds) ? markerKinds[format.imk] : SquareMarker;
    if (!current<Series>())
        return;
    // An automatic marker ignores the stored kind and follows the look of the series. A stored
    // kind beyond the table has become a square above.
    m_current.series->markerKind = format.fAuto ? automaticMarker(lookOfSeries()) : kind;
    // Sizes are stored in twentieths of a point: 200 becomes 10, and 2000 would be 100 but is held
    // at 72.
    m_current.series->markerSize = int(std::min(format.miSize / 20, largestMarker));
    // Only remembered here. finishFormats needs it for series whose line is off, and by then this
    // record is gone.
    if (!format.fAuto)
        m_markerColors[m_current.series] = QColor(int(format.redForeground), int(format.greenForeground), int(format.blueForeground));
}

void ChartHandler::handlePieFormat(const Record &record)
{
    const int explosion = read<PieFormatRecord>(record).pcExplode;
    // An explosion of a point moves just that slice; one of the series is for all its slices.
    if (auto *point = current<DataPoint>())
        point->explosion = explosion;
    else if (auto *series = current<Series>())
        series->explosion = explosion;
}

void ChartHandler::finishFormats()
{
    // Must run before finishData removes series, because the index stands in for a missing
    // colorIndex and removals would shift the automatic colours.
    for (int i = 0; i < int(m_chart.series.size()); ++i) {
        Series *const series = m_chart.series[i].get();
        const int look = series->colorIndex >= 0 ? series->colorIndex : i;
        // An empty chartClass means the kind of the chart itself. Without any kind the name stays
        // empty and the series isn't treated as one with markers.
        const QByteArray kind = series->chartClass.isEmpty() && m_chart.impl ? m_chart.impl->name() : series->chartClass;
        if (kind == "line" || kind == "scatter" || kind == "radar") {
            if (series->markerKind < 0)
                series->markerKind = automaticMarker(look);
            // Markers look like their line; without one they look like the area.
            if (series->shapeProperties && series->shapeProperties->line.isSet && series->shapeProperties->line.type == Fill::None)
                series->shapeProperties->area.setColor(m_markerColors.value(series, automaticColor(lineColors, look)));
        } else if (m_automaticLines.contains(series)) { // the outline of an area
            // shapeProperties exists here, because handleLineFormat calls seriesProperties() for
            // each series that it puts into m_automaticLines.
            series->shapeProperties->line.color = Qt::black;
        }
    }
}
}
