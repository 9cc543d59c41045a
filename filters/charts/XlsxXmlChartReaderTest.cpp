// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDrawing.h"

#include <QtTest>

using namespace TestDrawing;

// Builds small word-processing packages around a single chart part, converts them and checks the
// chart object that comes out. The text helpers compose the chart's XML, convertChart() wraps it
// in a package and runs the conversion, and the slots then look into the resulting files by path.
// Most expectations concern content.xml of the object, while gradients, hatches and pictures are
// looked up by their definitions in styles.xml. The slots share no state: each converts packages
// of its own, so they may run in any order or alone.
class XlsxXmlChartReaderTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void barChart();
    // Qt Test calls a slot whose name ends in _data before its namesake and then runs the namesake
    // once for each row. The two names have to change together.
    void formattedValues_data();
    void formattedValues();
    void titles_data();
    void titles();
    void themeOfItsOwn();
    void formats();
    void symbols();
    void labels();
    void axisOfDates();
    void shadedStyles();
    void curves();
    void sliceThatStandsOut();
    void placeOfTheLegend();
    void placeOfThePlot();
    void secondScale();
    void picturesBehindCharts();
    void damagedPart();
};

namespace
{
// Takes what stands inside c:chart, not a whole part. Entries of more are further parts by path,
// such as the relationships of the chart or a theme; one called charts/chart1.xml would be
// replaced by the chart built here.
Result convertChart(const QByteArray &chart, const QMap<QString, QByteArray> &more = {})
{
    // This rId1 is looked up among the relationships of the document. The rId1 in some tests below
    // belongs to the chart part and leads elsewhere.
    const QByteArray graphic = "<a:graphic><a:graphicData><c:chart r:id=\"rId1\"/></a:graphicData></a:graphic>";
    QMap<QString, QByteArray> parts = more;
    parts.insert("charts/chart1.xml", "<c:chartSpace><c:chart>" + chart + "</c:chart></c:chartSpace>");
    return convert(Package{graphic, "w:document", parts});
}

// Writes a reference with its cached values, where kind is "str" or "num". The formula names row
// 2000000000, which no sheet has, so what a test finds can only come from the cache.
QByteArray cache(const QByteArray &kind, const QStringList &values, const QByteArray &format = "General")
{
    QByteArray points;
    for (int i = 0; i < values.size(); ++i) {
        // An empty value gets no c:pt but still counts in c:ptCount, which is how a part stores an
        // empty cell. {"1", "", "3"} gives points 0 and 2 with a count of 3.
        if (!values[i].isEmpty())
            points += "<c:pt idx=\"" + QByteArray::number(i) + "\"><c:v>" + values[i].toHtmlEscaped().toUtf8() + "</c:v></c:pt>";
    }
    return "<c:" + kind + "Ref><c:f>Sheet1!$A$2000000000</c:f><c:" + kind + "Cache><c:formatCode>" + format + "</c:formatCode><c:ptCount val=\""
        + QByteArray::number(values.size()) + "\"/>" + points + "</c:" + kind + "Cache></c:" + kind + "Ref>";
}

// The categories are three whatever the number of values, so the chart's table has three rows
// below its heading even for a series of one value. What is passed as more goes between name and
// categories.
QByteArray series(const QByteArray &name, const QStringList &values, const QByteArray &more = "")
{
    return "<c:ser><c:tx>" + cache("str", {name}) + "</c:tx>" + more + "<c:cat>" + cache("num", {"40179", "40210", "40238"}, "mmm yy") + "</c:cat><c:val>"
        + cache("num", values) + "</c:val></c:ser>";
}

// Gives the texts of a table row, counted through the document from 0, the row of the series
// names. A row that does not exist gives an empty list, so the comparison fails instead of
// crashing.
QStringList row(const QDomDocument &chart, int number)
{
    QStringList cells;
    const QDomNodeList all = chart.elementsByTagName("table:table-row").at(number).childNodes();
    for (int i = 0; i < all.size(); ++i)
        cells << all.at(i).toElement().text();
    return cells;
}
}

