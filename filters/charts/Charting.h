// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QColor>
#include <QHash>
#include <QList>
#include <QMap>
#include <QRect>
#include <QStringList>

#include <Gradient.h>
#include <Hatching.h>
#include <LineDash.h>
#include <memory>
#include <optional>
#include <vector>

/**
 * A chart as the import filters read it, before it becomes an ODF chart object.
 *
 * Lengths are in points, rows and columns count from 1.
 */
namespace Charting
{
enum MarkerKind {
    NoMarker = 0,
    AutoMarker,
    SquareMarker,
    DiamondMarker,
    StarMarker,
    DotMarker,
    DashMarker,
    PlusMarker,
    CircleMarker,
    SymbolXMarker,
    TriangleMarker
};

/// How text looks. What is not given is as in the chart around it.
struct Font {
    QString family;
    double size = 0;
    int bold = -1, italic = -1, underlined = -1; // not given: as in the chart's own font
    QColor color;
    std::optional<int> angle = std::nullopt; // of the text: degrees, counter-clockwise
};

struct LineFormat {
    static constexpr int None = 5;
    int style = None; // 0 is a solid line
    int weight = 0xFFFF; // a hairline
    double points = 0; // its own width, where it isn't one of the weights
    REVAZIV::LineDash dash = {};
    QColor color; // invalid: the automatic one

    /// In points. The thinnest have none: they are as thin as the device can draw them.
    static double width(int weight) { return weight >= 0 && weight <= 2 ? weight + 1 : 0; }
};

struct AreaFormat {
    QColor foreground, background;
    bool filled;
};

/// A line or an area as a shape's own properties give it; it counts only when something was set.
struct Fill {
    enum {
        None = 3,
        Solid = 5,
    };
    QColor color;
    int type = None;
    bool isSet = false;
    double width = 0; // of a line; 0: not given
    REVAZIV::LineDash dash = {}; // of a line

    void setColor(const QColor &newColor)
    {
        color = newColor;
        setType(Solid);
    }
    void setType(int newType)
    {
        type = newType;
        isSet = true;
    }
};

struct GradientStop {
    double position = 0, tint = 0, satMod = 0; // percent
    QColor color;
    QString themeColor;
};

struct Gradient {
    QList<GradientStop> stops;
    REVAZIV::Gradient direction; // it may have colours, too
    REVAZIV::Hatching hatching; // in place of colours that fade

    bool isNull() const { return stops.isEmpty() && direction.isNull() && hatching.isNull(); }
};

struct Picture {
    QString name; // of its file
    QByteArray data;
    bool isTiled = false; // else it is stretched
};

struct ShapeProperties {
    Fill line, area;
    std::optional<Gradient> gradient = std::nullopt; // of the area
};

struct Value {
    enum DataId {
        Name = 0,
        Values,
        Categories,
        BubbleSizes,
    };
    enum SourceType {
        Automatic = 0,
        Literal,
        CellRange,
    };
    int dataId = Name;
    int sourceType = Automatic;
    bool unlinkedFormat = false;
    unsigned numberFormatIndex = 0;
    QString formula;
};

struct Obj {
    Obj() = default;
    Obj(const Obj &) = delete;
    Obj &operator=(const Obj &) = delete;
    virtual ~Obj() = default;
    int topLeftMode = 0, bottomRightMode = 0;
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    std::optional<AreaFormat> areaFormat;
    Fill border;
    Font font;
};

struct Text : Obj {
    explicit Text(const QString &text = QString())
        : text(text)
    {
    }
    QString text;
    std::optional<QPointF> place; // of its corner: shares of the chart; not given: the usual one
};

struct Legend : Obj {
    QByteArray position = "end"; // as ODF names it
    std::optional<QRectF> place; // its own: shares of the chart; empty when only the corner is known
};

struct PlotArea : Obj {
    std::optional<QRectF> place; // as the legend's
    bool placeHasAxes = true; // with their labels
};

/// What stands beside the points of a series.
struct Labels {
    bool value = false, percent = false, category = false, seriesName = false, symbol = false;
    QByteArray position; // as ODF names it; empty: where it usually is
    QString separator; // between these; empty: the reader's own
    QString text; // typed in place of all

