// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Charting.h"
#include "ChartRanges.h"
#include "OdfChartWriter.h"

#include <DrawingMLTheme.h>
#include <functional>
#include <QtTest>
#include <VyStore.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

using namespace Charting;

// Builds small charts in memory, lets OdfChartWriter write them into a store that lives in a
// buffer, and searches the XML that comes out as plain text. Columns supplies the model that many
// tests start from, and Written does the writing and reading back in its constructor. So a test
// changes the chart, sets up the writer and constructs Written last; later changes need a new
// Written to show. The metatype declared here lets looks_data() use functions as a column of its
// table.
Q_DECLARE_METATYPE(std::function<void(Charting::Chart &)>)

namespace
{
// A theme colour with a fixed value, so that a test can fill a colour scheme without reading a
// theme.
class Accent : public REVAZIV::DrawingMLColorSchemeItemBase
{
public:
    explicit Accent(const QColor &color)
        : m_color(color)
    {
    }
    QColor value() const override { return m_color; }

private:
    QColor m_color;
};

/// Two series over three rows, the way a sheet's column chart arrives.
struct Columns {
    Chart chart;
    // Names stand in row 1 and values in rows 2 to 4, so column B gives "Sheet1!$B$1" and
    // "Sheet1!$B$2:$B$4". The angle brackets in the title serve to test escaping. Tests that look
    // at axes add their own.
    Columns()
    {
        chart.impl = std::make_unique<BarImpl>();
        chart.title = "Sales <2024>";
        chart.categoriesRange = "Sheet1!$A$2:$A$4";
        for (const char *column : {"B", "C"}) {
            auto series = std::make_unique<Series>();
            series->nameRange = QString("Sheet1!$%1$1").arg(column);
            series->valuesRange = QString("Sheet1!$%1$2:$%1$4").arg(column);
            chart.series.push_back(std::move(series));
        }
    }
};

/// What the package holds after writing, as text that is easy to search.
class Written
{
public:
    // Writes the object, finalizes the store, then opens the same buffer for reading. The object's
    // name has to be set before writing, since it becomes the folder that the paths below look in.
    explicit Written(OdfChartWriter &writer)
    {
        writer.objectName = "Chart1";
        QBuffer file, manifestBuffer;
        QScopedPointer<VyStore> store(VyStore::createStore(&file, VyStore::Write, "application/x"));
        {
            VyXmlWriter manifest(&manifestBuffer);
            manifest.startElement("manifest:manifest");
            result = writer.writeObject(store.data(), &manifest);
            manifest.endElement();
        }
        manifestText = manifestBuffer.data();
        store->finalize();
        store.reset(VyStore::createStore(&file, VyStore::Read));
        QByteArray data;
        store->extractFile("Chart1/content.xml", data);
        content = QString::fromUtf8(data);
        store->extractFile("Chart1/styles.xml", data);
        styles = QString::fromUtf8(data);
        VyXmlDocument document;
        wellFormed = document.setContent(content.toUtf8()) && document.setContent(styles.toUtf8());
    }
    // Looks at content.xml alone; what belongs to styles.xml has to be searched in `styles`.
    int count(const QString &text) const { return content.count(text); }

    bool result = false, wellFormed = false;
    QString content, styles, manifestText;
};
}

// QtTest runs a slot that has a partner ending in _data once for each row of that partner.
class OdfChartWriterTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void ranges_data();
    void ranges();
    void chartOfASheet();
    void chartWithItsOwnTable();
    void axes();
    void looks_data();
    void looks();
    void wallsOfASheet_data();
    void wallsOfASheet();
    void pricesOfStocks();
    void pieColorsAndExplosions();
    void themeColors();
    void stylesOfOffice();
    void nothingToWrite();
};

// Dollar signs go, except within a quoted sheet name; the exclamation mark becomes a dot, and the
// end of an area starts with a dot and leaves out the sheet.
void OdfChartWriterTest::ranges_data()
{
    QTest::addColumn<QString>("range");
    QTest::addColumn<QString>("odf");
    QTest::newRow("area") << "Sheet1!$A$1:$B$5" << "Sheet1.A1:.B5";
    QTest::newRow("in brackets") << "[Sheet1.$A$1]" << "Sheet1.A1";
    QTest::newRow("sheet named twice") << "Sheet1!A1:Sheet1!B5" << "Sheet1.A1:.B5";
    QTest::newRow("quoted sheet") << "'A$1 & more'!$A$1:$A$2" << "'A$1 & more'.A1:.A2";
    QTest::newRow("sheet named like a cell") << "Q1!$A$1" << "Q1.A1";
    // A union is split at `~` and joined with a space, while the tilde within quotes is no
    // separator. The square brackets go as well.
    QTest::newRow("rows left out") << "([Data.$B$2:.$B$3]~['a ~ b'.$B$5])" << "Data.B2:.B3 'a ~ b'.B5";
    QTest::newRow("no cell") << "Sales2012x" << "Sales2012x";
    QTest::newRow("nothing") << "" << "";
}