// Follows one chart from the table of its values to the look of its axes. Only the first series
// has a colour of its own, and the labels are given for the whole chart type, not for a series.
void XlsxXmlChartReaderTest::barChart()
{
    const QByteArray red = "<c:spPr><a:solidFill><a:srgbClr val=\"FF0000\"/></a:solidFill></c:spPr>";
    // clang-format off
    const Result result = convertChart("<c:plotArea><c:barChart><c:barDir val=\"bar\"/>" + series("North", {"1", "", "3"}, red)
                                       + series("South & \"Co\"", {"4", "5", "6"}) + "<c:dLbls><c:dLblPos val=\"inEnd\"/><c:showVal val=\"1\"/></c:dLbls></c:barChart>"
                                       "<c:catAx><c:scaling><c:orientation val=\"maxMin\"/></c:scaling><c:txPr><a:bodyPr rot=\"-5400000\"/></c:txPr></c:catAx><c:valAx><c:minorGridlines/><c:tickLblPos val=\"low\"/><c:crosses val=\"max\"/><c:crossBetween val=\"between\"/><c:majorUnit val=\"2\"/></c:valAx></c:plotArea><c:legend/>");
    // clang-format on
    QCOMPARE(result.error, QString());
    // The reference starts with "./", which the paths of the files do not have.
    const QString object = result.first("draw:object").attribute("xlink:href").mid(2);
    QDomDocument chart;
    QVERIFY(chart.setContent(result.files.value(object + "/content.xml")));
    QCOMPARE(chart.elementsByTagName("chart:chart").at(0).toElement().attribute("chart:class"), QString("chart:bar"));

    // An empty cell leaves its row, not its series.
    QCOMPARE(row(chart, 0), QStringList({"", "North", "South & \"Co\""}));
    // 40179 is the serial number of 1 January 2010; the format "mmm yy" of the cache turns it into
    // this text. With an axis of dates the number itself stays, see axisOfDates().
    QCOMPARE(row(chart, 1), QStringList({"Jan 10", "1", "4"}));
    QCOMPARE(row(chart, 2), QStringList({"Feb 10", "", "5"}));
    QCOMPARE(row(chart, 3), QStringList({"Mar 10", "3", "6"}));
    const QDomElement first = chart.elementsByTagName("chart:series").at(0).toElement();
    // The range covers all three rows, the empty one too. Were it shortened to the filled cells,
    // later values would move to the wrong categories.
    QCOMPARE(first.attribute("chart:values-cell-range-address"), QString("local.B2:.B4"));
    QCOMPARE(first.attribute("chart:label-cell-address"), QString("local.B1"));
    const QString text = chart.toString();
    QVERIFY(text.contains("draw:fill-color=\"#ff0000\""));
    QVERIFY(text.contains("chart:data-label-number=\"value\""));
    QVERIFY(text.contains("chart:label-position=\"inside\""));
    QVERIFY(text.contains("chart:class=\"minor\""));
    QVERIFY(text.contains("chart:reverse-direction=\"true\""));
    // From c:crossBetween "between": the value axis crosses half a category away from the first
    // one, so that the bars have room.
    QVERIFY(text.contains("loext:major-origin=\"0.5\""));
    QVERIFY(text.contains("chart:axis-label-position=\"outside-start\""));
    QVERIFY(text.contains("chart:axis-position=\"end\""));
    QVERIFY(text.contains("chart:interval-major=\"2\""));
    // DrawingML counts angles in 60000ths of a degree, clockwise, and ODF counter-clockwise:
    // -5400000 / 60000 = -90 becomes 90.
    QVERIFY(text.contains("style:rotation-angle=\"90\""));
}

void XlsxXmlChartReaderTest::formattedValues_data()
{
    QTest::addColumn<QByteArray>("format");
    // The wrapping in QByteArray is needed: Qt Test stores a bare literal as a QString, which does
    // not fit the type of the column.
    QTest::newRow("percentages") << QByteArray("0%");
    QTest::newRow("times") << QByteArray("h:mm");
    QTest::newRow("dates") << QByteArray("dd/mm/yyyy");
}

/// Readers draw numbers, not texts.
void XlsxXmlChartReaderTest::formattedValues()
{
    QFETCH(QByteArray, format);
    // The same cache serves as x and y, hence the count of 2 below. "#N/A" must not become a
    // number: as a float it would raise the count of value types to 4.
    const QByteArray values = cache("num", {"0.5", "#N/A"}, format);
    const Result result = convertChart("<c:plotArea><c:scatterChart><c:ser><c:xVal>" + values + "</c:xVal><c:yVal>" + values + "</c:yVal></c:ser></c:scatterChart></c:plotArea>");
    const QByteArray chart = result.files.value("Chart1/content.xml");
    QVERIFY2(chart.count("office:value=\"0.5\"") == 2 && chart.count("office:value-type=\"float\"") == 2, chart.constData());
}

