// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartPainter.h"

#include "PiePainter.h"
#include "PlotArea.h"
#include "SeriesPainter.h"

#include <QFontMetricsF>
#include <QPainter>

namespace
{
// Paints a chart into an area of a given size, in one run of paint(). Title, subtitle, footer and
// legend get their places first, and each takes its strip from m_free. The data then goes into the
// plot area that the file tells or, where that can't be used, into what is left of m_free. Titles
// and legend are painted last, so that they lie over the data. Pies and rings go to PiePainter,
// other kinds to SeriesPainter with a PlotArea.
constexpr double margin = 5;
constexpr double legendSize = 10;
constexpr double symbolWidth = 1.3; // in lines
constexpr int mostEntries = 1000; // no chart has room for more
}

// The chart and the painter are only referred to and have to outlive this object. m_free is made
// from m_area, so m_area must stay declared before it.
ChartPainter::ChartPainter(const Chart &chart, QPainter &painter, const QSizeF &size)
    : m_chart(chart)
    , m_painter(painter)
    , m_area(QPointF(), size)
    , m_free(m_area.adjusted(margin, margin, -margin, -margin))
{
}

bool ChartPainter::canPaint(const Chart &chart)
{
    return ChartKind::find(chart.chartClass);
}

void ChartPainter::paint()
{
    m_painter.save();
    m_painter.setRenderHint(QPainter::Antialiasing);
    // One unit more on each side leaves room for the outer half of the frame's line. Intersecting
    // keeps a clip that the caller has set.
    m_painter.setClipRect(m_area.adjusted(-1, -1, 1, 1), Qt::IntersectClip);
    m_painter.setBrush(m_chart.style.brush(m_area, Qt::white));
    m_painter.setPen(m_chart.style.pen());
    m_painter.drawRect(m_area);
    // A chart that is not more than two margins (10) wide or high has no room inside; it gets its
    // frame only.
    if (m_free.isValid()) {
        // The order decides who lies further out: the subtitle starts below the title, and the
        // legend gets what all three have left.
        placeTitle(m_chart.title, 13, false);
        placeTitle(m_chart.subtitle, 11, false);
        placeTitle(m_chart.footer, 9, true);
        placeLegend();
        paintData();
        paintTitles();
        paintLegend();
    }
    m_painter.restore();
}

/// Places are written for the size that the chart had in its file.
QPointF ChartPainter::fitted(const QPointF &point) const
{
    // A point at x = 50 in a chart 200 wide comes to 100 when it is painted 400 wide. Without a
    // size in the file there is nothing to scale by.
    return m_chart.size.isEmpty() ? point
                                  : QPointF(point.x() * m_area.width() / m_chart.size.width(), point.y() * m_area.height() / m_chart.size.height());
}

QRectF ChartPainter::fitted(const QRectF &area) const
{
    // A null area means that the file told none, and has to stay null for paintData to see it.
    return area.isNull() ? area : QRectF(fitted(area.topLeft()), fitted(area.bottomRight())) & m_area;
}

void ChartPainter::placeTitle(const ChartText &title, double size, bool isBelow)
{
    if (title.text.isEmpty())
        return;
    const QFont font = title.style.font(size);
    QRectF box = QFontMetricsF(font).boundingRect(m_free, Qt::TextWordWrap | Qt::AlignHCenter, title.text);
    isBelow ? box.moveBottom(m_free.bottom()) : box.moveTop(m_free.top());
    // A place from the file moves the box but keeps its size, which comes from the font used here.
    if (title.place && !m_chart.size.isEmpty())
        box.moveTopLeft(fitted(*title.place));
    m_titles.append({&title, font, box});
    // With the box's bottom at 20, the free area starts at 25. qMin and qMax see to it that a
    // title placed further out never gives space back.
    isBelow ? m_free.setBottom(qMin(m_free.bottom(), box.top() - margin)) : m_free.setTop(qMax(m_free.top(), box.bottom() + margin));
}

void ChartPainter::paintTitles()
{
    for (const Title &title : qAsConst(m_titles)) {
        m_painter.setFont(title.font);
        m_painter.setPen(title.text->style.textColor());
        m_painter.drawText(title.box, Qt::TextWordWrap | Qt::AlignHCenter | Qt::TextDontClip, title.text->text);
    }
}

// ---- Legend

