// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Map.h"
#include "StyleManager.h"
#include "StyleStorage.h"

#include <VyGenStyle.h>
#include <VyGenStyles.h>

#include <QColor>
#include <QRegion>

#include <benchmark/benchmark.h>

using namespace Orvanta::Abacon;

namespace
{
constexpr int columns = 10;
constexpr int rows = 100000;

/// A million cells, each styled otherwise than its neighbours.
QList<QPair<QRegion, Style>> checkered()
{
    QList<QPair<QRegion, Style>> styles;
    for (int kind = 0; kind < 2; ++kind) {
        QVector<QRect> cells;
        for (int row = 1; row <= rows; ++row) {
            // In row 1 kind 0 takes the columns 2, 4 to 10 and kind 1 the columns 1, 3 to 9; in
            // row 2 they change places. Together they cover each cell exactly once.
            for (int column = 1 + (row + kind) % 2; column <= columns; column += 2)
                cells.append(QRect(column, row, 1, 1));
        }
        QRegion region;
        // setRects() takes the rectangles as they are and needs them sorted by row, then by
        // column, without overlaps. The order of the loops above provides that.
        region.setRects(cells.constData(), cells.size());
        Style style;
        style.setDefault();
        style.setFontBold(kind);
        style.setBackgroundColor(kind ? Qt::red : Qt::blue);
        style.setPrecision(2);
        styles.append({region, style});
    }
    return styles;
}

void load(benchmark::State &state)
{
    const Map map;
    // Built once: making two regions of 500,000 rectangles each should not count as loading.
    const auto styles = checkered();
    for (auto _ : state) {
        // A new storage for each pass, so that loading always starts from an empty one; destroying
        // it is timed too.
        StyleStorage storage(&map);
        storage.load(styles);
    }
}
BENCHMARK(load)->Unit(benchmark::kMillisecond);

void save(benchmark::State &state)
{
    const Map map;
    StyleStorage storage(&map);
    storage.load(checkered());
    for (auto _ : state) {
        // Also new in each pass, or the later passes would find the styles of the first already
        // collected.
        VyGenStyles styles;
        map.styleManager()->saveOdf(styles);
        for (int row = 1; row <= rows; ++row) {
            // Column 0 means that the row has no further one; real columns start at 1.
            for (int column = storage.firstColumnIndexInRow(row); column != 0; column = storage.nextColumnIndexInRow(column, row)) {
                VyGenStyle target;
                benchmark::DoNotOptimize(storage.contains(QPoint(column, row)).saveOdf(target, styles, map.styleManager()));
            }
        }
    }
}
BENCHMARK(save)->Unit(benchmark::kMillisecond);
}
