// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "CellStorage.h"
#include "Map.h"
#include "RTree.h"
#include "Region.h"
#include "Sheet.h"
#include "Value.h"
#include "ValueStorage.h"

#include <benchmark/benchmark.h>

#include <random>

using namespace Orvanta::Abacon;

namespace
{
// Times the cell storage of a spreadsheet and the tree of rectangles on a sheet of 10 columns and
// 100,000 rows, a million cells in all. Some benchmarks build a storage within the timed loop;
// others fill one beforehand and time only walks, lookups or edits. Sums and results are handed to
// DoNotOptimize, so that the reads can't be dropped as useless. The last two go through a whole
// Map with its sheet instead of a bare storage.
constexpr int columns = 10;
constexpr int rows = 100000;

ValueStorage fullSheet()
{
    ValueStorage storage;
    for (int row = 1; row <= rows; ++row) {
        for (int column = 1; column <= columns; ++column)
            storage.insert(column, row, Value(row));
    }
    return storage;
}

void insertRowByRow(benchmark::State &state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(fullSheet());
}

/// As the results of formulas come in.
void insertInAnyOrder(benchmark::State &state)
{
    std::vector<QPoint> cells;
    for (int row = 1; row <= rows; ++row) {
        for (int column = 1; column <= columns; ++column)
            cells.emplace_back(column, row);
    }
    // A fixed seed gives the same order in each run, so that times can be compared.
    std::shuffle(cells.begin(), cells.end(), std::mt19937(1));
    for (auto _ : state) {
        ValueStorage storage;
        for (const QPoint &cell : cells)
            storage.insert(cell.x(), cell.y(), Value(1));
        benchmark::DoNotOptimize(storage);
    }
}

// A million cells in one column, from the last row up, so each new cell belongs before all those
// already stored.
void insertFromBelow(benchmark::State &state)
{
    for (auto _ : state) {
        ValueStorage storage;
        for (int row = 10 * rows; row > 0; --row)
            storage.insert(1, row, Value(1));
        benchmark::DoNotOptimize(storage);
    }
}

void walkAllRows(benchmark::State &state)
{
    const ValueStorage storage = fullSheet();
    for (auto _ : state) {
        qint64 sum = 0;
        for (int row = 1; row <= rows; ++row) {
            // Columns count from 1, so a column of 0 means that the row has no further cell and
            // ends the walk.
            int column = 0;
            for (Value value = storage.firstInRow(row, &column); column; value = storage.nextInRow(column, row, &column))
                sum += value.asInteger();
        }
        benchmark::DoNotOptimize(sum);
    }
}

void walkByIndex(benchmark::State &state)
{
    const ValueStorage storage = fullSheet();
    for (auto _ : state) {
        qint64 sum = 0;
        for (int i = 0; i < storage.count(); ++i)
            sum += storage.data(i).asInteger() + storage.row(i) + storage.col(i);
        benchmark::DoNotOptimize(sum);
    }
}

void lookUpAtRandom(benchmark::State &state)
{
    const ValueStorage storage = fullSheet();
    std::mt19937 random(2);
    // The remainder runs from 0, hence the 1 added to reach columns 1 to 10 and rows 1 to 100,000.
    // Drawing the numbers is part of the time.
    for (auto _ : state)
        benchmark::DoNotOptimize(storage.lookup(1 + random() % columns, 1 + random() % rows));
}

/// Many single edits must leave it as quick as one that was filled anew.
void lookUpAfterEdits(benchmark::State &state)
{
    ValueStorage storage = fullSheet();
    std::mt19937 random(3);
    // Removals and insertions take turns, 10,000 of each, so the number of rows stays about the
    // same while gaps appear among the filled ones.
    for (int i = 0; i < 20000; ++i)
        i % 2 ? storage.insertRows(1 + random() % rows) : storage.removeRows(1 + random() % rows);
    for (auto _ : state)
        benchmark::DoNotOptimize(storage.lookup(1 + random() % columns, 1 + random() % rows));
}

void insertAndRemoveRow(benchmark::State &state)
{
    // Removing the row just inserted restores the storage, so each round starts from the same
    // state.
    ValueStorage storage = fullSheet();
    for (auto _ : state) {
        storage.insertRows(rows / 2);
        storage.removeRows(rows / 2);
    }
}

void insertRectangles(benchmark::State &state)
{
    for (auto _ : state) {
        RTree<QString> tree;
        // Each rectangle is 2 columns wide and 3 rows high, and neighbours overlap: row 11 covers
        // columns 1 and 2 down to row 13, row 12 covers columns 2 and 3 down to row 14. Cell (2,
        // 12) is in both, so topmost has to choose.
        for (int row = 1; row <= rows; ++row)
            tree.insert(QRect(row % columns, row, 2, 3), QString());
        benchmark::DoNotOptimize(tree);
    }
}

void findRectangle(benchmark::State &state)
{
    RTree<QString> tree;
    for (int row = 1; row <= rows; ++row)
        tree.insert(QRect(row % columns, row, 2, 3), QString());
    std::mt19937 random(2);
    for (auto _ : state)
        benchmark::DoNotOptimize(tree.topmost(QPoint(1 + random() % columns, 1 + random() % rows)));
}

/// A sheet as loaders fill it, and as the writer reads it.
void loadSheet(benchmark::State &state)
{
    // The map is made and destroyed within the loop, so both are part of the time.
    for (auto _ : state) {
        Map map(nullptr, 1);
        map.setLoading(true);
        CellStorage *const storage = map.addNewSheet()->cellStorage();
        for (int row = 1; row <= rows; ++row) {
            for (int column = 1; column <= columns; ++column)
                storage->setValue(column, row, Value(row));
        }
    }
}

void readSheet(benchmark::State &state)
{
    Map map(nullptr, 1);
    map.setLoading(true);
    CellStorage *const storage = map.addNewSheet()->cellStorage();
    for (int row = 1; row <= rows; ++row) {
        for (int column = 1; column <= columns; ++column)
            storage->setValue(column, row, Value(row));
        // One cell in ten has a comment as well as a value, so the walk meets both kinds of
        // content.
        storage->setComment(Region(QPoint(1, row)), "comment");
    }
    for (auto _ : state) {
        qint64 sum = 0;
        for (int row = 1; row <= rows; ++row) {
            for (Cell cell = storage->firstInRow(row, CellStorage::VisitAll); !cell.isNull();
                 cell = storage->nextInRow(cell.column(), row, CellStorage::VisitAll))
                sum += storage->value(cell.column(), row).asInteger() + storage->comment(cell.column(), row).size();
        }
        benchmark::DoNotOptimize(sum);
    }
}
}

BENCHMARK(insertRowByRow)->Unit(benchmark::kMillisecond);
BENCHMARK(insertInAnyOrder)->Unit(benchmark::kMillisecond);
BENCHMARK(insertFromBelow)->Unit(benchmark::kMillisecond);
BENCHMARK(walkAllRows)->Unit(benchmark::kMillisecond);
BENCHMARK(walkByIndex)->Unit(benchmark::kMillisecond);
// Without a unit the time is given in nanoseconds, which suits single lookups.
BENCHMARK(lookUpAtRandom);
BENCHMARK(lookUpAfterEdits);
BENCHMARK(insertAndRemoveRow)->Unit(benchmark::kMillisecond);
BENCHMARK(insertRectangles)->Unit(benchmark::kMillisecond);
BENCHMARK(findRectangle);
BENCHMARK(loadSheet)->Unit(benchmark::kMillisecond);
BENCHMARK(readSheet)->Unit(benchmark::kMillisecond);