QVector<ChartPainter::Entry> ChartPainter::legendEntries() const
{
    QVector<Entry> entries;
    if (m_chart.chartClass == "circle" || m_chart.chartClass == "ring") {
        // A pie has an entry for each slice of its first series. A slice without a category gets
        // its number: the third is called 3.
        const int slices = m_chart.series.isEmpty() ? 0 : qMin(m_chart.series[0].values.size(), mostEntries);
        for (int i = 0; i < slices; ++i)
            entries.append({m_chart.categories.value(i, QString::number(i + 1)), 0, i});
        return entries;
    }
    for (int i = 0; i < qMin(m_chart.series.size(), mostEntries); ++i) {
        // With one series of volumes and four of prices, entries are made for the first and the
        // fifth only.
        const bool isPrice = m_chart.series[i].chartClass == "stock"; // the last of them stands for all
        if (!isPrice || i + 1 == m_chart.series.size())
            entries.append({m_chart.series[i].name, i, -1});
    }
    return entries;
}

void ChartPainter::placeLegend()
{
    const QVector<Entry> entries = legendEntries();
    if (m_chart.legendPosition.isEmpty() || entries.isEmpty())
        return;
    const QFont font = m_chart.legendStyle.font(legendSize);
    const QFontMetricsF metrics(font);
    const double line = metrics.height(), symbol = line * symbolWidth;
    double widest = 0;
    for (const Entry &entry : entries)
        widest = qMax(widest, metrics.horizontalAdvance(entry.text));
    // Only these two lay entries side by side. Corners such as top-end count as a side and get one
    // column.
    const bool isWide = m_chart.legendPosition == "top" || m_chart.legendPosition == "bottom";
    const double column = qMin(symbol + widest + 2 * margin, m_free.width() * (isWide ? 1 : 0.5));
    // With 390 units free and columns of 100 there are 3 columns, and 7 entries need (7 + 2) / 3 =
    // 3 rows. Rows that don't fit the height are dropped, but one stays.
    const int columns = isWide ? qBound(1, int(m_free.width() / column), entries.size()) : 1;
    const int rows = qMin((entries.size() + columns - 1) / columns, qMax(1, int(m_free.height() / line)));

    QRectF box(0, 0, columns * column, rows * line);
    // The centre is the start for both directions; a corner moves the box twice, a plain side
    // once.
    box.moveCenter(m_free.center());
    if (m_chart.legendPosition.endsWith("end"))
        box.moveRight(m_free.right());
    else if (m_chart.legendPosition.endsWith("start"))
        box.moveLeft(m_free.left());
    if (m_chart.legendPosition.startsWith("top"))
        box.moveTop(m_free.top());
    else if (m_chart.legendPosition.startsWith("bottom"))
        box.moveBottom(m_free.bottom());
    // The strip is taken at the usual position, before a place from the file moves the box
    // elsewhere.
    if (isWide)
        m_chart.legendPosition == "top" ? m_free.setTop(box.bottom() + margin) : m_free.setBottom(box.top() - margin);
    else
        m_chart.legendPosition.endsWith("start") ? m_free.setLeft(box.right() + margin) : m_free.setRight(box.left() - margin);
    if (m_chart.legendPlace && !m_chart.size.isEmpty())
        box.moveTopLeft(fitted(*m_chart.legendPlace));
    const bool isTooWide = box.right() > m_area.right() - 1; // its letters are wider here than where the place was chosen
    if (isTooWide)
        box.moveRight(m_area.right() - 1);

    m_legend = {entries.mid(0, rows * columns), box, line, column, columns, isTooWide};
}

void ChartPainter::paintLegend()
{
    if (m_legend.entries.isEmpty())
        return;
    m_painter.setBrush(m_chart.legendStyle.brush(m_legend.box));
    m_painter.setPen(m_chart.legendStyle.pen());
    m_painter.drawRect(m_legend.box);
    const QFont font = m_chart.legendStyle.font(legendSize);
    m_painter.setFont(font);
    const double symbol = m_legend.line * symbolWidth;
    for (int i = 0; i < m_legend.entries.size(); ++i) {
        // Entries fill row by row: in 3 columns, entry 4 stands in the second column of the second
        // row.
        const QPointF corner = m_legend.box.topLeft() + QPointF(i % m_legend.columns * m_legend.column, i / m_legend.columns * m_legend.line);
        paintLegendSymbol(m_legend.entries[i], QRectF(corner + QPointF(margin, 0), QSizeF(symbol, m_legend.line)));
        m_painter.setPen(m_chart.legendStyle.textColor());
        // A column holds the symbol, the widest text and two margins, so that text has half a
        // margin to spare here. Only where placeLegend had to narrow the column are texts cut
        // short.
        const double room = m_legend.column - symbol - 1.5 * margin;
        m_painter.drawText(QRectF(corner + QPointF(margin + symbol, 0), QSizeF(room, m_legend.line)), Qt::AlignVCenter,
                           QFontMetricsF(font).elidedText(m_legend.entries[i].text, Qt::ElideRight, room + 1));
    }
}