void OdfChartWriterTest::ranges()
{
    QFETCH(QString, range);
    QTEST(chartRangeToOdf(range), "odf");
}

void OdfChartWriterTest::chartOfASheet()
{
    Columns columns;
    // The third series stays without ranges, so it has to be left out: four go in, three come out.
    // The fourth is named by typed text instead of a cell.
    for (int i = 0; i < 2; ++i)
        columns.chart.series.push_back(std::make_unique<Series>());
    columns.chart.series[3]->valuesRange = "Sheet1!$D$2:$D$4";
    columns.chart.series[3]->typedName = "5\" pipes";
    OdfChartWriter writer(&columns.chart, nullptr);
    writer.setUseLocalTable(false);
    QList<QColor> palette;
    // The red part of an entry is its index, so a colour in the output tells which entry was
    // taken: 0x11 is 17, that is 16 plus the index 1 of the second series.
    for (int i = 0; i < 56; ++i)
        palette << QColor(i, 0, 0);
    writer.setPalette(palette);
    const Written written(writer);
    QVERIFY(written.result && written.wellFormed);
    QVERIFY(written.content.contains("xlink:href=\"..\""));
    QVERIFY(!written.content.contains("table:table "));
    QVERIFY(written.content.contains("Sales &lt;2024&gt;"));
    QVERIFY(written.content.contains("<chart:categories table:cell-range-address=\"Sheet1.A2:.A4\"/>"));
    QVERIFY(written.content.contains("chart:values-cell-range-address=\"Sheet1.C2:.C4\" chart:label-cell-address=\"Sheet1.C1\""));
    QVERIFY(written.content.contains("draw:fill-color=\"#110000\"")); // second series: entry 17
    QCOMPARE(written.count("<chart:series "), 3); // one has no cells
    // The name is quoted as a formula's string first, which doubles the quote inside it, and
    // escaped for XML second. That makes four quotes in all, each written as an entity.
    QVERIFY(written.content.contains("loext:label-string=\"&quot;5&quot;&quot; pipes&quot;\""));
    QCOMPARE(written.manifestText.count("Chart1/"), 3);
}

void OdfChartWriterTest::chartWithItsOwnTable()
{
    Columns columns;
    columns.chart.dataTable.cell(1, 1, true)->value = "Name";
    DataTableCell *number = columns.chart.dataTable.cell(3, 2, true);
    number->value = "3.5";
    number->valueType = "float";
    // cell() takes the column first, then the row. Rows 1 and 2 are filled, so the empty ones from
    // 3 to 999999 number 999997 and have to be written as one repeated row.
    columns.chart.dataTable.cell(1, 1000000, true);
    // A row this far out gets no cell even when creation is asked for, so the result can be null.
    QVERIFY(!columns.chart.dataTable.cell(1, 2000000000, true));
    OdfChartWriter writer(&columns.chart, nullptr);
    const Written written(writer);
    QVERIFY(written.result && written.wellFormed);
    QVERIFY(written.content.contains("\"local.B2:.B4\""));
    QVERIFY(written.content.contains("<table:table-header-rows><table:table-row><table:table-cell office:value-type=\"string\""));
    QVERIFY(written.content.contains("office:value=\"3.5\""));
    QVERIFY(written.content.contains("table:number-rows-repeated=\"999997\""));
}

