// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BindingStorage.h"
#include "Cell.h"
#include "CellStorage.h"
#include "ChartShape.h"
#include "OdfTestDocument.h"
#include "RowColumnFormat.h"
#include "RowFormatStorage.h"
#include "Style.h"
#include "Value.h"

#include <QBuffer>
#include <QPainter>
#include <QRandomGenerator>
#include <QtTest>
#include <VyChart.h>
#include <VyEmbeddedDocumentSaver.h>
#include <VyGenStyles.h>
#include <VyShape.h>
#include <VyShapePaintingContext.h>
#include <VyShapeSavingContext.h>
#include <VyUndoCommand.h>
#include <VyUndoStack.h>
#include <VyViewConverter.h>
#include <VyXmlWriter.h>

using namespace Orvanta::Abacon;

// Builds small workbooks with a chart in them, opens them as documents and checks what the chart
// paints, holds and saves. A test takes the file from write(), edits cells or the chart, and turns
// the shape into pixels with picture() or paintedIn() to compare before and after. After edits of
// cells, flushDamages() passes the changes on before the chart is looked at. The files have fixed
// names within m_files, so the next write() or save under the same name replaces what an earlier
// step left there.
class ChartShapeTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void untouchedChartStaysAsItWas();
    void barsFollowTheirCells();
    void hiddenCells();
    void categoriesOfTwoColumns();
    void numbersLookAsInTheirCells();
    void manyPointsStayUpToDate();
    void titlesOfAxesStandBesideTheirLabels();
    void labelsStayOutOfTheBars();
    void longLabelsBeginWithinTheChart();
    void pictureBehindTheBars();
    void slicesWithGradients();
    void stripedBars();
    void dottedLines();
    void chartsInGroupsAreCharts();
    void rangesMoveWithRows();
    void copiedSheetLeavesChartsAlone();
    void cellsThatAreGoneStayAway();
    void cellsComeBackToAChangedChart();
    void deadChartsLeaveNothing();
    void chartsElsewhereKeepTheirValues();
    void anyEditsAtRandom();
    void ownTableIsShownWithoutCells();
    void cellsOfChartsFromElsewhere();
    void otherCellsAreOneStep();
    // Qt Test calls this before the slot of the same name without _data, which then runs for each
    // row added here.
    void badChartsArePlainFrames_data();
    void badChartsArePlainFrames();

private:
    /// A workbook with 1, 2 and 4 in B2:B4, names beside and above them, and this chart.
    QString write(const QByteArray &chart, const QByteArray &frame = "svg:width='200pt' svg:height='200pt'", bool isGrouped = false) const;
    // value(0) gives null when the sheet has no shape, so a frame that was refused shows up as a
    // null pointer and not as a failed access.
    static VyShape *chartOf(const DocBase &doc) { return doc.map()->sheet(0)->shapes().value(0); }
    static QImage picture(VyShape *shape);
    static int paintedIn(const QColor &color, VyShape *shape);

    const OdfTestDocument m_files;
};

// Tests swap parts of this text, such as the style name red or the range up to $B$4, by
// QByteArray::replace(), which leaves the text alone when it finds nothing. A change of spelling
// here would therefore turn those tests into tests of the plain chart.
static const QByteArray series = "<chart:series chart:style-name='red' chart:values-cell-range-address='Sheet1.$B$2:Sheet1.$B$4'"
                                 " chart:label-cell-address='Sheet1.$B$1'/>";

// The style y fixes the axis at 0 to 10, so the height of a bar follows from its value alone: 4
// fills four tenths, whatever the other cells hold. The own table, if there is one, comes behind
// the plot area. Tests replace parts of this text too.
static QByteArray bars(const QByteArray &series, const QByteArray &table = QByteArray())
{
    return "<chart:chart chart:class='chart:bar'><chart:plot-area><chart:axis chart:dimension='x' chart:name='primary-x'/>"
           "<chart:axis chart:dimension='y' chart:name='primary-y' chart:style-name='y'/>"
        + series + "</chart:plot-area>" + table + "</chart:chart>";
}

