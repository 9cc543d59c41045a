// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PointStorage.h"
#include "RTree.h"

#include <benchmark/benchmark.h>

#include <QString>

#include <random>

using namespace Orvanta::Abacon;

namespace
{
/// As large as a cell's value.
struct Datum {
    qint64 number = 0;
    int type = 0;
};
}
Q_DECLARE_TYPEINFO(Datum, Q_MOVABLE_TYPE);

namespace
{
constexpr int columns = 10;
constexpr int rows = 100000;

PointStorage<Datum> fullSheet()
{
    PointStorage<Datum> storage;
    for (int row = 1; row <= rows; ++row) {
        for (int column = 1; column <= columns; ++column)
            storage.insert(column, row, {row, column});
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
    std::shuffle(cells.begin(), cells.end(), std::mt19937(1));
    for (auto _ : state) {
        PointStorage<Datum> storage;
        for (const QPoint &cell : cells)
            storage.insert(cell.x(), cell.y(), {1, 1});
        benchmark::DoNotOptimize(storage);
    }
}

void walkAllRows(benchmark::State &state)
{
    const PointStorage<Datum> storage = fullSheet();
    for (auto _ : state) {
        qint64 sum = 0;
        for (int row = 1; row <= rows; ++row) {
            int column = 0;
            for (Datum datum = storage.firstInRow(row, &column); column; datum = storage.nextInRow(column, row, &column))
                sum += datum.number;
        }
        benchmark::DoNotOptimize(sum);
    }
}

void walkByIndex(benchmark::State &state)
{
    const PointStorage<Datum> storage = fullSheet();
    for (auto _ : state) {
        qint64 sum = 0;
        for (int i = 0; i < storage.count(); ++i)
            sum += storage.data(i).number + storage.row(i) + storage.col(i);
        benchmark::DoNotOptimize(sum);
    }
}

void lookUpAtRandom(benchmark::State &state)
{
    const PointStorage<Datum> storage = fullSheet();
    std::mt19937 random(2);
    for (auto _ : state)
        benchmark::DoNotOptimize(storage.lookup(1 + random() % columns, 1 + random() % rows));
}

void insertRow(benchmark::State &state)
{
    PointStorage<Datum> storage = fullSheet();
    for (auto _ : state) {
        storage.insertRows(rows / 2);
        storage.removeRows(rows / 2);
    }
}

void insertRectangles(benchmark::State &state)
{
    for (auto _ : state) {
        RTree<QString> tree;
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
}

BENCHMARK(insertRowByRow)->Unit(benchmark::kMillisecond);
BENCHMARK(insertInAnyOrder)->Unit(benchmark::kMillisecond);
BENCHMARK(walkAllRows)->Unit(benchmark::kMillisecond);
BENCHMARK(walkByIndex)->Unit(benchmark::kMillisecond);
BENCHMARK(lookUpAtRandom);
BENCHMARK(insertRow)->Unit(benchmark::kMillisecond);
BENCHMARK(insertRectangles)->Unit(benchmark::kMillisecond);
BENCHMARK(findRectangle);
BENCHMARK_MAIN();