void OdfChartWriterTest::axes()
{
    Columns columns;
    // The indexes used below follow this order: 0 is the category axis, 1 and 2 are the value
    // axes, 3 is the series axis. Four go in and three are expected.
    for (int kind : {Axis::Category, Axis::Value, Axis::Value, Axis::Series})
        columns.chart.axes.push_back(std::make_unique<Axis>(kind));
    columns.chart.axes[1]->autoMaximum = false;
    columns.chart.axes[1]->maximum = 50;
    // This format must not lead to a data style, or the count below would be higher than 1.
    columns.chart.axes[1]->numberFormat = "General";
    columns.chart.axes[1]->title = "Euro";
    columns.chart.axes[2]->logarithmic = true;
    columns.chart.series[0]->numberFormat = "0.0%";
    columns.chart.series[1]->secondaryAxis = true;
    columns.chart.series[1]->chartClass = "line";
    OdfChartWriter writer(&columns.chart, nullptr);
    const Written written(writer);
    QCOMPARE(written.count("<chart:axis "), 3);
    QVERIFY(written.content.contains("chart:maximum=\"50\""));
    QCOMPARE(written.count("style:data-style-name"), 1); // of the series
    QCOMPARE(written.count("style:percentage-data-style-name"), 1);
    // The title has to be the first child of its axis, with nothing between the two tags.
    QVERIFY(QRegularExpression("<chart:axis [^>]*><chart:title [^>]*><text:p>Euro</text:p></chart:title>").match(written.content).hasMatch());
    QVERIFY(written.content.contains("chart:logarithmic=\"true\""));
    QVERIFY(written.content.contains("chart:class=\"chart:line\" chart:attached-axis=\"y2\""));

    // Writes the same chart anew at each call, so that a change made between two calls shows.
    const auto ticks = [&columns] {
        OdfChartWriter writer(&columns.chart, nullptr);
        return Written(writer).count("loext:major-origin");
    };
    columns.chart.hasPointsBetweenTicks = true;
    QCOMPARE(ticks(), 1);
    columns.chart.impl = std::make_unique<RadarImpl>();
    QCOMPARE(ticks(), 0); // the points of a star stand on its rays
}

// Each row pairs a change to the chart with a text that it has to bring into content.xml. The text
// must be missing from the unchanged chart, as looks() checks that first. Axis 0 is the category
// axis, 1 the value axis. Attributes expected together have to be given in the order in which they
// are written.
void OdfChartWriterTest::looks_data()
{
    using Change = std::function<void(Chart &)>;
    QTest::addColumn<Change>("change");
    QTest::addColumn<QString>("expected");

    const auto row = [](const char *name, const Change &change, const char *expected) {
        QTest::newRow(name) << change << QString(expected);
    };
    row("legend below", [](Chart &chart) { chart.legend = std::make_unique<Legend>(); chart.legend->position = "bottom"; }, "chart:legend-position=\"bottom\"");
    row("colour of the grid", [](Chart &chart) { chart.axes[1]->majorGridLines.color = QColor(0xD9D9D9); }, "svg:stroke-color=\"#d9d9d9\"");
    row("axis without a line", [](Chart &chart) { chart.axes[0]->axisLine.style = LineFormat::None; }, "draw:stroke=\"none\"");
    // The weight is a step and no width in points: 2 comes out as 3pt.
    row("thick axis", [](Chart &chart) { chart.axes[0]->axisLine.weight = 2; }, "svg:stroke-width=\"3pt\"");
    // Hiding the labels must not hide the axis itself, hence the visible attribute at the end.
    row("axis without labels", [](Chart &chart) { chart.axes[0]->labels = Axis::NoLabels; }, "chart:display-label=\"false\" chart:tick-mark-position=\"at-axis\" chart:visible=\"true\"");
    row("labels below all", [](Chart &chart) { chart.axes[0]->labels = Axis::LabelsAtStart; }, "chart:axis-label-position=\"outside-start\"");
    row("no tick marks", [](Chart &chart) { chart.axes[0]->tickMarks = Axis::NoTickMarks; }, "chart:tick-marks-major-outer=\"false\"");
    row("distance of columns", [](Chart &chart) { chart.gapWidth = 219; chart.overlap = -27; }, "chart:gap-width=\"219\" chart:overlap=\"-27\"");
    // clang-format off
    row("font of the title", [](Chart &chart) { chart.titleFont = {"Serif", 14, 1, 1, 1, Qt::red}; },
        "fo:color=\"#ff0000\" fo:font-family=\"Serif\" fo:font-size=\"14pt\" fo:font-style=\"italic\" fo:font-weight=\"bold\"");
    // clang-format on
    row("curves", [](Chart &chart) { chart.series[0]->isSmooth = chart.series[1]->isSmooth = true; }, "chart:interpolation=\"cubic-spline\"");
    row("turned labels", [](Chart &chart) { chart.axes[0]->font.angle = 90; }, "style:rotation-angle=\"90\"");
    row("axis of dates", [](Chart &chart) { chart.axes[0]->mayBeDates = true; }, "<chartooo:date-scale/>");
    row("frame", [](Chart &chart) { chart.border.setColor(Qt::green); }, "svg:stroke-color=\"#00ff00\"");
    // The first of the two series becomes a scatter one, yet has to be written last, so that the
    // wall follows it at once.
    row("bars before other series", [](Chart &chart) { chart.series.front()->chartClass = "scatter"; }, "chart:class=\"chart:scatter\"/><chart:wall");
    row("deep bars stand upright", [](Chart &chart) { chart.is3d = true; }, "chart:right-angled-axes=\"true\"");
    row("deep charts are lit", [](Chart &chart) { chart.is3d = true; }, "dr3d:lighting-mode=\"true\"");
    row("first ring inside", [](Chart &chart) { chart.impl = std::make_unique<RingImpl>(); }, "chart:reverse-direction=\"false\"");
    row("radar runs clockwise", [](Chart &chart) { chart.impl = std::make_unique<RadarImpl>(); }, "chart:reverse-direction=\"true\"");
    row("only cells that are seen", [](Chart &chart) { chart.showsHiddenCells = false; }, "chart:include-hidden-cells=\"false\"");
}