// Puts the package together by hand, so that a test decides the exact bytes of the chart document.
// The styles for all tests are always written, and a chart picks from them by name. The result is
// the path of the same file each time.
QString ChartShapeTest::write(const QByteArray &chart, const QByteArray &frame, bool isGrouped) const
{
    const auto document = [](const QByteArray &styles, const QByteArray &body) {
        QByteArray namespaces;
        // Both documents get the whole set of declarations, so the chart text of a test can use
        // any of these prefixes without declaring them.
        for (const QString &uri : {VyXmlNS::office, VyXmlNS::table, VyXmlNS::text, VyXmlNS::style, VyXmlNS::draw, VyXmlNS::svg, VyXmlNS::fo, VyXmlNS::xlink, VyXmlNS::chart})
            namespaces += QByteArray(" xmlns:") + VyXmlNS::prefix(uri) + "='" + uri.toUtf8() + "'";
        return "<office:document-content" + namespaces + "><office:automatic-styles>" + styles + "</office:automatic-styles><office:body>" + body
            + "</office:body></office:document-content>";
    };
    // A row is a text in column A and a number in column B. The four calls below give 2020 in B1
    // as the name of the series, and a, b, c beside 1, 2, 4 in rows 2 to 4.
    const auto row = [](const char *name, const char *value) {
        return QByteArray("<table:table-row><table:table-cell office:value-type='string'><text:p>") + name
            + "</text:p></table:table-cell><table:table-cell office:value-type='float' office:value='" + value + "'/></table:table-row>";
    };
    const QString file = m_files.path("made.ods");
    const std::unique_ptr<VyStore> store(VyStore::createStore(file, VyStore::Write, VyOdf::mimeType(VyOdf::Spreadsheet)));
    // The link is relative to the package and has to match the folder under which the chart
    // document and the manifest entries are stored below.
    const QByteArray drawing = "<draw:frame svg:x='10pt' svg:y='10pt' " + frame + "><draw:object xlink:href='./Object 1'/></draw:frame>";
    // clang-format off
    store->addDataToFile(document({}, "<office:spreadsheet><table:table table:name='Sheet1'><table:shapes>"
                                          + (isGrouped ? "<draw:g>" + drawing + "</draw:g>" : drawing) + "</table:shapes>" + row("", "2020")
                                          + row("a", "1") + row("b", "2") + row("c", "4") + "</table:table></office:spreadsheet>"),
                         "content.xml");
    // clang-format on
    store->addDataToFile(document("<style:style style:name='red' style:family='chart'><style:graphic-properties draw:fill-color='#ff0000'/></style:style>"
                                  "<style:style style:name='y' style:family='chart'><style:chart-properties chart:minimum='0' chart:maximum='10'/></style:style>"
                                  "<style:style style:name='seen' style:family='chart'><style:chart-properties chart:include-hidden-cells='false'/></style:style>"
                                  "<style:style style:name='reversed' style:family='chart'><style:chart-properties chart:reverse-direction='true'/></style:style>"
                                  "<style:style style:name='green' style:family='chart'><style:text-properties fo:color='#00ff00'/></style:style>"
                                  "<style:style style:name='labelled' style:family='chart'><style:chart-properties chart:display-label='true'/></style:style>"
                                  "<style:style style:name='numbered' style:family='chart'><style:chart-properties chart:data-label-number='value'/></style:style>"
                                  "<style:style style:name='odd' style:family='chart'><style:chart-properties chart:minimum='1e308' chart:maximum='-1e308'"
                                  " chart:interval-major='1e-300' chart:logarithmic='true' chart:gap-width='-100' chart:overlap='1e99'/></style:style>"
                                  "<draw:gradient draw:name='g' draw:style='linear' draw:start-color='#00ff00' draw:end-color='#00ff00'/>"
                                  "<style:style style:name='gradients' style:family='chart'><style:graphic-properties draw:fill='gradient' draw:fill-color='#ff0000'/></style:style>"
                                  "<style:style style:name='greenish' style:family='chart'><style:graphic-properties draw:fill-gradient-name='g' draw:fill-color='#0000ff'/></style:style>"
                                  "<draw:stroke-dash draw:name='d' draw:style='rect' draw:dots1='1' draw:dots1-length='2pt' draw:distance='18pt'/><style:style style:name='dotted' style:family='chart'>"
                                  "<style:graphic-properties draw:stroke='dash' draw:stroke-dash='d' svg:stroke-color='#00ff00' svg:stroke-width='4pt'/></style:style>"
                                  "<style:style style:name='solid' style:family='chart'><style:graphic-properties draw:stroke='solid' svg:stroke-color='#00ff00' svg:stroke-width='4pt'/></style:style>"
                                  "<draw:hatch draw:name='h' draw:style='single' draw:color='#00ff00' draw:distance='4pt' draw:rotation='0'/><style:style style:name='striped' style:family='chart'>"
                                  "<style:graphic-properties draw:fill='hatch' draw:fill-hatch-name='h' draw:fill-hatch-solid='true' draw:fill-color='#0000ff'/></style:style>"
                                  "<style:style style:name='hollow' style:family='chart'><style:graphic-properties draw:fill='hatch' draw:fill-hatch-name='h' draw:fill-color='#0000ff'/></style:style>"
                                  "<draw:fill-image draw:name='blue' xlink:href='media/blue.png'/><style:style style:name='picture' style:family='chart'>"
                                  "<style:graphic-properties draw:fill='bitmap' draw:fill-image-name='blue' style:repeat='stretch'/></style:style>",
                                  "<office:chart>" + chart + "</office:chart>"),
                         "Object 1/content.xml");
    // A single pure colour stays the same when the picture is stretched, so its pixels can be
    // counted by exact comparison.
    QImage blue(3, 3, QImage::Format_RGB32);
    blue.fill(Qt::blue);
    QBuffer picture;
    blue.save(&picture, "PNG");
    store->addDataToFile(picture.data(), "Object 1/media/blue.png");
    // The media type of the folder tells that the object is a chart, and not a document of another
    // kind.
    store->addDataToFile("<manifest:manifest xmlns:manifest='" + VyXmlNS::manifest.toUtf8()
                             + "'><manifest:file-entry manifest:full-path='/' manifest:media-type='application/vnd.oasis.opendocument.spreadsheet'/>"
                               "<manifest:file-entry manifest:full-path='Object 1/' manifest:media-type='application/vnd.oasis.opendocument.chart'/>"
                               "<manifest:file-entry manifest:full-path='Object 1/content.xml' manifest:media-type='text/xml'/></manifest:manifest>",
                         "META-INF/manifest.xml");
    // The package has to be complete before the caller gets its path, since the tests open it at
    // once.
    store->finalize();
    return file;
}

// The image has 200 pixels for the 200pt of the usual frame, so places in the chart document can
// be compared with pixels directly. The white ground is what remains where the chart paints
// nothing.
QImage ChartShapeTest::picture(VyShape *shape)
{
    QImage image(200, 200, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    VyShapePaintingContext context;
    shape->paint(painter, VyViewConverter(), context);
    return image;
}

// Counts exact matches only. Pixels at edges where a colour is blended with its neighbour are left
// out, which is why the tests compare counts with some tolerance or with zero.
int ChartShapeTest::paintedIn(const QColor &color, VyShape *shape)
{
    const QImage image = picture(shape);
    int count = 0;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x)
            count += image.pixelColor(x, y) == color;
    }
    return count;
}

