// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SeriesPainter.h"

#include "PlotArea.h"

#include <algorithm>
#include <QFontMetricsF>
#include <QPainter>
#include <QPainterPath>
#include <QtMath>
#include <VyUnit.h>

namespace
{
// Paints the data of a chart into a PlotArea, which must have been laid out before. Each kind of
// series has its own method; spans() and points() turn values, stacked or not, into places, and
// PlotArea::point() turns these into painter coordinates. While painting, addLabel() collects
// labels in m_labels, and paintLabels() writes them at the end so that no series covers them. Long
// series take simpler ways that merge or thin what falls on the same pixels.
constexpr double labelSize = 10;
constexpr double symbolSize = 7;
constexpr int manyPoints = 2000; // more of them can't be told apart, so they may be painted plainly

// Stands for a missing value, so that a list of points keeps the same indexes as the values.
const QPointF nowhere(qQNaN(), qQNaN());

bool isSomewhere(const QPointF &point)
{
    return qIsFinite(point.x()) && qIsFinite(point.y());
}

/// The same line with at most four points in each column of pixels.
QVector<QPointF> thinned(const QVector<QPointF> &points, double pixelsPerPoint)
{
    QVector<QPointF> thin;
    for (int first = 0; first < points.size();) {
        // Works on runs of neighbouring points in one column, so the order of the line is kept
        // even if x goes back and forth.
        const int column = qFloor(points[first].x() * pixelsPerPoint);
        int lowest = first, highest = first, last = first;
        for (int i = first + 1; i < points.size() && qFloor(points[i].x() * pixelsPerPoint) == column; ++i) {
            lowest = points[i].y() < points[lowest].y() ? i : lowest;
            highest = points[i].y() > points[highest].y() ? i : highest;
            last = i;
        }
        // The extremes are added in the order in which they occur, so the stroke keeps its full
        // height. Points that coincide are added once: a run of 5, 6, 7, 8 leaves just 5 and 8.
        for (int i : {first, qMin(lowest, highest), qMax(lowest, highest), last}) {
            if (thin.isEmpty() || thin.last() != points[i])
                thin.append(points[i]);
        }
        first = last + 1;
    }
    return thin;
}

// Joins the points by cubic curves that pass through each of them. There must be at least one
// point.
QPainterPath smoothPath(const QVector<QPointF> &points)
{
    QPainterPath path(points.first());
    for (int i = 0; i + 1 < points.size(); ++i) {
        const QPointF before = points[qMax(0, i - 1)], after = points[qMin(points.size() - 1, i + 2)];
        // The tangent at a point follows the line between its neighbours, and a sixth of that
        // gives the control point. For (0, 0), (6, 0), (12, 6) the first curve has (1, 0) and (4,
        // -1). At the ends the point itself replaces the missing neighbour.
        path.cubicTo(points[i] + (points[i + 1] - before) / 6, points[i + 1] - (after - points[i]) / 6, points[i + 1]);
    }
    return path;
}
}

SeriesPainter::SeriesPainter(const Chart &chart, const PlotArea &area, QPainter &painter)
    : m_chart(chart)
    , m_area(area)
    , m_painter(painter)
{
}

// The order of the calls is the order of the layers: areas at the back, then bars, lines, scatter
// points, bubbles and prices.
void SeriesPainter::paint()
{
    const auto paintAll = [&](const char *chartClass, auto function) {
        for (int i = 0; i < m_chart.series.size(); ++i) {
            if (m_chart.series[i].chartClass == chartClass)
                (this->*function)(i);
        }
    };
    m_painter.save();
    // A little wider than the area, so that symbols on its edge aren't cut in half.
    m_painter.setClipRect(m_area.rect().adjusted(-symbolSize, -symbolSize, symbolSize, symbolSize), Qt::IntersectClip);
    // The first area stands in front of the others.
    for (int i = m_chart.series.size() - 1; i >= 0; --i) {
        if (m_chart.series[i].chartClass == "area")
            paintArea(i);
    }
    paintAll("bar", &SeriesPainter::paintBars);
    paintAll("line", &SeriesPainter::paintLine);
    paintAll("scatter", &SeriesPainter::paintLine);
    paintAll("bubble", &SeriesPainter::paintBubbles);
    paintPrices(false);
    paintPrices(true);
    m_painter.restore();
    // After restore(), because labels may reach beyond the clipped area.
    paintLabels();
}