// What precedes the plot area and the series in it decide on the title together: text of its own
// first, then the name of an only series, then a placeholder.
void XlsxXmlChartReaderTest::titles_data()
{
    QTest::addColumn<QByteArray>("before");
    QTest::addColumn<QByteArray>("series");
    QTest::addColumn<QString>("title");

    const QByteArray one = series("Revenue", {"1"}), two = one + series("Cost", {"2"}), wanted = "<c:autoTitleDeleted val=\"0\"/>";
    const QByteArray runs = "<c:title><c:tx><c:rich><a:p><a:r><a:t>Sales </a:t></a:r><a:r><a:t>2010</a:t></a:r></a:p></c:rich></c:tx></c:title>";
    QTest::newRow("all runs") << runs << one << "Sales 2010";
    QTest::newRow("from a cell") << "<c:title><c:tx>" + cache("str", {"Cell"}) + "</c:tx></c:title>" << one << "Cell";
    QTest::newRow("name of the only series") << wanted << one << "Revenue";
    QTest::newRow("none for several series") << wanted << two << "";
    // Two series leave no single name to take over, but the title element is there, so the
    // placeholder appears. Without that element the row above expects nothing.
    QTest::newRow("title without text") << "<c:title/>" + wanted << two << "Chart Title";
    // Leaving out c:autoTitleDeleted counts as deleted, so even an only series does not lend its
    // name.
    QTest::newRow("not wanted") << QByteArray() << one << "";
}

void XlsxXmlChartReaderTest::titles()
{
    QFETCH(QByteArray, before);
    // This hides the helper series() for the rest of the method.
    QFETCH(QByteArray, series);
    QFETCH(QString, title);
    const Result result = convertChart(before + "<c:plotArea><c:lineChart>" + series + "</c:lineChart></c:plotArea>");
    QDomDocument chart;
    QVERIFY(chart.setContent(result.files.value("Chart1/content.xml")));
    // An absent title element reads as empty text too, so the rows that expect "" pass with no
    // title or with an empty one.
    QCOMPARE(chart.elementsByTagName("chart:title").at(0).toElement().text(), title);
}

// The chart part has a relationship to a theme override, whose colours apply to this chart. The
// series has no fill of its own, so its colour must come from there.
void XlsxXmlChartReaderTest::themeOfItsOwn()
{
    const QByteArray relationships = "<Relationships xmlns=\"http://schemas.openxmlformats.org/package/2006/relationships\">"
                                     "<Relationship Id=\"rId1\" Type=\"x/themeOverride\" Target=\"../colors.xml\"/></Relationships>";
    const QByteArray theme = "<a:themeOverride xmlns:a=\"http://schemas.openxmlformats.org/drawingml/2006/main\"><a:clrScheme>"
                             "<a:accent3><a:srgbClr val=\"123456\"/></a:accent3></a:clrScheme></a:themeOverride>";
    // c:idx counts from 0, so 2 picks the third accent, the only colour that the override defines.
    const Result result = convertChart("<c:plotArea><c:barChart>" + series("North", {"1"}, "<c:idx val=\"2\"/>") + "</c:barChart></c:plotArea>",
                                       {{"charts/_rels/chart1.xml.rels", relationships}, {"colors.xml", theme}});
    QCOMPARE(result.error, QString());
    QVERIFY(result.files.value("Chart1/content.xml").contains("draw:fill-color=\"#123456\""));
}

