// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AutoFillCommand.h"
#include "CopiedCells.h"
#include "DataManipulator.h"
#include "DeleteCommand.h"
#include "FillManipulator.h"
#include "InsertDeleteRowManipulator.h"
#include "PasteCommand.h"
#include "Snippet.h"
#include "SortManipulator.h"
#include "StyleCommand.h"

#include <Cell.h>
#include <Damages.h>
#include <DocBase.h>
#include <Limits.h>
#include <Map.h>
#include <Sheet.h>

#include <QMimeData>

#include <benchmark/benchmark.h>

#include <functional>

using namespace Orvanta::Abacon;

// Edits over a million cells, 200,000 formulas among them, until the workbook holds the result; and taking them back.
// EDITS_FILE names a workbook to use instead of the made one.

static Sheet *largeSheet()
{
    static Sheet *const sheet = [] {
        if (qEnvironmentVariableIsSet("EDITS_FILE")) {
            auto *const doc = new DocBase;
            doc->openFile(qEnvironmentVariable("EDITS_FILE"));
            doc->map()->flushDamages();
            return doc->map()->sheet(0);
        }
        auto *const map = new Map;
        Sheet *const sheet = map->addNewSheet("Data");
        map->setLoading(true);
        for (int row = 1; row <= 100000; ++row) {
            for (int column = 1; column <= 10; ++column) {
                Cell cell(sheet, column, row);
                if (column == 7 || column == 8) {
                    cell.setRawUserInput(column == 7 ? QString("=A%1*B%1+1").arg(row) : QString("=G%1-A%1").arg(row));
                } else if (column > 2 && column < 6) {
                    cell.setValue(Value(QString("word %1").arg(row % 4000)));
                    cell.setRawUserInput(QString("word %1").arg(row % 4000));
                } else {
                    cell.setValue(Value(qint64(row) * 7919 % 100003));
                    cell.setRawUserInput(QString::number(qint64(row) * 7919 % 100003));
                }
            }
        }
        map->setLoading(false);
        map->addDamage(new WorkbookDamage(map, WorkbookDamage::Formula | WorkbookDamage::Value));
        map->flushDamages();
        map->flushDamages();
        return sheet;
    }();
    return sheet;
}

/// Runs the command, then measures `undo` or the run itself.
static void measure(benchmark::State &state, const std::function<std::unique_ptr<AbstractRegionCommand>()> &make)
{
    Sheet *const sheet = largeSheet();
    const bool measuresUndo = state.range(0);
    for (auto _ : state) {
        if (measuresUndo)
            state.PauseTiming();
        const std::unique_ptr<AbstractRegionCommand> command = make();
        command->setSheet(sheet);
        command->redo();
        measuresUndo ? state.ResumeTiming() : state.PauseTiming();
        command->undo();
        if (measuresUndo)
            state.PauseTiming();
        sheet->map()->flushDamages();
        sheet->map()->flushDamages();
        state.ResumeTiming();
    }
}

template<typename Command>
static std::unique_ptr<Command> over(const QRect &cells)
{
    auto command = std::make_unique<Command>();
    command->add(cells, largeSheet());
    return command;
}

static void insertRow(benchmark::State &state)
{
    measure(state, [] { return over<InsertDeleteRowManipulator>(QRect(1, 1, lastColumn, 1)); });
}

static void fillDown(benchmark::State &state)
{
    measure(state, [] { return over<FillManipulator>(QRect(1, 1, 1, 100000)); });
}

static void autoFill(benchmark::State &state)
{
    measure(state, [] {
        auto command = std::make_unique<AutoFillCommand>();
        command->setSourceRange(QRect(1, 1, 1, 2));
        command->setTargetRange(QRect(1, 1, 1, 100000));
        return command;
    });
}

static void paste(benchmark::State &state)
{
    QMimeData data;
    data.setData(snippetMimeType, writeSnippet(CopiedCells(Region(QRect(1, 1, 10, 10000), largeSheet()))));
    measure(state, [&] {
        auto command = over<PasteCommand>(QRect(12, 1, 1, 1));
        command->setMimeData(&data);
        return command;
    });
}

static void copy(benchmark::State &state)
{
    const Region region(QRect(1, 1, 10, 10000), largeSheet());
    for (auto _ : state)
        benchmark::DoNotOptimize(writeSnippet(CopiedCells(region)));
}

static void sort(benchmark::State &state)
{
    measure(state, [] {
        auto command = over<SortManipulator>(QRect(1, 1, 6, 100000));
        command->addCriterion(0, Qt::AscendingOrder, Qt::CaseInsensitive);
        return command;
    });
}

static void deleteColumns(benchmark::State &state)
{
    measure(state, [] { return over<DeleteCommand>(QRect(1, 1, 2, lastRow)); });
}

static void clearAll(benchmark::State &state)
{
    measure(state, [] {
        auto command = over<DataManipulator>(QRect(1, 1, lastColumn, lastRow));
        command->setParsing(true);
        return command;
    });
}

static void bold(benchmark::State &state)
{
    measure(state, [] {
        auto command = over<StyleCommand>(QRect(1, 1, lastColumn, lastRow));
        command->setFontBold(true);
        return command;
    });
}

static void enlarge(benchmark::State &state)
{
    measure(state, [] {
        auto command = over<StyleCommand>(QRect(1, 1, lastColumn, lastRow));
        command->setFontSize(18);
        return command;
    });
}

/// Until all 100,000 formulas that read the typed cell are calculated.
static void type(benchmark::State &state)
{
    Map map;
    Sheet *const sheet = map.addNewSheet("Data");
    map.setLoading(true);
    for (int row = 1; row <= 100000; ++row) {
        Cell(sheet, 2, row).setValue(Value(row));
        Cell(sheet, 3, row).setRawUserInput(QString("=$A$1*B%1+1").arg(row));
    }
    map.setLoading(false);
    map.addDamage(new WorkbookDamage(&map, WorkbookDamage::Formula | WorkbookDamage::Value));
    map.flushDamages();
    map.flushDamages();
    int typed = 0;
    for (auto _ : state) {
        DataManipulator command;
        command.setSheet(sheet);
        command.add(QPoint(1, 1), sheet);
        command.setValue(Value(QString::number(++typed)));
        command.setParsing(true);
        command.redo();
        map.flushDamages();
        state.PauseTiming();
        map.flushDamages();
        state.ResumeTiming();
    }
}
BENCHMARK(type)->Unit(benchmark::kMillisecond)->Iterations(10);

#define EDIT(name) BENCHMARK(name)->ArgName("undo")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(2)
EDIT(insertRow);
EDIT(fillDown);
EDIT(autoFill);
EDIT(paste);
EDIT(sort);
EDIT(deleteColumns);
EDIT(clearAll);
EDIT(bold);
EDIT(enlarge);
BENCHMARK(copy)->Unit(benchmark::kMillisecond)->Iterations(2);
