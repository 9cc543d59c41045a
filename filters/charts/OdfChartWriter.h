// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QList>
#include <QRectF>
#include <QString>
#include <optional>
#include <vector>

class VyGenStyle;
class VyStore;
class VyXmlWriter;

namespace Charting
{
struct Axis;
struct Chart;
struct ErrorBars;
struct Font;
struct Legend;
struct Series;
struct TrendLine;
}
namespace REVAZIV
{
struct DrawingMLTheme;
}

/**
 * Writes a chart as an object of its own inside an ODF package, and the frame that shows it.
 *
 * XLS charts take their colours from the workbook's palette, those of OOXML from a theme.
 */
class OdfChartWriter
{
public:
    /// Owns neither; the theme may be null.
    OdfChartWriter(Charting::Chart *chart, const REVAZIV::DrawingMLTheme *theme);

    bool withoutFrame = false; ///< Only the object: somebody else writes the frame.
    QString objectName; ///< The object's folder in the package.
    QString frameStyle; ///< The name of the frame's style.
    QString cellRangeAddress;
    QString endCellAddress; ///< The cell under the bottom right corner, `endX` and `endY` inside it.
    QString notifyOnUpdateOfRanges; ///< Else the cells of the sheets around it that the chart shows.
    double x = 0, y = 0, width = 0, height = 0, endX = 0, endY = 0; ///< Points.

    Charting::Chart *chart() const { return m_chart; }
    /// True: the ranges point to the table that the chart brings along. False: to the sheets around it.
    void setUseLocalTable(bool on) { m_useLocalTable = on; }
    void setPalette(const QList<QColor> &palette);

    bool writeFrame(VyXmlWriter *drawing);
    /// False, with nothing in the manifest, when the object could not be written whole.
    bool writeObject(VyStore *store, VyXmlWriter *manifest);

private:
    struct Object;

    bool writePictures(VyStore *store, VyXmlWriter *manifest) const;
    void writeChart(Object &object);
    void writePlotArea(Object &object);
    QByteArray chartClass() const;
    QByteArray classOf(const Charting::Series &series) const;
    bool hasOpeningPrices() const;
    std::vector<int> orderOfSeries(const QByteArray &chartClass) const; ///< In which they are written.
    void writeAxes(Object &object);
    void writeAxis(Object &object, const Charting::Axis &axis, const QString &name, bool isFirst);
    QByteArray usualLabelPosition(const QByteArray &chartClass) const;
    void writeSeries(Object &object, const Charting::Series &series, int index);
    void addSeriesFormat(Object &object, const Charting::Series &series, const QByteArray &chartClass, int index,
                         VyGenStyle &style) const;
    void writeTrendLine(Object &object, const Charting::TrendLine &trend) const;
    void writeErrorBars(Object &object, const Charting::ErrorBars &bars) const;
    void writeDataPoints(Object &object, const Charting::Series &series, const QByteArray &chartClass) const;
    void writeLegend(Object &object, const Charting::Legend &legend) const;
    /// `place`: shares of the chart.
    void writePlace(VyXmlWriter &body, const QRectF &place, const char *widthName = "svg:width", const char *heightName = "svg:height") const;
    void addFont(const Object &object, VyGenStyle &style, const Charting::Font &font) const;
    void writeTitle(Object &object, const QString &text, const Charting::Font &font, double size, const std::optional<QPointF> &place) const;
    bool hasSecondValueAxis() const;
    void writeLocalTable(VyXmlWriter &body) const;
    QString address(const QString &range) const;
    QStringList addresses() const;
    QString seriesNameAddress(const Charting::Series &series) const;
    bool hasLocalTable() const;

    Charting::Chart *m_chart;
    const REVAZIV::DrawingMLTheme *m_theme;
    bool m_useLocalTable = true;
    QList<QColor> m_palette;
    bool m_paletteSet = false;
};