void XlsxXmlChartReaderTest::formats()
{
    const QByteArray grey = "<c:spPr><a:ln><a:solidFill><a:srgbClr val=\"D9D9D9\"/></a:solidFill></a:ln></c:spPr>";
    // The size is in hundredths of a point: 900 is 9pt. The title has this font but no text, so
    // the name of the only series is what gets written with it.
    const QByteArray font = "<c:txPr><a:p><a:pPr><a:defRPr sz=\"900\" b=\"0\"/></a:pPr></a:p></c:txPr>";
    const Result result = convertChart("<c:title>" + font + "</c:title><c:autoTitleDeleted val=\"0\"/><c:plotArea><c:barChart>" + series("North", {"1"})
                                       + "<c:gapWidth val=\"219\"/></c:barChart><c:valAx><c:majorGridlines>" + grey
                                       + "</c:majorGridlines><c:majorTickMark val=\"none\"/></c:valAx></c:plotArea><c:legend><c:legendPos val=\"b\"/></c:legend>");
    const QByteArray chart = result.files.value("Chart1/content.xml");
    for (const char *expected : {"#d9d9d9", "fo:font-size=\"9pt\"", "chart:gap-width=\"219\"", "chart:tick-marks-major-outer=\"false\"",
                                 "chart:legend-position=\"bottom\""})
        QVERIFY2(chart.contains(expected), expected);
    // b="0" has to switch bold off, not merely be left unhandled: a title that is bold by default
    // would show up here.
    QVERIFY(!chart.contains("bold"));
}

// A line chart whose line is not drawn and whose symbols are filled. The red stands only in the
// c:spPr of the marker, so finding it shows that the fill of the symbol was not lost behind the
// format of the line.
void XlsxXmlChartReaderTest::symbols()
{
    const QByteArray look = "<c:spPr><a:ln><a:noFill/></a:ln></c:spPr><c:marker><c:symbol val=\"circle\"/><c:size val=\"12\"/><c:spPr><a:solidFill><a:srgbClr val=\"FF0000\"/>"
                            "</a:solidFill></c:spPr></c:marker>";
    const Result result = convertChart("<c:plotArea><c:lineChart>" + series("A", {"1", "2"}, look) + "</c:lineChart></c:plotArea>");
    const QString chart = QString::fromUtf8(result.files.value("Chart1/content.xml"));
    QVERIFY(chart.contains("chart:symbol-name=\"circle\""));
    QVERIFY(chart.contains("chart:symbol-width=\"12pt\""));
    QVERIFY(chart.contains("draw:fill-color=\"#ff0000\""));
}

// Three levels meet here: the labels of the series, point 1 with a choice of its own, and point 2
// with typed text. Point 0 has none and follows the series.
void XlsxXmlChartReaderTest::labels()
{
    const QByteArray own = "<c:dLbls><c:dLbl><c:idx val=\"1\"/><c:showVal val=\"1\"/></c:dLbl><c:dLbl><c:idx val=\"2\"/><c:tx><c:rich><a:p><a:r><a:t>Record</a:t></a:r></a:p></c:rich></c:tx></c:dLbl><c:showSerName val=\"1\"/><c:showCatName val=\"1\"/><c:showLegendKey val=\"1\"/>"
                           "<c:separator>\n</c:separator></c:dLbls>";
    const Result result = convertChart("<c:plotArea><c:barChart>" + series("A", {"1", "2", "3"}, own) + "</c:barChart></c:plotArea>");
    QDomDocument chart;
    QVERIFY(chart.setContent(result.files.value("Chart1/content.xml")));
    // Finds the chart properties of the style that the element with this tag and number refers to.
    const auto look = [&](const char *tag, int number) {
        const QString style = chart.elementsByTagName(tag).at(number).toElement().attribute("chart:style-name");
        const QDomNodeList styles = chart.elementsByTagName("style:style");
        for (int i = 0; i < styles.size(); ++i) {
            // Without the check for an empty name, an element that has no style would match the
            // first style that has no name.
            if (!style.isEmpty() && styles.at(i).toElement().attribute("style:name") == style)
                return styles.at(i).firstChildElement("style:chart-properties");
        }
        return QDomElement();
    };
    const QDomElement all = look("chart:series", 0);
    for (const char *part : {"chart:data-label-series", "chart:data-label-text", "chart:data-label-symbol"})
        QCOMPARE(all.attribute(part), QString("true"));
    QVERIFY(!all.firstChildElement("chart:label-separator").firstChildElement("text:p").firstChildElement("text:line-break").isNull());
    // A missing attribute and a missing style both read as an empty string, so this only demands
    // that point 0 does not state a choice of its own.
    QCOMPARE(look("chart:data-point", 0).attribute("chart:data-label-number"), QString()); // as the others
    QCOMPARE(look("chart:data-point", 1).attribute("chart:data-label-number"), QString("value"));
    // Point 1 asks for the value alone. As a style inherits what it does not mention, the series
    // name has to be switched off explicitly.
    QCOMPARE(look("chart:data-point", 1).attribute("chart:data-label-series"), QString("false"));
    // The first chart:data-label in the document belongs to point 2, so point 1, which has no
    // typed text, must not write one.
    QCOMPARE(chart.elementsByTagName("chart:data-label").at(0).toElement().text(), QString("Record"));
}

