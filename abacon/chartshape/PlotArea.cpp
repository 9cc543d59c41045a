// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PlotArea.h"

#include <algorithm>
#include <QFontMetricsF>
#include <QPainter>
#include <QtMath>

namespace
{
// Places the rectangle for the data between the axes and translates numbers into painter
// coordinates. layOut() comes first: it settles the rectangle and the three scales, which point(),
// paintGrid() and paintAxes() then read. Scales and rectangle depend on each other, since the size
// limits the number of marks and the texts of the marks take room from the rectangle, so the
// scales are made again whenever the rectangle changes. A place along an axis is handled as a part
// of its length, 0 at the left or bottom and 1 at the right or top.
constexpr double labelSize = 10;
constexpr double titleSize = 9;
constexpr double markLength = 3;
constexpr double gap = 3;

// A missing property counts as visible; only an explicit "false" hides the axis.
bool isShown(const ChartAxis &axis)
{
    return axis.dimension != "z" && axis.style.chart("visible") != "false";
}

QPen linePen(const ChartStyle &style)
{
    return style.isNull() ? QPen(Qt::black, 0.5) : style.pen();
}

bool hasLabels(const ChartAxis &axis)
{
    return isShown(axis) && axis.style.chart("display-label") != "false";
}
}

PlotArea::PlotArea(const Chart &chart, QPainter &painter)
    : m_chart(chart)
    , m_painter(painter)
    , m_hasNumbers(chart.chartClass == "scatter" || chart.chartClass == "bubble")
    , m_isLying(chart.plotStyle.is("vertical"))
{
    // The longest list decides, so that neither names without values nor values without names are
    // dropped. extent() relies on no series being longer than this.
    m_categoryCount = chart.categories.size();
    for (const ChartSeries &series : chart.series)
        m_categoryCount = qMax(m_categoryCount, series.values.size());
}

// ---- Scales

void PlotArea::Extent::add(double number)
{
    // Gaps are NaN and must not spoil the range. If nothing finite is ever added, lowest stays at
    // plus and highest at minus infinity, and makeScales() hands them on like that.
    if (!qIsFinite(number))
        return;
    lowest = qMin(lowest, number);
    highest = qMax(highest, number);
}

bool PlotArea::isPercentage() const
{
    return m_chart.plotStyle.is("percentage");
}

bool PlotArea::isStacked(const ChartSeries &series) const
{
    // Lines are stacked in a pure line chart, but not where they are combined with bars, for
    // instance: there they keep their own values.
    return (m_chart.plotStyle.is("stacked") || isPercentage())
        && (series.chartClass == "bar" || series.chartClass == "area" || (series.chartClass == "line" && m_chart.chartClass == "line"));
}

/// Of a whole that is 100 % even a negative number is a part.
double PlotArea::stackedValue(double value) const
{
    return isPercentage() ? qAbs(value) : value;
}

// Finds the range of values that one of the two y axes has to cover. For stacked series these are
// the heights of the stacks, not the single values.
PlotArea::Extent PlotArea::extent(bool isSecondary) const
{
    Extent extent;
    QHash<QString, QVector<QPair<double, double>>> sums; // below and above zero, by the kind of the series
    for (const ChartSeries &series : m_chart.series) {
        if (series.isSecondary != isSecondary)
            continue;
        if (!isStacked(series)) {
            // The values of bubbles are their sizes.
            const bool isBubble = series.chartClass == "bubble";
            for (double value : isBubble ? series.domains.value(0) : series.values)
                extent.add(value);
            continue;
        }
        auto &columns = sums[series.chartClass];
        // New pairs begin as zeros. The size covers the longest series, so the index below stays
        // in range even if series differ in length.
        columns.resize(m_categoryCount);
        for (int i = 0; i < series.values.size(); ++i) {
            // Negative and positive values pile up separately: 3, -2 and 4 in one category give
            // the sums -2 and 7, and the axis must reach both.
            const double value = stackedValue(series.values[i]);
            if (qIsFinite(value))
                (value < 0 ? columns[i].first : columns[i].second) += value;
        }
    }
    for (const auto &columns : qAsConst(sums)) {
        for (const auto &sum : columns) {
            // In percentages the stack is divided by itself, which gives a range from 0 to 1. A
            // category that sums up to zero adds 0 instead of a division by zero.
            const double whole = isPercentage() ? sum.second : 1;
            extent.add(whole > 0 ? sum.first / whole : 0);
            extent.add(whole > 0 ? sum.second / whole : 0);
        }
    }
    return extent;
}

