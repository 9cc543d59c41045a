// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ChartData.h"

#include <Charting.h>
#include <memory>
#include <RevaZivReader.h>

class OdfChartWriter;
class VyStore;
namespace REVAZIV
{
class DrawingMLColorScheme;
struct DrawingMLTheme;
}

class XlsxXmlChartReaderContext : public REVAZIV::RevaZivReaderContext
{
public:
    /// The chart is the writer's. Neither is owned; the theme may be null.
    XlsxXmlChartReaderContext(VyStore *storage, OdfChartWriter *chartWriter, const REVAZIV::DrawingMLTheme *theme);

    VyStore *m_storage;
    OdfChartWriter *m_chartWriter;
    Charting::Chart *m_chart;
    const REVAZIV::DrawingMLTheme *m_theme;
};

/**
 * Reads one chart part into a chart and has it written as an object of the document.
 *
 * The workbook behind the chart is not there any more: the values that the part keeps beside its formulas
 * go into a table of the chart's own, categories first, then a column for each series.
 */
class XlsxXmlChartReader : public REVAZIV::RevaZivReader
{
public:
    explicit XlsxXmlChartReader(VyOdfWriters *writers);
    ~XlsxXmlChartReader() override;

    /// Without a chart in the part the writer gets no object name.
    VyFilter::ConversionStatus read(REVAZIV::RevaZivReaderContext *context) override;

private:
    using Status = VyFilter::ConversionStatus;
    struct ShapeFill {
        Charting::Fill area, line;
        Charting::Gradient gradient;
        std::optional<Charting::Picture> picture;
    };
    struct PointLabel : Charting::Labels {
        std::optional<Charting::Font> font;
    };
    struct Labels : Charting::Labels {
        bool given = false;
        QString numberFormat;
        Charting::Font font;
        QMap<int, PointLabel> ofPoints;
    };

    void readChartSpaceChild();
    void readChartChild();
    Status read_title(QString &title, Charting::Font &font);
    /// What was typed, or what the cell said that it is taken from. Fields are names of what stands there.
    Status read_tx(QString &text, Charting::Font &font, bool *hasFields = nullptr);
    Status read_legend();
    void readPlace(std::optional<QRectF> &place, bool *hasAxes = nullptr); ///< From a c:layout.
    Status read_txPr(Charting::Font &font); ///< And what it holds, down to a:defRPr.
    void readRunProperties(Charting::Font &font);
    void readAngle(Charting::Font &font) const; ///< From an a:bodyPr.
    void chooseTitle();

    Status read_plotArea();
    void attachToAxes();
    Status read_chartType();
    void readTypeOption(Charting::ChartImpl &impl);
    Status read_ser(const QByteArray &chartClass);
    Status read_data(ChartData &data);
    Status read_pt(ChartData &data);
    Status read_dPt(Charting::Series &series);
    Status read_marker(Charting::Series &series, Charting::Fill &fill);
    Status read_dLbls(Labels &labels);
    Status read_dLbl(Labels &labels);
    void readLabelPart(Charting::Labels &labels);
    static Charting::DataPoint &pointOf(Charting::Series &series, int index);
    void writeDates();
    static void setLabels(Charting::Series &series, const Labels &labels);
    Status read_axis(int kind);
    void readGrid(Charting::LineFormat &lines); ///< The lines of an axis across the chart.
    Status read_scaling(Charting::Axis &axis);
    void readLine(Charting::LineFormat &line); ///< Of an axis or a grid, from the c:spPr inside.
    Status read_spPr(ShapeFill &fill);
    void readAreaFormat(Charting::Obj &area, std::optional<Charting::Gradient> &gradient, std::optional<Charting::Picture> &picture);
    Status read_blipFill(std::optional<Charting::Picture> &picture);
    const REVAZIV::DrawingMLColorScheme &colorScheme() const;

    QString value() const { return attributes().value(QLatin1String("val")).toString(); }
    bool flag() const;

    XlsxXmlChartReaderContext *m_context = nullptr;
    Charting::Chart *m_chart = nullptr;
    bool m_autoTitleDeleted = true, m_hasTitle = false;
    QString m_firstSeriesName;
    QSet<const Charting::Series *> m_seriesWithLabels;
    QMultiHash<QString, Charting::Series *> m_seriesOfAxis; ///< By the id of the axis.
    QStringList m_valueAxes; ///< Their ids, in the order of the chart's axes.
    QMap<int, QString> m_dates; ///< The categories as numbers, by their rows in the chart's table.
    int m_nextColumn = 2; ///< Of the chart's table; the first is for the categories.
};