void ChartShapeTest::untouchedChartStaysAsItWas()
{
    const QString file = write(bars(series));
    DocBase doc;
    QVERIFY(doc.openFile(file));
    QCOMPARE(chartOf(doc)->shapeId(), "ChartShape");
    // Painting comes before saving on purpose: reading the chart to show it must not count as a
    // change to its document.
    QVERIFY(paintedIn(Qt::red, chartOf(doc)) > 0);
    QVERIFY(doc.saveNativeFormat(m_files.path("saved.ods")));
    // Compared byte for byte, so even a document written anew with the same meaning would fail.
    QCOMPARE(m_files.read(m_files.path("saved.ods"), "Object 1/content.xml"), m_files.read(file, "Object 1/content.xml"));
}

void ChartShapeTest::barsFollowTheirCells()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series))));
    const int before = paintedIn(Qt::red, chartOf(doc));
    // The arguments are column, then row, so this is B2. The bars add up to 1 + 2 + 4 = 7 before
    // and 8 + 2 + 4 = 14 after, which makes the red area about twice as large. The limits of 1.8
    // and 2.2 leave room for rounding to pixels.
    Cell(doc.map()->sheet(0), 2, 2).parseUserInput("8");
    doc.map()->flushDamages();
    const int after = paintedIn(Qt::red, chartOf(doc));
    QVERIFY2(after > before * 1.8 && after < before * 2.2, qPrintable(QString("%1 %2").arg(before).arg(after)));
}

/// The file says whether they are shown.
void ChartShapeTest::hiddenCells()
{
    for (const bool areShown : {true, false}) {
        QByteArray chart = bars(series);
        // The style seen says that hidden cells are not included. Without it the chart shows them.
        if (!areShown)
            chart.replace("<chart:plot-area>", "<chart:plot-area chart:style-name='seen'>");
        DocBase doc;
        QVERIFY(doc.openFile(write(chart)));
        Sheet *const sheet = doc.map()->sheet(0);
        auto *const shape = static_cast<ChartShape *>(chartOf(doc));
        // Reads the numbers from the chart itself instead of counting pixels, since here it
        // matters which of them are missing.
        const auto shown = [&] {
            doc.map()->flushDamages();
            return shape->chart().series.value(0).values;
        };
        QCOMPARE(shown(), QVector<double>({1, 2, 4}));
        // Row 3 holds the 2, so a chart without hidden cells keeps 1 and 4. The row stays filtered
        // for the steps that follow.
        sheet->resizeLines([&] { sheet->rowFormats()->setFiltered(3, 3, true); });
        QCOMPARE(shown(), areShown ? QVector<double>({1, 2, 4}) : QVector<double>({1, 4}));
        // Row 1 holds the name of the series. It is still found when its cell is hidden, even
        // where hidden numbers are left out.
        sheet->resizeLines([&] { sheet->rowFormats()->setHidden(1, 1, true); });
        QCOMPARE(shape->chart().series.value(0).name, QString("2020"));
        QVERIFY(doc.saveNativeFormat(m_files.path("saved.ods")));
        QCOMPARE(m_files.read(m_files.path("saved.ods"), "Object 1/content.xml").contains("chart:style-name='seen'"), !areShown);
        // Now the whole column of the values is hidden: three numbers remain if hidden cells
        // count, none if they don't.
        sheet->resizeLines([&] { sheet->nonDefaultColumnFormat(2)->setHidden(true); });
        QCOMPARE(shown().size(), areShown ? 3 : 0);
    }
}

/// A year and its quarter, or as here a letter and a number
void ChartShapeTest::categoriesOfTwoColumns()
{
    DocBase doc;
    // The axis is an empty element in the text of bars(), so it is replaced by one with a start
    // and an end tag to hold the categories. The two cells of a row make one category, joined by a
    // blank.
    QVERIFY(doc.openFile(write(bars(series).replace("chart:name='primary-x'/>", "chart:name='primary-x'><chart:categories table:cell-range-address='Sheet1.$A$2:Sheet1.$B$4'/></chart:axis>"))));
    QCOMPARE(static_cast<ChartShape *>(chartOf(doc))->chart().categories, QStringList({"a 1", "b 2", "c 4"}));
}

void ChartShapeTest::numbersLookAsInTheirCells()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(QByteArray(series).replace("red", "numbered")))));
    const QImage before = picture(chartOf(doc));
    // Painting twice without a change must give the same pixels, or the difference found below
    // would prove nothing.
    QVERIFY(picture(chartOf(doc)) == before);
    Style percentage;
    percentage.setFormatType(Format::Percentage);
    // The value stays as it is and only its format changes. No flushDamages() follows, so the
    // chart has to notice the new format by itself when it is painted.
    Cell(doc.map()->sheet(0), 2, 2).setStyle(percentage);
    QVERIFY(picture(chartOf(doc)) != before); // 400% instead of 4
}