// ---- Places

double SeriesPainter::total(int point, const ChartSeries &like) const
{
    double total = 0;
    for (const ChartSeries &series : m_chart.series) {
        // A series that is too short yields NaN and doesn't count.
        const double value = series.values.value(point, qQNaN());
        if (series.chartClass == like.chartClass && series.isSecondary == like.isSecondary && qIsFinite(value))
            total += qAbs(value);
    }
    return total;
}

// For each value, where its bar or area begins and ends along the y axis. The result is as long as
// the series; a missing value leaves a NaN in "to", which the callers have to check.
QVector<SeriesPainter::Span> SeriesPainter::spans(int number) const
{
    const ChartSeries &series = m_chart.series[number];
    const double base = m_area.y(series.isSecondary).base();
    QVector<Span> spans;
    spans.reserve(series.values.size());
    for (double value : series.values)
        spans.append({base, value});
    if (!m_area.isStacked(series))
        return spans;
    for (int i = 0; i < spans.size(); ++i) {
        const double own = m_area.stackedValue(series.values[i]);
        double below = 0;
        // Only series before this one lie beneath it, so their order in the chart is the order of
        // the stack.
        for (int other = 0; other < number; ++other) {
            const ChartSeries &lower = m_chart.series[other];
            const double value = m_area.stackedValue(lower.values.value(i, qQNaN()));
            // Bars grow away from zero on both sides: of 3, -2 and 4 the third spans 3 to 7 and
            // the second 0 to -2. Areas and lines add up whatever the sign.
            const bool isSameSide = series.chartClass != "bar" || (value < 0) == (own < 0);
            if (lower.chartClass == series.chartClass && lower.isSecondary == series.isSecondary && qIsFinite(value) && isSameSide)
                below += value;
        }
        const double whole = m_area.isPercentage() ? total(i, series) : 1;
        // With 30, 10 and 60 in percentages the third spans 0.4 to 1. A whole of zero has no
        // parts, so the value counts as missing.
        spans[i] = whole > 0 ? Span{below / whole, (below + own) / whole} : Span{0, qQNaN()};
    }
    return spans;
}

// The places of the values in painter coordinates, one for each value, with "nowhere" for those
// that are missing.
QVector<QPointF> SeriesPainter::points(int number) const
{
    const ChartSeries &series = m_chart.series[number];
    const QVector<Span> spans = this->spans(number);
    const QVector<double> domain = series.domains.isEmpty() ? QVector<double>() : series.domains.last();
    const bool hasNumbers = series.chartClass == "scatter" || series.chartClass == "bubble";
    const bool gapsAreZero = m_chart.plotStyle.chart("treat-empty-cells") == "use-zero";
    QVector<QPointF> points;
    points.reserve(spans.size());
    for (int i = 0; i < spans.size(); ++i) {
        // Categories count from 0, points without a domain from 1, in line with the scales that
        // PlotArea makes. A domain that is too short leaves the remaining points out.
        const double x = !hasNumbers ? i : (domain.isEmpty() ? i + 1 : domain.value(i, qQNaN()));
        // With "use-zero" a gap is drawn at zero instead of interrupting the line. It still gets
        // no label, as addLabel() looks at the value itself.
        const double y = gapsAreZero && qIsNaN(spans[i].to) ? 0 : spans[i].to;
        points.append(qIsFinite(x) && qIsFinite(y) ? m_area.point(x, y, series.isSecondary) : nowhere);
    }
    return points;
}

// ---- Bars