void OdfChartWriterTest::looks()
{
    QFETCH(std::function<void(Chart &)>, change);
    QFETCH(QString, expected);
    // Starts from fresh Columns at each call, so that no change is carried over from one run to
    // the other.
    const auto written = [](const std::function<void(Chart &)> &change) {
        Columns columns;
        for (const int kind : {Axis::Category, Axis::Value})
            columns.chart.axes.push_back(std::make_unique<Axis>(kind));
        columns.chart.axes[1]->majorGridLines.style = 0;
        change(columns.chart);
        OdfChartWriter writer(&columns.chart, nullptr);
        return Written(writer).content;
    };
    // Without this check, a row whose text is there anyway would pass without testing its change.
    QVERIFY(!written([](Chart &) { }).contains(expected));
    const QString content = written(change);
    QVERIFY2(content.contains(expected), qPrintable(content));
}

// When isFilled is false, the colour decides: a valid one means that the wall was emptied, an
// invalid one that it is automatic and gets the grey. A missing format differs from an automatic
// one and stays unfilled.
void OdfChartWriterTest::wallsOfASheet_data()
{
    QTest::addColumn<bool>("hasFormat");
    QTest::addColumn<bool>("isFilled");
    QTest::addColumn<QColor>("color");
    QTest::addColumn<QString>("wall");
    QTest::newRow("without a format nothing") << false << false << QColor() << "draw:fill=\"none\"";
    QTest::newRow("emptied") << true << false << QColor(Qt::white) << "draw:fill=\"none\"";
    QTest::newRow("automatic") << true << false << QColor() << "draw:fill-color=\"#c0c0c0\"";
    QTest::newRow("coloured") << true << true << QColor(0x99CCFF) << "draw:fill-color=\"#99ccff\"";
}

void OdfChartWriterTest::wallsOfASheet()
{
    QFETCH(bool, hasFormat);
    QFETCH(bool, isFilled);
    QFETCH(QColor, color);
    QFETCH(QString, wall);
    Columns columns;
    columns.chart.plotArea = std::make_unique<PlotArea>();
    if (hasFormat)
        columns.chart.plotArea->areaFormat = AreaFormat{color, QColor(), isFilled};
    OdfChartWriter writer(&columns.chart, nullptr);
    writer.setPalette({Qt::green});
    QVERIFY(Written(writer).content.contains(wall));
}

/// Files have the first, highest, lowest and last ones in this order, and perhaps volumes before them.
void OdfChartWriterTest::pricesOfStocks()
{
    // Builds five series from columns B to F. With a kind for the others, B keeps the chart's own
    // kind and stands for the volumes; without one, B is dropped and the four prices C to F
    // remain.
    const auto written = [](std::unique_ptr<ChartImpl> kind, const QByteArray &kindOfOthers) {
        Chart chart;
        chart.impl = std::move(kind);
        for (const char *column : {"B", "C", "D", "E", "F"}) {
            chart.series.push_back(std::make_unique<Series>());
            chart.series.back()->valuesRange = QString("Sheet1!$%1$2:$%1$4").arg(column);
            if (chart.series.size() > 1)
                chart.series.back()->chartClass = kindOfOthers;
        }
        if (kindOfOthers.isEmpty())
            chart.series.erase(chart.series.begin());
        OdfChartWriter writer(&chart, nullptr);
        return Written(writer).content;
    };
    for (const QString &content : {written(std::make_unique<StockImpl>(), ""), written(std::make_unique<BarImpl>(), "stock")}) {
        QString columns;
        static const QRegularExpression values("values-cell-range-address=\"local\\.([A-Z])");
        for (auto found = values.globalMatch(content); found.hasNext();)
            columns += found.next().captured(1);
        // The lowest price has to come before the highest: C, D, E, F turn into C, E, D, F. The
        // volumes of B may precede them, hence endsWith().
        QVERIFY2(columns.endsWith("CEDF"), qPrintable(columns));
        QVERIFY(content.contains("chart:japanese-candle-stick=\"true\""));
        QVERIFY(QRegularExpression("<chart:chart [^>]*chart:class=\"chart:stock\"").match(content).hasMatch());
        // Four letters are prices, so CEDF leaves 0 bars and BCEDF leaves 1.
        QCOMPARE(content.count("chart:class=\"chart:bar\""), columns.size() - 4);
    }
}