/// They aren't painted anew each time.
void ChartShapeTest::manyPointsStayUpToDate()
{
    DocBase doc;
    QByteArray chart = bars(series);
    // The quote in the pattern ties it to the end of the range of values, which now runs from B2
    // to B5000. So many points are meant to be painted from a kept picture.
    QVERIFY(doc.openFile(write(chart.replace("$B$4'", "$B$5000'"))));
    Sheet *const sheet = doc.map()->sheet(0);
    // The remainders lie between 0 and 6, within the fixed axis of 0 to 10.
    for (int row = 5; row <= 5000; ++row)
        Cell(sheet, 2, row).setValue(Value(row % 7));
    doc.map()->flushDamages();
    auto *const shape = static_cast<ChartShape *>(chartOf(doc));
    // Paints once through paint(), which may use the kept picture, and once directly through
    // paintChart(). Both must agree, and so must a second paint(), which comes when nothing has
    // changed since the picture was made.
    const auto isTrue = [&] {
        const QImage shown = picture(shape);
        QImage direct(shown.size(), shown.format());
        direct.fill(Qt::white);
        QPainter painter(&direct);
        shape->paintChart(painter, shape->size());
        return shown == direct && picture(shape) == shown;
    };
    // They build on each other in this order. B2500 goes from 1, the remainder of 2500 by 7, to 9.
    // The format changes the numbers shown but no value. The smaller size calls for a new picture.
    // Removing rows 3 to 4002 leaves B2 to B1000, which is 999 points of 4999.
    const std::function<void()> changes[] = {
        [] {},
        [&] { Cell(sheet, 2, 2500).setValue(Value(9)); },
        [&] {
            Style style;
            style.setFormatType(Format::Percentage);
            Cell(sheet, 2, 2).setStyle(style);
        },
        [&] { shape->setSize(QSizeF(150, 120)); },
        [&] { sheet->cellStorage()->removeRows(3, 4000); },
    };
    // A null image differs from any painted one, so the first step, which changes nothing, passes
    // the comparison below as well.
    QImage former;
    for (const auto &change : changes) {
        change();
        doc.map()->flushDamages();
        QVERIFY(isTrue());
        QVERIFY(picture(shape) != former);
        former = picture(shape);
    }
}

void ChartShapeTest::titlesOfAxesStandBesideTheirLabels()
{
    // As files have it: the labels fill the plot area up to its edges, the titles stand outside.
    const QByteArray title = "<chart:title chart:style-name='green' svg:x='%1pt' svg:y='%2pt'><text:p>Title</text:p></chart:title></chart:axis>";
    // The plot area covers 30 to 190 across and 10 to 160 down, with the labels in it. The
    // coordinate region, which starts at 60 and ends at 142, is for the bars alone. The titles are
    // placed outside, at 8 from the left and 175 from the top.
    const QByteArray chart = "<chart:chart chart:class='chart:bar' svg:width='200pt' svg:height='200pt'>"
                             "<chart:plot-area svg:x='30pt' svg:y='10pt' svg:width='160pt' svg:height='150pt'>"
                             "<coordinate-region svg:x='60pt' svg:y='10pt' svg:width='130pt' svg:height='132pt'/>"
                             "<chart:axis chart:dimension='x' chart:name='primary-x' chart:style-name='labelled'>"
        + QByteArray(title).replace("%1", "110").replace("%2", "175") + "<chart:axis chart:dimension='y' chart:name='primary-y' chart:style-name='labelled'>"
        + QByteArray(title).replace("%1", "8").replace("%2", "95") + series + "</chart:plot-area></chart:chart>";
    DocBase doc;
    QVERIFY(doc.openFile(write(chart)));
    const QImage image = picture(chartOf(doc));
    QRect besideY, belowX;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const QColor color = image.pixelColor(x, y);
            // The titles alone are green. Black or grey text has equal parts of red and green and
            // red bars have no green, so neither passes, while the blended edges of green letters
            // mostly do.
            if (color.green() > color.red() + 100)
                (x < 60 && y < 150 ? besideY : belowX) |= QRect(x, y, 1, 1);
        }
    }
    // Has to come first: an empty QRect has -1 as its right edge and would pass the next check
    // without any title.
    QVERIFY(!besideY.isEmpty() && !belowX.isEmpty());
    QVERIFY2(besideY.right() < 30, qPrintable(QString::number(besideY.right())));
    QVERIFY2(belowX.top() > 160, qPrintable(QString::number(belowX.top())));
}

void ChartShapeTest::labelsStayOutOfTheBars()
{
    for (const bool isReversed : {false, true}) { // then the bars hang down from their axis
        // The style colours the text of the x axis green, which sets its labels apart from the red
        // bars.
        QByteArray chart = bars(series).replace("chart:name='primary-x'", "chart:name='primary-x' chart:style-name='green'");
        // This replaces the style y, so the reversed axis has no fixed limits. That does no harm,
        // as only the order of bars and labels is compared.
        if (isReversed)
            chart.replace("'primary-y' chart:style-name='y'", "'primary-y' chart:style-name='reversed'");
        DocBase doc;
        QVERIFY(doc.openFile(write(chart)));
        const QImage image = picture(chartOf(doc));
        // From here on the name bars means this rectangle and hides the function, which has done
        // its work above.
        QRect bars, labels;
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x) {
                const QColor color = image.pixelColor(x, y);
                if (color == Qt::red)
                    bars |= QRect(x, y, 1, 1);
                else if (color.green() > color.red() + 100)
                    labels |= QRect(x, y, 1, 1);
            }
        }
        QVERIFY(!bars.isEmpty() && !labels.isEmpty());
        // The whole rectangles are compared, so a single pixel of a label beside or within the
        // bars is enough to fail.
        QVERIFY(isReversed ? labels.bottom() < bars.top() : labels.top() > bars.bottom());
    }
}

/// Those of many bars run upwards. What is too long is left out at their end.
void ChartShapeTest::longLabelsBeginWithinTheChart()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series).replace("chart:name='primary-x'/>", "chart:name='primary-x' chart:style-name='labelled'><chart:categories table:cell-range-address='Sheet1.$A$2:Sheet1.$A$4'/></chart:axis>"))));
    // The cell is A2, the first category. Each call leaves its label in the workbook until the
    // next one replaces it.
    const auto withLabel = [&doc](const QString &label) {
        Cell(doc.map()->sheet(0), 1, 2).parseUserInput(label);
        doc.map()->flushDamages();
        return picture(chartOf(doc));
    };
    const QString rest(100, 'n');
    const QImage image = withLabel("W" + rest);
    // A different first letter must change the picture, so the beginning is visible. A letter more
    // at the end must not, so the end is cut off. The label with i comes in between, so the last
    // comparison can't pass because of a picture that was never renewed.
    QVERIFY(withLabel("i" + rest) != image);
    QCOMPARE(withLabel("W" + rest + "W"), image);
}