// The same series as elsewhere, but on a c:dateAx: the categories have to stay serial numbers for
// the axis to place them in time.
void XlsxXmlChartReaderTest::axisOfDates()
{
    const Result result = convertChart("<c:plotArea><c:lineChart>" + series("A", {"1", "2", "3"}) + "</c:lineChart><c:dateAx><c:numFmt formatCode=\"mmm yy\"/></c:dateAx>"
                                                                                                    "<c:valAx><c:minorTickMark val=\"out\"/></c:valAx></c:plotArea>");
    QDomDocument chart;
    QVERIFY(chart.setContent(result.files.value("Chart1/content.xml")));
    QCOMPARE(row(chart, 1), QStringList({"40179", "1"}));
    QCOMPARE(chart.elementsByTagName("chart:axis").at(0).toElement().attribute("chartooo:axis-type"), QString("date"));
    QVERIFY(chart.toString().contains("chart:tick-marks-minor-outer=\"true\""));
}

// Covers fills that need a named definition in styles.xml: a gradient from the theme, a gradient
// of the series itself and a hatch.
void XlsxXmlChartReaderTest::shadedStyles()
{
    const QByteArray relationships = "<Relationships><Relationship Id=\"rId1\" Type=\"x/themeOverride\" Target=\"../colors.xml\"/></Relationships>";
    // phClr stands for the colour that the style is applied with. Here that is accent1, as the
    // series has index 0.
    const QByteArray plain = "<a:solidFill><a:schemeClr val=\"phClr\"/></a:solidFill>";
    const QByteArray theme = "<a:themeOverride xmlns:a=\"http://schemas.openxmlformats.org/drawingml/2006/main\"><a:clrScheme><a:accent1><a:srgbClr val=\"123456\"/></a:accent1></a:clrScheme>"
                             "<a:fmtScheme><a:fillStyleLst>"
        + plain + plain + "<a:gradFill><a:gsLst><a:gs pos=\"0\"><a:schemeClr val=\"phClr\"/></a:gs><a:gs pos=\"100000\"><a:srgbClr val=\"FFFFFF\"/>"
                          "</a:gs></a:gsLst></a:gradFill></a:fillStyleLst></a:fmtScheme></a:themeOverride>";
    const auto stylesOf = [&](const QByteArray &number) {
        // c:style belongs beside c:chart, not inside. The text therefore closes the element that
        // convertChart() opened and opens another, empty one for its closing tag.
        const QByteArray chart = "<c:plotArea><c:barChart>" + series("A", {"1"}, "<c:idx val=\"0\"/>") + "</c:barChart></c:plotArea></c:chart><c:style val=\"" + number + "\"/><c:chart>";
        return convertChart(chart, {{"charts/_rels/chart1.xml.rels", relationships}, {"colors.xml", theme}}).files.value("Chart1/styles.xml");
    };
    // The third fill of the list is the gradient, and its phClr must have become 123456. Number 10
    // uses the same theme but must end up with a plain fill.
    QVERIFY(stylesOf("18").contains("draw:start-color=\"#123456\""));
    QVERIFY(!stylesOf("10").contains("draw:gradient"));
    const QByteArray own = "<c:spPr><a:gradFill><a:gsLst><a:gs pos=\"0\"><a:srgbClr val=\"00FF00\"/></a:gs><a:gs pos=\"100000\"><a:srgbClr val=\"0000FF\"/></a:gs></a:gsLst></a:gradFill></c:spPr>";
    QVERIFY(convertChart("<c:plotArea><c:barChart>" + series("A", {"1"}, own) + "</c:barChart></c:plotArea>").files.value("Chart1/styles.xml").contains("draw:end-color=\"#0000ff\""));

    // The width of 12700 EMU is 1pt. A dash is four line widths long, hence the 4pt below.
    const QByteArray hatched = "<c:spPr><a:pattFill prst=\"upDiag\"/><a:ln w=\"12700\"><a:solidFill><a:srgbClr val=\"000000\"/></a:solidFill><a:prstDash val=\"dash\"/></a:ln></c:spPr>";
    const QByteArray styles = convertChart("<c:plotArea><c:barChart>" + series("A", {"1"}, hatched) + "</c:barChart></c:plotArea>").files.value("Chart1/styles.xml");
    QVERIFY(styles.contains("<draw:hatch ") && styles.contains("draw:dots1-length=\"4pt\""));
}