void ChartPainter::paintLegendSymbol(const Entry &entry, const QRectF &box)
{
    const ChartSeries &series = m_chart.series[entry.series];
    if (series.chartClass == "line" || series.chartClass == "scatter") {
        if (series.style.chart("lines") != "false") {
            m_painter.setPen(SeriesPainter::linePen(series, entry.series));
            m_painter.drawLine(QPointF(box.left(), box.center().y()), QPointF(box.right() - margin / 2, box.center().y()));
        }
        if (SeriesPainter::hasSymbols(series, m_chart))
            SeriesPainter::paintSymbol(m_painter, series, entry.series, box.center() - QPointF(margin / 4, 0));
        return;
    }
    if (series.chartClass == "stock") {
        m_painter.setPen(QPen(Qt::black, 0.75));
        m_painter.drawLine(QPointF(box.left(), box.center().y()), QPointF(box.right() - margin / 2, box.center().y()));
        return;
    }
    const double side = box.height() / 2;
    // A slice of -1 stands for the whole series, which then has one colour.
    m_painter.setBrush(entry.slice < 0 ? series.style.brush(Chart::color(entry.series)) : PiePainter::brush(series, entry.slice));
    m_painter.setPen(series.outline(entry.slice));
    m_painter.drawRect(QRectF(box.left(), box.center().y() - side / 2, side, side));
}

// ---- Data

/// The plot area of a file has the labels of its axes in it, but their titles beside it.
QRectF ChartPainter::withAxisTitles(QRectF area) const
{
    // How long a title is isn't known here, so a square as thick as the title stands for it at its
    // place.
    for (const ChartAxis &axis : m_chart.axes) {
        const double thickness = PlotArea::titleThickness(axis.title);
        if (!axis.title.text.isEmpty() && axis.title.place)
            area |= QRectF(fitted(*axis.title.place), QSizeF(thickness, thickness)) & m_area;
    }
    return area;
}

void ChartPainter::paintData()
{
    const QRectF told = fitted(m_chart.plotArea);
    // A title without a place has come after the others got theirs.
    const bool isUnderTitle = !m_chart.title.text.isEmpty() && !m_chart.title.place && told.top() < m_free.top() - margin;
    // A legend may cover the data where someone put it there. Only one that had to be moved makes
    // the told plot area unusable.
    const bool isUnderLegend = m_legend.isTooWide && m_legend.box.intersects(told);
    const bool isTold = !told.isEmpty() && !isUnderTitle && !isUnderLegend;
    const QRectF outer = isTold ? withAxisTitles(told) : m_free;
    // The inner area belongs to the told outer one and is dropped together with it.
    const QRectF inner = isTold ? fitted(m_chart.innerArea) : QRectF();
    if (outer.isEmpty())
        return;
    if (m_chart.chartClass == "circle" || m_chart.chartClass == "ring") {
        PiePainter pie(m_chart, m_painter);
        // Without an inner area the pie has to leave room for its labels itself.
        pie.paint(inner.isEmpty() ? pie.withoutLabels(outer.adjusted(margin, margin, -margin, -margin)) : inner);
        return;
    }
    PlotArea area(m_chart, m_painter);
    // This has to come first: the wall, the grid, the series and the axes all use the places found
    // here.
    area.layOut(outer, inner);
    m_painter.setBrush(m_chart.wallStyle.brush(area.rect()));
    // A wall has an outline only where its style names a stroke.
    m_painter.setPen(m_chart.wallStyle.graphic("stroke").isEmpty() ? QPen(Qt::NoPen) : m_chart.wallStyle.pen());
    m_painter.drawRect(area.rect());
    // The grid lies under the series and the axes over them.
    area.paintGrid();
    SeriesPainter(m_chart, area, m_painter).paint();
    area.paintAxes();
}