void ChartShapeTest::pictureBehindTheBars()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series).replace("<chart:chart ", "<chart:chart chart:style-name='picture' "))));
    // The style belongs to the chart as a whole, so its picture has to cover more than half of the
    // 40000 pixels, with the bars in front of it.
    QVERIFY(paintedIn(Qt::blue, chartOf(doc)) > 200 * 200 / 2);
    QVERIFY(paintedIn(Qt::red, chartOf(doc)) > 0);
}

/// As other programs write them: that it is a gradient says the series, which one each slice.
void ChartShapeTest::slicesWithGradients()
{
    // The gradient g runs from green to green, so its pixels can be counted like a plain colour.
    // The fill colours beside it are red in the series and blue in the slice: any red would mean
    // that the gradient was not put together from both styles.
    const QByteArray point = "<chart:data-point chart:style-name='greenish'/>";
    DocBase doc;
    QVERIFY(doc.openFile(write(bars("<chart:series chart:style-name='gradients' chart:values-cell-range-address='Sheet1.$B$2:Sheet1.$B$4'>" + point + point + point
                                    + "</chart:series>")
                                   .replace("chart:bar'", "chart:circle'"))));
    QVERIFY(paintedIn("#00ff00", chartOf(doc)) > 1000);
    QCOMPARE(paintedIn("#ff0000", chartOf(doc)), 0);
}

void ChartShapeTest::stripedBars()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars("<chart:series chart:style-name='striped' chart:values-cell-range-address='Sheet1.$B$2:Sheet1.$B$4'/>"))));
    // The lines are 4pt apart. A line one pixel wide then leaves about three pixels of ground, so
    // asking for more than twice as much ground as lines leaves some room.
    const int lines = paintedIn("#00ff00", chartOf(doc)), ground = paintedIn("#0000ff", chartOf(doc));
    QVERIFY2(lines > 100 && ground > 2 * lines, qPrintable(QString("%1 %2").arg(lines).arg(ground)));

    DocBase hollow; // unless the file says that there is a ground below the lines
    QVERIFY(hollow.openFile(write(bars("<chart:series chart:style-name='hollow' chart:values-cell-range-address='Sheet1.$B$2:Sheet1.$B$4'/>"))));
    // The style names blue as its fill colour, but without the mark for a solid ground nothing of
    // it may appear between the lines.
    QCOMPARE(paintedIn(Qt::blue, chartOf(hollow)), 0);
    QVERIFY(paintedIn(Qt::green, chartOf(hollow)) > 0);
}

void ChartShapeTest::dottedLines()
{
    // QVERIFY can't be used here, as it returns without a value on failure. A file that doesn't
    // open gives 0 instead, which fails the check of the dots below.
    const auto painted = [this](const QByteArray &look) {
        DocBase doc;
        const bool isOpen = doc.openFile(write(bars("<chart:series chart:style-name='" + look + "' chart:values-cell-range-address='Sheet1.$B$2:Sheet1.$B$4'/>").replace("chart:bar'", "chart:line'")));
        return isOpen ? paintedIn("#00ff00", chartOf(doc)) : 0;
    };
    // A dot of 2pt and a gap of 18pt cover a tenth of the line. The check asks only for less than
    // a fifth, since ends and corners shift the count.
    const int dots = painted("dotted"), line = painted("solid");
    QVERIFY2(dots > 0 && line > 5 * dots, qPrintable(QString("%1 %2").arg(dots).arg(line)));
}

void ChartShapeTest::chartsInGroupsAreCharts()
{
    const QString file = write(bars(series), "svg:width='200pt' svg:height='200pt'", true);
    const QString saved = m_files.path("saved.ods");
    DocBase doc;
    QVERIFY(doc.openFile(file));
    const int before = paintedIn(Qt::red, chartOf(doc));
    QVERIFY(before > 0);
    QVERIFY(doc.saveNativeFormat(saved));
    QCOMPARE(m_files.read(saved, "Object 1/content.xml"), m_files.read(file, "Object 1/content.xml"));
    QVERIFY(m_files.read(saved, "content.xml").contains("<draw:g"));

    // The cells move from B2:B4 to B5:B7. A chart within a group has to follow them and save the
    // new addresses, or the reopened one would paint other cells.
    doc.map()->sheet(0)->insertRows(1, 3);
    doc.map()->flushDamages();
    QVERIFY(doc.saveNativeFormat(saved));
    DocBase again;
    QVERIFY(again.openFile(saved));
    QCOMPARE(paintedIn(Qt::red, chartOf(again)), before);
}

void ChartShapeTest::rangesMoveWithRows()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series))));
    doc.map()->sheet(0)->insertRows(1, 3); // before anybody has seen the chart
    doc.map()->flushDamages();
    const int before = paintedIn(Qt::red, chartOf(doc));
    QVERIFY(before > 0);
    const QString saved = m_files.path("saved.ods");
    QVERIFY(doc.saveNativeFormat(saved));
    const QByteArray chart = m_files.read(saved, "Object 1/content.xml");
    // Three spellings of the same range are accepted. What counts is that it has moved down by
    // three rows.
    QVERIFY2(chart.contains("\"Sheet1.B5:Sheet1.B7\"") || chart.contains("\"Sheet1.B5:B7\"") || chart.contains("\"Sheet1.B5:.B7\""), chart);

    DocBase again;
    QVERIFY(again.openFile(saved));
    QCOMPARE(paintedIn(Qt::red, chartOf(again)), before);

    doc.map()->sheet(0)->removeRows(1, 3);
    doc.map()->flushDamages();
    QCOMPARE(paintedIn(Qt::red, chartOf(doc)), before);
    QVERIFY(doc.saveNativeFormat(saved));
    // With the cells back in their old places the addresses have their dollar signs again, as in
    // the document that was read.
    QVERIFY(m_files.read(saved, "Object 1/content.xml").contains("Sheet1.$B$2:Sheet1.$B$4"));
}