void XlsxXmlChartReaderTest::curves()
{
    const QByteArray curve = series("A", {"1", "2", "3"}, "<c:smooth val=\"1\"/>"), straight = series("B", {"1", "2", "3"}, "<c:smooth val=\"0\"/>");
    const auto curvesIn = [](const QByteArray &series) { // of the chart and of series
        return convertChart("<c:plotArea><c:lineChart>" + series + "</c:lineChart></c:plotArea>").files.value("Chart1/content.xml").count("chart:interpolation=\"cubic-spline\"");
    };
    // Counts for the chart and its series: with every series smoothed there are two entries, with
    // a straight one beside it only one, since smoothing no longer holds for the whole chart.
    QCOMPARE(curvesIn(curve), 2);
    QCOMPARE(curvesIn(curve + straight), 1);
    QCOMPARE(curvesIn(straight), 0);
}

// Points count from 0, so index 1 is the second slice. ODF gives data points by their order, so
// the slices around it need elements too, though without an offset.
void XlsxXmlChartReaderTest::sliceThatStandsOut()
{
    const QByteArray second = "<c:dPt><c:idx val=\"1\"/><c:explosion val=\"20\"/></c:dPt>";
    const Result result = convertChart("<c:plotArea><c:pieChart>" + series("A", {"1", "2", "3"}, second) + "</c:pieChart></c:plotArea>");
    QDomDocument chart;
    QVERIFY(chart.setContent(result.files.value("Chart1/content.xml")));
    // From the name of a style to its offset; a style without one is kept with an empty string.
    QHash<QString, QString> offsets;
    const QDomNodeList styles = chart.elementsByTagName("style:style");
    for (int i = 0; i < styles.size(); ++i) {
        const QDomElement properties = styles.at(i).firstChildElement("style:chart-properties");
        offsets.insert(styles.at(i).toElement().attribute("style:name"), properties.attribute("chart:pie-offset"));
    }
    QStringList slices;
    const QDomNodeList points = chart.elementsByTagName("chart:data-point");
    for (int i = 0; i < points.size(); ++i)
        slices << offsets.value(points.at(i).toElement().attribute("chart:style-name"));
    QCOMPARE(slices, QStringList({"", "20", ""}));
}

// Positions are fractions of the chart's size. 0.5 becomes 50pt, so the chart is 100pt wide here.
void XlsxXmlChartReaderTest::placeOfTheLegend()
{
    const auto chart = [](const QByteArray &mode) {
        return convertChart("<c:plotArea><c:pieChart>" + series("A", {"1"}) + "</c:pieChart></c:plotArea><c:legend><c:layout><c:manualLayout><c:xMode val=\""
                            + mode + "\"/><c:yMode val=\"edge\"/><c:x val=\"0.5\"/><c:y val=\"0\"/></c:manualLayout></c:layout></c:legend>")
            .files.value("Chart1/content.xml");
    };
    QVERIFY(chart("edge").contains("chart:legend-position=\"end\" svg:x=\"50pt\" svg:y=\"0pt\""));
    // "factor" means a shift from the default place, not a position. Written as a position it
    // would put the legend somewhere else, so no coordinates are expected.
    QVERIFY(!chart("factor").contains("svg:x"));
}

// "inner" means the plot without its axis labels, which ODF keeps apart in
// chartooo:coordinate-region.
void XlsxXmlChartReaderTest::placeOfThePlot()
{
    const QByteArray layout = "<c:layout><c:manualLayout><c:layoutTarget val=\"inner\"/><c:xMode val=\"edge\"/><c:yMode val=\"edge\"/><c:x val=\"0.5\"/><c:y val=\"0.25\"/>"
                              "<c:w val=\"0.25\"/><c:h val=\"2\"/></c:manualLayout></c:layout>"; // too high
    const QByteArray chart = convertChart("<c:plotArea>" + layout + "<c:bar3DChart>" + series("A", {"1"}) + "</c:bar3DChart></c:plotArea>").files.value("Chart1/content.xml");
    // On 100pt by 100pt, a height of 2 would be 200pt. Starting at 25pt, only 75pt are left, and
    // the height is cut to that.
    const QByteArray place = "svg:x=\"50pt\" svg:y=\"25pt\" svg:width=\"25pt\" svg:height=\"75pt\"";
    QVERIFY2(chart.count(place) == 2 && chart.contains("<chartooo:coordinate-region"), chart.constData()); // with the labels and without
    QVERIFY(chart.contains("chart:auto-position=\"false\""));
}

