// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Chart.h"

class PlotArea;
class QPainter;

/// The data between the axes: bars, lines, areas, points, bubbles and prices.
class SeriesPainter
{
public:
    SeriesPainter(const Chart &chart, const PlotArea &area, QPainter &painter);

    void paint();
    static void paintSymbol(QPainter &painter, const ChartSeries &series, int number, const QPointF &place);
    static bool hasSymbols(const ChartSeries &series, const Chart &chart);
    static QPen linePen(const ChartSeries &series, int number);
    static QString labelText(const Chart &chart, const ChartSeries &series, int point, double whole);

private:
    struct Span // of the values of a series, on top of those below it
    {
        double from, to;
    };
    struct Label {
        QString text;
        QRectF box;
        int series;
    };
    QVector<Span> spans(int number) const;
    double total(int point, const ChartSeries &like) const;

    void paintBars(int number);
    void paintThinBars(int number, const QVector<Span> &spans, const QBrush &brush);
    void paintArea(int number);
    void paintLine(int number);
    void paintBubbles(int number);
    void paintPrices(bool isSecondary);
    void paintSymbols(int number, const QVector<QPointF> &points);
    void paintStroke(const QVector<QPointF> &points, bool isSmooth);
    void addLabel(int number, int point, const QPointF &place, bool isInside);
    void paintLabels();
    QVector<QPointF> points(int number) const; ///< Not a number where the line has a gap.
    /// Where those of a series stand, from the left end of a point's room.
    struct Bars {
        double start;
        double width;
        bool isSecondary;
    };
    Bars bars(int number) const;
    QRectF barPlace(const Bars &bars, int point, const Span &span) const;

    const Chart &m_chart;
    const PlotArea &m_area;
    QPainter &m_painter;
    QVector<Label> m_labels; // which may stand out of the area, unlike the data
};