    bool isShown() const { return value || percent || category || seriesName; }
};

struct DataPoint : Obj {
    int explosion = 0; // percent
    std::optional<Labels> labels = std::nullopt; // as for the whole series
    std::optional<Gradient> gradient = std::nullopt;
};

struct Axis : Obj {
    enum Kind {
        Category = 0,
        Value,
        Series,
    };
    explicit Axis(int kind)
        : kind(kind)
    {
        axisLine.style = 0;
    }
    enum TickMarks {
        NoTickMarks = 0,
        InnerTickMarks = 1,
        OuterTickMarks = 2,
    }; // both: crossing the line
    enum Labels {
        NoLabels = 0,
        LabelsAtStart,
        LabelsAtEnd,
        LabelsAtAxis,
    };
    int kind, tickMarks = OuterTickMarks, minorTickMarks = NoTickMarks, labels = LabelsAtAxis;
    LineFormat majorGridLines, minorGridLines, axisLine;
    QString numberFormat, title;
    Font titleFont;
    std::optional<QPointF> titlePlace; // as the chart's
    bool reversed = false, logarithmic = false, hidden = false;
    bool mayBeDates = false; // categories that are dates stand as far apart as these
    bool areDates = false; // they do so in any case
    bool autoMinimum = true, autoMaximum = true;
    double minimum = 0, maximum = 0, majorInterval = 0; // no interval: an automatic one
    QString position = QStringLiteral("0"); // on the other axis: a value, "start" or "end"
};

/// The curve that the values of a series follow on the whole.
struct TrendLine {
    enum Kind {
        Polynomial,
        Exponential,
        Logarithmic,
        Power,
        MovingAverage,
    };
    int kind = Polynomial;
    int order = 1; // of a polynomial; how many values each average has
    std::optional<double> intercept = std::nullopt;
    double forward = 0, backward = 0; // how far it goes on beyond the values
    bool showsEquation = false, showsFit = false;
    QString name;
    Fill line;
};

/// How far the values of a series may be wrong.
struct ErrorBars {
    enum Kind {
        Percentage = 1,
        Constant,
        StandardDeviation,
        FromCells,
        StandardError,
    };
    bool isOfX = false;
    int kind = Percentage;
    double amount = 0;
    bool goUp = false, goDown = false;
    QString upperRange, lowerRange; // of cells
    Fill line;
};

struct Series : Obj {
    int xDataType = 0, xValueCount = 0, yValueCount = 0, bubbleSizeCount = 0;
    int markerKind = -1; // not given: the chart's own kind counts
    int markerSize = 0; // points; not given: as large as readers make them
    int colorIndex = -1; // which of the automatic colours; not given: by its place
    bool secondaryAxis = false;
    bool isSmooth = false; // its line: a curve through the points
    QByteArray chartClass; // empty: the chart's
    Labels labels;
    QString valuesRange, nameRange, numberFormat;
    QStringList domainRanges;
    QString typedName; // in place of a cell
    QMap<int, Value> valuesById;
    std::vector<std::unique_ptr<DataPoint>> dataPoints;
    std::vector<TrendLine> trendLines;
    std::vector<ErrorBars> errorBars; // for each direction
    std::optional<int> explosion; // of all points of a pie, percent
    std::optional<ShapeProperties> shapeProperties;
};

/// The type of a chart; its name is ODF's chart class.
struct ChartImpl {
    virtual ~ChartImpl() = default;
    virtual QByteArray name() const = 0;
};

struct BarImpl : ChartImpl {
    QByteArray name() const override { return "bar"; }
};

struct LineImpl : ChartImpl {
    QByteArray name() const override { return "line"; }
};

struct AreaImpl : ChartImpl {
    QByteArray name() const override { return "area"; }
};

struct StockImpl : ChartImpl {
    QByteArray name() const override { return "stock"; }
};

struct PieImpl : ChartImpl {
    explicit PieImpl(int startAngle = 0)
        : startAngle(startAngle)
    {
    }
    QByteArray name() const override { return "circle"; }
    int startAngle; // clockwise from twelve o'clock
};

struct RingImpl : PieImpl {
    explicit RingImpl(int startAngle = 0, int holeSize = 0)
        : PieImpl(startAngle)
        , holeSize(holeSize)
    {
    }
    QByteArray name() const override { return "ring"; }
    int holeSize;
};

struct RadarImpl : ChartImpl {
    explicit RadarImpl(bool filled = false)
        : filled(filled)
    {
    }
    QByteArray name() const override { return filled ? "filled-radar" : "radar"; }
    bool filled;
};

struct SurfaceImpl : ChartImpl {
    explicit SurfaceImpl(bool filled = false)
        : filled(filled)
    {
    }
    QByteArray name() const override { return "surface"; }
    bool filled;
};

struct ScatterImpl : ChartImpl {
    enum ScatterStyle {
        None = 0,
        Line,
        LineMarker,
        Marker,
        Smooth,
        SmoothMarker,
    };
    QByteArray name() const override { return "scatter"; }
    bool hasLines() const { return style != None && style != Marker; }
    bool hasMarkers() const { return style == LineMarker || style == Marker || style == SmoothMarker; }
    int style = LineMarker;
};

struct BubbleImpl : ChartImpl {
    QByteArray name() const override { return "bubble"; }
    int sizeKind = 1, sizeRatio = 100;
    bool showNegative = true;
};

struct DataTableCell {
    int column, row;
    QString value, valueType = QStringLiteral("string");
};

/// The values that a chart brings along, beside or in place of a sheet.
class DataTable
{
public:
    /// Null when there is none and none is wanted, and for positions outside any sheet.
    DataTableCell *cell(int column, int row, bool create);
    const DataTableCell *cell(int column, int row) const;
    int maxRow() const { return m_maxRow; }
    int maxColumn() const { return m_maxColumn; }
    int maxColumnInRow(int row) const { return m_columnsOfRow.value(row); }

private:
    QHash<qint64, DataTableCell> m_cells;
    QHash<int, int> m_columnsOfRow;
    int m_maxRow = 0, m_maxColumn = 0;
};

struct Chart : Obj {
    Chart();

    void addRange(const QRect &range); ///< An invalid one changes nothing.
    int angleOffset() const; ///< The start angle of a pie, 0 for others.

    QString sheetName, title, categoriesRange;
    QRect usedRange;
    bool is3d = false, transposed = false, stacked = false, percentStacked = false, showLines = false;
    bool showsHiddenCells = true;
    bool hasPointsBetweenTicks = false; // of the categories; else lines begin on the other axis
    int gapWidth = -1, overlap = 0; // between groups of bars, and inside one: percent of a bar
    int leftMargin = 0, topMargin = 0, rightMargin = 0, bottomMargin = 0;
    int style = 2; // 1 to 48
    int defaultMarkerKind = NoMarker;
    Font titleFont;
    std::optional<QPointF> titlePlace; // of its corner: shares of the chart; not given: the usual one
    std::optional<Gradient> fillGradient, plotAreaFillGradient;
    std::optional<Picture> fillPicture, plotAreaFillPicture;
    std::unique_ptr<ChartImpl> impl;
    std::unique_ptr<PlotArea> plotArea;
    std::unique_ptr<Legend> legend;
    std::vector<std::unique_ptr<Series>> series;
    std::vector<std::unique_ptr<Axis>> axes;
    DataTable dataTable;
};
}