void ChartShapeTest::copiedSheetLeavesChartsAlone()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series))));
    const int before = paintedIn(Qt::red, chartOf(doc));
    auto *const copy = new Sheet(*doc.map()->sheet(0));
    doc.map()->addSheet(copy);
    copy->insertRows(1, 3);
    // B5 of the copy is its former B2, three rows down. Neither this number nor the inserted rows
    // may reach the chart, which belongs to the first sheet.
    Cell(copy, 2, 5).parseUserInput("8");
    doc.map()->flushDamages();
    QCOMPARE(paintedIn(Qt::red, chartOf(doc)), before);
    Cell(doc.map()->sheet(0), 2, 2).parseUserInput("8");
    doc.map()->flushDamages();
    QVERIFY(paintedIn(Qt::red, chartOf(doc)) > before);
}

/// Does something to a workbook that can be undone.
class Edit : public VyUndoCommand
{
public:
    Edit(Map *map, const std::function<void()> &edit)
        : m_map(map)
        , m_edit(edit)
    {
    }
    // The first run does the edit while the map records it, and the recorded steps become children
    // of this command. A later redo() repeats these children and doesn't call the function again.
    // An edit that recorded nothing has no children and so runs anew.
    void redo() override
    {
        if (childCount() > 0)
            return VyUndoCommand::redo();
        m_map->startUndoRecording();
        m_edit();
        m_map->stopUndoRecording(this);
    }

private:
    Map *const m_map;
    // Whatever the function refers to has to live until the first redo() is over, or longer if
    // nothing was recorded.
    const std::function<void()> m_edit;
};

/// Below them stand others, which move up.
void ChartShapeTest::cellsThatAreGoneStayAway()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series))));
    Sheet *const sheet = doc.map()->sheet(0);
    for (int row = 5; row < 9; ++row)
        Cell(sheet, 2, row).parseUserInput("9");
    doc.map()->flushDamages();
    const int before = paintedIn(Qt::red, chartOf(doc));

    // Rows 2 to 4 go, and the nines from B5 to B8 move up to B2 to B5. A chart that held on to its
    // addresses would now paint them.
    Edit removal(doc.map(), [=] { sheet->removeRows(2, 3); });
    removal.redo();
    doc.map()->flushDamages();
    QCOMPARE(paintedIn(Qt::red, chartOf(doc)), 0);
    const QString saved = m_files.path("saved.ods");
    QVERIFY(doc.saveNativeFormat(saved));
    DocBase again;
    QVERIFY(again.openFile(saved));
    // The saved document must not name B2:B4 any more either, as the nines stand there now.
    QCOMPARE(paintedIn(Qt::red, chartOf(again)), 0);
    removal.undo();
    doc.map()->flushDamages();
    QCOMPARE(paintedIn(Qt::red, chartOf(doc)), before);
}

void ChartShapeTest::cellsComeBackToAChangedChart()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series))));
    auto *const chart = static_cast<ChartShape *>(chartOf(doc));
    const int before = paintedIn(Qt::red, chart);
    Edit removal(doc.map(), [&] { doc.map()->sheet(0)->removeColumns(2, 1); });
    removal.redo();
    doc.map()->flushDamages();
    // The design changes while the cells are gone, so the chart gets a new document at a time when
    // it has nothing to show. Even so it must not forget where its cells were.
    const auto draft = chart->draft();
    draft->setDesign({"bar", "Sales", ""});
    // The new title makes the draft differ, so there is a step and not null. It isn't pushed to
    // the undo stack, so the test keeps it.
    const std::unique_ptr<VyUndoCommand> design(chart->changeTo(*draft));
    design->redo();
    QCOMPARE(paintedIn(Qt::red, chart), 0);

    // Undone in reverse order, the design before the column, as an undo stack would do it.
    design->undo();
    removal.undo();
    doc.map()->flushDamages();
    QCOMPARE(paintedIn(Qt::red, chart), before);
    QVERIFY(doc.saveNativeFormat(m_files.path("saved.ods")));
    QVERIFY(m_files.read(m_files.path("saved.ods"), "Object 1/content.xml").contains("Sheet1.$B$2:Sheet1.$B$4"));
}

// Counts the bindings that touch the first 100 columns and rows, by which charts hear of changes
// in their cells. The cast is there because Region takes a sheet that isn't const; nothing is
// changed.
static int bindingsIn(const DocBase &doc)
{
    const Sheet *const sheet = doc.map()->sheet(0);
    return sheet->cellStorage()->bindingStorage()->intersectingPairs(Region(QRect(1, 1, 100, 100), const_cast<Sheet *>(sheet))).size();
}

void ChartShapeTest::deadChartsLeaveNothing()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series))));
    VyShape *const shape = chartOf(doc);
    // The chart looks for its cells when it is needed, so it is painted once for its binding to be
    // in the count.
    paintedIn(Qt::red, shape);
    const int before = bindingsIn(doc);
    auto draft = static_cast<ChartShape *>(shape)->draft();
    draft->chart();
    QVERIFY(bindingsIn(doc) > before);
    // Taken off the sheet before it is deleted, so that the sheet doesn't keep a pointer to it.
    // The draft goes last, after the shape it was made from.
    doc.map()->sheet(0)->removeShape(shape);
    delete shape;
    draft.reset();
    QCOMPARE(bindingsIn(doc), 1); // that of the whole sheet
}