// Series and axes find each other by the ids of the axes, which come after the series in the part.
// The second pair has its value axis before its category axis, so the order alone must not decide.
void XlsxXmlChartReaderTest::secondScale()
{
    const auto axis = [](const QByteArray &kind, const QByteArray &id) { return "<c:" + kind + "><c:axId val=\"" + id + "\"/></c:" + kind + ">"; };
    const Result result = convertChart("<c:plotArea><c:barChart>" + series("A", {"1000", "2000"}) + "<c:axId val=\"1\"/><c:axId val=\"2\"/></c:barChart><c:lineChart>"
                                       + series("B", {"0.1", "0.2"}) + "<c:axId val=\"3\"/><c:axId val=\"4\"/></c:lineChart>" + axis("catAx", "1")
                                       + axis("valAx", "2") + axis("valAx", "4") + axis("catAx", "3") + "</c:plotArea>");
    QDomDocument chart;
    QVERIFY(chart.setContent(result.files.value("Chart1/content.xml")));
    const QDomNodeList all = chart.elementsByTagName("chart:series");
    QCOMPARE(all.at(0).toElement().attribute("chart:attached-axis"), QString());
    // Axis 4 is the second value axis, so B goes to y2. A stays on the first, for which no
    // attribute is expected.
    QCOMPARE(all.at(1).toElement().attribute("chart:attached-axis"), QString("y2"));
}

// The object is a document of its own with paths relative to Chart1, so the picture must be in its
// folder, named by a fill in styles.xml, used in content.xml and listed in the manifest of the
// package.
void XlsxXmlChartReaderTest::picturesBehindCharts()
{
    const QByteArray relationships = "<Relationships><Relationship Id=\"rId1\" Type=\"t\" Target=\"../media/image7.png\"/></Relationships>";
    const Result result = convertChart("<c:plotArea><c:barChart>" + series("A", {"1", "2"}) + "</c:barChart><c:spPr><a:blipFill><a:blip r:embed=\"rId1\"/>"
                                                                                              "</a:blipFill></c:spPr></c:plotArea>",
                                       {{"charts/_rels/chart1.xml.rels", relationships}, {"media/image7.png", "a picture"}});
    QCOMPARE(result.files.value("Chart1/Pictures/image7.png"), QByteArray("a picture"));
    QVERIFY(result.files.value("Chart1/styles.xml").contains("xlink:href=\"Pictures/image7.png\""));
    QVERIFY(result.files.value("Chart1/content.xml").contains("draw:fill=\"bitmap\""));
    QVERIFY(result.files.value("META-INF/manifest.xml").contains("Chart1/Pictures/image7.png"));
}

void XlsxXmlChartReaderTest::damagedPart()
{
    // The elements stay open when c:chart closes, so the XML is not well-formed, and that has to
    // reach the caller as a status.
    QCOMPARE(convertChart("<c:plotArea><c:barChart>").status, int(VyFilter::StatusWrongElement));
    // The replacement hits the caches of the name and of the values, both with a count of 1; the
    // categories keep their 3.
    const QByteArray endless = series("a", {"1"}).replace("ptCount val=\"1\"", "ptCount val=\"2147483647\"");
    const Result full = convertChart("<c:plotArea><c:barChart>" + endless + "</c:barChart></c:plotArea>");
    // The table must end at row 1048576, the last row of a sheet. Following the count would mean
    // writing two thousand million rows.
    QVERIFY(full.files.value("Chart1/content.xml").contains("1048576\""));
    const Result withoutType = convertChart("<c:plotArea/>");
    // A part without a chart type is no failure: the rest of the document is still converted, only
    // without an object.
    QCOMPARE(withoutType.status, int(VyFilter::StatusOk));
    QVERIFY(withoutType.all("draw:object").isEmpty()); // nothing to point to
}

// The class with Q_OBJECT stands in a .cpp, so the output of moc is included after it.
QTEST_MAIN(XlsxXmlChartReaderTest)
#include "XlsxXmlChartReaderTest.moc"
