// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "CellStorage.h"
#include "Map.h"
#include "RowFormatStorage.h"
#include "Sheet.h"
#include "Value.h"

#include <benchmark/benchmark.h>

using namespace Orvanta::Abacon;

/// As a loader does it: a value and its text for each cell.
static void fillSheet(benchmark::State &state)
{
    for (auto _ : state) {
        // A new map for each pass; making and destroying it is part of the time.
        Map map;
        Sheet *const sheet = map.addNewSheet();
        map.setLoading(true);
        for (int row = 1; row <= 100000; ++row) {
            for (int column = 1; column <= 10; ++column) {
                Cell cell(sheet, column, row);
                cell.setValue(Value(qint64(row) * column));
                // The text is the same in all cells and need not fit the value. Both are set
                // directly, so no input is parsed here.
                cell.setRawUserInput(QStringLiteral("1"));
            }
        }
        map.setLoading(false);
        benchmark::DoNotOptimize(sheet->usedArea());
    }
}
BENCHMARK(fillSheet)->Unit(benchmark::kMillisecond);

/// The references of 100,000 formulas follow.
static void insertRow(benchmark::State &state)
{
    Map map;
    Sheet *const sheet = map.addNewSheet();
    map.setLoading(true);
    // Each formula refers to its own row and, by the absolute $B$1, to one cell shared by all. Row
    // 1 itself stays free of formulas.
    for (int row = 2; row <= 100001; ++row)
        Cell(sheet, 3, row).setRawUserInput(QString("=A%1*$B$1+SUM(A%1:B%1)").arg(row));
    // Passes build on each other: no inserted row is taken out again, so the formulas stand one
    // row lower after each pass.
    for (auto _ : state)
        sheet->insertRows(1);
    map.setLoading(false);
}
BENCHMARK(insertRow)->Unit(benchmark::kMillisecond);

/// Scrolling through a sheet in which every row has its own height.
static void rowPositions(benchmark::State &state)
{
    Map map;
    Sheet *const sheet = map.addNewSheet();
    // Heights run from 10 to 16 in turn, row 6 having 16 and row 7 having 10, so no two
    // neighbouring rows are alike and could share one entry.
    for (int row = 1; row <= 100000; ++row)
        sheet->rowFormats()->setRowHeight(row, row, 10 + row % 7);
    for (auto _ : state) {
        // Takes 1,000 rows, 1, 101 and so on to 99901, and asks both ways: from the row to its
        // position and from that position back to a row.
        for (int row = 1; row < 100000; row += 100)
            benchmark::DoNotOptimize(sheet->bottomRow(sheet->rowPosition(row)));
    }
}
BENCHMARK(rowPositions)->Unit(benchmark::kMicrosecond);