// The x range of charts with numbers along x. The last domain holds the x values; a series without
// domains is numbered from 1, just as SeriesPainter::points() does it.
PlotArea::Extent PlotArea::extentOfDomains() const
{
    Extent extent;
    for (const ChartSeries &series : m_chart.series) {
        if (series.domains.isEmpty()) {
            extent.add(1);
            extent.add(series.values.size());
            continue;
        }
        for (double number : series.domains.last())
            extent.add(number);
    }
    return extent;
}

// Makes all three scales for a rectangle of this size. It must run again after each change of the
// rectangle, because the number of steps follows from the room.
void PlotArea::makeScales(const QSizeF &size)
{
    const auto style = [&](const char *dimension, bool isSecondary) {
        const ChartAxis *axis = m_chart.axis(dimension, isSecondary);
        return axis ? axis->style : ChartStyle();
    };
    const auto steps = [&](const ChartStyle &style, bool isHorizontal) {
        // Reckons with four letter heights for a mark along a level axis and two along an upright
        // one: at 10 pixels a height of 100 gives 100 / 2 / 10 = 5 steps, and 10 is the limit.
        const double room = isHorizontal ? size.width() / 4 : size.height() / 2;
        return qBound(1, int(room / style.font(labelSize).pixelSize()), 10);
    };
    const ChartStyle xStyle = style("x", false);
    const Extent domains = m_hasNumbers ? extentOfDomains() : Extent();
    m_x = m_hasNumbers ? AxisScale::ofNumbers(domains.lowest, domains.highest, AxisScale::WithoutZero, steps(xStyle, true), true, xStyle)
                       : AxisScale::ofCategories(m_categoryCount, m_chart.isBetween(), xStyle);
    for (bool isSecondary : {false, true}) {
        const ChartStyle yStyle = style("y", isSecondary);
        const Extent values = extent(isSecondary);
        // Bars and areas show a value by their length, so their axis has to contain zero. Other
        // series need it only where it is near.
        const bool fromZero = std::any_of(m_chart.series.begin(), m_chart.series.end(), [&](const ChartSeries &series) {
            return series.isSecondary == isSecondary && (series.chartClass == "bar" || series.chartClass == "area");
        });
        (isSecondary ? m_secondY : m_y) = AxisScale::ofNumbers(values.lowest, values.highest, fromZero ? AxisScale::WithZero : AxisScale::ZeroIfNear, steps(yStyle, m_isLying), !isPercentage(), yStyle);
    }
}

const AxisScale &PlotArea::scale(const ChartAxis &axis) const
{
    return axis.dimension == "x" ? m_x : y(axis.isSecondary);
}

QPointF PlotArea::point(double x, double y, bool isSecondary) const
{
    // What lies far outside would only overflow the painter's numbers.
    const double along = qBound(-10.0, m_x.part(x), 11.0);
    // Up to ten lengths beyond either end are kept, so lines to points outside still leave the
    // area in about the right direction. qBound needn't preserve a NaN, so callers have to test
    // their numbers and not the resulting point.
    const double up = qBound(-10.0, this->y(isSecondary).part(y), 11.0);
    // Painter coordinates grow downwards, hence the subtraction from the bottom for whichever axis
    // is upright.
    return m_isLying ? QPointF(m_rect.left() + up * m_rect.width(), m_rect.bottom() - along * m_rect.height())
                     : QPointF(m_rect.left() + along * m_rect.width(), m_rect.bottom() - up * m_rect.height());
}

// ---- Room for the labels

QVector<PlotArea::Label> PlotArea::labels(const ChartAxis &axis) const
{
    QVector<Label> labels;
    if (!hasCategories(axis)) {
        const QVector<double> marks = scale(axis).marks();
        const bool isPercentage = axis.dimension == "y" && this->isPercentage();
        for (double mark : marks) {
            const QString text = axis.style.numberText(mark);
            // The scale of percentages runs from 0 to 1, so 0.5 becomes "50%", unless the number
            // format has already written a percent sign.
            labels.append({mark, isPercentage && !text.endsWith('%') ? axis.style.numberText(qRound(mark * 100)) + '%' : text});
        }
        return labels;
    }
    // Of very many only as many as there are letters' heights in the area.
    const double length = isHorizontal(axis) ? m_outer.width() : m_outer.height();
    const int most = qMax(1, int(length / QFontMetricsF(axis.style.font(labelSize)).height()));
    // Rounded up, so that there are never more than fit: 100 categories with room for 30 give a
    // step of 129 / 30 = 4 and 25 labels.
    const int step = qMax(1, (m_categoryCount + most - 1) / most);
    // The place counts from 0, the number shown for a chart without names from 1. If there are
    // names but too few, the rest stay empty.
    for (int i = 0; i < m_categoryCount; i += step)
        labels.append({double(i), m_chart.categories.value(i, m_chart.categories.isEmpty() ? QString::number(i + 1) : QString())});
    return labels;
}

