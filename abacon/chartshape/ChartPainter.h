// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Chart.h"

class QPainter;

/// Paints a whole chart: its frame, titles and legend, and the data between them.
class ChartPainter
{
public:
    ChartPainter(const Chart &chart, QPainter &painter, const QSizeF &size);

    static bool canPaint(const Chart &chart);
    void paint();

private:
    struct Entry {
        QString text;
        int series, slice; // a slice only in pies
    };
    void paintTitle(const ChartText &title, double size, bool isBelow);
    void paintLegend();
    void paintLegendSymbol(const Entry &entry, const QRectF &box);
    QVector<Entry> legendEntries() const;
    void paintData();
    QPointF fitted(const QPointF &point) const;
    QRectF fitted(const QRectF &area) const;

    const Chart &m_chart;
    QPainter &m_painter;
    const QRectF m_area;
    QRectF m_free; // what titles and legend leave
};