void OdfChartWriterTest::pieColorsAndExplosions()
{
    Chart chart;
    chart.impl = std::make_unique<PieImpl>(90);
    auto series = std::make_unique<Series>();
    series->valuesRange = "Sheet1!$B$2:$B$4";
    // There are three values but two data points; the third slice needs an element as well, so
    // three are counted below.
    series->yValueCount = 3;
    for (int i = 0; i < 2; ++i)
        series->dataPoints.push_back(std::make_unique<DataPoint>());
    series->dataPoints[0]->areaFormat = AreaFormat{Qt::red, Qt::white, true};
    series->dataPoints[1]->explosion = 25;
    chart.series.push_back(std::move(series));
    OdfChartWriter writer(&chart, nullptr);
    writer.setPalette({Qt::green});
    const Written written(writer);
    QCOMPARE(written.count("<chart:data-point "), 3);
    QVERIFY(written.content.contains("#ff0000"));
    QVERIFY(written.content.contains("chart:pie-offset=\"25\""));
    // The 90 given to PieImpl comes out as 0: the angle is converted, not copied.
    QVERIFY(written.content.contains("chart:angle-offset=\"0\""));
}

void OdfChartWriterTest::themeColors()
{
    REVAZIV::DrawingMLTheme theme;
    theme.colorScheme.insert("accent1", QSharedPointer<Accent>::create(QColor(0x4F81BD)));
    theme.colorScheme.insert("accent2", QSharedPointer<Accent>::create(QColor(0xC0504D)));
    Columns columns;
    // The second series brings a fill of its own, which has to win over accent2; the first has
    // none and takes accent1.
    columns.chart.series[1]->shapeProperties.emplace();
    columns.chart.series[1]->shapeProperties->area.setColor(QColor(0x123456));
    columns.chart.fillGradient.emplace();
    // The 50 in the second stop lightens blue half way to white, hence the 7f in red and green of
    // the end colour. The direction of 90 degrees below comes out as 0deg.
    columns.chart.fillGradient->stops = {{0, 0, 0, Qt::red, QString()}, {100, 50, 0, Qt::blue, QString()}};
    columns.chart.fillGradient->direction.setAngle(90);
    OdfChartWriter writer(&columns.chart, &theme);
    const Written written(writer);
    QVERIFY(written.content.contains("#4f81bd"));
    QVERIFY(!written.content.contains("#c0504d")); // the series has a colour of its own
    QVERIFY(written.content.contains("#123456"));
    QVERIFY(written.styles.contains("draw:end-color=\"#7f7ffe\"") && written.styles.contains("draw:angle=\"0deg\""));
}

/// The greys of the first style, and what lies behind the bars of the 35th, which have the first accent.
void OdfChartWriterTest::stylesOfOffice()
{
    REVAZIV::DrawingMLTheme theme;
    theme.colorScheme.insert("dk1", QSharedPointer<Accent>::create(QColor(Qt::black)));
    theme.colorScheme.insert("accent1", QSharedPointer<Accent>::create(QColor(0x0000FF)));
    // Style 35 lightens accent1 by four fifths: 0.8 * 255 = 204 = 0xcc in red and green, while
    // blue stays at 0xff. The grey of style 1 is derived from the black of dk1.
    for (const auto &[style, color] : {std::pair(1, "#5f5f5f"), std::pair(35, "#ccccff")}) {
        Columns columns;
        columns.chart.style = style;
        OdfChartWriter writer(&columns.chart, &theme);
        const Written written(writer);
        QVERIFY2(written.content.contains(color), qPrintable(written.content));
    }
}

void OdfChartWriterTest::nothingToWrite()
{
    // With neither series nor impl, writeObject() has to refuse, and the manifest must not name a
    // folder that was not written.
    Chart chart;
    OdfChartWriter writer(&chart, nullptr);
    const Written written(writer);
    QVERIFY(!written.result);
    QVERIFY(!written.manifestText.contains("Chart1"));
}

QTEST_MAIN(OdfChartWriterTest)
#include "OdfChartWriterTest.moc"