/// Whether the labels only have room when they run upwards.
bool PlotArea::isTurned(const ChartAxis &axis, const QVector<Label> &labels, double length) const
{
    // Labels of an upright axis are never turned. The test for an empty list also keeps the
    // division below from failing.
    if (!isHorizontal(axis) || labels.isEmpty())
        return false;
    const QFontMetricsF metrics(axis.style.font(labelSize));
    const double room = length / labels.size();
    return std::any_of(labels.begin(), labels.end(), [&](const Label &label) {
        // Wrapping can't break a long word, so the text may still come out too wide. Otherwise up
        // to three lines are accepted, which is what 3.5 line heights let through.
        const QRectF wrapped = metrics.boundingRect(QRectF(0, 0, room - 2, 1000), Qt::TextWordWrap | Qt::AlignHCenter, label.text);
        return wrapped.width() > room || wrapped.height() > 3.5 * metrics.height();
    });
}

double PlotArea::titleThickness(const ChartText &title)
{
    return QFontMetricsF(title.style.font(titleSize)).height() * (title.text.count('\n') + 1);
}

/// How much room labels and title take beside the area.
double PlotArea::thickness(const ChartAxis &axis, double length) const
{
    if (!isShown(axis))
        return 0;
    double thickness = markLength;
    if (hasLabels(axis)) {
        const QVector<Label> labels = this->labels(axis);
        const QFontMetricsF metrics(axis.style.font(labelSize));
        // The direction must be known first: for upright text its length, limited to a third of
        // the outer width, takes the room, for level text the height of its wrapped lines.
        const bool isTurned = this->isTurned(axis, labels, length);
        double most = 0;
        for (const Label &label : labels) {
            const double room = isHorizontal(axis) && !isTurned ? length / labels.size() - 2 : m_outer.width() / 3;
            const QRectF text = metrics.boundingRect(QRectF(0, 0, room, 1000), Qt::TextWordWrap, label.text);
            if (isTurned)
                most = qMax(most, qMin(text.width(), room)); // the rest is left out
            else
                most = qMax(most, isHorizontal(axis) ? text.height() : text.width());
        }
        thickness += most + gap;
    }
    if (!axis.title.text.isEmpty())
        thickness += titleThickness(axis.title) + gap;
    return thickness;
}

// A given inner rectangle is kept as it is unless its labels would be cut. Otherwise the margins
// are found by an estimate and, if need be, one correction.
void PlotArea::layOut(const QRectF &outer, const QRectF &inner)
{
    m_outer = outer;
    m_rect = inner.isNull() ? outer : inner;
    m_labelWidth = m_rect.width();
    // Number labels come from the scales, so these have to exist before any label is measured.
    makeScales(m_rect.size());
    // Labels that had room below in another program, but not with our letters, need another place.
    const bool isCut = std::any_of(m_chart.axes.begin(), m_chart.axes.end(), [&](const ChartAxis &axis) {
        // Counting just 0.8 of the thickness tolerates labels that stick out a little. The outcome
        // matters only for a given inner rectangle; a null one is laid out anew in either case.
        return isHorizontal(axis) && hasLabels(axis) && !hasLabelsAtEnd(axis) && isTurned(axis, labels(axis), inner.width())
            && inner.bottom() + 0.8 * thickness(axis, inner.width()) > outer.bottom();
    });
    if (!inner.isNull() && !isCut)
        return;
    // The final width depends on the margins, and these depend on whether labels are turned. So 85
    // % of the outer width serves as a first guess.
    m_labelWidth = outer.width() * 0.85;
    leaveRoomForLabels();
    // Compares the decision made with the guess to the one that the resulting width calls for.
    // Upright axes pass an empty list and therefore never differ.
    const auto turnsOtherwise = [&](const ChartAxis &axis) {
        const QVector<Label> labels = isHorizontal(axis) && hasLabels(axis) ? this->labels(axis) : QVector<Label>();
        return isTurned(axis, labels, m_labelWidth) != isTurned(axis, labels, m_rect.width());
    };
    if (std::any_of(m_chart.axes.begin(), m_chart.axes.end(), turnsOtherwise)) {
        // The second pass isn't checked again. What counts is that m_labelWidth remains the width
        // that the margins were measured with, since paintLabels() decides by it too.
        m_labelWidth = m_rect.width();
        leaveRoomForLabels();
    }
}