/// Side by side, with gaps, as parts of the room that a point has.
SeriesPainter::Bars SeriesPainter::bars(int number) const
{
    const ChartSeries &series = m_chart.series[number];
    int bars = 0, place = 0;
    for (int i = 0; i < m_chart.series.size(); ++i) {
        const ChartSeries &other = m_chart.series[i];
        if (other.chartClass != "bar" || other.isSecondary != series.isSecondary)
            continue;
        // Counts the bar series of the same axis, and how many of them come before this one. Those
        // of the other axis are arranged independently.
        place += i < number;
        ++bars;
    }
    // A stack takes up the room of a single bar.
    if (m_area.isStacked(series))
        bars = 1, place = 0;
    const ChartAxis *const axis = m_chart.axis("y", series.isSecondary);
    const double overlap = axis ? qBound(-100.0, axis->style.number("overlap", 0), 100.0) / 100 : 0;
    const double gap = axis ? qBound(0.0, axis->style.number("gap-width", 100), 1000.0) / 100 : 1;
    // Bars, overlaps and gap together fill a room of 1. Two bars without overlap and a gap of 100
    // % are 1 / 3 wide and start at 1/6 and 1/2. As overlap is at most 1, the divisor never falls
    // below 1.
    const double width = 1 / (bars - (bars - 1) * overlap + gap);
    return {width * gap / 2 + place * width * (1 - overlap), width, series.isSecondary};
}

QRectF SeriesPainter::barPlace(const Bars &bars, int point, const Span &span) const
{
    // The room of a point reaches half a place to either side of it.
    const double start = point - 0.5 + bars.start;
    // Negative values and lying bars swap the corners, which normalized() puts right; a negative
    // width or height would confuse the callers.
    return QRectF(m_area.point(start, span.from, bars.isSecondary), m_area.point(start + bars.width, span.to, bars.isSecondary)).normalized();
}

void SeriesPainter::paintBars(int number)
{
    const ChartSeries &series = m_chart.series[number];
    const QVector<Span> spans = this->spans(number);
    const QBrush brush = series.style.brush(Chart::color(number));
    const Bars bars = this->bars(number);
    // Beyond this number, styles of single points and labels are left out.
    if (spans.size() > manyPoints)
        return paintThinBars(number, spans, brush);
    for (int i = 0; i < spans.size(); ++i) {
        if (!qIsFinite(spans[i].to))
            continue;
        const bool isOwn = series.points.contains(i);
        // A point with its own style falls back on the series' colour.
        m_painter.setBrush(isOwn ? series.points[i].brush(brush.color()) : brush);
        m_painter.setPen(isOwn ? series.outline(i) : series.style.pen());
        m_painter.drawRect(barPlace(bars, i, spans[i]));
    }
    for (int i = 0; i < spans.size(); ++i) {
        if (!qIsFinite(spans[i].to))
            continue;
        const QRectF bar = barPlace(bars, i, spans[i]);
        const bool isInside = m_area.isStacked(series);
        const QPointF end = m_area.isLying() ? QPointF(bar.right(), bar.center().y()) : QPointF(bar.center().x(), bar.top());
        // In a stack the end of a bar is hidden beneath the next, so the label goes to the middle.
        addLabel(number, i, isInside ? bar.center() : end, isInside);
    }
}