void ChartShapeTest::chartsElsewhereKeepTheirValues()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series))));
    Cell(doc.map()->sheet(0), 2, 2).parseUserInput("50%");
    doc.map()->flushDamages();
    const int before = paintedIn(Qt::red, chartOf(doc));
    QBuffer body;
    VyXmlWriter writer(&body);
    VyGenStyles styles;
    VyEmbeddedDocumentSaver saver;
    VyShapeSavingContext context(writer, styles, saver);
    // The chart is to be used where its workbook isn't known, so its document has to carry the
    // values and their formats along. B2 is 50%, or 0.5, to have a format that could get lost.
    context.setForElsewhere(true);
    const QByteArray content = static_cast<ChartShape *>(chartOf(doc))->contentFor(context);

    DocBase other; // with a sheet of the same name
    QVERIFY(other.openFile(write(bars(series))));
    // If the content still pointed to Sheet1, the chart would find this 9 in place of its own 0.5
    // and paint a much taller bar.
    Cell(other.map()->sheet(0), 2, 2).parseUserInput("9");
    static_cast<ChartShape *>(chartOf(other))->setContent(content);
    QCOMPARE(paintedIn(Qt::red, chartOf(other)), before);
    QCOMPARE(picture(chartOf(other)), picture(chartOf(doc))); // with the same numbers on its axis
}

/// Each charted cell has a number of its own; the chart shows exactly those that are left, in their order.
void ChartShapeTest::anyEditsAtRandom()
{
    // A fixed seed gives the same edits in each run, so a failure can be repeated from its round
    // and step.
    QRandomGenerator random(7);
    const auto below = [&](int bound) { return int(random.bounded(bound)); };
    for (int round = 0; round < 30; ++round) {
        auto doc = std::make_unique<DocBase>();
        QVERIFY(doc->openFile(write(bars(series))));
        Sheet *sheet = doc->map()->sheet(0);
        for (int row = 2; row <= 12; ++row)
            Cell(sheet, 2, row).parseUserInput(QString::number(100 + row));
        doc->map()->flushDamages();
        // The range now holds 102 to 112 in B2 to B12, one number for each row. This is a step of
        // its own, so the stack is cleared to keep a later undo from going back to the old range.
        static_cast<ChartShape *>(chartOf(*doc))->setDataArea("Sheet1.B2:Sheet1.B12", false, false, Qt::Vertical);
        doc->undoStack()->clear();

        // Both functions take doc and sheet by reference, since a round may replace the document
        // by the one it has saved.
        const auto shown = [&] {
            QVector<double> numbers;
            for (const ChartSeries &series : static_cast<ChartShape *>(chartOf(*doc))->chart().series)
                numbers += series.values;
            return numbers;
        };
        const auto left = [&] {
            QVector<double> numbers;
            for (int row = 1; row < 60; ++row) {
                for (int column = 1; column < 20; ++column) {
                    // Numbers from 100 up to 200 are the charted ones. This leaves out the 2020 in
                    // B1, and what is found row by row is in the order of the range.
                    const Value value = Cell(sheet, column, row).value();
                    if (value.isNumber() && value.asFloat() >= 100 && value.asFloat() < 200)
                        numbers.append(double(value.asFloat()));
                }
            }
            return numbers;
        };
        for (int step = 0; step < 12; ++step) {
            // 0 and 1 remove rows, 2 inserts rows, 3 a column, 4 renames the sheet, 5 and 6 undo
            // and redo, 7 saves and opens the file again.
            const int kind = below(8);
            QString what = QString("round %1, step %2: %3").arg(round).arg(step).arg(kind);
            if (kind < 5) {
                const int place = 1 + below(14), count = 1 + below(4), column = 1 + below(3);
                // The values are copied into the function, as the command stays on the stack when
                // this step of the loop is over.
                doc->undoStack()->push(new Edit(doc->map(), [=] {
                    if (kind < 2)
                        sheet->removeRows(place, count);
                    else if (kind == 2)
                        sheet->insertRows(place, count);
                    else if (kind == 3)
                        sheet->insertColumns(column, 1);
                    else
                        sheet->setSheetName("Name " + QString::number(place));
                }));
            } else if (kind == 5) {
                doc->undoStack()->undo();
            } else if (kind == 6) {
                doc->undoStack()->redo();
            } else {
                const QString file = m_files.path("random.ods");
                doc->map()->flushDamages();
                QVERIFY(doc->saveNativeFormat(file));
                doc = std::make_unique<DocBase>();
                QVERIFY(doc->openFile(file));
                // The former sheet went with its document, so the pointer has to be renewed before
                // anything else uses it. The new document starts with an empty undo stack.
                sheet = doc->map()->sheet(0);
            }
            doc->map()->flushDamages();
            QVector<double> numbers = shown();
            // Two rows inserted at row 5 give 102, 103, 104, two gaps, 105 and so on. The gaps are
            // NaN, which isn't equal even to itself, so they have to go before the comparison.
            numbers.erase(std::remove_if(numbers.begin(), numbers.end(), [](double number) { return !qIsFinite(number); }), numbers.end()); // of inserted rows
            QVERIFY2(numbers == left(), qPrintable(what));
        }
    }
}

