// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PiePainter.h"

#include "SeriesPainter.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QPainterPath>
#include <QtMath>

namespace
{
// Paints a pie, or one ring for each series, into a rectangle. paint() fixes the shared centre and
// divides the radius among the rings, paintRing() turns the values of a series into slices, and
// paintLabel() writes the text that belongs to a painted slice. withoutLabels() needs no earlier
// paint(): from the first series it works out how much smaller the rectangle must be for labels
// beside the pie. Angles are degrees as in QPainterPath, counter-clockwise from the right.
constexpr double labelSize = 10;
constexpr int manySlices = 1000;

// The y part is negated because the painter's y axis points down: 90 degrees give (0, -1), which
// is up.
QPointF direction(double angle)
{
    return QPointF(std::cos(qDegreesToRadians(angle)), -std::sin(qDegreesToRadians(angle)));
}

QRectF circle(const QPointF &center, double radius)
{
    return QRectF(center.x() - radius, center.y() - radius, 2 * radius, 2 * radius);
}
}

PiePainter::PiePainter(const Chart &chart, QPainter &painter)
    : m_chart(chart)
    , m_painter(painter)
{
}

ChartStyle PiePainter::style(const ChartSeries &series, int slice)
{
    return series.points.value(slice, series.style);
}

// The colour goes by slice, not by series, so a slice looks alike in each ring unless its point
// has a style of its own.
QBrush PiePainter::brush(const ChartSeries &series, int slice)
{
    return series.points.contains(slice) ? series.points[slice].brush(Chart::color(slice)) : QBrush(Chart::color(slice));
}

void PiePainter::paint(const QRectF &area)
{
    m_center = area.center();
    const bool isRing = m_chart.chartClass == "ring";
    const int rings = isRing ? m_chart.series.size() : qMin(1, m_chart.series.size());
    double pulledOut = 0;
    for (int ring = 0; ring < rings; ++ring) {
        pulledOut = qMax(pulledOut, m_chart.series[ring].style.number("pie-offset", 0));
        for (const ChartStyle &point : m_chart.series[ring].points)
            pulledOut = qMax(pulledOut, point.number("pie-offset", 0));
    }
    // Shrinks the circle so that the slice pulled out farthest still ends within the area: 200 by
    // 200 with an offset of 25 gives 100 / 1.25 = 80, and 80 + 20 is 100 again.
    const double radius = qMin(area.width(), area.height()) / 2 / (1 + qBound(0.0, pulledOut, 100.0) / 100);
    // Without a hole-size the hole's radius equals the width of a ring: with two rings it is a
    // third of the whole radius.
    const double hole = isRing ? radius * qBound(10.0, m_chart.plotStyle.number("hole-size", 100.0 / (rings + 1)), 90.0) / 100 : 0;
    const double width = (radius - hole) / qMax(1, rings);
    for (int ring = 0; ring < rings; ++ring)
        paintRing(m_chart.series[ring], hole + ring * width, hole + (ring + 1) * width);
}

bool PiePainter::hasLabelsInside(const ChartSeries &series, int slice) const
{
    const QString position = style(series, slice).chart("label-position");
    return m_chart.chartClass == "ring" || position == "inside" || position == "center" || position == "avoid-overlap";
}

QRectF PiePainter::withoutLabels(const QRectF &area) const
{
    const ChartSeries series = m_chart.series.value(0);
    QSizeF largest(0, 0);
    for (int slice = 0; slice < qMin(series.values.size(), manySlices); ++slice) {
        if (!hasLabelsInside(series, slice)) {
            const QFontMetricsF metrics(style(series, slice).font(labelSize));
            // The sum of the slices isn't known here. An infinite one passes the test in
            // labelText(), so a percentage is measured as "0%".
            largest = largest.expandedTo(metrics.size(0, SeriesPainter::labelText(m_chart, series, slice, qInf())));
        }
    }
    // Taking at most a quarter from each side leaves the pie at least half of the width and
    // height.
    const double width = qMin(largest.width(), area.width() / 4), height = qMin(largest.height(), area.height() / 4);
    return area.adjusted(width, height, -width, -height);
}

void PiePainter::paintRing(const ChartSeries &series, double inner, double outer)
{
    double whole = 0;
    for (double value : series.values)
        whole += qIsFinite(value) ? qAbs(value) : 0;
    // Without a positive sum there is nothing to share out, and an infinite one would make the
    // sweeps zero.
    if (!(whole > 0) || !qIsFinite(whole))
        return;
    const ChartAxis *const axis = m_chart.axis("y");
    const double sense = axis && axis->style.is("reverse-direction") ? -1 : 1;
    const double thinnest = 90 / (outer * qMax(1e-3, qAbs(m_painter.deviceTransform().m11()))); // degrees; about a pixel and a half
    double angle = m_chart.plotStyle.number("angle-offset", 90);
    double joined = 0;
    for (int slice = 0; slice < series.values.size(); ++slice) {
        const double value = series.values[slice];
        if (!qIsFinite(value) || value == 0)
            continue;
        // Of thousands that nobody can tell apart one is shown for all.
        joined += 360 * qAbs(value) / whole;
        // What was skipped stays in joined and widens the next slice that is painted, which lends
        // its style to the whole piece.
        if (joined < thinnest && series.values.size() > manySlices && slice + 1 < series.values.size())
            continue;
        const ChartStyle style = this->style(series, slice);
        const double sweep = sense * std::exchange(joined, 0);
        const double offset = qBound(0.0, style.number("pie-offset", series.style.number("pie-offset", 0)), 100.0) / 100 * outer;
        const QPointF center = m_center + direction(angle + sweep / 2) * offset;
        QPainterPath path;
        path.arcMoveTo(circle(center, outer), angle);
        path.arcTo(circle(center, outer), angle, sweep);
        // Going back along the inner arc also draws the first straight edge; closeSubpath() adds
        // the second. A full circle gets no line to the centre, as its outline would show a
        // radius.
        if (inner > 0)
            path.arcTo(circle(center, inner), angle + sweep, -sweep);
        else if (qAbs(sweep) < 360)
            path.lineTo(center);
        path.closeSubpath();
        m_painter.setBrush(brush(series, slice));
        m_painter.setPen(series.outline(slice));
        m_painter.drawPath(path);
        paintLabel(series, slice, whole, angle + sweep / 2, inner, outer);
        angle += sweep;
    }
}

void PiePainter::paintLabel(const ChartSeries &series, int slice, double whole, double angle, double inner, double outer)
{
    const QString text = SeriesPainter::labelText(m_chart, series, slice, whole);
    if (text.isEmpty())
        return;
    m_painter.save();
    m_painter.setFont(style(series, slice).font(labelSize));
    m_painter.setPen(style(series, slice).textColor());
    const QSizeF size = QFontMetricsF(m_painter.font()).size(0, text);
    const bool isInside = hasLabelsInside(series, slice);
    // Inside a pie the label sits at two thirds of the radius, where a slice is wider than
    // halfway: 45 + 15 = 60 for 90.
    const double away = isInside ? (inner + outer) / 2 + (inner > 0 ? 0 : outer / 6) : outer + size.height() / 2 + 2;
    QRectF box(QPointF(), size);
    box.moveCenter(m_center + direction(angle) * away);
    // Moves the box sideways by up to half its width, so that beside the pie the text begins or
    // ends near the edge, while above and below it stays centred.
    if (!isInside)
        box.translate(direction(angle).x() * size.width() / 2, 0);
    m_painter.drawText(box, Qt::AlignCenter | Qt::TextDontClip, text);
    m_painter.restore();
}