/// Those that fall on the same line of pixels are one, and at least as wide as that.
void SeriesPainter::paintThinBars(int number, const QVector<Span> &spans, const QBrush &brush)
{
    // The size of a device pixel in painter units. The lower limit avoids a division by zero under
    // a transform without horizontal scale.
    const double pixel = 1 / qMax(1e-3, qAbs(m_painter.deviceTransform().m11()));
    const Bars bars = this->bars(number);
    QVector<QRectF> shown;
    // A value that no real place has, so that the first bar is always appended and shown.last()
    // never meets an empty list.
    int line = INT_MIN;
    for (int i = 0; i < spans.size(); ++i) {
        if (!qIsFinite(spans[i].to))
            continue;
        QRectF bar = barPlace(bars, i, spans[i]);
        const int place = qFloor((m_area.isLying() ? bar.top() : bar.left()) / pixel);
        m_area.isLying() ? bar.setHeight(qMax(bar.height(), pixel)) : bar.setWidth(qMax(bar.width(), pixel));
        // Uniting the rectangles keeps the longest bar of a pixel visible. Bars come in order of
        // their points, so comparing with the previous line is enough.
        if (place == line)
            shown.last() |= bar;
        else
            shown.append(bar);
        line = place;
    }
    m_painter.setBrush(brush);
    m_painter.setPen(Qt::NoPen);
    // One call without a pen; outlines of bars this thin would hide their colour.
    m_painter.drawRects(shown);
}

// ---- Lines and areas

void SeriesPainter::paintArea(int number)
{
    const ChartSeries &series = m_chart.series[number];
    const QVector<Span> spans = this->spans(number);
    if (spans.isEmpty())
        return;
    const double pixels = m_painter.deviceTransform().m11();
    QVector<QPointF> upper, lower;
    for (int i = 0; i < spans.size(); ++i) {
        // A missing value lets the area sink to its lower edge at that point, so the outline stays
        // closed.
        upper.append(m_area.point(i, qIsFinite(spans[i].to) ? spans[i].to : spans[i].from, series.isSecondary));
        lower.append(m_area.point(i, spans[i].from, series.isSecondary));
    }
    // thinned() groups by x, which is of no use where the points advance along y.
    if (spans.size() > manyPoints && !m_area.isLying()) {
        upper = thinned(upper, pixels);
        lower = thinned(lower, pixels);
    }
    QPolygonF outline(upper);
    // Along the upper edge and back along the lower one makes a single closed polygon.
    std::for_each(lower.crbegin(), lower.crend(), [&](const QPointF &point) { outline.append(point); });
    m_painter.setBrush(series.style.brush(Chart::color(number)));
    m_painter.setPen(series.style.pen());
    m_painter.drawPolygon(outline);
    for (int i = 0; i < qMin(spans.size(), manyPoints); ++i)
        addLabel(number, i, m_area.point(i, spans[i].to, series.isSecondary), false);
}

QPen SeriesPainter::linePen(const ChartSeries &series, int number)
{
    QPen pen = series.style.isNull() ? QPen(Chart::color(number), 2) : series.style.pen(Chart::color(number));
    pen.setCapStyle(pen.style() == Qt::SolidLine ? Qt::RoundCap : Qt::FlatCap); // which would fill the gaps
    return pen;
}

void SeriesPainter::paintLine(int number)
{
    const ChartSeries &series = m_chart.series[number];
    const QVector<QPointF> points = this->points(number);
    // Without lines, symbols and labels are still painted below.
    m_painter.setPen(series.style.chart("lines") == "false" ? QPen(Qt::NoPen) : linePen(series, number));
    m_painter.setBrush(Qt::NoBrush);
    if (m_painter.pen().style() != Qt::NoPen) {
        // Both texts are joined, so "spline" in the style of either the series or the plot area is
        // enough.
        const QString interpolation = series.style.chart("interpolation") + m_chart.plotStyle.chart("interpolation");
        QVector<QPointF> stroke;
        // Runs one step past the end so that the last stroke is painted like those that end at a
        // gap.
        for (int i = 0; i <= points.size(); ++i) {
            if (i < points.size() && isSomewhere(points[i])) {
                stroke.append(points[i]);
            } else {
                paintStroke(stroke, interpolation.contains("spline"));
                stroke.clear();
            }
        }
    }
    if (hasSymbols(series, m_chart))
        paintSymbols(number, points);
    for (int i = 0; i < qMin(points.size(), manyPoints); ++i)
        addLabel(number, i, points[i], false);
}