// Sets m_rect to the outer rectangle less the room for labels and titles, and renews the scales
// for it. It expects m_outer, m_labelWidth and earlier scales to be set.
void PlotArea::leaveRoomForLabels()
{
    // In the order left, top, right, bottom. The top has an extra half label because the highest
    // label of an upright axis is centred on its mark.
    QMarginsF margins(gap, gap + labelSize / 2, 3 * gap, gap);
    for (const ChartAxis &axis : m_chart.axes) {
        const QVector<Label> labels = isHorizontal(axis) && hasLabels(axis) ? this->labels(axis) : QVector<Label>();
        if (!labels.isEmpty() && !isTurned(axis, labels, m_labelWidth) && scale(axis).part(labels.last().place) > 0.99) // it stands out
            margins.setRight(qMax(margins.right(), QFontMetricsF(axis.style.font(labelSize)).horizontalAdvance(labels.last().text) / 2));
        // Added up rather than compared, so that several axes on one side each get their room.
        const double room = thickness(axis, m_labelWidth);
        if (isHorizontal(axis))
            hasLabelsAtEnd(axis) ? margins.setTop(margins.top() + room) : margins.setBottom(margins.bottom() + room);
        else
            hasLabelsAtEnd(axis) ? margins.setRight(margins.right() + room) : margins.setLeft(margins.left() + room);
    }
    m_rect = m_outer.marginsRemoved(margins);
    if (m_rect.width() < m_outer.width() / 4 || m_rect.height() < m_outer.height() / 4)
        m_rect = m_outer; // too small for labels: the data come first
    // A smaller rectangle may have room for fewer marks.
    makeScales(m_rect.size());
}

// ---- Painting

void PlotArea::paintLines(const QVector<double> &marks, const ChartAxis &axis, const ChartStyle &style) const
{
    m_painter.setPen(linePen(style));
    for (double mark : marks) {
        const double part = scale(axis).part(mark);
        // The small tolerance keeps marks at the very ends, whose part may miss 0 or 1 by a
        // rounding error.
        if (part < -1e-6 || part > 1 + 1e-6)
            continue;
        const double x = m_rect.left() + part * m_rect.width();
        const double y = m_rect.bottom() - part * m_rect.height();
        m_painter.drawLine(isHorizontal(axis) ? QLineF(x, m_rect.top(), x, m_rect.bottom()) : QLineF(m_rect.left(), y, m_rect.right(), y));
    }
}

void PlotArea::paintGrid() const
{
    for (const ChartAxis &axis : m_chart.axes) {
        if (axis.dimension == "z")
            continue;
        QVector<double> marks = scale(axis).marks();
        if (hasCategories(axis)) {
            marks.clear();
            const QVector<Label> labels = this->labels(axis);
            // Where categories have room on both sides, the line goes to the border behind the
            // category: the one at place 0 gets its line at 0.5.
            for (const Label &label : labels)
                marks.append(label.place + (m_chart.isBetween() ? 0.5 : 0));
        }
        // The finer lines come first, so that the major ones lie on top where both meet.
        if (axis.minorGrid && !hasCategories(axis))
            paintLines(scale(axis).marksBetween(axis.style), axis, *axis.minorGrid);
        if (axis.majorGrid)
            paintLines(marks, axis, *axis.majorGrid);
    }
}

/// Whether the axis that this one cuts begins where others end: above or at the right.
bool PlotArea::cutsReversedAxis(const ChartAxis &axis) const
{
    const ChartAxis *const other = m_chart.axis(axis.dimension == "x" ? "y" : "x");
    return other && other->style.is("reverse-direction");
}

/// Whether it cuts the other axis where that ends.
static bool isPlacedAtEnd(const ChartAxis &axis)
{
    // An explicit position takes precedence; without one a secondary axis goes to the far end,
    // opposite the primary one.
    const QString position = axis.style.chart("axis-position");
    return position == "end" || (position.isEmpty() && axis.isSecondary);
}

