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
    struct Title {
        const ChartText *text;
        QFont font;
        QRectF box;
    };
    struct Legend {
        QVector<Entry> entries; // as many as there is room for
        QRectF box;
        double line = 0, column = 0; // how high and wide an entry is
        int columns = 1;
        bool isTooWide = false; // for its own place
    };
    // First all get their places, from outside to the data; but people may put titles and legend on these.
    void placeTitle(const ChartText &title, double size, bool isBelow);
    void placeLegend();
    void paintTitles();
    void paintLegend();
    void paintLegendSymbol(const Entry &entry, const QRectF &box);
    QVector<Entry> legendEntries() const;
    QRectF withAxisTitles(QRectF area) const;
    void paintData();
    QPointF fitted(const QPointF &point) const;
    QRectF fitted(const QRectF &area) const;

    const Chart &m_chart;
    QPainter &m_painter;
    const QRectF m_area;
    QRectF m_free; // what titles and legend leave
    QVector<Title> m_titles;
    Legend m_legend;
};