void SeriesPainter::paintStroke(const QVector<QPointF> &points, bool isSmooth)
{
    // A single point between two gaps makes no line; it shows only if the series has symbols.
    if (points.size() < 2)
        return;
    if (points.size() <= manyPoints) {
        isSmooth ? m_painter.drawPath(smoothPath(points)) : m_painter.drawPolyline(points.constData(), points.size());
        return;
    }
    // Very long strokes are drawn one pixel wide, without smoothing of edges or curves, as that
    // costs time and wouldn't be seen.
    m_painter.save();
    m_painter.setRenderHint(QPainter::Antialiasing, false);
    QPen pen = m_painter.pen();
    // A width of 0 means one device pixel at whatever scale.
    pen.setWidth(0);
    m_painter.setPen(pen);
    const QVector<QPointF> thin = thinned(points, m_painter.deviceTransform().m11());
    m_painter.drawPolyline(thin.constData(), thin.size());
    m_painter.restore();
}

// ---- Points

bool SeriesPainter::hasSymbols(const ChartSeries &series, const Chart &chart)
{
    if (series.chartClass != "line" && series.chartClass != "scatter")
        return false;
    // The series' own type comes before that of the plot area. If neither has one, scatter points
    // get symbols and lines don't.
    QString type = series.style.chart("symbol-type");
    if (type.isEmpty())
        type = chart.plotStyle.chart("symbol-type");
    return type.isEmpty() ? series.chartClass == "scatter" : type != "none";
}

void SeriesPainter::paintSymbol(QPainter &painter, const ChartSeries &series, int number, const QPointF &place)
{
    static const QString automatic[] = {"square", "diamond", "arrow-down", "arrow-up", "arrow-right", "arrow-left", "bow-tie", "hourglass"};
    // Automatic symbols repeat after eight series: number 9 gets the diamond again, like number 1.
    const QString name = series.style.chart("symbol-type") == "named-symbol" ? series.style.chart("symbol-name") : automatic[number % 8];
    const double written = VyUnit::parseValue(series.style.chart("symbol-width"));
    // Half the width, as the shapes are described from the centre. Widths above 50 are cut, and
    // without a positive one the default applies.
    const double r = (written > 0 ? qMin(written, 50.0) : symbolSize) / 2;
    // Lines and their symbols have one colour.
    QColor line(series.style.graphic("stroke-color"));
    // The colour of the line is preferred, then that of the filling, then the automatic one of the
    // series.
    if (!line.isValid())
        line = QColor(series.style.graphic("fill-color"));
    if (!line.isValid())
        line = Chart::color(number);
    painter.setBrush(line);
    painter.setPen(Qt::NoPen);
    // Corners are given in units of r from the centre, with y downwards. Their order matters:
    // where the outline crosses itself, as in bow-tie and hourglass, two triangles appear.
    const auto polygon = [&](std::initializer_list<QPointF> corners) {
        QPolygonF shape;
        for (const QPointF &corner : corners)
            shape.append(place + corner * r);
        painter.drawPolygon(shape);
    };
    // Each end is mirrored through the centre, so one entry makes a whole stroke: {1, 0} runs from
    // left to right.
    const auto lines = [&](std::initializer_list<QPointF> ends) {
        painter.setPen(QPen(line, r / 3));
        for (const QPointF &end : ends)
            painter.drawLine(place - end * r, place + end * r);
    };
    // A name that isn't listed, or an empty one, ends up as a square.
    if (name == "circle")
        painter.drawEllipse(place, r, r);
    else if (name == "diamond")
        polygon({{0, -1}, {1, 0}, {0, 1}, {-1, 0}});
    else if (name == "arrow-down")
        polygon({{-1, -1}, {1, -1}, {0, 1}});
    else if (name == "arrow-up")
        polygon({{-1, 1}, {1, 1}, {0, -1}});
    else if (name == "arrow-right")
        polygon({{-1, -1}, {1, 0}, {-1, 1}});
    else if (name == "arrow-left")
        polygon({{1, -1}, {-1, 0}, {1, 1}});
    else if (name == "bow-tie")
        polygon({{-1, -1}, {1, 1}, {1, -1}, {-1, 1}});
    else if (name == "hourglass")
        polygon({{-1, -1}, {1, -1}, {-1, 1}, {1, 1}});
    else if (name == "x")
        lines({{1, 1}, {1, -1}});
    else if (name == "plus")
        lines({{1, 0}, {0, 1}});
    else if (name == "star" || name == "asterisk")
        lines({{1, 0}, {0, 1}, {0.7, 0.7}, {0.7, -0.7}});
    else if (name == "horizontal-bar")
        lines({{1, 0}});
    else if (name == "vertical-bar")
        lines({{0, 1}});
    else
        polygon({{-1, -1}, {1, -1}, {1, 1}, {-1, 1}});
}