/// Whether it stands above the area, or to the right of it.
bool PlotArea::isAtEnd(const ChartAxis &axis) const
{
    // If the other axis is reversed, its end lies at the left or bottom, so the answer turns
    // round.
    return isPlacedAtEnd(axis) != cutsReversedAxis(axis);
}

/// Whether its labels and title stand above the area, or to the right of it.
bool PlotArea::hasLabelsAtEnd(const ChartAxis &axis) const
{
    const QString position = axis.style.chart("axis-label-position");
    // The outside positions refer to the edges of the area and ignore where the axis itself runs.
    // Any other position is relative to the side of the axis.
    if (position == "outside-start" || position == "outside-end")
        return (position == "outside-end") != cutsReversedAxis(axis);
    return isAtEnd(axis) != (position == "near-axis-other-side");
}

/// Where the axis cuts the other one, as a part of that one's length.
double PlotArea::crossing(const ChartAxis &axis) const
{
    // The result counts from the left or bottom, also on a reversed axis, whose end is therefore
    // at 0.
    if (isPlacedAtEnd(axis))
        return cutsReversedAxis(axis) ? 0 : 1;
    const QString position = axis.style.chart("axis-position");
    const AxisScale &other = axis.dimension == "x" ? m_y : m_x;
    const bool otherHasNumbers = axis.dimension == "x" || m_hasNumbers;
    bool isNumber = false;
    const double number = position.toDouble(&isNumber);
    // Positions among categories count from 1 and mean the border before a category: 3 becomes
    // 1.5, between the places 1 and 2. Outside the scale the axis stops at the edge.
    if (isNumber)
        return qBound(0.0, other.part(otherHasNumbers ? number : number - 1.5), 1.0);
    // Without a number the axis runs along the base of a scale of numbers. Among categories it
    // stands where they begin, and the bool turns into 0 or, if they are reversed, 1.
    return otherHasNumbers ? qBound(0.0, other.part(other.base()), 1.0) : cutsReversedAxis(axis);
}

void PlotArea::paintAxes() const
{
    for (const ChartAxis &axis : m_chart.axes) {
        if (isShown(axis))
            paintAxis(axis);
        if (axis.dimension != "z")
            paintTitle(axis);
    }
}

void PlotArea::paintAxis(const ChartAxis &axis) const
{
    const double cut = crossing(axis);
    // The one coordinate that is the same all along the axis: y for a level axis, x for an upright
    // one.
    const double line = isHorizontal(axis) ? m_rect.bottom() - cut * m_rect.height() : m_rect.left() + cut * m_rect.width();
    m_painter.setPen(linePen(axis.style));
    m_painter.drawLine(isHorizontal(axis) ? QLineF(m_rect.left(), line, m_rect.right(), line) : QLineF(line, m_rect.top(), line, m_rect.bottom()));

    if (axis.style.chart("tick-marks-major-outer") != "false") {
        const QVector<Label> labels = this->labels(axis);
        const double outwards = isAtEnd(axis) == isHorizontal(axis) ? -markLength : markLength;
        for (const Label &label : labels) {
            // Ticks separate categories that have room on both sides, so they move half a place
            // back, to the border before the label's category.
            const double part = scale(axis).part(label.place - (hasCategories(axis) && m_chart.isBetween() ? 0.5 : 0));
            if (part < -1e-6 || part > 1 + 1e-6)
                continue;
            const double x = m_rect.left() + part * m_rect.width();
            const double y = m_rect.bottom() - part * m_rect.height();
            m_painter.drawLine(isHorizontal(axis) ? QLineF(x, line, x, line + outwards) : QLineF(line, y, line - outwards, y));
        }
    }
    if (hasLabels(axis))
        paintLabels(axis, line);
}

/// Of labels that are cut people need the beginning.
static QString shortened(const QString &label, const QFontMetricsF &metrics, double room)
{
    // Each line is cut on its own, so that a long first line doesn't swallow those after it.
    QStringList lines = label.split('\n');
    for (QString &line : lines)
        line = metrics.elidedText(line, Qt::ElideRight, room);
    return lines.join('\n');
}

