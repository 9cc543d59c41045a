// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Chart.h"

#include <algorithm>

QPen ChartSeries::outline(int point) const
{
    const ChartStyle own = points.value(point);
    return own.graphic("stroke").isEmpty() ? style.pen() : own.pen();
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
    return std::any_of(series.begin(), series.end(), [](const ChartSeries &one) { return one.chartClass == "bar" || one.chartClass == "stock"; });
}

QColor Chart::color(int series)
{
    static constexpr QRgb colors[] = {0x004586, 0xff420e, 0xffd320, 0x579d1c, 0x7e0021, 0x83caff,
                                      0x314004, 0xaecf00, 0x4b1f6f, 0xff950e, 0xc5000b, 0x0084d1};
    return QColor(colors[series % int(std::size(colors))]);
}