void SeriesPainter::paintSymbols(int number, const QVector<QPointF> &points)
{
    const ChartSeries &series = m_chart.series[number];
    if (points.size() > manyPoints) {
        QVector<QPointF> shown;
        // Gaps must be taken out here, because all points go to the painter in one call.
        std::copy_if(points.begin(), points.end(), std::back_inserter(shown), isSomewhere);
        m_painter.save();
        m_painter.setRenderHint(QPainter::Antialiasing, false);
        // Plain squares two units wide replace the shapes, which would merge anyway at this
        // density.
        m_painter.setPen(QPen(series.style.brush(Chart::color(number)).color(), 2, Qt::SolidLine, Qt::SquareCap));
        m_painter.drawPoints(shown.constData(), shown.size());
        m_painter.restore();
        return;
    }
    for (const QPointF &point : points) {
        if (isSomewhere(point))
            paintSymbol(m_painter, series, number, point);
    }
}

void SeriesPainter::paintBubbles(int number)
{
    const ChartSeries &series = m_chart.series[number];
    // The values are the sizes, the first domain the places along the y axis.
    double largest = 0;
    // The largest value of the whole chart is the measure, so that bubbles of different series can
    // be compared.
    for (const ChartSeries &other : m_chart.series) {
        for (double size : other.values)
            largest = qIsFinite(size) ? qMax(largest, size) : largest;
    }
    if (series.domains.size() < 2 || largest <= 0)
        return;
    // An eighth of the shorter side as radius: the largest bubble is a quarter of it across.
    const double most = qMin(m_area.rect().width(), m_area.rect().height()) / 8;
    m_painter.setBrush(series.style.brush(Chart::color(number)));
    m_painter.setPen(series.style.pen());
    for (int i = 0; i < series.values.size(); ++i) {
        const double x = series.domains[1].value(i, qQNaN()), y = series.domains[0].value(i, qQNaN());
        // Written this way the test also rejects a size that is NaN, besides zero and negative
        // ones.
        if (!qIsFinite(x) || !qIsFinite(y) || !(series.values[i] > 0))
            continue;
        // The area, not the radius, follows the value: with 40 for a size of 100, a size of 25
        // gets 20.
        const double radius = most * std::sqrt(series.values[i] / largest);
        const QPointF place = m_area.point(x, y, series.isSecondary);
        m_painter.drawEllipse(place, radius, radius);
        addLabel(number, i, place, true);
    }
}