void PlotArea::paintLabels(const ChartAxis &axis, double line) const
{
    const bool isHorizontal = this->isHorizontal(axis);
    const bool isAfter = hasLabelsAtEnd(axis);
    // An axis that nobody has placed runs along zero, but its labels stay out of the data.
    if (axis.style.chart("axis-label-position").startsWith("outside") || axis.style.chart("axis-position") == "start")
        line = isHorizontal ? (isAfter ? m_rect.top() : m_rect.bottom()) : (isAfter ? m_rect.right() : m_rect.left());
    // The font must be the one that thickness() and isTurned() measured with, or the room won't
    // match.
    m_painter.setFont(axis.style.font(labelSize));
    m_painter.setPen(axis.style.textColor());
    const QVector<Label> labels = this->labels(axis);
    const double length = isHorizontal ? m_rect.width() : m_rect.height();
    const double room = length / qMax(1, labels.size());
    // Uses the width remembered from the layout and not the present length, so that the labels run
    // the way their room was reckoned.
    const bool isTurned = this->isTurned(axis, labels, m_labelWidth);
    const double away = markLength + gap;
    constexpr double far = 1000; // labels may take what room there is
    const double title = axis.title.text.isEmpty() ? 0 : titleThickness(axis.title) + gap;
    // What is left between the labels' start and the outer edge, less the title: from a line at
    // 240 to an edge at 300 without title it is 60 - 6 = 54. Turned labels are shortened to this.
    const double upwards = (isAfter ? line - m_outer.top() : m_outer.bottom() - line) - away - title;
    for (const Label &label : labels) {
        const double part = scale(axis).part(label.place);
        if (part < -1e-6 || part > 1 + 1e-6)
            continue;
        const double x = m_rect.left() + part * m_rect.width();
        const double y = m_rect.bottom() - part * m_rect.height();
        if (!isHorizontal) {
            const double width = qMin(far, qMax(m_outer.width() / 3, 1.0));
            // The box is far taller than the text and centred on the mark, so wrapped labels
            // spread evenly to both sides. A third of the outer width is also the limit in
            // thickness().
            const QRectF box(isAfter ? line + away : line - away - width, y - far / 2, width, far);
            m_painter.drawText(box, Qt::AlignVCenter | Qt::TextWordWrap | (isAfter ? Qt::AlignLeft : Qt::AlignRight), label.text);
        } else if (!isTurned) {
            const QRectF box(x - room / 2, isAfter ? line - away - far : line + away - gap, room, far);
            // Names of categories wrap within their share of the axis. Numbers stay on one line
            // and may reach beyond it.
            const int wrap = hasCategories(axis) ? Qt::TextWordWrap : Qt::TextDontClip;
            m_painter.drawText(box, wrap | Qt::AlignHCenter | (isAfter ? Qt::AlignBottom : Qt::AlignTop), label.text);
        } else {
            m_painter.save();
            // After the turn the local x axis points up. Labels below end at the origin and are
            // aligned right, those above start there and are aligned left.
            m_painter.translate(x, isAfter ? line - away : line + away);
            m_painter.rotate(-90);
            const QRectF box(isAfter ? 0 : -far, -far / 2, far, far);
            m_painter.drawText(box, Qt::AlignVCenter | (isAfter ? Qt::AlignLeft : Qt::AlignRight), shortened(label.text, QFontMetricsF(m_painter.font()), upwards));
            m_painter.restore();
        }
    }
}

void PlotArea::paintTitle(const ChartAxis &axis) const
{
    if (axis.title.text.isEmpty())
        return;
    m_painter.save();
    m_painter.setFont(axis.title.style.font(titleSize));
    m_painter.setPen(axis.title.style.textColor());
    const double height = titleThickness(axis.title);
    if (isHorizontal(axis)) {
        // The title keeps to the outer edge, with the labels between it and the area, but is
        // centred along the area itself.
        const double top = hasLabelsAtEnd(axis) ? m_outer.top() : m_outer.bottom() - height;
        m_painter.drawText(QRectF(m_rect.left(), top, m_rect.width(), height), Qt::AlignCenter | Qt::TextDontClip, axis.title.text);
    } else {
        // Turned by -90 degrees, the box extends upwards from the area's bottom and to the right
        // by its height, so a title on the right starts one thickness before the edge.
        m_painter.translate(hasLabelsAtEnd(axis) ? m_outer.right() - height : m_outer.left(), m_rect.bottom());
        m_painter.rotate(-90);
        m_painter.drawText(QRectF(0, 0, m_rect.height(), height), Qt::AlignCenter | Qt::TextDontClip, axis.title.text);
    }
    m_painter.restore();
}
