// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AxisScale.h"
#include "Chart.h"

class QPainter;

/**
 * The area between a chart's axes, with their lines, labels, titles and grids.
 *
 * The x axis runs upwards and the y axis to the right where bars lie.
 */
class PlotArea
{
public:
    PlotArea(const Chart &chart, QPainter &painter);

    /// Within `outer`, with room for the labels; or exactly `inner` where that isn't null.
    void layOut(const QRectF &outer, const QRectF &inner);
    void paintGrid() const;
    void paintAxes() const;

    /// Across the lines of an axis's title.
    static double titleThickness(const ChartText &title);
    const QRectF &rect() const { return m_rect; }
    bool isStacked(const ChartSeries &series) const;
    bool isPercentage() const;
    double stackedValue(double value) const;
    bool isLying() const { return m_isLying; }
    int categoryCount() const { return m_categoryCount; }
    const AxisScale &x() const { return m_x; }
    const AxisScale &y(bool isSecondary) const { return isSecondary ? m_secondY : m_y; }
    QPointF point(double x, double y, bool isSecondary) const;

private:
    struct Label {
        double place;
        QString text;
    };
    struct Extent {
        double lowest = qInf(), highest = -qInf();
        void add(double number);
    };
    Extent extent(bool isSecondary) const;
    Extent extentOfDomains() const;
    void makeScales(const QSizeF &size);
    QVector<Label> labels(const ChartAxis &axis) const;
    const AxisScale &scale(const ChartAxis &axis) const;
    bool hasCategories(const ChartAxis &axis) const { return axis.dimension == "x" && !m_hasNumbers; }
    bool isHorizontal(const ChartAxis &axis) const { return (axis.dimension == "x") != m_isLying; }
    bool isTurned(const ChartAxis &axis, const QVector<Label> &labels, double length) const;
    void leaveRoomForLabels();
    double thickness(const ChartAxis &axis, double length) const;
    void paintLines(const QVector<double> &marks, const ChartAxis &axis, const ChartStyle &style) const;
    void paintAxis(const ChartAxis &axis) const;
    void paintLabels(const ChartAxis &axis, double line) const;
    void paintTitle(const ChartAxis &axis) const;
    double crossing(const ChartAxis &axis) const;
    bool cutsReversedAxis(const ChartAxis &axis) const;
    bool isAtEnd(const ChartAxis &axis) const;
    bool hasLabelsAtEnd(const ChartAxis &axis) const;

    const Chart &m_chart;
    QPainter &m_painter;
    QRectF m_outer, m_rect;
    double m_labelWidth = 0; // for all labels of a level axis: tells whether they run upwards
    const bool m_hasNumbers; // along the x axis
    const bool m_isLying;
    int m_categoryCount = 0;
    AxisScale m_x, m_y, m_secondY;
};