/// Charts of presentations, and those whose workbook is elsewhere.
void ChartShapeTest::ownTableIsShownWithoutCells()
{
    const QByteArray table = "<table:table table:name='local-table'><table:table-header-rows><table:table-row><table:table-cell/><table:table-cell>"
                             "<text:p>Sum</text:p></table:table-cell></table:table-row></table:table-header-rows><table:table-rows><table:table-row>"
                             "<table:table-cell><text:p>a</text:p></table:table-cell><table:table-cell office:value-type='float' office:value='7'>"
                             "<text:p>7</text:p><draw:g><svg:desc>Elsewhere.$C$2:Elsewhere.$C$9</svg:desc></draw:g></table:table-cell></table:table-row>"
                             "</table:table-rows></table:table>";
    // The workbook has no sheet of these names, so the numbers can come only from the table in the
    // chart. The first two name that table, the second in quotes and without dollar signs. The
    // third is found through the description inside the cell.
    for (const char *address : {"local-table.$B$2:.$B$2", "&apos;local-table&apos;.B2:.B2", "Elsewhere.$C$2:Elsewhere.$C$9"}) {
        DocBase doc;
        QVERIFY(doc.openFile(write(bars(QByteArray(series).replace("Sheet1.$B$2:Sheet1.$B$4", address), table))));
        QVERIFY2(paintedIn(Qt::red, chartOf(doc)) > 0, address);
    }
}

void ChartShapeTest::cellsOfChartsFromElsewhere()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars("<chart:series chart:values-cell-range-address='Sheet1.B2:Sheet1.B4' chart:label-cell-address='Sheet1.B1:Sheet1.B1'/>"))));
    const ChartCells cells = dynamic_cast<ChartShape *>(chartOf(doc))->cells();
    // The name in B1 and the values in B2:B4 are joined to one area, whose first row is then the
    // label. Here the single cell of the name is written as a range from B1 to B1.
    QCOMPARE(cells.area.name(), QString("Sheet1!B1:B4"));
    QVERIFY(cells.firstRowIsLabel && !cells.firstColumnIsLabel);
}

void ChartShapeTest::otherCellsAreOneStep()
{
    DocBase doc;
    QVERIFY(doc.openFile(write(bars(series))));
    // Goes the way of code that knows only the interface: VyShape itself is no QObject, so the
    // first cast crosses over to that base.
    auto *const chart = qobject_cast<VyChart::ChartInterface *>(dynamic_cast<QObject *>(chartOf(doc)));
    QVERIFY(chart);
    const int before = paintedIn(Qt::red, chartOf(doc));
    // With the labels taken off, A1:B3 leaves the values 1 and 2. The bar of 4 is gone, so there
    // is less red than before.
    chart->setDataArea("Sheet1.A1:Sheet1.B3", true, true, Qt::Vertical);
    const int after = paintedIn(Qt::red, chartOf(doc));
    QVERIFY(after > 0 && after < before);
    QCOMPARE(doc.undoStack()->count(), 1);
    doc.undoStack()->undo();
    QCOMPARE(paintedIn(Qt::red, chartOf(doc)), before);
    doc.undoStack()->redo();
    QCOMPARE(paintedIn(Qt::red, chartOf(doc)), after);

    // None of these has anything to show: a sheet that doesn't exist, no address, and a single
    // cell that is used up as a label. They must not leave a step on the stack.
    chart->setDataArea("Nowhere.A1:Nowhere.B3", true, true, Qt::Vertical);
    chart->setDataArea("", false, false, Qt::Horizontal);
    chart->setDataArea("Sheet1.A1:Sheet1.A1", true, true, Qt::Vertical);
    QCOMPARE(doc.undoStack()->count(), 1);
}

void ChartShapeTest::badChartsArePlainFrames_data()
{
    QTest::addColumn<QByteArray>("chart");
    QTest::addColumn<QByteArray>("frame");
    const QByteArray frame = "svg:width='200pt' svg:height='200pt'";
    // Puts the address in place of the values of the usual series. The address of its name stays.
    const auto range = [](const char *address) { return bars(QByteArray(series).replace("Sheet1.$B$2:Sheet1.$B$4", address)); };

    QTest::newRow("nothing") << QByteArray() << frame;
    QTest::newRow("no series") << bars({}) << frame;
    QTest::newRow("a range outside the sheet") << range("Sheet1.$ZZZZZ$2:Sheet1.$ZZZZZ$99999999") << frame;
    QTest::newRow("empty cells") << range("Sheet1.$X$2:Sheet1.$X$4") << frame;
    QTest::newRow("a million rows") << range("Sheet1.$B$1:Sheet1.$B$1048576") << frame;
    QTest::newRow("no size") << bars(series) << QByteArray("svg:width='0pt' svg:height='0pt'");
    QTest::newRow("absurd size") << bars(series) << QByteArray("svg:width='1e300pt' svg:height='1e-300pt'");
    // The style odd has a minimum far above its maximum, a tiny interval on a logarithmic scale
    // and extreme gaps, so limits, steps and widths are all out of the ordinary at once.
    QTest::newRow("absurd axis") << bars(series).replace("chart:style-name='y'", "chart:style-name='odd'") << frame;
    // The kinds are tried on empty cells, including a name that no chart has.
    for (const char *kind : {"line", "area", "scatter", "bubble", "circle", "ring", "stock", "surface", "unheard-of"})
        QTest::newRow(kind) << range("Sheet1.$X$2:Sheet1.$X$4").replace("chart:bar", QByteArray("chart:") + kind) << frame;
}

void ChartShapeTest::badChartsArePlainFrames()
{
    QFETCH(QByteArray, chart);
    QFETCH(QByteArray, frame);
    DocBase doc;
    QVERIFY(doc.openFile(write(chart, frame)));
    QVERIFY(chartOf(doc));
    // The count is not looked at. What matters is that painting comes to an end and the document
    // can still be saved.
    paintedIn(Qt::red, chartOf(doc));
    QVERIFY(doc.saveNativeFormat(m_files.path("saved.ods")));
}

// Gives the test an application object, which Qt needs for the fonts in the painted charts.
QTEST_MAIN(ChartShapeTest)
#include "ChartShapeTest.moc"