/// Lowest, highest and last price of each day; before them the first one, where it is known.
void SeriesPainter::paintPrices(bool isSecondary)
{
    // The role of a stock series follows from its position among those of the same axis, so the
    // order in the chart must be kept.
    QVector<const ChartSeries *> prices;
    for (const ChartSeries &series : m_chart.series) {
        if (series.chartClass == "stock" && series.isSecondary == isSecondary)
            prices.append(&series);
    }
    if (prices.size() < 3)
        return;
    // Used as a number below: where the first price is known, the index of each other one moves up
    // by 1.
    const bool hasFirst = prices.size() > 3;
    const auto point = [&](int series, int day, double aside) {
        return m_area.point(day + aside, prices[series]->values.value(day, qQNaN()), isSecondary);
    };
    m_painter.setPen(QPen(Qt::black, 0.75));
    for (int day = 0; day < m_area.categoryCount(); ++day) {
        const auto isMissing = [&](const ChartSeries *series) { return !qIsFinite(series->values.value(day, qQNaN())); };
        // A day needs every price; if one is missing, nothing is drawn for it.
        if (std::any_of(prices.begin(), prices.end(), isMissing))
            continue;
        m_painter.drawLine(point(hasFirst, day, 0), point(hasFirst + 1, day, 0));
        const int last = hasFirst + 2;
        if (hasFirst && m_chart.plotStyle.is("japanese-candle-stick")) {
            // The body lies between first and last price, half a place wide, and is black when the
            // price fell. It is drawn after the line and so covers its middle.
            m_painter.setBrush(prices[last]->values[day] < prices[0]->values[day] ? Qt::black : Qt::white);
            m_painter.drawRect(QRectF(point(0, day, -0.25), point(last, day, 0.25)).normalized());
            continue;
        }
        // Without candles the last price is a short stroke to the right and the first one a stroke
        // to the left.
        m_painter.drawLine(point(last, day, 0), point(last, day, 0.25));
        if (hasFirst)
            m_painter.drawLine(point(0, day, -0.25), point(0, day, 0));
    }
}

// ---- Labels

QString SeriesPainter::labelText(const Chart &chart, const ChartSeries &series, int point, double whole)
{
    const ChartStyle style = series.points.value(point, series.style);
    const auto property = [&](const char *name) {
        // The most specific style that has the property decides, so a "false" at one point
        // prevails over a "true" for the whole plot area.
        for (const ChartStyle &one : {style, series.style, chart.plotStyle}) {
            if (!one.chart(name).isEmpty())
                return one.chart(name);
        }
        return QString();
    };
    QStringList parts;
    if (property("data-label-series") == "true")
        parts.append(series.name);
    if (property("data-label-text") == "true")
        parts.append(chart.categories.value(point, QString::number(point + 1)));
    const QString number = property("data-label-number");
    if (number == "value" || number == "value-and-percentage")
        parts.append(series.style.numberText(series.values[point]));
    // Goes by the magnitude: -30 of 120 is 25%. Without a positive whole the percentage is left
    // out.
    if ((number == "percentage" || number == "value-and-percentage") && whole > 0)
        parts.append(QString::number(qRound(qAbs(series.values[point]) / whole * 100)) + '%');
    return parts.join(' ');
}

// Doesn't paint but stores text and box for paintLabels(), provided that the point has a place and
// a value.
void SeriesPainter::addLabel(int number, int point, const QPointF &place, bool isInside)
{
    const ChartSeries &series = m_chart.series[number];
    if (!isSomewhere(place) || !qIsFinite(series.values.value(point, qQNaN())))
        return;
    const QString text = labelText(m_chart, series, point, total(point, series));
    if (text.isEmpty())
        return;
    const QSizeF size = QFontMetricsF(series.style.font(labelSize)).size(0, text);
    QRectF box(QPointF(), size);
    box.moveCenter(place);
    // Outside labels stand clear of the point, to the right of it in a lying chart and above it
    // otherwise.
    if (!isInside)
        m_area.isLying() ? box.moveLeft(place.x() + 3) : box.moveBottom(place.y() - 2);
    // The point counts, not the box: a value beyond the scale gets no label, while one on the edge
    // does, with a unit to spare for rounding.
    if (m_area.rect().adjusted(-1, -1, 1, 1).contains(place))
        m_labels.append({text, box, number});
}

void SeriesPainter::paintLabels()
{
    for (const Label &label : qAsConst(m_labels)) {
        const ChartStyle &style = m_chart.series[label.series].style;
        // The same font as in addLabel(), where the box was measured.
        m_painter.setFont(style.font(labelSize));
        m_painter.setPen(style.textColor());
        m_painter.drawText(label.box, Qt::AlignCenter | Qt::TextDontClip, label.text);
    }
}
