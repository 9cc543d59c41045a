// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Chart.h"

class QPainter;

/// Pies, and rings with one series in each.
class PiePainter
{
public:
    PiePainter(const Chart &chart, QPainter &painter);

    void paint(const QRectF &area);
    QRectF withoutLabels(const QRectF &area) const; ///< What they leave of it for the pie.
    static ChartStyle style(const ChartSeries &series, int slice);
    static QBrush brush(const ChartSeries &series, int slice);

private:
    bool hasLabelsInside(const ChartSeries &series, int slice) const;
    void paintRing(const ChartSeries &series, double inner, double outer);
    void paintLabel(const ChartSeries &series, int slice, double whole, double angle, double inner, double outer);

    const Chart &m_chart;
    QPainter &m_painter;
    QPointF m_center;
};
