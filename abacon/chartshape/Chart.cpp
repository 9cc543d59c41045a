// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Chart.h"

#include <algorithm>
#include <KLocalizedString>
#include <QDateTime>
#include <QtMath>

// Holds lookups over the data of a chart: the pen of a point, the number a cell stands for, the
// kinds on offer, the axis of a dimension and the colour of a series that names none. None of them
// changes the chart. A missing axis or kind comes back as a null pointer, so callers must test for
// it.
QPen ChartSeries::outline(int point) const
{
    const ChartStyle own = points.value(point);
    // A point without a look of its own yields a default style here, and without a stroke the pen
    // of the series is used.
    return own.graphic("stroke").isEmpty() ? style.pen() : own.pen();
}

double ChartSeries::number(const QVariant &cell)
{
    if (cell.type() == QVariant::DateTime) {
        const QDateTime time = cell.toDateTime();
        // Noon of 2024-03-01 gives 45352 days and 43200000 / 86400000, thus 45352.5.
        return QDate(1899, 12, 30).daysTo(time.date()) + time.time().msecsSinceStartOfDay() / 86400000.0;
    }
    return cell.type() == QVariant::Double ? cell.toDouble() : qQNaN();
}

const QVector<ChartKind> &ChartKind::all()
{
    static const QVector<ChartKind> kinds{
        {"bar", i18nc("kind of chart", "Columns"), "office-chart-bar", false},
        {"line", i18nc("kind of chart", "Lines"), "office-chart-line", true},
        {"area", i18nc("kind of chart", "Areas"), "office-chart-area", false},
        {"circle", i18nc("kind of chart", "Pie"), "office-chart-pie", false},
        {"ring", i18nc("kind of chart", "Rings"), "office-chart-ring", false},
        {"scatter", i18nc("kind of chart", "Points"), "office-chart-scatter", false},
        {"bubble", i18nc("kind of chart", "Bubbles"), "office-chart-polar", false},
        {"stock", i18nc("kind of chart", "Stock Prices"), "office-chart-area-focus-peak-node", false},
    };
    return kinds;
}

const ChartKind *ChartKind::find(const QString &word)
{
    const auto kind = std::find_if(all().begin(), all().end(), [&](const ChartKind &kind) { return word == QLatin1String(kind.word); });
    return kind == all().end() ? nullptr : &*kind;
}

const ChartAxis *Chart::axis(const QString &dimension, bool isSecondary) const
{
    const auto found = std::find_if(axes.begin(), axes.end(), [&](const ChartAxis &axis) {
        return axis.dimension == dimension && axis.isSecondary == isSecondary;
    });
    return found == axes.end() ? nullptr : &*found;
}

bool Chart::isBetween() const
{
    // One such series among lines is enough to move the categories of the whole chart between the
    // marks.
    return std::any_of(series.begin(), series.end(), [](const ChartSeries &one) { return one.chartClass == "bar" || one.chartClass == "stock"; });
}

QColor Chart::color(int series)
{
    static constexpr QRgb colors[] = {0x004586, 0xff420e, 0xffd320, 0x579d1c, 0x7e0021, 0x83caff,
                                      0x314004, 0xaecf00, 0x4b1f6f, 0xff950e, 0xc5000b, 0x0084d1};
    // Series 12 gets the first colour again; the number must not be negative.
    return QColor(colors[series % int(std::size(colors))]);
}
